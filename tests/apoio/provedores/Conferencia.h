#pragma once

#include "tests/apoio/provedores/Casos.h"

// Runs a case and fails the running test for each key that does not hold. Nothing is raised.
void Conferir(const TCaso &caso);

bool HaSchemasPublicados(); // without them the keys "Schema" are not judged

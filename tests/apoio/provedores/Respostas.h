#pragma once

#include "tests/apoio/provedores/Casos.h"
#include "tests/apoio/provedores/ServicoDeTeste.h"

// The answers of a case as they go over the wire, one per request of its operation.
std::vector<TRespostaDeTeste> RespostasDoCaso(const TCaso &caso);

std::string EnvelopeSoap(const std::string &corpo);

#pragma once

#include "nfse/core/NFSeXProviderManager.h"

// The systems that this program speaks with. main() and the tests hand the table to the factory at start.
std::span<const TLinhaDeProvedor> Provedores();

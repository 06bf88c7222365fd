#pragma once

#include "nfse/core/NFSeXProviderManager.h"
#include "tests/apoio/provedores/Casos.h"

#include <optional>

// For tests that go over every row of the provider table.

std::string NomeDaLinha(const TLinhaDeProvedor &linha); // "Betha_100", "Betha_Nacional"
bool LinhaNacional(const TLinhaDeProvedor &linha);
// All files that are about the row, as one. A row without any gets a city that it serves.
std::optional<TArquivoDeCasos> CasosDaLinha(const TLinhaDeProvedor &linha);

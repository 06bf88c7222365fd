#pragma once

#include "nfse/core/NFSeXProviderBase.h"
#include "tests/apoio/provedores/Casos.h"

// The general INI form, with the general codes: that of a provider drops what its layout does not have.
std::string IniGeral(TNFSe &nota);

// "2:Tomador.UF=MG" speaks of the second invoice of the list. Takes the number off; 1 when there is none.
int TirarNumeroDaNota(std::string &valor);

// Applies the keys of a case that change this invoice of the list.
void MudarNota(TNFSe &nota, int numero, const TCaso &caso, TNFSeXProvider &provedor);

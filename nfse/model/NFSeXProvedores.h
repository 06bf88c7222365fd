#pragma once

// The values of TnfseProvedor. Include it in sources only: whatever does is built again for each new system.

#include "nfse/model/NFSeXConversao.h"

enum class TnfseProvedor : int {
    proNenhum,
    proPadraoNacional,
#define SISTEMA(nome) pro##nome,
#include "nfse/model/Provedores.lista"
#undef SISTEMA
};
using enum TnfseProvedor;

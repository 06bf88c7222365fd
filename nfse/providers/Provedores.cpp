#include "nfse/providers/Provedores.h"

// Only declared here: each provider's source defines its maker.
class TNFSeProviderPadraoNacional;

namespace {

// The first match wins.
constexpr TLinhaDeProvedor Tabela[] = {
    // provider, version, own service, maker
    {proPadraoNacional, Qualquer, Qualquer, Criar<TNFSeProviderPadraoNacional>},
};

} // namespace

std::span<const TLinhaDeProvedor> Provedores() { return Tabela; }

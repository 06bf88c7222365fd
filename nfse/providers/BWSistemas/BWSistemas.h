#pragma once

#include "nfse/model/NFSeXConversao.h"
#include "nfse/model/NFSeXProviderInterface.h"

namespace BWSistemas {

// The standard's six, and a code for none. SpeedGov has them too.
inline constexpr TCodigo<TnfseRegimeEspecialTributacao> Regimes[] = {
    {retNenhum, "0"},
    {retMicroempresaMunicipal, "1"},
    {retEstimativa, "2"},
    {retSociedadeProfissionais, "3"},
    {retCooperativa, "4"},
    {retMicroempresarioIndividual, "5"},
    {retMicroempresarioEmpresaPP, "6"},
};

} // namespace BWSistemas

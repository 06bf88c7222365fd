#include "nfse/providers/Provedores.h"

// Only declared here: each provider's source defines its maker.
class TNFSeProviderPadraoNacional;
class TNFSeProviderABaseAPIPropria;
class TNFSeProviderBethaAPIPropria;
class TNFSeProviderCittaAPIPropria;
class TNFSeProviderCoplanAPIPropria;
class TNFSeProviderDBSellerAPIPropria;
class TNFSeProviderDigifredAPIPropria;
class TNFSeProviderDSFAPIPropria;
class TNFSeProviderELAPIPropria;
class TNFSeProviderFiorilliAPIPropria;
class TNFSeProviderFiorilliAPIPropria101;
class TNFSeProviderInfiscAPIPropria;
class TNFSeProviderISSDigitalAPIPropria;
class TNFSeProviderISSNetAPIPropria;
class TNFSeProviderModernizacaoPublicaAPIPropria;
class TNFSeProviderPronimAPIPropria;
class TNFSeProviderRLZAPIPropria;
class TNFSeProviderSilTecnologiaAPIPropria;
class TNFSeProviderSimplISSAPIPropria;
class TNFSeProviderSpeedGovAPIPropria;
class TNFSeProviderTiplanAPIPropria;

class TNFSeProviderBetha;
class TNFSeProviderGinfes;
class TNFSeProviderIPM;
class TNFSeProviderIPM101;
class TNFSeProviderISSSaoPaulo;
class TNFSeProviderSisPMJP202;
class TNFSeProviderTecnos201;

namespace {

// The first match wins.
constexpr TLinhaDeProvedor Tabela[] = {
    // provider, version, own service, maker
    {proPadraoNacional, Qualquer, Qualquer, Criar<TNFSeProviderPadraoNacional>},

    // The cities' own services on the national layout
    {proABase, Qualquer, true, Criar<TNFSeProviderABaseAPIPropria>},
    {proBetha, Qualquer, true, Criar<TNFSeProviderBethaAPIPropria>},
    {proCitta, Qualquer, true, Criar<TNFSeProviderCittaAPIPropria>},
    {proCoplan, Qualquer, true, Criar<TNFSeProviderCoplanAPIPropria>},
    {proDBSeller, Qualquer, true, Criar<TNFSeProviderDBSellerAPIPropria>},
    {proDigifred, Qualquer, true, Criar<TNFSeProviderDigifredAPIPropria>},
    {proDSF, Qualquer, true, Criar<TNFSeProviderDSFAPIPropria>},
    {proEL, Qualquer, true, Criar<TNFSeProviderELAPIPropria>},
    {proFiorilli, ve100, true, Criar<TNFSeProviderFiorilliAPIPropria>},
    {proFiorilli, ve101, true, Criar<TNFSeProviderFiorilliAPIPropria101>},
    {proInfisc, Qualquer, true, Criar<TNFSeProviderInfiscAPIPropria>},
    {proISSDigital, Qualquer, true, Criar<TNFSeProviderISSDigitalAPIPropria>},
    {proISSNet, Qualquer, true, Criar<TNFSeProviderISSNetAPIPropria>},
    {proModernizacaoPublica, Qualquer, true, Criar<TNFSeProviderModernizacaoPublicaAPIPropria>},
    {proPronim, Qualquer, true, Criar<TNFSeProviderPronimAPIPropria>},
    {proRLZ, Qualquer, true, Criar<TNFSeProviderRLZAPIPropria>},
    {proSilTecnologia, Qualquer, true, Criar<TNFSeProviderSilTecnologiaAPIPropria>},
    {proSimplISS, Qualquer, true, Criar<TNFSeProviderSimplISSAPIPropria>},
    {proSpeedGov, Qualquer, true, Criar<TNFSeProviderSpeedGovAPIPropria>},
    {proTiplan, Qualquer, true, Criar<TNFSeProviderTiplanAPIPropria>},

    // The cities' own layouts and ABRASF
    {proBetha, ve100, false, Criar<TNFSeProviderBetha>},
    {proGinfes, Qualquer, Qualquer, Criar<TNFSeProviderGinfes>},
    {proIPM, ve100, Qualquer, Criar<TNFSeProviderIPM>},
    {proIPM, ve101, Qualquer, Criar<TNFSeProviderIPM101>},
    {proISSSaoPaulo, Qualquer, Qualquer, Criar<TNFSeProviderISSSaoPaulo>},
    {proSisPMJP, Qualquer, Qualquer, Criar<TNFSeProviderSisPMJP202>},
    {proTecnos, Qualquer, Qualquer, Criar<TNFSeProviderTecnos201>},
};

} // namespace

std::span<const TLinhaDeProvedor> Provedores() { return Tabela; }

#include "nfse/providers/Provedores.h"

// A row declares its class, which is why the table stands in no namespace; the provider's source defines the maker.
// The order of the rows does not matter.
constexpr TLinhaDeProvedor Tabela[] = {
    // provider, version, national layout, maker
    {proPadraoNacional, Qualquer, Qualquer, Criar<class TNFSeProviderPadraoNacional>},

    // The cities' own services on the national layout
    {proABase, Qualquer, true, Criar<class TNFSeProviderABaseAPIPropria>},
    {proBetha, Qualquer, true, Criar<class TNFSeProviderBethaAPIPropria>},
    {proCitta, Qualquer, true, Criar<class TNFSeProviderCittaAPIPropria>},
    {proCoplan, Qualquer, true, Criar<class TNFSeProviderCoplanAPIPropria>},
    {proDBSeller, Qualquer, true, Criar<class TNFSeProviderDBSellerAPIPropria>},
    {proDigifred, Qualquer, true, Criar<class TNFSeProviderDigifredAPIPropria>},
    {proDSF, Qualquer, true, Criar<class TNFSeProviderDSFAPIPropria>},
    {proEL, Qualquer, true, Criar<class TNFSeProviderELAPIPropria>},
    {proFiorilli, ve100, true, Criar<class TNFSeProviderFiorilliAPIPropria>},
    {proFiorilli, ve101, true, Criar<class TNFSeProviderFiorilliAPIPropria101>},
    {proInfisc, Qualquer, true, Criar<class TNFSeProviderInfiscAPIPropria>},
    {proISSDigital, Qualquer, true, Criar<class TNFSeProviderISSDigitalAPIPropria>},
    {proISSNet, Qualquer, true, Criar<class TNFSeProviderISSNetAPIPropria>},
    {proModernizacaoPublica, Qualquer, true, Criar<class TNFSeProviderModernizacaoPublicaAPIPropria>},
    {proPronim, Qualquer, true, Criar<class TNFSeProviderPronimAPIPropria>},
    {proRLZ, Qualquer, true, Criar<class TNFSeProviderRLZAPIPropria>},
    {proSilTecnologia, Qualquer, true, Criar<class TNFSeProviderSilTecnologiaAPIPropria>},
    {proSimplISS, Qualquer, true, Criar<class TNFSeProviderSimplISSAPIPropria>},
    {proSpeedGov, Qualquer, true, Criar<class TNFSeProviderSpeedGovAPIPropria>},
    {proTiplan, Qualquer, true, Criar<class TNFSeProviderTiplanAPIPropria>},

    // The cities' own layouts and ABRASF
    {proAgili, Qualquer, Qualquer, Criar<class TNFSeProviderAgili>},
    {proAssessorPublico, Qualquer, Qualquer, Criar<class TNFSeProviderAssessorPublico>},
    {proBetha, ve100, false, Criar<class TNFSeProviderBetha>},
    {proCTA, Qualquer, Qualquer, Criar<class TNFSeProviderCTA200>},
    {proCTAConsult, Qualquer, Qualquer, Criar<class TNFSeProviderCTAConsult>},
    {proEL, ve100, false, Criar<class TNFSeProviderEL>},
    {proEquiplano, Qualquer, Qualquer, Criar<class TNFSeProviderEquiplano>},
    {proGiap, ve100, Qualquer, Criar<class TNFSeProviderGiap>},
    {proGiap, ve101, Qualquer, Criar<class TNFSeProviderGiap101>},
    {proGinfes, Qualquer, Qualquer, Criar<class TNFSeProviderGinfes>},
    {proInfisc, ve100, false, Criar<class TNFSeProviderInfisc>},
    {proInfisc, ve101, false, Criar<class TNFSeProviderInfisc101>},
    {proHM2, Qualquer, Qualquer, Criar<class TNFSeProviderHM2203>},
    {proGoverna, Qualquer, Qualquer, Criar<class TNFSeProviderGoverna>},
    {proIntertec, Qualquer, Qualquer, Criar<class TNFSeProviderGiap>},
    {proIPM, ve100, Qualquer, Criar<class TNFSeProviderIPM>},
    {proIPM, ve101, Qualquer, Criar<class TNFSeProviderIPM101>},
    {proISSBarueri, Qualquer, Qualquer, Criar<class TNFSeProviderISSBarueri>},
    {proISSCampinas, Qualquer, Qualquer, Criar<class TNFSeProviderISSCampinas>},
    {proISSDSF, Qualquer, Qualquer, Criar<class TNFSeProviderISSDSF>},
    {proISSDSF, ve203, Qualquer, Criar<class TNFSeProviderISSDSF203>},
    {proISSMap, Qualquer, Qualquer, Criar<class TNFSeProviderISSMap>},
    {proISSSaoPaulo, Qualquer, Qualquer, Criar<class TNFSeProviderISSSaoPaulo>},
    {proNFOnline, Qualquer, Qualquer, Criar<class TNFSeProviderNFOnline203>},
    {proSigISSWeb, Qualquer, Qualquer, Criar<class TNFSeProviderSigISSWeb>},
    {proRLZ, Qualquer, Qualquer, Criar<class TNFSeProviderRLZ>},
    {proRLZ, ve203, Qualquer, Criar<class TNFSeProviderRLZ203>},
    {proSiat, Qualquer, Qualquer, Criar<class TNFSeProviderSiat>},
    {proSimple, Qualquer, Qualquer, Criar<class TNFSeProviderSimple>},
    {proSisPMJP, Qualquer, Qualquer, Criar<class TNFSeProviderSisPMJP202>},
    {proSmarAPD, Qualquer, Qualquer, Criar<class TNFSeProviderSmarAPD>},
    {proSmarAPD, ve203, Qualquer, Criar<class TNFSeProviderSmarAPD203>},
    {proSmarAPD, ve204, Qualquer, Criar<class TNFSeProviderSmarAPD204>},
    {proSmart4, Qualquer, Qualquer, Criar<class TNFSeProviderSmart4>},
    {proTecnos, Qualquer, Qualquer, Criar<class TNFSeProviderTecnos201>},
};

std::span<const TLinhaDeProvedor> Provedores() { return Tabela; }

#include "nfse/core/NFSeXProviderManager.h"

class TNFSeProviderABaseAPIPropria;
class TNFSeProviderBethaAPIPropria;
class TNFSeProviderCittaAPIPropria;
class TNFSeProviderDigifredAPIPropria;
class TNFSeProviderDSFAPIPropria;
class TNFSeProviderELAPIPropria;
class TNFSeProviderInfiscAPIPropria;
class TNFSeProviderISSDigitalAPIPropria;
class TNFSeProviderPronimAPIPropria;
class TNFSeProviderRLZAPIPropria;
class TNFSeProviderSilTecnologiaAPIPropria;
class TNFSeProviderSimplISSAPIPropria;
class TNFSeProviderSpeedGovAPIPropria;
class TNFSeProviderTiplanAPIPropria;

namespace {

const TLinhaDeProvedor Sistemas[] = {
    {proABase, ve101, true, Criar<TNFSeProviderABaseAPIPropria>},
    {proBetha, ve101, true, Criar<TNFSeProviderBethaAPIPropria>},
    {proCitta, ve101, true, Criar<TNFSeProviderCittaAPIPropria>},
    {proDigifred, ve101, true, Criar<TNFSeProviderDigifredAPIPropria>},
    {proDSF, ve101, true, Criar<TNFSeProviderDSFAPIPropria>},
    {proEL, ve101, true, Criar<TNFSeProviderELAPIPropria>},
    {proInfisc, ve101, true, Criar<TNFSeProviderInfiscAPIPropria>},
    {proISSDigital, ve101, true, Criar<TNFSeProviderISSDigitalAPIPropria>},
    {proPronim, ve101, true, Criar<TNFSeProviderPronimAPIPropria>},
    {proRLZ, ve101, true, Criar<TNFSeProviderRLZAPIPropria>},
    {proSilTecnologia, ve101, true, Criar<TNFSeProviderSilTecnologiaAPIPropria>},
    {proSimplISS, ve101, true, Criar<TNFSeProviderSimplISSAPIPropria>},
    {proSpeedGov, ve101, true, Criar<TNFSeProviderSpeedGovAPIPropria>},
    {proTiplan, ve101, true, Criar<TNFSeProviderTiplanAPIPropria>},
};

} // namespace

std::span<const TLinhaDeProvedor> Provedores() { return Sistemas; }

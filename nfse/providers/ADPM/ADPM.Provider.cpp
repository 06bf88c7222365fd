#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ADPM203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
    }
};

using TNFSeXWebserviceADPM203 = TClienteABRASFv2<ConverterEntidadesXml, ApagarDeclaracaoXml>;

} // namespace

class TNFSeProviderADPM203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ADPM203, TNFSeR_ABRASFv2, TNFSeXWebserviceADPM203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseAuthorizationHeader = true;
        ConfigAssinar.Rps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderADPM203>(TNFSeX &);

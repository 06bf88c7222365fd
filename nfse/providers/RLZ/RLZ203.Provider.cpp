#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_RLZ203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = FpAOwner->ConfigGeral.Params.TemParametro("Aliquota4Casas") ? tcDe4 : tcDe2;
    }
};

using TNFSeXWebserviceRLZ203 = TClienteABRASFv2<ConverterEntidadesXml, RetirarDeclaracoesXml>;

} // namespace

class TNFSeProviderRLZ203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_RLZ203, TNFSeR_ABRASFv2, TNFSeXWebserviceRLZ203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderRLZ203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SisPMJP202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
        FormatoAliq = tcDe2;
    }
    bool GerarXml() override
    {
        const TnfseRegimeEspecialTributacao regime = NFSe->RegimeEspecialTributacao;
        const bool microempresa = regime == retMicroempresaMunicipal ||
                                  (regime == retMicroempresarioEmpresaPP && NFSe->OptanteSimplesNacional == snNao);
        NrOcorrValorIss = microempresa ? 1 : -1;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

using TNFSeXWebserviceSisPMJP202 = TClienteABRASFv2<ConverterEntidadesXml, RetirarPrefixos>;

} // namespace

class TNFSeProviderSisPMJP202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SisPMJP202, TNFSeR_ABRASFv2, TNFSeXWebserviceSisPMJP202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = true;
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSisPMJP202>(TNFSeX &);

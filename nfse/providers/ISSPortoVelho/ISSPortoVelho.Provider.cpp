#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retNenhum, "", ""},
    {retMovimentoMensal, "1", "1 - Movimento Mensal"},
    {retEstimativa, "2", "2 - Estimativa"},
    {retSociedadeProfissionais, "3", "3 - Sociedade de profissionais"},
    {retCooperativa, "4", "4 - Cooperativa"},
    {retMicroempresarioEmpresaPP, "6", "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"},
    {retMicroempresarioIndividual, "7", "7 - Microempresário Individual (MEI)"},
    {retISSQNAutonomos, "8", "8 - ISSQN Profissionais Autônomos"},
    {retISSQNSociedade, "9", "9 - ISSQN de Sociedade de Profissionais PJ"},
};

class TNFSeW_ISSPortoVelho200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrRegimeEspecialTributacao = 1;
    }
};

using TNFSeXWebserviceISSPortoVelho200 = TClienteABRASFv2<ConverterEntidadesXml, ApagarDeclaracaoXml>;

} // namespace

class TNFSeProviderISSPortoVelho200 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSPortoVelho200,
                                                          TNFSeR_ABRASFv2, TNFSeXWebserviceISSPortoVelho200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        Codigos.Usar(CodigosRegime);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSPortoVelho200>(TNFSeX &);

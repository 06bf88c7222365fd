#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_GestaoISS202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormItemLServico = filsSemFormatacao;
        GerarIBSCBSNaDeclaracao = true;
    }
    bool GerarXml() override
    {
        NrOcorrAliquota = NFSe->OptanteSimplesNacional == snSim ? 1 : 0;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

using TNFSeXWebserviceGestaoISS202 =
    TClienteABRASFv2<ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha>;

} // namespace

class TNFSeProviderGestaoISS202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_GestaoISS202, TNFSeR_ABRASFv2, TNFSeXWebserviceGestaoISS202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGestaoISS202>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_PRODATA[] = "http://services.nfse";

class TNFSeW_Prodata201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
        TributosFederaisMesmoZerados();
        NrOcorrAliquota = 1;
        NrOcorrValorIss = -1;
    }
};

class TNFSeXWebserviceProdata201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("ser");
        o.NameSpace = NS_PRODATA;
        o.SoapAction = "{ns}/";
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderProdata201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Prodata201, TNFSeR_ABRASFv2, TNFSeXWebserviceProdata201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderProdata201>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSVitoria200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = 1;
    }
};

class TNFSeXWebserviceISSVitoria200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = NS_ABRASF_XSD;
        o.Corpo = "<{op} xmlns=\"{ns}\"><mensagemXML>{msg:texto}</mensagemXML></{op}>";
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderISSVitoria200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSVitoria200, TNFSeR_ABRASFv2, TNFSeXWebserviceISSVitoria200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        ConfigWebServices.VersaoDados = "2.01";
    }

protected:
    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                         const std::string &correcao) const override
    {
        return codigo == "A31" || TProviderCom::VerificarAlerta(codigo, mensagem, correcao);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSVitoria200>(TNFSeX &);

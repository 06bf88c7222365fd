#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Coplan201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        FormItemLServico = filsSemFormatacao;
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrDescIncond = NrOcorrDescCond = 1;
        NrOcorrInscEstTomador = 0;
    }
    bool GerarXml() override
    {
        NrOcorrRespRetencao = NFSe->Servico.Valores.IssRetido == stNormal ? -1 : 0;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeXWebserviceCoplan201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        for (TLinhaWS &linha : o.Linhas)
            linha.Op2 = linha.Op.substr(0, 1) + Minusculas(linha.Op.substr(1));
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa"; // only the name in capitals lacks "Por"
        o.NameSpace = Provedor().ConfigGeral.Ambiente == taProducao ? "Tributario_PRODUCAO_FULL" : "TributarioGx16New";
        o.Corpo =
            "<trib:nfse_web_service.{OP}><trib:{op2}request><trib1:nfseCabecMsg>{cab:cdata}</trib1:nfseCabecMsg>"
            "<trib1:nfseDadosMsg>{msg:cdata}</trib1:nfseDadosMsg></trib:{op2}request></trib:nfse_web_service.{OP}>";
        o.SoapAction = "Tributarioaction/ANFSE_WEB_SERVICE.";
        o.Acao = "{acao}{OP}";
        o.Retorno = {"{op2}response", "outputXML", "{resposta}"};
        o.Declaracoes = {"xmlns:trib=\"Tributario\"", "xmlns:trib1=\"{ns}\""};
        o.Reparos = {RetirarCDATA, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderCoplan201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Coplan201, TNFSeR_ABRASFv2, TNFSeXWebserviceCoplan201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCoplan201>(TNFSeX &);

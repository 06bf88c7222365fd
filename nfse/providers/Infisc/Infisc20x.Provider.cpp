#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// Two answers end with the start tag of their root in place of its end tag.
std::string FecharRaiz(std::string_view resposta)
{
    std::string texto(resposta);
    for (const std::string op : {"ConsultarNfseFaixa", "ConsultarNfseServicoTomado"}) {
        const std::string fim = op + "Resposta></" + op + "Response>";
        texto = Trocar(texto, "<" + fim, "</" + fim);
    }
    return texto;
}

// A message names that element without escaping it.
std::string SemTagNaMensagem(std::string_view resposta) { return Trocar(resposta, "<Signature>)", "[Signature])"); }

void AssinarLotesEConsultas(TConfigAssinar &assinar)
{
    assinar.Rps = assinar.LoteRps = assinar.CancelarNFSe = true;
    assinar.ConsultarLote = assinar.ConsultarNFSeRps = assinar.ConsultarNFSePorFaixa = true;
    assinar.ConsultarNFSeServicoPrestado = assinar.ConsultarNFSeServicoTomado = true;
}

class TNFSeW_Infisc201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrCodigoPaisTomador = 1;
    }
    void DefinirIDRps() override
    {
        NFSe->InfID.ID = "rps" + NFSe->IdentificacaoRps.Numero + NFSe->IdentificacaoRps.Serie;
    }
};

class TNFSeW_Infisc203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrCodigoPaisTomador = 1;
    }
};

class TNFSeXWebserviceInfisc201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = NS_ABRASF;
        o.Corpo = "<{op}><nfseCabecMsg>{cab}</nfseCabecMsg><nfseDadosMsg>{msg}</nfseDadosMsg></{op}>";
        o.Acao = "";
        o.Declaracoes = {"xmlns=\"{ns}\""};
        o.Retorno = {"{resposta}"};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha, SemTagNaMensagem, FecharRaiz};
        return o;
    }
};

} // namespace

class TNFSeProviderInfisc201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Infisc201, TNFSeR_ABRASFv2, TNFSeXWebserviceInfisc201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        AssinarLotesEConsultas(ConfigAssinar);
        SetXmlNameSpace("");
        DefinirVersao("2.01");
        ConfigMsgDados.DadosCabecalho = R"(<cabecalho versao="2.01"><versaoDados>2.01</versaoDados></cabecalho>)";
    }
};

class TNFSeProviderInfisc203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Infisc203, TNFSeR_ABRASFv2, TNFSeXWebserviceInfisc201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.CancPreencherSerieNfse = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        AssinarLotesEConsultas(ConfigAssinar);
        ConfigAssinar.RpsGerarNFSe = true;
        SetXmlNameSpace(NS_ABRASF);
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderInfisc201>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderInfisc203>(TNFSeX &);

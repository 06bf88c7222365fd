#include "nfse/providers/Giss/Giss.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

const std::string NS_GISS = "http://www.giss.com.br";
const std::string NsTipos = NS_GISS + "/tipos-v2_04.xsd";
const std::string DeclaracaoDosTipos = " xmlns=\"" + NsTipos + "\"";

// For an RPS that stands outside a batch, where its root belongs to the message.
std::string DeclararTipos(const std::string &rps)
{
    const std::string inicio = "<InfDeclaracaoPrestacaoServico";
    return Trocar(rps, inicio, inicio + DeclaracaoDosTipos);
}

using TNFSeXWebserviceGiss204 =
    TClienteABRASFv2<ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarPrefixos>;

} // namespace

// Each message has a namespace of its own ("ns3"), and its types share another ("ns4").
class TNFSeProviderGiss204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Giss204, TNFSeR_Giss204, TNFSeXWebserviceGiss204> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        NameSpaceNoPedido = false;
        CancelarNaCidadeConfigurada = true;

        TConfigAssinar &a = ConfigAssinar;
        a.EmissaoECancelamento().SubstituirNFSe = true;
        a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSePorFaixa = a.ConsultarNFSeServicoPrestado = true;
        a.ConsultarNFSeServicoTomado = true;

        DefinirVersao("2.04");
        TConfigMsgDados &m = ConfigMsgDados;
        m.Prefixo = "ns3";
        m.PrefixoTS = "ns4";
        m.XmlRps.xmlns = NsTipos;
        m.DadosCabecalho = GetCabecalho(NS_GISS + "/cabecalho-v2_04.xsd");
        m.TagsMensagem.Contexto = {"ContextoTecnico"};
        DefinirMensagens(NS_GISS + "/",
                         {{tmRecepcionar, "enviar-lote-rps-envio-v2_04.xsd"},
                          {tmRecepcionarSincrono, "enviar-lote-rps-sincrono-envio-v2_04.xsd"},
                          {tmGerar, "gerar-nfse-envio-v2_04.xsd"},
                          {tmConsultarLote, "consultar-lote-rps-envio-v2_04.xsd"},
                          {tmConsultarNFSePorRps, "consultar-nfse-rps-envio-v2_04.xsd"},
                          {tmConsultarNFSePorFaixa, "consultar-nfse-faixa-envio-v2_04.xsd"},
                          {tmConsultarNFSeServicoPrestado, "consultar-nfse-servico-prestado-envio-v2_04.xsd"},
                          {tmConsultarNFSeServicoTomado, "consultar-nfse-servico-tomado-envio-v2_04.xsd"},
                          {tmCancelarNFSe, "cancelar-nfse-envio-v2_04.xsd"},
                          {tmSubstituirNFSe, "substituir-nfse-envio-v2_04.xsd"}});
    }

    // The cancellation inside is signed with "ns3" bound as it will be there, or its signature would not hold.
    void SubstituiNFSe() override
    {
        const PreservarConfiguracao guarda(*this);
        ConfigMsgDados.CancelarNFSe.xmlns = ConfigMsgDados.SubstituirNFSe.xmlns;
        TProviderCom::SubstituiNFSe();
    }

protected:
    // An emission has no prefixes: each RPS is signed without them.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        const PreservarConfiguracao guarda(*this);
        ConfigMsgDados.Prefixo.clear();
        ConfigMsgDados.PrefixoTS.clear();
        TProviderCom::PrepararEmitir(Response);
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (Response.ModoEnvio == meUnitario) {
            Response.ArquivoEnvio = GrupoXml(Params.TagEnvio, DeclararTipos(Params.Xml), Params.NameSpace);
            return;
        }
        const std::string lote =
            GrupoXml("NumeroLote", ValorXml(Response.NumeroLote), DeclaracaoDosTipos) +
            GrupoXml("Prestador", BlocoPrestador(tmRecepcionar, ""), DeclaracaoDosTipos) +
            GrupoXml("QuantidadeRps", std::to_string(FAOwner.NotasFiscais.Count()), DeclaracaoDosTipos) +
            GrupoXml("ListaRps", Params.Xml, DeclaracaoDosTipos);
        Response.ArquivoEnvio =
            GrupoXml(Params.TagEnvio, GrupoXml("LoteRps", lote, Params.IdAttr + Params.Versao), Params.NameSpace);
    }

    // The numbers of the range belong to the message.
    void GerarMsgDadosConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.Xml = Trocar(Params.Xml, Params.Prefixo2, Params.Prefixo);
        TProviderCom::GerarMsgDadosConsultaNFSeporFaixa(Response, Params);
    }

    // So does "Pedido".
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
        Response.ArquivoEnvio = Trocar(Response.ArquivoEnvio, Params.Prefixo2 + "Pedido>", Params.Prefixo + "Pedido>");
    }

    void GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.Xml = GrupoXml("Rps", DeclararTipos(ConteudoDaRaiz(Params.Xml)),
                              " xmlns=\"" + ConfigMsgDados.SubstituirNFSe.xmlns + "\"");
        TProviderCom::GerarMsgDadosSubstituiNFSe(Response, Params);
    }

    // When a batch's answer names no more than the national key, that is left in the link.
    bool CarregarNFSeRetornoLote(TXmlNode compNfse, TNFSeWebserviceResponse &Response, bool listaEsvaziada) override
    {
        if (dynamic_cast<TNFSeConsultaLoteRpsResponse *>(&Response) && Response.Resumos.Count() == 0)
            Response.Link = TextoDoFilho(compNfse, "ChaveNotaNacional");
        return TProviderCom::CarregarNFSeRetornoLote(compNfse, Response, listaEsvaziada);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGiss204>(TNFSeX &);

#include "nfse/providers/SoftPlan/SoftPlan.h"

#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXAutorizacao.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

class TNFSeXWebserviceSoftPlan : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmGerarToken},   {tmGerar},         {tmSubstituirNFSe},
                    {tmCancelarNFSe}, {tmConsultarNFSe}, {tmConsultarDFe}};
        return o;
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        if (Metodo == tmGerarToken)
            cabecalhos.AddHeader("Authorization", AutorizacaoBasic(emitente.WSChaveAcesso, emitente.WSFraseSecr));
        else
            AutorizarComToken(cabecalhos, FPDFeOwner.WebService.GerarToken.Token);
    }
};

void ProcessarErroJson(const TJsonValor &json, TNFSeWebserviceResponse &Response)
{
    const std::string codigo = json["error"].Texto(), descricao = json["error_description"].Texto();
    if (!codigo.empty() || !descricao.empty())
        Response.Erros.New(codigo, descricao);
}

} // namespace

class TNFSeProviderSoftPlan
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_SoftPlan, TNFSeR_SoftPlan, TNFSeXWebserviceSoftPlan> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    void PrepararGerarToken(TNFSeGerarTokenResponse &Response) override;
    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override;
    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { TratarRetornoComNota(Response); }
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;
    void TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override { TratarRetornoComNota(Response); }
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararConsultaNFSeporCodigoVerificacao(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararConsultarDFe(TNFSeConsultarDFeResponse &Response) override;
    void TratarRetornoConsultarDFe(TNFSeConsultarDFeResponse &Response) override { TratarRetornoComNota(Response); }

private:
    void Consultar(const std::string &caminho);
    void LerNota(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode nota)> &leitura);
    void TratarRetornoComNota(TNFSeWebserviceResponse &Response);
};

void TNFSeProviderSoftPlan::Configuracao()
{
    TProviderCom::Configuracao();
    MimeType = "application/xml";
    TConfigGeral &g = ConfigGeral;
    g.ModoEnvio = meUnitario;
    g.ConsultaNFSe = false;
    g.Identificador.clear();
    g.DetalharServico = true;
    g.Autenticacao.RequerLogin = g.Autenticacao.RequerFraseSecreta = true;
    g.Autenticacao.RequerChaveAutorizacao = g.Autenticacao.RequerChaveAcesso = true;
    TNFSeXServicosDispobilizados &servicos = g.ServicosDisponibilizados;
    servicos.EnviarUnitario = servicos.ConsultarNfse = servicos.ConsultarDFe = true;
    servicos.CancelarNfse = servicos.SubstituirNfse = servicos.GerarToken = true;
    g.Particularidades.PermiteTagOutrasInformacoes = g.Particularidades.PermiteMaisDeUmServico = true;

    ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
    const auto inteiro = [](const char *raiz) { return TDocElement{"", raiz, raiz}; };
    ConfigMsgDados.XmlRps = inteiro("xmlProcessamentoNfpse");
    ConfigMsgDados.CancelarNFSe = inteiro("xmlCancelamentoNfpse");
    ConfigMsgDados.SubstituirNFSe = inteiro("xmlProcessamentoNfpseSubstituta");
    ConfigMsgDados.CamposSecretos = {"numeroAEDF", "nuAedf", "client_id"};
    ConfigSchemas.Validar = false;
}

// ---------------------------------------------------------------- token

void TNFSeProviderSoftPlan::PrepararGerarToken(TNFSeGerarTokenResponse &)
{
    const TEmitenteConfNFSe &e = Emitente();
    MimeType = "application/x-www-form-urlencoded";
    Path = "/autenticacao/oauth/token?grant_type=password&username=" + CodificarUrl(e.WSUser) +
           "&password=" + CodificarUrl(e.WSSenha) + "&client_id=" + CodificarUrl(e.WSChaveAcesso) +
           "&client_secret=" + CodificarUrl(e.WSFraseSecr);
}

void TNFSeProviderSoftPlan::TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response)
{
    LerRetornoJson(Response, [&](const TJsonValor &json) {
        Response.Token = json["access_token"].Texto();
        if (const std::string erro = json["error"].Texto(); !erro.empty())
            Response.Erros.New(X999.Codigo, erro, json["error_description"].Texto());
    });
}

// ---------------------------------------------------------------- emission, substitution, cancellation

void TNFSeProviderSoftPlan::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (!ConferirQuantidade(Response) || !ConferirItens(Response)) // only they describe the service
        return;
    const std::string &substituida = FAOwner.NotasFiscais.Items(0).NFSe.NfseSubstituida;
    if (!substituida.empty()) {
        Response.Erros.New(X800, "a nota substitui a NFS-e " + substituida + "; use SubstituirNFSe.");
        return;
    }
    Response.ArquivoEnvio = GarantirXmlUTF8(MontarListaRps(AssinaRps(meUnitario)));
    Path = "/processamento/notas/processa";
}

void TNFSeProviderSoftPlan::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    TNFSeEmiteResponse emissao;
    emissao.MaxRps = 1;
    if (!ConferirQuantidade(emissao) || !ConferirItens(emissao)) {
        Response.Erros = emissao.Erros;
        return;
    }
    // Without this number the document would be that of a new invoice.
    std::string &substituida = FAOwner.NotasFiscais.Items(0).NFSe.NfseSubstituida;
    if (substituida.empty())
        substituida = Response.InfCancelamento.NumeroNFSe;
    if (!Conferir(Response, {{substituida.empty(), X108}}))
        return;

    Path = "/processamento/notas/processa-substituta";
    try {
        const TValorProvisorio assinado(ConfigMsgDados.XmlRps, ConfigMsgDados.SubstituirNFSe);
        Response.ArquivoEnvio = GarantirXmlUTF8(MontarListaRps(true));
    } catch (const std::exception &e) {
        Response.Erros.New(X999, e.what());
    }
}

void TNFSeProviderSoftPlan::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    if (FAOwner.Status() == stNFSeSubstituicao) // the substitute cancels the old invoice by itself
        return;
    const TInfCancelamento &pedido = Response.InfCancelamento;
    if (!Conferir(Response, {{pedido.MotCancelamento.empty(), X110},
                             {Emitente().WSChaveAutoriz.empty(), X125},
                             {pedido.NumeroNFSe.empty(), X108},
                             {pedido.CodVerificacao.empty(), X117}}))
        return;
    Response.ArquivoEnvio = GrupoXml(
        ConfigMsgDados.CancelarNFSe.DocElemento,
        Elemento("motivoCancelamento", pedido.MotCancelamento) + Elemento("nuAedf", Emitente().WSChaveAutoriz) +
            Elemento("nuNotaFiscal", pedido.NumeroNFSe) + Elemento("codigoVerificacao", pedido.CodVerificacao));
    Path = "/cancelamento/notas/cancela";
}

void TNFSeProviderSoftPlan::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerNota(Response, [&](TXmlNode) {
        Response.NumeroNota = Response.InfCancelamento.NumeroNFSe;
        Response.SucessoCanc = !Response.DataCanc.Vazia();
    });
}

// The service answers with the invoice as XML, and refuses in XML or in JSON.
void TNFSeProviderSoftPlan::LerNota(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode)> &leitura)
{
    if (!SemEspacosAoRedor(Response.ArquivoRetorno).starts_with('<'))
        return LerRetornoJson(Response, [&](const TJsonValor &json) { ProcessarErroJson(json, Response); });
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        if (const TXmlNode mensagem = Filho(raiz, "message"))
            return DarPorRecusado(Response, TextoDaMensagem(mensagem));
        Response.CodigoVerificacao = TextoDoFilho(raiz, "codigoVerificacao");
        Response.Data = LerConteudoTipado(Filho(raiz, "dataEmissao"), tcDat);
        Response.DataCanc = LerConteudoTipado(Filho(raiz, "dataCancelamento"), tcDat);
        Response.DescSituacao = TextoDoFilho(raiz, "motivoCancelamento");
        leitura(raiz);
    });
}

void TNFSeProviderSoftPlan::TratarRetornoComNota(TNFSeWebserviceResponse &Response)
{
    LerNota(Response, [&](TXmlNode nota) {
        if (const std::string numero = TextoDoFilho(nota, "numeroSerie"); NumeroInformado(numero))
            GuardarNfseRetornada(
                Response,
                {.Xml = nota.OuterXml(), .NumeroNFSe = numero, .NumeroRps = TextoDoFilho(nota, "identificacao")});
    });
}

// ---------------------------------------------------------------- queries

void TNFSeProviderSoftPlan::Consultar(const std::string &caminho)
{
    Method = "GET";
    Path = caminho;
}

void TNFSeProviderSoftPlan::PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
    if (Conferir(Response, {{numero.empty(), X108}}))
        Consultar("/consultas/notas/numero/" + CodificarUrl(numero));
}

void TNFSeProviderSoftPlan::PrepararConsultaNFSeporCodigoVerificacao(TNFSeConsultaNFSeResponse &Response)
{
    const std::string &codigo = Response.InfConsultaNFSe.CodVerificacao;
    if (Conferir(Response, {{codigo.empty(), X117}}))
        Consultar("/consultas/notas/codigo/" + CodificarUrl(codigo) + "/" + SoNumeros(Emitente().InscMun));
}

void TNFSeProviderSoftPlan::TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    LerRetornoJson(Response, [&](const TJsonValor &json) {
        ProcessarErroJson(json, Response);
        const TJsonValor &nota = json["notas"].Quantidade() > 0 ? json["notas"][0] : json;
        Response.CodigoVerificacao = nota["cdVerificacao"].Texto();
        Response.Data = nota["dataEmissao"].DataHora();
        Response.DataCanc = nota["dataCancelamento"].DataHora();
        Response.DescSituacao = nota["motivoCancelamento"].Texto();
        Response.NumeroNota = nota["numero"].Texto();
        if (!NumeroInformado(Response.NumeroNota))
            return;

        // The document itself is fetched by its id. The invoice is known by now, so a failure is only an alert.
        FAOwner.ConsultarDFe(nota["id"].Inteiro64());
        const TNFSeConsultarDFeResponse &documento = FAOwner.WebService.ConsultarDFe;
        if (documento.Sucesso)
            Response.ArquivoRetorno = documento.ArquivoRetorno;
        for (const TNFSeEventoCollection *mensagens : {&documento.Erros, &documento.Alertas})
            for (const TNFSeEventoCollectionItem &mensagem : *mensagens)
                Response.Alertas.New() = mensagem;
    });
}

void TNFSeProviderSoftPlan::PrepararConsultarDFe(TNFSeConsultarDFeResponse &Response)
{
    if (Conferir(Response, {{Response.NSU <= 0, X128}}))
        Consultar("/consultas/notas/xml/" + std::to_string(Response.NSU) + "/" + SoNumeros(Emitente().InscMun));
}

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSoftPlan>(TNFSeX &);

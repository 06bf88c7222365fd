#include "nfse/providers/Prescon/Prescon.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

std::string Parametro(const std::string &nome, const std::string &valor)
{
    return GrupoXml(nome, valor, " xsi:type=\"xsd:string\"");
}

std::string Chamada(const std::string &parametros)
{
    return GrupoXml("{op}", parametros, " soapenv:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"");
}

// The message is the first parameter of its call, which {op2} names.
class TNFSeXWebservicePrescon : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string mensagem = Parametro("{op2}", "{msg:texto}"), token = Parametro("strToken", "{autorizacao}");
        TOperacoesWS o;
        o.Corpo = Chamada(mensagem + token);
        o.Declaracoes = {"xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\"",
                         "xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\""};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        o.Linhas = {
            {.Metodo = tmRecepcionar, .Op = "setInvoice", .Op2 = "strJsonInvoice"},
            {.Metodo = tmCancelarNFSe, .Op = "setCancelNfeOnly", .Op2 = "strJsonCancelInvoice"},
            {.Metodo = tmConsultarNFSePorFaixa, .Op = "getNextInvoice", .Corpo = Chamada(token)},
            {.Metodo = tmGerarToken,
             .Op = "getToken",
             .Op2 = "strInscricaoMunicipal",
             .Corpo = Chamada(mensagem + Parametro("strSenha", "{senha}"))},
            {.Metodo = tmConsultarNFSePorRps, .Op = "", .Corpo = ""},
        };
        return o;
    }
};

bool EhJson(const std::string &retorno) { return retorno.starts_with("[{") || retorno.starts_with("{\""); }

bool Confirma(const std::string &retorno)
{
    TJsonValor json;
    if (EhJson(retorno) && TJsonValor::TentarLer(retorno, json))
        return RecusaEmJson(json).empty();
    return (EhJson(retorno) || retorno.starts_with("Sucesso")) && !DizRecusa(retorno);
}

bool ConfirmaCancelamento(const std::string &retorno) { return Confirma(retorno) || DizQueCancelou(retorno); }

bool EhNumero(const std::string &texto) { return TextoParaInteiro(texto) > 0; }

bool EhToken(const std::string &retorno) { return retorno.size() == 32 && retorno.find(' ') == std::string::npos; }

// The word that follows a label.
std::string PalavraApos(const std::string &texto, std::string_view rotulo)
{
    const std::size_t posicao = texto.find(rotulo);
    if (posicao == std::string::npos)
        return {};
    const std::string resto = Aparar(texto.substr(posicao + rotulo.size()));
    return resto.substr(0, resto.find_first_of(" \t\r\n"));
}

} // namespace

class TNFSeProviderPrescon
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Prescon, TNFSeR_Prescon, TNFSeXWebservicePrescon> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    // Each document is a list of one invoice; a batch is one list of all.
    std::string AjustarRpsParaLote(const std::string &rps) override { return "," + rps.substr(1, rps.size() - 2); }
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void PrepararGerarToken(TNFSeGerarTokenResponse &Response) override;
    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override;

private:
    // The text that a call returned, if it is the expected result. One that confirms nothing is the code of an error.
    std::string LerRetorno(TNFSeWebserviceResponse &Response, std::string_view resposta,
                           const TErroDoMotor &semResposta, bool (*esperado)(const std::string &));
};

void TNFSeProviderPrescon::Configuracao()
{
    TProviderCom::Configuracao();
    TConfigGeral &g = ConfigGeral;
    g.ModoEnvio = meLoteAssincrono;
    g.ConsultaLote = g.ConsultaNFSe = false;
    g.CancPreencherMotivo = true;
    g.FormatoArqEnvio = g.FormatoArqRecibo = tfaJson;
    g.Autenticacao.RequerLogin = g.Autenticacao.RequerChaveAutorizacao = true;
    TNFSeXServicosDispobilizados &servicos = g.ServicosDisponibilizados;
    servicos.EnviarLoteAssincrono = servicos.ConsultarRps = servicos.ConsultarFaixaNfse = true;
    servicos.CancelarNfse = servicos.GerarToken = true;
    ConfigSchemas.Validar = false;
}

std::string TNFSeProviderPrescon::LerRetorno(TNFSeWebserviceResponse &Response, std::string_view resposta,
                                             const TErroDoMotor &semResposta, bool (*esperado)(const std::string &))
{
    std::string resultado;
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        const TXmlNode no = NoOuFilho(raiz, resposta);
        const std::string retorno = TextoDaMensagem(Filho(no, "retorno"));
        if (!no)
            Response.Erros.New(semResposta);
        else if (esperado(retorno))
            resultado = retorno;
        else if (!retorno.empty() && !Confirma(retorno))
            Response.Erros.New(SemSegredos(retorno), Prescon::ObterDescricaoErro(retorno));
    });
    return resultado;
}

// ---------------------------------------------------------------- emission

void TNFSeProviderPrescon::GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params)
{
    Response.ModoEnvio = meLoteAssincrono; // the only call there is
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
        if (!EhNumero(nota.NFSe.Numero)) {
            Response.Erros.New(X999.Codigo, "Número da NFSe não informado. Utilize o ConsultarNFSePorFaixa para "
                                            "receber o próximo número do provedor.");
            return;
        }
    if (Conferir(Response, {{Emitente().WSChaveAutoriz.empty(), X125}}))
        Response.ArquivoEnvio = "[" + Params.Xml.substr(1) + "]";
}

void TNFSeProviderPrescon::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    const std::string retorno = LerRetorno(Response, "setInvoiceResponse", X202, Confirma);
    if (retorno.empty())
        return;
    DarPorConfirmado(Response); // the invoices went out with their numbers
    if (const std::string numero = PalavraApos(retorno, "Nota:"); EhNumero(numero))
        Response.NumeroNota = numero;
    Response.CodigoVerificacao = PalavraApos(retorno, "cod.Autenticação:");
    if (!Response.NumeroNota.empty() && !Response.CodigoVerificacao.empty())
        Response.Link = FAOwner.LinkNFSe(Response.NumeroNota, Response.CodigoVerificacao, {}, 0);
}

// ---------------------------------------------------------------- the query by range gives the next number

void TNFSeProviderPrescon::PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response)
{
    Conferir(Response, {{Emitente().WSChaveAutoriz.empty(), X125}});
}

void TNFSeProviderPrescon::TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response)
{
    Response.NumeroNota = LerRetorno(Response, "getNextInvoiceResponse", X213, EhNumero);
}

// ---------------------------------------------------------------- that by RPS downloads an invoice by its code

void TNFSeProviderPrescon::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (!Conferir(Response, {{Emitente().WSChaveAutoriz.empty(), X125}, {Response.CodigoVerificacao.empty(), X117}}))
        return;
    Method = "GET";
    Path = "?codigo=" + CodificarUrl(Response.CodigoVerificacao) + "&nome=xml";
}

void TNFSeProviderPrescon::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        const std::string numero = TextoDoFilho(TNFSeR_Prescon::Cabecalho(raiz), "numeroNota");
        if (!NumeroInformado(numero))
            return;
        // The document names no RPS, but an invoice has its number before it is sent.
        GuardarNfseRetornada(Response, {.Xml = raiz.OuterXml(),
                                        .NumeroNFSe = numero,
                                        .Nova = true, // the query was by code, not by RPS
                                        .Nota = FAOwner.NotasFiscais.FindByNFSe(numero)});
    });
}

// ---------------------------------------------------------------- cancellation and token

void TNFSeProviderPrescon::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                             {pedido.MotCancelamento.empty(), X110},
                             {Emitente().WSChaveAutoriz.empty(), X125},
                             {Emitente().InscMun.empty(), X129}}))
        return;
    TJsonValor json;
    json.Definir("im", Emitente().InscMun);
    json.Definir("numeroNota", pedido.NumeroNFSe);
    json.Definir("motivoCancelamento", pedido.MotCancelamento);
    Response.ArquivoEnvio = "[" + json.Json() + "]";
}

void TNFSeProviderPrescon::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    Response.RetCancelamento.MsgCanc = LerRetorno(Response, "setCancelNfeOnlyResponse", X209, ConfirmaCancelamento);
    Response.SucessoCanc = !Response.RetCancelamento.MsgCanc.empty();
}

void TNFSeProviderPrescon::PrepararGerarToken(TNFSeGerarTokenResponse &Response)
{
    if (Conferir(Response, {{Emitente().InscMun.empty(), X129}, {Emitente().WSSenha.empty(), X120}}))
        Response.ArquivoEnvio = Emitente().InscMun;
}

void TNFSeProviderPrescon::TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response)
{
    Response.Token = LerRetorno(Response, "getTokenResponse", X213, EhToken);
}

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPrescon>(TNFSeX &);

#include "nfse/layouts/proprios/DadosNota.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

namespace dadosnota {

std::string RepararJson(std::string_view resposta)
{
    TJsonValor json;
    if (TJsonValor::TentarLer(resposta, json))
        return std::string(resposta);
    const std::string texto = ApagarDeclaracaoXml(resposta);
    return TJsonValor::TentarLer(texto, json) ? texto : Trocar(texto, "\"}\"}", "\"}}");
}

void TProvedorJson::Configuracao()
{
    TNFSeProviderProprio::Configuracao();
    MimeType = "application/json";
    TConfigGeral &g = ConfigGeral;
    g.UseCertificateHTTP = g.Autenticacao.RequerCertificado = false;
    g.ConsultaNFSe = false;
    g.FormatoArqEnvio = g.FormatoArqRetorno = g.FormatoArqEnvioSoap = g.FormatoArqRetornoSoap = tfaJson;
    g.FormatoArqRecibo = g.FormatoArqNota = tfaJson;
    ConfigSchemas.Validar = false;
}

// Not the substitution of the XML layouts, which would miss its request to cancel.
void TProvedorJson::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    TNFSeXProvider::PrepararSubstituiNFSe(Response);
}

void TProvedorJson::LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response)
{
    const TJsonValor &erro = json["Message"];
    if (!erro.EhObjeto())
        return;
    std::string detalhes;
    for (const TJsonValor &detalhe : erro["DetailError"])
        detalhes.insert(0, detalhe.Texto() + "\r");
    Response.Erros.New(Trecho(erro["Code"].Texto(), 6, 3),
                       Aparar(erro["Message"].Texto() + "\r" + erro["MessageDev"].Texto()),
                       Aparar(erro["Detail"].Texto() + "\r" + erro["DetailDev"].Texto() + "\r" + detalhes));
}

void TProvedorJson::LerRespostaJson(TNFSeWebserviceResponse &Response,
                                    const std::function<void(const TJsonValor &)> &leitura)
{
    LerRetornoJson(Response, [&](const TJsonValor &json) {
        LerMensagemErro(json, Response);
        if (Response.Erros.Count() == 0)
            leitura(json);
    });
}

void TProvedorJson::RecusarSeTeste(TNFSeWebserviceResponse &Response, const std::string &mensagem)
{
    if (mensagem.find("AMBIENTE DE TESTE") == std::string::npos)
        return;
    Response.NumeroNota.clear();
    Response.DescSituacao = "ATENÇÃO! AMBIENTE DE TESTE PARA VALIDAÇÃO DE INTEGRAÇÃO.";
    Response.Erros.New(
        X999.Codigo, mensagem,
        "ENTRAR EM CONTATO COM A PREFEITURA PARA PEDIR A MUDANÇA PARA AMBIENTE EM PRODUÇÃO DO CNPJ DO EMISSOR");
}

TOperacoesWS TCliente::Operacoes() const
{
    TOperacoesWS o;
    o.Linhas = {{tmGerar}, {tmConsultarNFSePorRps}, {tmConsultarNFSe}, {tmCancelarNFSe}, {tmSubstituirNFSe}};
    o.Reparos = {RepararJson};
    return o;
}

void TProvedor::Configuracao()
{
    TProvedorJson::Configuracao();
    ConfigGeral.ModoEnvio = meUnitario;
    ConfigGeral.UseAuthorizationHeader = true;
    ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
}

void TProvedor::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (ConferirItens(Response)) // the description stands nowhere else
        TProvedorJson::PrepararEmitir(Response);
}

void TProvedor::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerRespostaJson(Response, [&](const TJsonValor &json) {
        Response.NumeroNota = json["DadosNfse"]["Numero"].Texto();
        RecusarSeTeste(Response, json["DadosNfse"]["Mensagem"].Texto());
    });
}

void TProvedor::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
        PrepararConsulta(Response, "?NumeroRps=", Response.NumeroRps);
}

void TProvedor::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    TratarRetornoConsulta(Response);
}

void TProvedor::PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
    if (Conferir(Response, {{numero.empty(), X108}}))
        PrepararConsulta(Response, "?NumeroNfse=", numero);
}

void TProvedor::TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    if (Response.InfConsultaNFSe.tpRetorno == trXml)
        TratarRetornoConsulta(Response);
}

void TProvedor::PrepararConsulta(TNFSeWebserviceResponse &Response, const std::string &chave, const std::string &numero)
{
    Method = "GET";
    Response.ArquivoEnvio = Path = chave + CodificarUrl(numero);
}

void TProvedor::TratarRetornoConsulta(TNFSeWebserviceResponse &Response)
{
    LerRespostaJson(Response, [&](const TJsonValor &json) {
        const TJsonValor &dados = json["DadosNfse"];
        const std::string numero = dados["NumeroNfse"].Texto();
        if (!NumeroInformado(numero))
            return;
        const std::string rps = dados["Rps"]["Numero"].Texto();
        Response.SerieNota = dados["Rps"]["Serie"].Texto();
        Response.Data = dados["DataEmissao"].DataHora();
        Response.Protocolo = dados["CodigoValidacao"].Texto();
        Response.Situacao = dados["SituacaoNfse"].Texto();
        Response.NumeroLote = rps;
        const bool cancelada = Response.Situacao == "2";
        Response.DescSituacao = cancelada ? "Cancelada" : "Normal";
        if (cancelada)
            Response.DataCanc = dados["Cancelamento"]["Data"].DataHora().SomenteData();

        // A series with letters went out as 0.
        const TNotaFiscal &nota =
            GuardarNfseRetornada(Response, {.Xml = Response.ArquivoRetorno,
                                            .NumeroNFSe = numero,
                                            .NumeroRps = rps,
                                            .SerieRps = NumeroInformado(Response.SerieNota) ? Response.SerieNota : ""});
        LerAnexos(dados, nota.NFSe, Response);
    });
}

std::string TProvedor::PedidoDeCancelamento(const TInfCancelamento &pedido, const std::string &substituta) const
{
    const std::int64_t inscricao = TextoParaInteiro(SoNumeros(Emitente().InscMun));
    TJsonValor json;
    json.Definir("Numero", TextoParaInteiro(pedido.NumeroNFSe));
    if (!substituta.empty())
        json.Definir("Substituta", TextoParaInteiro(substituta));
    json.Definir("Cancelamento", TJsonValor().Definir("Motivo", pedido.MotCancelamento));
    json.Definir("Prestador", TJsonValor().Definir("InscricaoMunicipal", inscricao));
    return TJsonValor().Definir("DadosNota", std::move(json)).Json();
}

void TProvedor::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.MotCancelamento.empty(), X110}}))
        Response.ArquivoEnvio = PedidoDeCancelamento(pedido);
}

void TProvedor::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerRespostaJson(Response, [&](const TJsonValor &json) {
        Response.NumeroNota = json["DadosNfse"]["Numero"].Texto();
        Response.DataCanc = json["DadosNfse"]["DataCancelamento"].DataHora().SomenteData();
        Response.SucessoCanc = NumeroInformado(Response.NumeroNota) || !Response.DataCanc.Vazia();
    });
}

} // namespace dadosnota

#include "nfse/providers/SigISSWeb/SigISSWeb.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/proprios/CTAConsult.h"

namespace {

// A success comes in the list of errors, written in more than one way.
bool DizConcluida(const std::string &texto)
{
    return SoLetrasENumeros(RemoverAcentos(texto), true).find("OPERACAOCONCLUIDACOMSUCESSO") != std::string::npos;
}

} // namespace

class TNFSeXWebserviceSigISSWeb : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmGerarToken}, {tmGerar}, {tmConsultarNFSePorRps}, {tmCancelarNFSe}};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha, RetirarPrefixos,
                     EscaparEComercial};
        return o;
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        if (Metodo != tmGerarToken)
            cabecalhos.AddHeader("Authorization", FPDFeOwner.WebService.GerarToken.Token);
    }

    // Plain text, as the token is, becomes a message.
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        const std::string texto = Aparar(ApagarDeclaracaoXml(resposta));
        return TNFSeXWebserviceRest::TratarXmlRetornado(TemMarcacaoXml(texto) ? texto : ListaDeMensagem(texto));
    }
};

class TNFSeProviderSigISSWeb
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_SigISSWeb, TNFSeR_SigISSWeb, TNFSeXWebserviceSigISSWeb> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.CancPreencherMotivo = true;
        ConfigGeral.QuebradeLinha = "|";
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarUnitario = s.GerarToken = s.ConsultarRps = s.CancelarNfse = true;
        Codigos.Usar(ctaconsult::CodigosTributacao);
        SetXmlNameSpace("");
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    void PrepararGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        Response.Clear();
        const TEmitenteConfNFSe &emitente = Emitente();
        if (!ConferirLogin(Response))
            return;
        Response.ArquivoEnvio = TJsonValor()
                                    .Definir("login", SoLetrasENumeros(emitente.WSUser, true)) // the CPF or CNPJ
                                    .Definir("senha", emitente.WSSenha)
                                    .Json();
        DefinirPedido("POST", "rest/login");
    }

    std::string FormaDeEnvio(const std::string &rps) override
    {
        return R"(<?xml version="1.0" encoding="ISO-8859-1"?>)" + ApagarDeclaracaoXml(rps);
    }

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (!ConferirQuantidade(Response))
            return;
        Response.ArquivoEnvio = FormaDeEnvio(MontarListaRps(false));
        DefinirPedido("POST", "rest/nfes", "text/xml");
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.SerieRps.empty(), X103}}))
            DefinirPedido("GET", "rest/nfes/pegaxml/" + CodificarUrl(Response.NumeroRps) + "/serierps/" +
                                     CodificarUrl(Response.SerieRps));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                {pedido.SerieNFSe.empty(), X112},
                                {pedido.MotCancelamento.empty(), X110}}))
            DefinirPedido("GET", "rest/nfes/cancela/" + CodificarUrl(pedido.NumeroNFSe) + "/serie/" +
                                     CodificarUrl(pedido.SerieNFSe) + "/motivo/" +
                                     CodificarUrl(pedido.MotCancelamento));
    }

    // ------------------------------------------------------------ answers

    bool VerificarErro(const std::string &, const std::string &mensagem, const std::string &) const override
    {
        return !DizConcluida(mensagem);
    }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        LerMensagens(FilhoOuProprio(raiz, "erros"), Response, "erro");
        TProviderCom::ProcessarMensagemErros(raiz, Response); // a plain answer
    }

    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        const std::string texto = Aparar(ConteudoDoElemento(Response.ArquivoRetorno, "Mensagem", false, true, true));
        if (Response.RespStatusCode < 300 && texto.find("Bearer") != std::string::npos)
            Response.Token = texto;
        else
            LerResposta(Response, [](TXmlNode) {});
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { LerNota(raiz, Response); });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            LerNota(raiz, Response);
            if (Cancelada(raiz))
                Response.Cancelamento = {TextoParaData(TextoDoFilho(raiz, "data_canc")),
                                         TextoDoFilho(raiz, "motivo_canc")};
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) { // a bare text may confirm
            Response.Protocolo = TextoDoFilho(raiz, "protocolo");
            Response.Situacao = TextoDoFilho(raiz, "codigoStatus");
            ProcessarMensagemErros(raiz, Response);
            const bool recusada = TextoParaInteiro(Response.Situacao) >= 300;
            if (!recusada && (NumeroInformado(Response.Situacao) || Cancelada(raiz) || DizConcluida(raiz.Content())))
                DarPorConfirmado(Response);
        });
    }

private:
    void DefinirPedido(const char *metodo, std::string caminho, const char *tipo = "application/json")
    {
        Method = metodo;
        Path = std::move(caminho);
        MimeType = tipo;
    }

    static bool Cancelada(TXmlNode nota) { return TextoDoFilho(nota, "cancelada") == "S"; }

    void LerNota(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        const std::string numero = TextoDoFilho(raiz, "numero_nf");
        if (!NumeroInformado(numero))
            return;
        // Beside an error it may be that of a refused request: there the words decide.
        Response.NumeroNota = numero;
        Response.Data = TextoParaData(TextoDoFilho(raiz, "data_emissao"));
        if (Response.Erros.Count() == 0)
            GuardarNfseRetornada(Response,
                                 {raiz.OuterXml(), numero, TextoDoFilho(raiz, "rps"), TextoDoFilho(raiz, "serie_rps")});
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigISSWeb>(TNFSeX &);

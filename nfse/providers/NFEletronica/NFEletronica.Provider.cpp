#include "nfse/providers/NFEletronica/NFEletronica.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

// The number stands before the word "EMITIDA", else after it. Dates may follow.
std::string NumeroEmitido(std::string_view texto, std::size_t emitida)
{
    constexpr std::string_view Algarismos = "0123456789";
    std::size_t inicio = texto.find_first_of(Algarismos, emitida);
    if (const std::size_t ultimo = texto.substr(0, emitida).find_last_of(Algarismos); ultimo != texto.npos)
        inicio = texto.find_last_not_of(Algarismos, ultimo) + 1;
    if (inicio == texto.npos)
        return {};
    return std::string(texto.substr(inicio, texto.find_first_not_of(Algarismos, inicio) - inicio));
}

class TNFSeXWebserviceNFEletronica : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string credenciais =
            "<ws:token_nick>{chave}</ws:token_nick><ws:token_pass>{autorizacao}</ws:token_pass>";
        TOperacoesWS o;
        o.Linhas = {
            {tmRecepcionar, "UploadArquivo"},     {tmConsultarNFSePorRps, "Consulta_Ref_Detalhe"},
            {tmConsultarNFSe, "ConsultaXmlNota"}, {tmConsultarLinkNFSe, "Consulta_Link"},
            {tmCancelarNFSe, "Cancela_NFe"},
        };
        o.Corpo = GrupoXml("ws:{op}", "{msg}" + credenciais);
        o.Linha(tmRecepcionar)->Corpo = GrupoXml("ws:{op}", "<ws:doc>{msg}</ws:doc>" + credenciais);
        o.Linha(tmConsultarNFSe)->Corpo = GrupoXml("ws:{op}", credenciais + "{msg}");
        o.SoapAction = "{ns}/";
        o.Acao = "{acao}{op}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderNFEletronica : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_NFEletronica, TNFSeR_NFEletronica,
                                                      TNFSeXWebserviceNFEletronica> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        TConfigGeral &g = ConfigGeral;
        g.PrefixoIdLote.clear();
        g.UseCertificateHTTP = g.Autenticacao.RequerCertificado = false;
        g.Autenticacao.RequerChaveAcesso = g.Autenticacao.RequerChaveAutorizacao = true;
        g.NumMaxRpsEnviar = 1; // the answer is a bare number
        g.ConsultaSitLote = g.ConsultaLote = g.ConsultaNFSe = false;
        g.ServicosDisponibilizados.ConsultarSituacao = g.ServicosDisponibilizados.ConsultarLote = false;
        g.ServicosDisponibilizados.ConsultarLinkNfse = true;
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response, TNFSeParamsResponse &) override
    {
        Response.ArquivoEnvio = Elemento("ws:referencia", Response.NumeroRps);
    }

    void GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &) override
    {
        const std::string numero = SoNumeros(Response.InfConsultaNFSe.NumeroIniNFSe);
        if (Conferir(Response, {{numero.empty(), X105}}))
            Response.ArquivoEnvio = Elemento("ws:numNota", numero);
    }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.NumeroRps == 0, X102}}))
            Response.ArquivoEnvio =
                Elemento("ws:referencia", std::to_string(pedido.NumeroRps)) + Elemento("ws:num_NF", pedido.NumeroNFSe);
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        Response.ArquivoEnvio = Elemento("ws:nNF", pedido.NumeroNFSe) + Elemento("ws:motivo", pedido.MotCancelamento);
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerTexto(Response, "UploadArquivoResult", [&](const std::string &texto) {
            const std::int64_t numero = TextoParaInteiro(texto);
            if (numero > 0)
                Response.NumeroNota = std::to_string(numero);
            return numero > 0;
        });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerTexto(Response, "Consulta_Ref_DetalheResult", [&](const std::string &texto) {
            // What follows the word is a remark: taken for a refusal, it would have the RPS sent again.
            const std::size_t emitida = texto.find("EMITIDA");
            if (emitida == std::string::npos || NegaOuAdia(texto.substr(0, emitida)))
                return false;
            Response.NumeroNota = NumeroEmitido(texto, emitida);
            Response.Situacao = texto;
            return true;
        });
    }

    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode nfse : Filhos(Filho(Filho(raiz, "ConsultaXmlNotaResult"), "XML"), "NFSE")) {
                const TXmlNode nf = Filho(nfse, "NF");
                const std::string numero = TextoDoFilho(nf, "Numero");
                if (!NumeroInformado(numero))
                    continue;
                GuardarNfseRetornada(Response, {nfse.OuterXml(), numero, TextoDoFilho(nf, "Referencia")});
            }
        });
    }

    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        LerTexto(Response, "Consulta_LinkResult", [&](const std::string &texto) {
            if (!texto.starts_with("http://") && !texto.starts_with("https://") && !texto.starts_with("www."))
                return false;
            Response.Link = texto;
            return true;
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerTexto(Response, "Cancela_NFeResult", [&](const std::string &texto) {
            if (!DizQueCancelou(texto))
                return false;
            Response.SucessoCanc = true;
            Response.RetCancelamento.MsgCanc = texto;
            return true;
        });
    }

private:
    // Most answers are one text: whatever is not understood as the result is the error.
    void LerTexto(TNFSeWebserviceResponse &Response, std::string_view nome,
                  const std::function<bool(const std::string &texto)> &entender)
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode resultado = Filho(raiz, nome);
            ProcessarMensagemErros(resultado, Response);
            const std::string texto = Aparar(resultado.Content());
            if (Response.Erros.Count() == 0 && !texto.empty() && !entender(texto))
                DarPorRecusado(Response, TextoDaMensagem(resultado));
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderNFEletronica>(TNFSeX &);

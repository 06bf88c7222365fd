#include "nfse/providers/eGoverneISS/eGoverneISS.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"

#include <map>

namespace {

// The service tells the code of a batch only at the end of a sentence.
std::string CodigoDoLote(const std::string &mensagem)
{
    constexpr const char *Algarismos = "0123456789";
    std::string codigo = UltimosCaracteres(mensagem, 20);
    codigo.erase(codigo.find_last_of(Algarismos) + 1);
    return codigo.substr(codigo.find_last_not_of(Algarismos) + 1);
}

// Each answer has its own names for an invoice and for its code and link.
struct TNomesDaNota {
    std::string_view Nota, Codigo, Link;
};

void LerNotas(TXmlNode lista, const TNomesDaNota &nomes, TNFSeWebserviceResponse &Response)
{
    for (const TXmlNode no : Filhos(lista, nomes.Nota)) {
        if (const std::string erro = TextoDoFilho(no, "MensagemErro"); !erro.empty())
            Response.Erros.New("", erro);
        TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
        Response.NumeroNota = resumo.NumeroNota = TextoDoFilho(no, "Numero");
        Response.CodigoVerificacao = resumo.CodigoVerificacao = TextoDoFilho(no, nomes.Codigo);
        Response.Link = resumo.Link = RepararLink(TextoDoFilho(no, nomes.Link));
    }
}

class TNFSeXWebserviceeGoverneISS : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string contratos = "http://schemas.datacontract.org/2004/07/Eissnfe.";
        TOperacoesWS o;
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<tem:{op}><tem:request>{msg}</tem:request></tem:{op}>";
        o.Acao = "{ns}INotaFiscalEletronicaServico/{op}";
        o.Declaracoes = {"xmlns:tem=\"{ns}\"", "xmlns:eis=\"" + contratos + "Negocio.WebServices.Mensagem\"",
                         "xmlns:eis1=\"" + contratos + "Dominio.DataTransferObject.Prestador\"",
                         "xmlns:eis2=\"" + contratos + "Dominio.DataTransferObject.Contribuinte\""};
        o.Reparos = {RetirarPrefixos};
        o.Linhas = {
            {tmRecepcionar, "RTC_EmitirNFELote"},   {tmGerar, "RTC_EmitirNFE"},
            {tmConsultarLote, "RTC_ConsultarLote"}, {tmConsultarNFSePorRps, "RTC_ConsultarNFE"},
            {tmCancelarNFSe, "Cancelar"},
        };
        return o;
    }
};

} // namespace

class TNFSeProvidereGoverneISS
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_eGoverneISS, TNFSeR_eGoverneISS, TNFSeXWebserviceeGoverneISS> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Identificador.clear();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.Autenticacao = {.RequerCertificado = false, .RequerChaveAcesso = true};
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;

        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.EnviarUnitario = s.ConsultarLote = s.ConsultarRps = s.CancelarNfse = true;

        ConfigMsgDados.Prefixo = "eis";
        ConfigMsgDados.UsarNumLoteConsLote = true;
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    std::string AjustarRpsParaLote(const std::string &rps) override
    {
        const bool lote = FAOwner.WebService.Emite.ModoEnvio == meLoteAssincrono;
        return GrupoXml(lote ? "eis1:NotaFiscalLote_RTC_DTO" : "eis:NotaFiscal_RTC", ConteudoDaRaiz(rps));
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        FLoteEnviado = Response.NumeroLote;
        FCodigos[FLoteEnviado].clear(); // without an answer nobody knows it
        const std::string contato = Elemento("eis1:EmailContato", Emitente().DadosEmitente.Email);
        Response.ArquivoEnvio =
            Response.ModoEnvio == meLoteAssincrono
                ? GrupoXml("eis:Notas", Chave("eis1") + contato + GrupoXml("eis1:Notas", Params.Xml))
                : Params.Xml;
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        // The service knows a batch by its own code only: the number of one that was sent may be that of another
        // company.
        const std::string &pedido = Response.NumeroLote.empty() ? FLoteEnviado : Response.NumeroLote;
        const auto enviado = FCodigos.find(pedido);
        const std::string codigo = enviado == FCodigos.end() ? pedido : enviado->second;
        if (Conferir(Response, {{codigo.empty(), X111}}))
            Response.ArquivoEnvio = Chave("eis") + Elemento("eis:CodigoLote", codigo);
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
            Response.ArquivoEnvio = Chave("eis") + Elemento("eis:NumeroReciboUnico", Response.NumeroRps);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfCancelamento.NumeroNFSe;
        const bool teste = FAOwner.Configuracoes.WebServices.AmbienteCodigo() == 2;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Chave("eis") + Elemento("eis:Homologacao", teste ? "true" : "false") +
                                    Elemento("eis:NumeroNota", numero);
    }

    // ------------------------------------------------------------ answers

    // Each result says for itself whether it is one.
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        for (const TXmlNode resultado : raiz.NodeList()) {
            if (!resultado.LocalName().ends_with("Result"))
                continue;
            if (TextoDoFilho(resultado, "Erro") != "false") {
                const std::string erro = TextoDoFilho(resultado, {"MensagemErro", "Mensagem"});
                DarPorRecusado(Response, erro.empty() ? "Ocorreu um erro, sem retorno do provedor" : erro);
            } else if (const std::string aviso = TextoDoFilho(resultado, "Mensagem"); !aviso.empty()) {
                Response.Alertas.New("", aviso);
            }
        }
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        const bool lote = Response.ModoEnvio == meLoteAssincrono;
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode resultado = Filho(raiz, lote ? "RTC_EmitirNFELoteResult" : "RTC_EmitirNFEResult");
            if (lote && resultado) {
                DarPorConfirmado(Response); // unless its "Erro" is "false", there is an error by now
                if (Response.Alertas.Count() > 0) {
                    Response.NumeroLote = FCodigos[FLoteEnviado] = CodigoDoLote(Response.Alertas.Items[0].Descricao);
                    for (TNotaFiscal &nota : FAOwner.NotasFiscais) // where it outlives the program
                        nota.NFSe.NumeroLote = Response.NumeroLote;
                }
            }
            LerNotas(resultado, {"NotaFiscalGerada", "Autenticador", "Link"}, Response);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            LerNotas(Filho(Filho(raiz, "RTC_ConsultarLoteResult"), "NotasGeradas"),
                     {"NotaFiscalLoteGeradaDTO", "Autenticador", "Link"}, Response);
        });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            LerNotas(Filho(Filho(raiz, "RTC_ConsultarNFEResult"), "NotasGeradas"),
                     {"NotaFiscalConsultaDTO", "CodigoAutenticidade", "LinkNFE"}, Response);
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.SucessoCanc = TextoDoFilho(Filho(raiz, "CancelarResult"), "Erro") == "false";
        });
    }

private:
    std::string Chave(const std::string &prefixo) const
    {
        return Elemento(prefixo + ":ChaveAutenticacao", Emitente().WSChaveAcesso);
    }

    std::string FLoteEnviado;                    // the caller's own number of the last batch
    std::map<std::string, std::string> FCodigos; // what the service calls each batch, by that number
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvidereGoverneISS>(TNFSeX &);

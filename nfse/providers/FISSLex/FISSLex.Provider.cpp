#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_FISSLex : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        NrOcorrOutrasInformacoes = 0;
    }
};

// The batch and the cancellation travel whole, as text; the queries as elements, without their root.
bool VaiComoTexto(TMetodo metodo) { return metodo == tmRecepcionar || metodo == tmCancelarNFSe; }

class TNFSeXWebserviceFISSLex : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Acao = "FISS-LEXaction/AWS_{OP}.Execute";
        o.Declaracoes = {"xmlns:fiss=\"FISS-LEX\""};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags};
        o.Linhas = {
            {.Metodo = tmRecepcionar, .Op = "RecepcionarLoteRps", .Op2 = "Enviarloterpsenvio"},
            {.Metodo = tmConsultarSituacao, .Op = "ConsultarSituacaoLoteRps", .Op2 = "Consultarsituacaoloterpsenvio"},
            {.Metodo = tmConsultarLote, .Op = "ConsultaLoteRps", .Op2 = "Consultarloterpsenvio"},
            {.Metodo = tmConsultarNFSePorRps, .Op = "ConsultaNfsePorRps", .Op2 = "Consultarnfserpsenvio"},
            {.Metodo = tmConsultarNFSe, .Op = "ConsultaNfse", .Op2 = "Consultarnfseenvio"},
            {.Metodo = tmCancelarNFSe, .Op = "CancelarNfse", .Op2 = "Cancelarnfseenvio"},
        };
        o.Corpo =
            GrupoXml("fiss:WS_{op}.Execute", GrupoXml("fiss:{op2}", VaiComoTexto(Metodo) ? "{msg:texto}" : "{msg}"));
        o.Linha(tmRecepcionar)->Retorno = {"Enviarloterpsresposta", "EnviarLoteRpsResposta"};
        o.Linha(tmCancelarNFSe)->Retorno = {"Cancelarnfseresposta", "CancelarNfseResposta"};
        return o;
    }

    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        return VaiComoTexto(metodo) ? msg : ConteudoDaRaiz(msg);
    }
};

} // namespace

class TNFSeProviderFISSLex
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_FISSLex, TNFSeR_ABRASFv1, TNFSeXWebserviceFISSLex> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigAssinar.LoteRps = true;
    }

protected:
    // The invoices of a query stand in an element of their own, beside its messages.
    int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada,
                     const TErroDoMotor &semLista) override
    {
        for (const char *nome : {"Consultarloterpsresposta", "Consultarnfserpsresposta", "Consultarnfseresposta"})
            if (const TXmlNode resposta = Filho(no, nome); Filho(resposta, "ListaNfse") || Filho(resposta, "CompNfse"))
                no = resposta;
        return TProviderCom::LerListaNfse(no, Response, listaEsvaziada, semLista);
    }

    // The messages may stand in the element of the situation or beside it.
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode resposta = FilhoOuProprio(raiz, "Consultarsituacaoloterpsresposta");
            ProcessarMensagemErros(resposta, Response);
            LerSituacao(resposta, Response);
        });
    }

    // A message does not mean that the batch has failed: the service tells its situation beside it.
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        TComMensagensABRASF::TratarRetornoConsultaLoteRps(Response);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFISSLex>(TNFSeX &);

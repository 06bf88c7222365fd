#include "nfse/providers/ISSFortaleza/ISSFortaleza.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/layouts/abrasf/MensagensV03.h"

namespace {

class TNFSeXWebserviceISSFortaleza : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const auto corpo = [](const std::string &operacao, const std::string &cabecalho) {
            return GrupoXml("ns1:" + operacao, cabecalho + "<{op2}>{msg:texto}</{op2}>", " xmlns:ns1=\"{ns}\"");
        };
        const std::string cabecalho = "<Cabecalho>{cab:texto}</Cabecalho>";
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = "http://producao.issfortaleza.com.br"; // in the test environment too
        o.Corpo = corpo("{op}V4", cabecalho);
        o.Linha(tmConsultarSituacao)->Corpo = corpo("{op}V3", cabecalho);
        o.Linha(tmCancelarNFSe)->Corpo = corpo("{op}", "");
        o.Retorno = {"{resposta}", "{resposta}"}; // the parameter has the name of the document in it
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha,
                     RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderISSFortaleza : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSFortaleza, TNFSeR_ISSFortaleza,
                                                      TNFSeXWebserviceISSFortaleza> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        UsarMensagensV03(*this, NS_GINFES);
        ConfigMsgDados.Prefixo = "ns3";
        ConfigMsgDados.PrefixoTS = "ns4";
        ConfigSchemas.Recepcionar = "servico_enviar_lote_rps_envio_v04.xsd";

        // The cancellation is still that of version 2.
        ConfigMsgDados.CancelarNFSe = {std::string(NS_GINFES) + "servico_cancelar_nfse_envio", "Prestador",
                                       "CancelarNfseEnvio"};
        ConfigSchemas.CancelarNFSe = "servico_cancelar_nfse_envio_v02.xsd";
        ConfigAssinar.CancelarNFSe = true;
    }

protected:
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfCancelamento.NumeroNFSe;
        if (!Conferir(Response, {{Aparar(numero).empty(), X108}}))
            return;
        TNFSeParamsResponse Params = NovosParams(tmCancelarNFSe, Response, ConfigMsgDados.CancelarNFSe);
        Params.NameSpace = Trocar(Params.NameSpace, "_v03.xsd", "");
        Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmCancelarNFSe, "Prestador", Params) +
                                                 FilhoDaRaiz(Params, "NumeroNfse", ValorXml(numero)));
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        TProviderCom::TratarRetornoCancelaNFSe(Response);
        TRetCancelamento &r = Response.RetCancelamento;
        r.Sucesso = r.DataHora.Vazia() ? "False" : "True";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSFortaleza>(TNFSeX &);

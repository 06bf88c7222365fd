#include "nfse/providers/Betha/Betha.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

const std::string DeclaracaoNs3 = " xmlns:ns3=\"" + std::string(NS_BETHA) + "\"";

constexpr TCodigo<TnfseCondicaoPagamento> CodigosCondicaoPag[] = {
    {cpAVista, "A_VISTA"},
    {cpNaApresentacao, "NA_APRESENTACAO"},
    {cpAPrazo, "A_PRAZO"},
    {cpCartaoDebito, "CARTAO_DEBITO"},
    {cpCartaoCredito, "CARTAO_CREDITO"},
};

// Some cities have another dialect of the service: the root in the default namespace, answers below "return".
bool SubVersao1(const TConfigGeral &c) { return SubVersao(c) == 1; }

class TNFSeXWebserviceBetha : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.Retorno = {"{resposta}"};
        if (SubVersao1(Provedor().ConfigGeral))
            for (const TMetodo metodo : {tmConsultarLote, tmConsultarSituacao, tmConsultarNFSePorRps})
                o.Linha(metodo)->Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarPrefixos, LimparQuebrasDeLinha,
                     // The service's own spelling.
                     [](std::string_view t) { return Trocar(t, "CancelarNfseReposta", "CancelarNfseResposta"); }};
        return o;
    }
};

} // namespace

class TNFSeProviderBetha
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Betha, TNFSeR_Betha, TNFSeXWebserviceBetha> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.DetalharServico = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        Codigos.Usar(CodigosCondicaoPag);
        SetXmlNameSpace(NS_BETHA);
        ConfigMsgDados.XmlRps.xmlns.clear();
        if (SubVersao1(ConfigGeral)) {
            SetSchema("nfse_betha_v01.xsd");
            return;
        }
        ConfigMsgDados.ConsultarNFSeRps.DocElemento = "ConsultarNfsePorRpsEnvio";
        SetSchema("***");
        ConfigSchemas.Recepcionar = "servico_enviar_lote_rps_envio_v01.xsd";
        ConfigSchemas.ConsultarSituacao = "servico_consultar_situacao_lote_rps_envio_v01.xsd";
        ConfigSchemas.ConsultarLote = "servico_consultar_lote_rps_envio_v01.xsd";
        ConfigSchemas.ConsultarNFSeRps = "servico_consultar_nfse_rps_envio_v01.xsd";
        ConfigSchemas.ConsultarNFSe = "servico_consultar_nfse_envio_v01.xsd";
        ConfigSchemas.CancelarNFSe = "servico_cancelar_nfse_envio_v01.xsd";
    }

protected:
    // Only the root of a message carries the prefix.
    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &Response, TNFSeParamsResponse &Params) override
    {
        TProviderCom::AjustarParams(metodo, Response, Params);
        if (SubVersao1(ConfigGeral))
            return;
        Params.TagEnvio = "ns3:" + Params.TagEnvio;
        Params.NameSpace = DeclaracaoNs3;
    }

    // The request is signed before it gets its root, and its signature holds in that text only.
    void AssinarCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        if (SubVersao1(ConfigGeral)) {
            TProviderCom::AssinarCancelaNFSe(Response);
            return;
        }
        Response.ArquivoEnvio = ConteudoDaRaiz(Response.ArquivoEnvio);
        TProviderCom::AssinarCancelaNFSe(Response);
        Response.ArquivoEnvio = GrupoXml("ns3:CancelarNfseEnvio", Response.ArquivoEnvio, DeclaracaoNs3);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBetha>(TNFSeX &);

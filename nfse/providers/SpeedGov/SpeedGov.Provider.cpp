#include "nfse/providers/SpeedGov/SpeedGov.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

const std::string Ns = "http://ws.speedgov.com.br/";

class TNFSeXWebserviceSpeedGov : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = NS_ABRASF_V1_XSD;
        o.Corpo = "<nfse:{op}><header>{cab:cdata}</header><parameters>{msg:cdata}</parameters></nfse:{op}>";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Linha(tmRecepcionar)->Resposta = "RecepcionarLoteRpsResposta";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderSpeedGov
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_SpeedGov, TNFSeR_SpeedGov, TNFSeXWebserviceSpeedGov> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Particularidades.AtendeReformaTributaria = true;
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        Codigos.Usar(RegimesComNenhum);
        ConfigMsgDados.DadosCabecalho =
            "<cabecalho xmlns=\"" + Ns +
            "cabecalho_v1.xsd\" versao=\"1\"><versaoDados xmlns=\"\">1</versaoDados></cabecalho>";
        SetSchema("***");
        DefinirMensagens(Ns, {{tmRecepcionar, "enviar_lote_rps_envio_v1.xsd"},
                              {tmConsultarSituacao, "consultar_situacao_lote_rps_envio_v1.xsd"},
                              {tmConsultarLote, "consultar_lote_rps_envio_v1.xsd"},
                              {tmConsultarNFSePorRps, "consultar_nfse_rps_envio_v1.xsd"},
                              {tmConsultarNFSe, "consultar_nfse_envio_v1.xsd"},
                              {tmCancelarNFSe, "cancelar_nfse_envio_v1.xsd"}});
    }

protected:
    // Only the root of a message stands in its namespace.
    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &Response, TNFSeParamsResponse &Params) override
    {
        TProviderCom::AjustarParams(metodo, Response, Params);
        Params.NameSpace2 = " xmlns=\"\"";
        if (metodo == tmConsultarSituacao || metodo == tmConsultarLote || metodo == tmConsultarNFSe)
            Params.NameSpace += " xmlns:tipos=\"" + Ns + "tipos_v1.xsd\"";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSpeedGov>(TNFSeX &);

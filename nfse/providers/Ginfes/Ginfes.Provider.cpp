#include "nfse/providers/Ginfes/Ginfes.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/layouts/abrasf/MensagensV03.h"

namespace {

constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snSim, "1"}, {snNao, ""}, {snNao, "0"}, {snNao, "2"}};

class TNFSeXWebserviceGinfes : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string conteudo = "<arg0>{cab:texto}</arg0><arg1>{msg:texto}</arg1></ns1:{op}V3>";
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = Provedor().ConfigGeral.Ambiente == taHomologacao ? "http://homologacao.ginfes.com.br"
                                                                       : "http://producao.ginfes.com.br";
        o.Corpo = "<ns1:{op}V3 xmlns:ns1=\"{ns}\">" + conteudo;
        o.Retorno = {"return", "{resposta}"};
        o.Linha(tmCancelarNFSe)->Corpo = "<ns1:{op}V3>" + conteudo;
        o.Linha(tmCancelarNFSe)->Declaracoes = {"xmlns:ns1=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml,
                     // The query by RPS is answered with the name of the other query's document.
                     [](std::string_view texto) {
                         return texto.find("ns1:ConsultarNfsePorRpsV3Response") == std::string_view::npos
                                    ? std::string(texto)
                                    : Trocar(texto, "ns3:ConsultarNfseResposta", "ns3:ConsultarNfseRpsResposta");
                     },
                     RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderGinfes
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Ginfes, TNFSeR_Ginfes, TNFSeXWebserviceGinfes> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\n";
        Codigos.Usar(CodigosSimNao);
        UsarMensagensV03(*this, NS_GINFES);
        ConfigMsgDados.Prefixo = "ns3";
        ConfigMsgDados.PrefixoTS = "ns4";
        ConfigAssinar.CancelarNFSe = true;
        ConfigSchemas.Validar = false;
    }

protected:
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const PreservarConfiguracao guarda(*this);
        ConfigMsgDados.Prefixo.clear();
        ConfigMsgDados.PrefixoTS.clear();
        TProviderCom::PrepararCancelaNFSe(Response);
    }

    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &Response, TNFSeParamsResponse &Params) override
    {
        TProviderCom::AjustarParams(metodo, Response, Params);
        if (metodo != tmCancelarNFSe)
            return;
        Params.NameSpace += " xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\""
                            " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\"";
        Params.NameSpace2 = " xmlns=\"\"";
        Params.IdAttr = " xmlns=\"" + ConfigMsgDados.XmlRps.xmlns + "\"";
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        std::string &codigo = Response.InfCancelamento.CodCancelamento;
        codigo = ZerosAEsquerda(std::to_string(TextoParaInteiro(codigo, 1)), 4);
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGinfes>(TNFSeX &);

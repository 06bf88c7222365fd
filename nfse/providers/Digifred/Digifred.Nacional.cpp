#include "nfse/layouts/national/PadraoNacional.Variantes.h"

class TNFSeXWebserviceDigifredAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComNacionais(
            {.NameSpace = std::string(NsNacional) + "/wsdl",
             .SoapAction = "",
             .Corpo = "<tns:{op}><tns:param>{msg:cdata}</tns:param></tns:{op}>",
             .Acao = "{acao}{op}",
             .Declaracoes = {"xmlns:tns=\"{ns}\""},
             .Linhas = {{tmGerar, "GerarNfse"}, {tmEnviarEvento, Substitui() ? "SubstituirNfse" : "CancelarNfse"}}});
    }
    std::string AjustarDados(TMetodo, const std::string &msg) const override { return msg; }
};

class TNFSeW_DigifredAPIPropria : public TNFSeW_NFSeInteira {
public:
    using TNFSeW_NFSeInteira::TNFSeW_NFSeInteira;
    void Configuracao() override
    {
        TNFSeW_NFSeInteira::Configuracao();
        IDNFSeVazio = IDDPSVazio = true;
    }
};

// Nothing is signed: the city's system does that.
class TNFSeProviderDigifredAPIPropria : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_DigifredAPIPropria,
                                                            TNFSeR_NFSeInteira, TNFSeXWebserviceDigifredAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigMsgDados.XmlRps.InfElemento = "infNFSe";
        ConfigMsgDados.XmlRps.DocElemento = "NFSe";
        ConfigAssinar.RpsGerarNFSe = ConfigAssinar.EnviarEvento = false;
    }

protected:
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &pedido) const override { return EventoComNumero(pedido); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDigifredAPIPropria>(TNFSeX &);

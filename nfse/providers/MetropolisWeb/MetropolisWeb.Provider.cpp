#include "nfse/providers/MetropolisWeb/MetropolisWeb.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceMetropolisWeb : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = "http://impl.endpoint.nfse.ws.webservicenfse.edza.com.br/";
        o.Corpo = "<end:{op}><{op}Request><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></{op}Request></end:{op}>";
        o.Declaracoes = {"xmlns:end=\"{ns}\""};
        o.Retorno = {"{op}Response", "outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderMetropolisWeb
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_MetropolisWeb, TNFSeR_ABRASFv1, TNFSeXWebserviceMetropolisWeb> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "&#xd;";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Identificador = "id";
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderMetropolisWeb>(TNFSeX &);

#include "nfse/providers/SimplISS/SimplISS.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

const std::string NsServico = "http://www.sistema.com.br/Sistema.Ws.Nfse";
const std::string NsDocumentos = "http://www.sistema.com.br/Nfse/arquivos/nfse_3.xsd";

class TNFSeXWebserviceSimplISS : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.Corpo = "<sis:{op}><sis:{op2}>{msg}</sis:{op2}>"
                  "<sis:pParam><sis1:P1>{usuario}</sis1:P1><sis1:P2>{senha}</sis1:P2></sis:pParam></sis:{op}>";
        o.Acao = NsServico + "/INfseService/{op}";
        o.Declaracoes = {"xmlns:sis=\"" + NsServico + "\"", "xmlns:sis1=\"" + NsServico + ".Cn\"",
                         "xmlns:nfse=\"" + NsDocumentos + "\""};
        o.Retorno = {"{op}Result"};
        o.Reparos = {RetirarPrefixos};
        return o;
    }

    // The message's root belongs to the service's namespace, and so to the body.
    std::string AjustarDados(TMetodo, const std::string &msg) const override { return ConteudoDaRaiz(msg); }
};

} // namespace

class TNFSeProviderSimplISS
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_SimplISS, TNFSeR_SimplISS, TNFSeXWebserviceSimplISS> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.DetalharServico = true;
        ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigMsgDados.Prefixo = ConfigMsgDados.PrefixoTS = "nfse";
        ConfigMsgDados.CamposSecretos = {"P2"};
        SetXmlNameSpace(NsDocumentos);
        SetSchema("nfse_3.xsd");
        Codigos.Usar(SimplISS::Regimes);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSimplISS>(TNFSeX &);

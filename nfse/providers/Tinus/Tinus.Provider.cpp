#include "dfe/ValorProvisorio.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

const std::string HostDeProducao = "http://www.tinus.com.br";
const std::string HostDeHomologacao = "http://www2.tinus.com.br";

std::string Declaracao(const std::string &ns) { return "xmlns=\"" + ns + "\""; }

class TNFSeW_Tinus : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        AliquotaComoFracao();
        AliquotaNoSimplesNacional = true;
    }
    bool GerarXml() override
    {
        NrOcorrValorIss = NFSe->OptanteSimplesNacional == snSim ? -1 : 1;
        return TNFSeW_ABRASFv1::GerarXml();
    }
};

class TNFSeXWebserviceTinus : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = Provedor().ConfigMsgDados.XmlRps.xmlns;
        o.SoapAction = "{ns}/WSNFSE.";
        o.Corpo = "<tin:{op}>{msg}</tin:{op}>";
        o.Acao = "{acao}{op}.{op}";
        o.Declaracoes = {"xmlns:tin=\"{ns}\""};
        o.Retorno = {"{op}Result"};
        o.Reparos = {ConverterEntidadesXml, RetirarPrefixos};
        return o;
    }

    // In version 1.00 the root of every message is named as the operation's parameter.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        if (Provedor().ConfigGeral.Versao != ve100)
            return msg;
        const std::string raiz = Operacoes().Linha(metodo)->Op2;
        return Trocar(Trocar(msg, "<" + raiz, "<Arg"), "</" + raiz, "</Arg");
    }
};

} // namespace

class TNFSeProviderTinus
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Tinus, TNFSeR_ABRASFv1, TNFSeXWebserviceTinus> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        SetXmlNameSpace(ConfigGeral.Ambiente == taProducao ? HostDeProducao : HostDeHomologacao);
        SetSchema("nfsetinus.xsd");
    }

protected:
    // The schema knows the namespace of production only; the message is sent as it was signed.
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        std::string &xml = Response.ArquivoEnvio;
        const TValorProvisorio deProducao(xml, Trocar(xml, Declaracao(HostDeHomologacao), Declaracao(HostDeProducao)));
        TProviderCom::ValidarSchema(Response, metodo);
    }
};

class TNFSeProviderTinus102 : public TNFSeProviderTinus {
public:
    using TNFSeProviderTinus::TNFSeProviderTinus;
    void Configuracao() override
    {
        TNFSeProviderTinus::Configuracao();
        ConfigGeral.Identificador = "Id";
        SetXmlNameSpace(NS_ABRASF_XSD);
        SetSchema("nfse.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTinus>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTinus102>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

std::string Declarar(const std::string &atributo, const std::string &ns) { return atributo + "=\"" + ns + "\""; }

class TNFSeW_Isaneto203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    // The signature of an RPS covers the declarations around it, so it has those of the message already.
    bool GerarXml() override
    {
        const bool gerado = TNFSeW_ABRASFv2::GerarXml();
        Document.Root().SetAttribute("xmlns:ns2", NS_XMLDSIG);
        return gerado;
    }
};

class TNFSeXWebserviceIsaneto203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        const std::string servico = Declarar("xmlns:nfse", NS_ABRASF), documentos = Declarar("xmlns", NS_ABRASF_XSD);
        o.Corpo = "<nfse:{op}Request>{msg}</nfse:{op}Request>";
        o.Acao = "";
        o.Retorno = {};
        o.Declaracoes = {servico, documentos};
        TLinhaWS &lote = *o.Linha(tmRecepcionar);
        lote.Corpo =
            "<nfse:{op}Request " + documentos + " " + Declarar("xmlns:ns2", NS_XMLDSIG) + ">{msg}</nfse:{op}Request>";
        lote.Declaracoes = {servico, Declarar("xmlns:nfse1", NS_ABRASF_XSD), Declarar("xmlns:xd", NS_XMLDSIG)};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, RetirarEspacosEntreTags};
        return o;
    }
    // The operation's element takes the place of the message's root.
    std::string AjustarDados(TMetodo, const std::string &msg) const override { return ConteudoDaRaiz(msg); }
};

} // namespace

class TNFSeProviderIsaneto203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Isaneto203, TNFSeR_ABRASFv2, TNFSeXWebserviceIsaneto203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = ConfigAssinar.RpsSubstituirNFSe = true;
        ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.03");
        ConfigMsgDados.OutrosNameSpaces = Declarar("xmlns:ns2", NS_XMLDSIG);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderIsaneto203>(TNFSeX &);

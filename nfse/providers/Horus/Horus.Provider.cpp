#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceHorus : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        // Every city has a host of its own, and so a namespace of its own in the city table.
        TOperacoesWS o = OperacoesABRASFv1();
        o.Corpo = "<ser:{op2}><xml>{msg:texto}</xml></ser:{op2}>";
        o.Acao = "{ns}#{op2}";
        o.Declaracoes = {"xmlns:ser=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderHorus
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TNFSeXWebserviceHorus> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        SetXmlNameSpace(NS_ABRASF_XSD);
        ConfigWebServices.AtribVerLote = "versao";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderHorus>(TNFSeX &);

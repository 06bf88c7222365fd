#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_ISSCuritiba : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        FormItemLServico = filsSemFormatacao;
        DivAliq100 = true;
    }
};

class TNFSeXWebserviceISSCuritiba : public TNFSeXWebserviceSoap12 {
public:
    using TNFSeXWebserviceSoap12::TNFSeXWebserviceSoap12;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = "http://www.e-governeapps2.com.br/";
        o.Corpo = "<{op} xmlns=\"{ns}\">{msg}</{op}>";
        o.Acao = "{ns}{op}";
        o.Retorno = {"{op}Result"};
        return o;
    }
};

} // namespace

class TNFSeProviderISSCuritiba
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSCuritiba, TNFSeR_ABRASFv1, TNFSeXWebserviceISSCuritiba> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigAssinar.LoteRps = true;
        SetXmlNameSpace("http://isscuritiba.curitiba.pr.gov.br/iss/nfse.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCuritiba>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

const std::string Ns = "http://nfse.recife.pe.gov.br/";

class TNFSeW_ISSRecife : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsSemFormatacao;
        DivAliq100 = true;
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrValorTotalRecebido = 1;
    }
};

class TNFSeXWebserviceISSRecife : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override { return OperacoesABRASFv1ComInputXML(Ns); }

    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        if (metodo != tmGerar)
            return msg;
        return TrocarNameSpace(
            msg, NS_ABRASF_V1_XSD,
            Formatar(R"(xmlns:ns2="%s" xmlns="%sWSNacional/XSD/1/nfse_recife_v01.xsd")", {NS_ABRASF_V1_XSD, Ns}));
    }
};

} // namespace

class TNFSeProviderISSRecife
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSRecife, TNFSeR_ABRASFv1, TNFSeXWebserviceISSRecife> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ModoDireto = meUnitario;
        ConfigGeral.QuebradeLinha = "&#xD;&#xA;";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSRecife>(TNFSeX &);

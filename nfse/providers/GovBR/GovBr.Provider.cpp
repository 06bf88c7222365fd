#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_GovBr : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        NrOcorrAliquota = 1;
        ValorIssRetidoAposLiquido();
    }
};

class TNFSeXWebserviceGovBr : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = EmDuasInterfaces(OperacoesABRASFv1(), "{msg:texto}");
        o.Retorno = {"outputXML", "{resposta}"};
        return o;
    }
};

} // namespace

class TNFSeProviderGovBr
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_GovBr, TNFSeR_ABRASFv1, TNFSeXWebserviceGovBr> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigAssinar.Rps = ConfigAssinar.CancelarNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGovBr>(TNFSeX &);

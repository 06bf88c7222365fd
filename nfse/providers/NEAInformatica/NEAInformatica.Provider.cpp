#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_NEAInformatica200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = 1;
    }
};

class TNFSeXWebserviceNEAInformatica200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<nfse:{op}><{op2}>{msg:cdata}</{op2}></nfse:{op}>";
        o.Acao = "";
        o.Retorno = {"outputXML", "{op}Response"};
        o.Linha(tmConsultarNFSePorFaixa)->Op2 = "ConsultarNfsePorFaixaEnvio";
        o.Linha(tmConsultarNFSePorRps)->Op2 = "ConsultarNfsePorRpsEnvio";
        o.Reparos = {};
        return o;
    }
};

} // namespace

class TNFSeProviderNEAInformatica200 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_NEAInformatica200,
                                                           TNFSeR_ABRASFv2, TNFSeXWebserviceNEAInformatica200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "|";
        ConfigAssinar.EmissaoECancelamento();
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderNEAInformatica200>(TNFSeX &);

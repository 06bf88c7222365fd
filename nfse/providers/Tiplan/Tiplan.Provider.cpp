#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

constexpr char NS_TIPLAN[] = "http://www.nfe.com.br/";

class TNFSeW_Tiplan : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsSemFormatacao;
    }
};

class TNFSeXWebserviceTiplan : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        return SoOferecidas(OperacoesABRASFv1ComInputXML(NS_TIPLAN), Provedor());
    }
};

} // namespace

class TNFSeProviderTiplan
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Tiplan, TNFSeR_ABRASFv1, TNFSeXWebserviceTiplan> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = true;
        ConfigAssinar.IncluirURI = false;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTiplan>(TNFSeX &);

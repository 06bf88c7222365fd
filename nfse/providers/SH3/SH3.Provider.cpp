#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SH3200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrValorIss = NrOcorrAliquota = 1;
    }
};

class TNFSeXWebserviceSH3200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        if (const std::string tag = Provedor().ConfigGeral.Params.ValorParametro("ResponseTag"); !tag.empty())
            o.Retorno = {tag, "{resposta}"};
        o.Reparos = {RetirarCDATA, RetirarDeclaracoesXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderSH3200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SH3200, TNFSeR_ABRASFv2, TNFSeXWebserviceSH3200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "&lt;br&gt;";
        ConfigAssinar.LoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSH3200>(TNFSeX &);

#include "nfse/providers/Tiplan/Tiplan203.h"

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceTiplan203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Declaracoes = {"xmlns:nfse=\"" + std::string(NS_ABRASF) + "/\""};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderTiplan203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Tiplan203, TNFSeR_ABRASFv2, TNFSeXWebserviceTiplan203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.NumMaxRpsGerar = 3;
        ConfigGeral.QuebradeLinha = "\\s\\n";
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTiplan203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSCamacari201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsNaoSeAplica;
    }
};

using TNFSeXWebserviceISSCamacari201 = TClienteABRASFv2<ConverterEntidadesXml, RetirarCDATA>;

} // namespace

class TNFSeProviderISSCamacari201 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSCamacari201, TNFSeR_ABRASFv2,
                                                        TNFSeXWebserviceISSCamacari201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCamacari201>(TNFSeX &);

#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeW_SimplISSAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;
    void Configuracao() override
    {
        TNFSeW_PadraoNacional::Configuracao();
        TamMinimo = 5; // of the series
    }
};

class TNFSeProviderSimplISSAPIPropria : public TProviderCom<TNFSeProviderPadraoNacional, TNFSeW_SimplISSAPIPropria,
                                                            TNFSeR_PadraoNacional, TNFSeXWebservicePadraoNacional> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigSchemas.Validar = false;
    }

protected:
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override
    {
        return {.RejeicaoEmInfRej = true, .SemChave = X004, .RespostaSemDocumento = true};
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSimplISSAPIPropria>(TNFSeX &);

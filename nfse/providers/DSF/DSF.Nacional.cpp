#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeProviderDSFAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        const std::string corpo = TNFSeProviderPadraoNacional::MontarCorpoEnvio(xml, metodo);
        if (metodo == tmGerar)
            Path = "/dps";
        return corpo;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDSFAPIPropria>(TNFSeX &);

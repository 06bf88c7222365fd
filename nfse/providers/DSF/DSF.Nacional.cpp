#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeProviderDSFAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        const std::string corpo = TNFSeProviderPadraoNacional::MontarCorpoEnvio(xml, metodo);
        // An address of its own is the whole one.
        const TWebserviceInfo &info = InfoAmbiente();
        if (metodo == tmGerar)
            Path = info.GerarNFSe == info.Recepcionar ? "/dps" : "";
        return corpo;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDSFAPIPropria>(TNFSeX &);

#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeProviderTiplanAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        const std::string corpo = TNFSeProviderPadraoNacional::MontarCorpoEnvio(xml, metodo);
        Path.clear();
        return corpo;
    }
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        DefinirConsulta(Response, "/", Response.NumeroRps, X102);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTiplanAPIPropria>(TNFSeX &);

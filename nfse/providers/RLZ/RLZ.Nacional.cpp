#include "nfse/layouts/national/PadraoNacional.Provider.h"

// The national service under the city's own address.
class TNFSeProviderRLZAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderRLZAPIPropria>(TNFSeX &);

#include "nfse/layouts/proprios/WebFisco.h"

class TNFSeProviderFacundo : public webfisco::TMembro<webfisco::TCliente> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderFacundo101 : public webfisco::TMembro101<webfisco::TCliente> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFacundo>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFacundo101>(TNFSeX &);

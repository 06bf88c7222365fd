#include "nfse/layouts/proprios/WebFisco.h"

class TNFSeProviderSam : public webfisco::TMembro<webfisco::TCliente> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderSam101 : public webfisco::TMembro101<webfisco::TCliente> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSam>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSam101>(TNFSeX &);

#include "nfse/layouts/proprios/WebFisco.h"

class TNFSeProviderSam : public webfisco::TMembro<webfisco::TClienteSemAcaoPublicada> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderSam101 : public webfisco::TMembro101<webfisco::TClienteSemAcaoPublicada> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSam>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSam101>(TNFSeX &);

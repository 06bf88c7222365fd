#include "nfse/layouts/proprios/WebFisco.h"

namespace {

class TNFSeXWebservicePriMax : public webfisco::TCliente {
public:
    using TCliente::TCliente;

protected:
    std::optional<std::string> ObterBaseSoapAction() const override
    {
        return "https://www.primaxonline.com.br/issqn/wservice/";
    }
};

} // namespace

class TNFSeProviderPriMax : public webfisco::TMembro<TNFSeXWebservicePriMax> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderPriMax101 : public webfisco::TMembro101<TNFSeXWebservicePriMax> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPriMax>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPriMax101>(TNFSeX &);

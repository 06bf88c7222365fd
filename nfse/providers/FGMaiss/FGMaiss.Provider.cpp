#include "nfse/layouts/proprios/WebFisco.h"

namespace {

class TNFSeXWebserviceFGMaiss : public webfisco::TCliente {
public:
    using TCliente::TCliente;

protected:
    std::optional<std::string> ObterBaseSoapAction() const override
    {
        return "https://www.fgmaiss.com.br:443/issqn/wservice/";
    }
};

} // namespace

class TNFSeProviderFGMaiss : public webfisco::TMembro<TNFSeXWebserviceFGMaiss> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderFGMaiss101 : public webfisco::TMembro101<TNFSeXWebserviceFGMaiss> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFGMaiss>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFGMaiss101>(TNFSeX &);

#include "nfse/layouts/proprios/WebFisco.h"

namespace {

class TNFSeXWebserviceWebFisco : public webfisco::TCliente {
public:
    using TCliente::TCliente;

protected:
    std::optional<std::string> ObterBaseSoapAction() const override
    {
        return "https://www.webfiscotecnologia.com.br/issqn/wservice/";
    }
};

} // namespace

class TNFSeProviderWebFisco : public webfisco::TMembro<TNFSeXWebserviceWebFisco> {
public:
    using TProviderCom::TProviderCom;
};

class TNFSeProviderWebFisco101 : public webfisco::TMembro101<TNFSeXWebserviceWebFisco> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderWebFisco>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderWebFisco101>(TNFSeX &);

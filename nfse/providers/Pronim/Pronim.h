#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

namespace Pronim {

// The header travels in the envelope, the message without its namespace.
class TCliente : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    std::string CabecalhoSoap(const std::string &) const override;
    std::string AjustarDados(TMetodo, const std::string &msg) const override;
};

} // namespace Pronim

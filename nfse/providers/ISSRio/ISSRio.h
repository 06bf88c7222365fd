#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"

// What Rio de Janeiro shares with Recife: ABRASF 1.00, and the emission of a single RPS in a namespace of the city.

class TNFSeW_ISSRio : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
};

namespace ISSRio {

// The message with other attributes in place of each declaration of the standard's namespace.
std::string TrocarNameSpace(const std::string &msg, const std::string &atributos);

} // namespace ISSRio

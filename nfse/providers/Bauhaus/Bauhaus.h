#pragma once

#include "nfse/model/NFSeXGravarXml.h"

class TNFSeW_Bauhaus : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

namespace Bauhaus {

// "F" for a person, "E" for a company abroad, else "J". Prescon has the same letters.
const char *LetraDoTipoDePessoa(TTipoPessoa tipo);

} // namespace Bauhaus

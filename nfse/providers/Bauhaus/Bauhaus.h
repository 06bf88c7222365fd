#pragma once

#include "nfse/model/NFSeXGravarXml.h"

class TNFSeW_Bauhaus : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"

// What ISSCampinas 2.03 shares with this system.

class TNFSeW_ISSDSF203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

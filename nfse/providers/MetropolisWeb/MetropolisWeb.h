#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"

// ABRASF 1.00 with the codes of the tax reform in the service.
class TNFSeW_MetropolisWeb : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarServico() override;
};

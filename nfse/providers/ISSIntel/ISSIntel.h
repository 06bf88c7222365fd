#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 with the national codes of the service and the figures of PIS and COFINS.
class TNFSeW_ISSIntel : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    bool GerarXml() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
};

class TNFSeR_ISSIntel : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerServico(TXmlNode no) override;
};

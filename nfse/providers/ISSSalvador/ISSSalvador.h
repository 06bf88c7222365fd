#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 with three codes of the tax reform at the end of the service.
class TNFSeW_ISSSalvador : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    void DefinirIDRps() override;

protected:
    TXmlNode GerarServico() override;
};

class TNFSeR_ISSSalvador : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerServico(TXmlNode no) override;
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00; the service spells the group of the works "ContrucaoCivil".
class TNFSeW_Thema : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarConstrucaoCivil() override;
};

class TNFSeR_Thema : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerConstrucaoCivil(TXmlNode no) override;
};

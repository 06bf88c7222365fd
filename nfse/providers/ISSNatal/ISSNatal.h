#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"

// ABRASF 1.00 whose service ends with the NBS code and with IBS and CBS, declared and calculated.
class TNFSeW_ISSNatal : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS) override;

private:
    TXmlNode GerarResumo();
};

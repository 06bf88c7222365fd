#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"

// ABRASF 2.03 with the rates of PIS and COFINS, and a short group of IBS and CBS in the service.
class TNFSeW_Tiplan203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    std::string ObterNameSpaceDeclaracao() const override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;

private:
    TXmlNode GerarIBSCBSDoServico();
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"

// ABRASF 2.04 with the national tax code, CBS and IBS among the values, and the rooms of a hotel.
class TNFSeW_iiBrasil204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    void DefinirIDRps() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarQuartos() override;
    std::vector<TXmlNode> GerarQuarto() override;
};

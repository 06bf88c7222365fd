#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_Governa : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarInfRps();
    TXmlNode GerarItensRps();
};

class TNFSeR_Governa : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerItensRps(TXmlNode no);
};

namespace governa {

// The amounts of an RPS, in their order.
inline constexpr std::pair<std::string_view, double TValores::*> Valores[] = {
    {"tsVlrRep", &TValores::ValorRepasse},
    {"tsVlrDed", &TValores::ValorDeducoes},
    {"tsVlrDsc", &TValores::DescontoIncondicionado},
    {"tsVlrPIS", &TValores::ValorPis},
    {"tsVlrCOFINS", &TValores::ValorCofins},
    {"tsVlrINSS", &TValores::ValorInss},
    {"tsVlrIR", &TValores::ValorIr},
    {"tsVlrCSLL", &TValores::ValorCsll},
    {"tsVlrOtrRtn", &TValores::valorOutrasRetencoes},
};

} // namespace governa

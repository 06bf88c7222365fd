#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

inline constexpr char NS_BETHA[] = "http://www.betha.com.br/e-nota-contribuinte-ws";

// ABRASF 1.00 with the condition of payment and its instalments.
class TNFSeW_Betha : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarCondicaoPagamento() override;
    std::vector<TXmlNode> GerarParcelas() override;
};

class TNFSeR_Betha : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerCondicaoPagamento(TXmlNode no) override;
};

#pragma once

#include "nfse/layouts/proprios/DadosNota.h"
#include "nfse/model/NFSeXGravarXml.h"

namespace eiss {

// In the order of the document.
inline constexpr std::pair<std::string_view, double TValores::*> Valores[] = {
    {"Valor", &TValores::ValorServicos},
    {"ValorDeducao", &TValores::ValorDeducoes},
    {"ValorDescontoCondicional", &TValores::DescontoCondicionado},
    {"ValorDescontoIncondicional", &TValores::DescontoIncondicionado},
    {"ValorPis", &TValores::ValorPis},
    {"ValorCofins", &TValores::ValorCofins},
    {"ValorIrrf", &TValores::ValorIr},
    {"ValorInss", &TValores::ValorInss},
    {"ValorCsll", &TValores::ValorCsll},
    {"ValorOutrasRetencoes", &TValores::OutrasRetencoes},
    {"Aliquota", &TValores::Aliquota},
};

} // namespace eiss

class TNFSeW_eISS : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

class TNFSeR_eISS : public dadosnota::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    bool LerJsonRps(const TJsonValor &json) override;

private:
    void LerTomador(const TJsonValor &json);
};

#pragma once

#include "nfse/layouts/proprios/DadosNota.h"
#include "nfse/model/NFSeXGravarXml.h"

namespace xtr {

// In the order of the document.
inline constexpr std::pair<std::string_view, double TValores::*> Valores[] = {
    {"valor_base", &TValores::BaseCalculo},
    {"valor_desc", &TValores::DescontoCondicionado},
    {"valor_desci", &TValores::DescontoIncondicionado},
    {"aliquota_iss", &TValores::Aliquota},
    {"valor_iss", &TValores::ValorIss},
    {"valor_outros", &TValores::ValorDeducoes},
    {"valor_inss", &TValores::ValorInss},
    {"valor_ir", &TValores::ValorIr},
    {"valor_pis", &TValores::ValorPis},
    {"valor_cofins", &TValores::ValorCofins},
    {"valor_csll", &TValores::ValorCsll},
};

} // namespace xtr

class TNFSeW_XTRTecnologia : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

class TNFSeR_XTRTecnologia : public dadosnota::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    void LerAtividade(const TJsonValor &atividade) override;
    bool LerJsonRps(const TJsonValor &json) override;

private:
    void LerTomador(const TJsonValor &json);
};

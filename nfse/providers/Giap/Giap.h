#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// An issued invoice is the RPS with its number, verification code and link.
class TNFSeW_Giap : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;

private:
    TXmlNode GerarDadosPrestador();
    TXmlNode GerarDadosServico();
    TXmlNode GerarDadosTomador();
    TXmlNode GerarDetalheServico();
    TXmlNode GerarItem();
};

class TNFSeR_Giap : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode) { return LerXmlNfse(ANode); }

private:
    void LerDadosPrestador(TXmlNode no);
    void LerDadosServico(TXmlNode no);
    void LerDadosTomador(TXmlNode no);
    void LerEndereco(TXmlNode no, TEndereco &endereco);
    void LerDetalheServico(TXmlNode no);
    void LerItem(TXmlNode no);
};

// The service returns no document: of an issued invoice this writer makes one.
class TNFSeW_Giap101 : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    bool GerarXml() override;

private:
    TXmlNode GerarInfNfse();
    TXmlNode GerarPrestadorServico();
    TXmlNode GerarOrgaoGerador();
};

using TNFSeR_Giap101 = TNFSeR_ABRASFv1;

namespace giap {

// The amounts that open the group "detalheServico", in their order.
inline constexpr std::pair<std::string_view, double TValores::*> Valores[] = {
    {"cofins", &TValores::ValorCofins},
    {"csll", &TValores::ValorCsll},
    {"deducaoMaterial", &TValores::ValorDeducoes},
    {"descontoIncondicional", &TValores::DescontoIncondicionado},
    {"inss", &TValores::ValorInss},
    {"ir", &TValores::ValorIr},
};

} // namespace giap

#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// An RPS is the flat record "nfd"; an issued invoice is a record of other names, with the issuer as letterhead lines.
class TNFSeW_SmarAPD : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarTbFatura();
    TXmlNode GerarTbServico();
};

class TNFSeR_SmarAPD : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerTimbre(TXmlNode nota);
    void LerCliente(TXmlNode nota);
    void LerValoresNota(TXmlNode nota);
    void LerItensNota(TXmlNode nota);
    void LerTomador(TXmlNode nfd);
    void LerTbFatura(TXmlNode no);
    void LerTbServico(TXmlNode no);
};

namespace smarapd {

// The withheld federal taxes by their names in the RPS and in the invoice.
struct TTributoFederal {
    const char *NoRps, *NaNota;
    double TValores::*Valor;
};
inline constexpr TTributoFederal TributosFederais[] = {{"pis", "Pis", &TValores::ValorPis},
                                                       {"cofins", "Cofins", &TValores::ValorCofins},
                                                       {"csll", "Csll", &TValores::ValorCsll},
                                                       {"irrf", "Irrf", &TValores::ValorIr},
                                                       {"inss", "Inss", &TValores::ValorInss}};

inline constexpr char CidadeNoExterior[] = "9999999";

// The record of an issued invoice in its document, or nothing.
TXmlNode NotaFiscal(TXmlNode raiz);

} // namespace smarapd

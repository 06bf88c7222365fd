#pragma once

#include "nfse/model/NFSeXLerXml.h"

// What CTAConsult, CTA and SigISSWeb have in common.

namespace ctaconsult {

// Of an issued invoice it reads the link; of anything more the system's own reader knows.
class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;

protected:
    virtual bool Emitida(TXmlNode raiz) const;
    virtual void LerRps(TXmlNode raiz) = 0;
    virtual void LerNfse(TXmlNode) {}
};

inline constexpr TCodigo<TTributacao> CodigosTributacao[] = {
    {ttIsentaISS, "1", "1 - Isenta de ISS"},
    {ttImune, "2", "2 - Imune"},
    {ttExigibilidadeSusp, "3", "3 - Exigibilidade Susp.Dec.J/Proc.A"},
    {ttTributavel, "4", "4 - Tributável"},
    {ttNaoIncidencianoMunic, "5", "5 - Não Incidência no Município"},
    {ttTributavelSN, "6", "6 - Tributável S.N."},
    {ttTributavelFixo, "7", "7 - Tributável Fixo"},
    {ttNaoTributavel, "8", "8 - Não Tributável"},
    {ttMEI, "9", "9 - Micro Empreendedor Individual(MEI)"}};

struct TQuantidadeInteira {
    double Quantidade, ValorUnitario;
};
// For layouts that count in whole numbers: a quantity with a fraction is one unit that is worth the item's total.
TQuantidadeInteira QuantidadeInteira(const TItemServicoCollectionItem &item, double total);

} // namespace ctaconsult

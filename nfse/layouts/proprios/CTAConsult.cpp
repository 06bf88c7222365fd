#include "nfse/layouts/proprios/CTAConsult.h"

#include <cmath>

bool TNFSeR_CTAConsult::LerXml()
{
    return LerDocumento([this](const std::string &, TXmlNode raiz) { return Emitida(raiz) ? txmlNFSe : txmlRPS; },
                        [](TXmlNode) { return true; },
                        [this](TXmlNode) {
                            LerCampoLink();
                            return true;
                        });
}

bool TNFSeR_CTAConsult::Emitida(TXmlNode raiz) const { return static_cast<bool>(NoOuFilho(raiz, "NOTA")); }

ctaconsult::TQuantidadeInteira ctaconsult::QuantidadeInteira(const TItemServicoCollectionItem &item, double total)
{
    if (item.Quantidade == std::trunc(item.Quantidade))
        return {item.Quantidade, item.ValorUnitario};
    return {1, total};
}

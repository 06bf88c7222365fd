#include "nfse/layouts/proprios/CTAConsult.h"

#include <cmath>

bool ctaconsult::TLeitor::LerXml()
{
    return LerDocumento([this](const std::string &, TXmlNode raiz) { return Emitida(raiz) ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) {
                            LerRps(raiz);
                            return true;
                        },
                        [this](TXmlNode raiz) {
                            LerNfse(raiz);
                            LerCampoLink();
                            return true;
                        });
}

bool ctaconsult::TLeitor::Emitida(TXmlNode raiz) const { return static_cast<bool>(NoOuFilho(raiz, "NOTA")); }

ctaconsult::TQuantidadeInteira ctaconsult::QuantidadeInteira(const TItemServicoCollectionItem &item, double total)
{
    if (item.Quantidade == std::trunc(item.Quantidade))
        return {item.Quantidade, item.ValorUnitario};
    return {1, total};
}

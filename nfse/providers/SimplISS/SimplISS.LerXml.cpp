#include "nfse/providers/SimplISS/SimplISS.h"

#include "dfe/DFeTexto.h"

#include <utility>

// An item has only what the layout carries of it.
void TNFSeR_SimplISS::LerINISecaoItens(const TIni &ini)
{
    TNFSeR_ABRASFv1::LerINISecaoItens(ini);
    for (TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        const TItemServicoCollectionItem lido = std::exchange(item, {});
        item.Descricao = lido.Descricao;
        item.Quantidade = lido.Quantidade;
        item.ValorUnitario = lido.ValorUnitario;
    }
}

void TNFSeR_SimplISS203::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerServico(no);
    if (!NFSe->OutrasInformacoes.empty())
        return;
    // The service breaks lines as HTML does, escaped once or twice.
    std::string texto = Texto(Filho(no, "Servico"), "OutrasInformacoes");
    for (const char *quebra : {"&lt;br&gt;", "<br>"})
        texto = Trocar(texto, quebra, FpQuebradeLinha);
    NFSe->OutrasInformacoes = RestaurarQuebras(texto);
}

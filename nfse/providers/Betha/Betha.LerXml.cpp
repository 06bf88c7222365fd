#include "nfse/providers/Betha/Betha.h"

void TNFSeR_Betha::LerCondicaoPagamento(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "CondicaoPagamento");
    if (!grupo)
        return;
    TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    LerCodigo(c.Condicao, Texto(grupo, "Condicao"), &INFSeXProvider::StrToCondicaoPag);
    c.QtdParcela = Inteiro(grupo, "QtdParcela");
    for (const TXmlNode item : Filhos(grupo, "Parcelas")) {
        auto &parcela = c.Parcelas.New();
        parcela.Parcela = Texto(item, "Parcela");
        parcela.DataVencimento = ObterConteudo(Filho(item, "DataVencimento"), tcDatVcto);
        parcela.Valor = Decimal(item, "Valor");
    }
}

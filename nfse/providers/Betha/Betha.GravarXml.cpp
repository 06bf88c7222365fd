#include "nfse/providers/Betha/Betha.h"

void TNFSeW_Betha::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    FormItemLServico = filsSemFormatacao;
    NrOcorrOutrasInformacoes = NrOcorrInscEstTomador = 0;
    AliquotaNoSimplesNacional = true;
    ValorIssRetidoAposLiquido();
}

TXmlNode TNFSeW_Betha::GerarCondicaoPagamento()
{
    const TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    const bool aPrazo = c.Condicao == cpAPrazo && c.QtdParcela > 0;
    TXmlNode no = CreateElement("CondicaoPagamento");
    // The service knows no other condition without instalments.
    no.AppendChild(AddNode(tcStr, "#53", "Condicao", 1, 15, 1, FpAOwner->CondicaoPagToStr(aPrazo ? cpAPrazo : cpAVista),
                           "Forma de Pagamento"));
    if (!aPrazo)
        return no;
    no.AppendChild(AddNode(tcInt, "#54", "QtdParcela", 1, 3, 1, c.QtdParcela, "Quantidade de Parcelas"));
    for (const TXmlNode parcela : GerarParcelas())
        no.AppendChild(parcela);
    return no;
}

std::vector<TXmlNode> TNFSeW_Betha::GerarParcelas()
{
    std::vector<TXmlNode> parcelas;
    for (const auto &parcela : NFSe->CondicaoPagamento.Parcelas) {
        TXmlNode no = CreateElement("Parcelas");
        no.AppendChild(AddNode(tcStr, "#55", "Parcela", 1, 3, 1, parcela.Parcela, "Numero da Parcela"));
        no.AppendChild(
            AddNode(tcDatVcto, "#56", "DataVencimento", 10, 10, 1, parcela.DataVencimento, "Data de vencimento"));
        no.AppendChild(AddNode(tcDe2, "#57", "Valor", 1, 18, 1, parcela.Valor, "Valor da Parcela"));
        parcelas.push_back(no);
    }
    VerificarOcorrencias("#54", "Parcelas", parcelas.size(), 10);
    return parcelas;
}

#include "nfse/providers/iiBrasil/iiBrasil.h"

#include "nfse/model/ElementoXml.h"

void TNFSeW_iiBrasil204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoAliq = tcDe2;
    TagTomador = "TomadorServico";
    NrOcorrAtualizaTomador = NrOcorrTomadorExterior = 1;
    NrOcorrCodigoPaisServico = NrOcorrCodigoPaisTomador = NrOcorrExigibilidadeISS = NrOcorrCodigoServicoNacional = -1;
    NrOcorrRegimeEspecialTributacao = NrOcorrOptanteSimplesNacional = NrOcorrIncentCultural = -1;
}

void TNFSeW_iiBrasil204::DefinirIDRps() { NFSe->InfID.ID = "Rps" + NFSe->IdentificacaoRps.NumeroESerie(); }

TXmlNode TNFSeW_iiBrasil204::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    no.InsertBefore(AddNode(tcStr, "#31", "CodigoTributacaoNacional", 1, 20, 1, NFSe->Servico.CodigoTributacaoNacional,
                            "Codigo de tributação Nacional"),
                    Filho(no, {"CodigoNbs", "Discriminacao"}));
    return no;
}

TXmlNode TNFSeW_iiBrasil204::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    const auto &apurado = NFSe->infNFSe.IBSCBS.valores;
    TElementoXml no(*this, "Valores");
    no.Valor("ValorServicos", 1, v.ValorServicos, "Valor do Serviço");
    no.Valor("ValorDeducoes", 0, v.ValorDeducoes, "Valor das deduções para ISSQN");
    no.Valor("ValorPis", 0, v.ValorPis, "Valor do PIS");
    no.Valor("ValorCofins", 0, v.ValorCofins, "Valor do COFINS");
    no.Valor("ValorInss", 0, v.ValorInss, "Valor do INSS");
    no.Valor("ValorIr", 0, v.ValorIr, "Valor do IR");
    no.Valor("ValorCsll", 0, v.ValorCsll, "Valor do CSLL");
    no.Valor("ValorCbs", 0, NFSe->IBSCBS.valores.Cbs);
    no.Valor("ValorIbs", 0, NFSe->IBSCBS.valores.IbsMunicipal);
    no.Valor("OutrasRetencoes", 0, v.OutrasRetencoes, "Valor de Outras Retenções");
    no.Valor("ValTotTributos", 0, v.ValorTotalTributos);
    no.Valor("ValorIss", 0, v.ValorIss, "Valor do Imposto sobre Serviço");
    no.Campo(FormatoAliq, "Aliquota", 1, 5, 0, NormatizarAliquota(v.Aliquota, DivAliq100), "Alíquota");
    no.Campo(FormatoAliq, "AliquotaCbs", 1, 5, 0, apurado.fed.pCBS, "Alíquota");
    no.Campo(FormatoAliq, "AliquotaIbs", 1, 5, 0, apurado.mun.pIBSMun, "Alíquota");
    no.Valor("DescontoIncondicionado", 0, v.DescontoIncondicionado, "Valor Desconto Incondicionado");
    no.Valor("DescontoCondicionado", 0, v.DescontoCondicionado, "Valor Desconto Condicionado");
    return no;
}

TXmlNode TNFSeW_iiBrasil204::GerarQuartos()
{
    if (NFSe->Quartos.Count() == 0)
        return {};
    TElementoXml no(*this, "Quartos");
    for (const TXmlNode quarto : GerarQuarto())
        no.Grupo(quarto);
    return no;
}

std::vector<TXmlNode> TNFSeW_iiBrasil204::GerarQuarto()
{
    std::vector<TXmlNode> quartos;
    for (const TQuartoCollectionItem &q : NFSe->Quartos) {
        TElementoXml no(*this, "Quarto");
        no.Campo(tcInt, "CodigoInternoQuarto", 1, 9, 1, q.CodigoInternoQuarto, "Codigo Interno do Quarto");
        no.Campo(tcInt, "QtdHospedes", 1, 9, 1, q.QtdHospedes, "Quantidade de Hospedes");
        no.Campo(tcDat, "CheckIn", 10, 10, 1, q.CheckIn, "Chechin");
        no.Campo(tcInt, "QtdDiaria", 1, 9, 1, q.QtdDiarias, "Quantidade de Diarias");
        no.Valor("ValorDiaria", 1, q.ValorDiaria, "Valor da Diaria");
        quartos.push_back(no);
    }
    VerificarOcorrencias("#54", "Quarto", quartos.size(), 999);
    return quartos;
}

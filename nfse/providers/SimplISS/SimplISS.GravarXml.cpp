#include "nfse/providers/SimplISS/SimplISS.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_SimplISS::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    TagConstrucaoCivil = "ContrucaoCivil";
    FormItemLServico = filsComFormatacaoSemZeroEsquerda;
    NrOcorrOutrasInformacoes = NrOcorrInscEstTomador = 0;
    PrefixoPadrao = "nfse";
}

std::vector<TXmlNode> TNFSeW_SimplISS::GerarItensServico()
{
    std::vector<TXmlNode> itens;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "ItensServico");
        no.Texto("Descricao", 100, 1, CortarCaracteres(item.Descricao, 100)); // "Discriminacao" has all of it
        no.Valor("Quantidade", 1, item.Quantidade);
        no.Valor("ValorUnitario", 1, item.ValorUnitario);
        itens.push_back(no);
    }
    VerificarOcorrencias("#54", "ItensServico", itens.size(), 999);
    return itens;
}

void TNFSeW_SimplISS203::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoAliq = FpAOwner->ConfigGeral.Params.TemParametro("Aliquota4Casas") ? tcDe4 : tcDe2;
    GerarIDRps = true;
    NrOcorrOutrasInformacoes_2 = 0;
    NrOcorrValorDeducoes = NrOcorrDescIncond = NrOcorrDescCond = 1;
    TributosFederaisMesmoZerados();
    NrOcorrValorIss = NrOcorrOutrasRet = NrOcorrValTotTrib = NrOcorrAliquota = NrOcorrCodigoPaisServico = 1;
}

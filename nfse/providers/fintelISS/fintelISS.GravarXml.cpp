#include "nfse/providers/fintelISS/fintelISS.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_fintelISS200::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    DiscriminacaoAposCodigos();
    NrOcorrAliquota = NrOcorrCodigoPaisServico = 1;
    NrOcorrDataPagamento = 0;
    GerarIBSCBSNaDeclaracao = true;
}

// ---------------------------------------------------------------- 2.02

void TNFSeW_fintelISS202::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoEmissao = FormatoCompetencia = tcDatHor;
    TagTomador = "TomadorServico";
    GerarIDDeclaracao = false;
    GerarIDRps = true;
    NrOcorrOutrasInformacoes = 0;
}

void TNFSeW_fintelISS202::DefinirIDRps()
{
    NFSe->InfID.ID = "rps" + NFSe->IdentificacaoRps.Numero + NFSe->IdentificacaoRps.Serie;
}

TXmlNode TNFSeW_fintelISS202::GerarListaServicos()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml lista(*this, "ListaServicos");
    for (const TItemServicoCollectionItem &item : s.ItemServico) {
        TElementoXml no(*this, "Servico");
        no.Grupo(GerarValoresItem(item));
        no.Texto("IssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(s.Valores.IssRetido));
        no.Texto("ItemListaServico", 5, 1, s.ItemListaServico);
        no.Texto("CodigoCnae", 7, 0, SoNumeros(s.CodigoCnae));
        no.Texto("CodigoTributacaoMunicipio", 20, 0, s.CodigoTributacaoMunicipio);
        no.Texto("Discriminacao", 2000, 1, TrocarQuebras(item.Descricao));
        no.Texto("CodigoMunicipio", 7, 1, SoNumeros(s.CodigoMunicipio));
        no.Grupo(GerarCodigoPaisServico());
        no.Campo(tcInt, "ExigibilidadeISS", 1, 1, 1, FpAOwner->ExigibilidadeISSToStr(s.ExigibilidadeISS));
        no.Campo(tcInt, "MunicipioIncidencia", 7, 7, 0, s.MunicipioIncidencia);
        no.Texto("NumeroProcesso", 30, 0, s.NumeroProcesso);
        lista.Grupo(no);
    }
    return lista;
}

TXmlNode TNFSeW_fintelISS202::GerarValoresItem(const TItemServicoCollectionItem &item)
{
    TElementoXml no(*this, "Valores");
    no.Valor("ValorServicos", 1, item.ValorTotal);
    no.Valor("ValorDeducoes", 1, item.ValorDeducoes);
    no.Valor("ValorIss", 1, item.ValorISS);
    no.Campo(FormatoAliq, "Aliquota", 1, 5, 1, item.Aliquota);
    no.Valor("BaseCalculo", 1, item.BaseCalculo);
    return no;
}

TXmlNode TNFSeW_fintelISS202::GerarValoresServico()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "ValoresServico");
    no.Valor("ValorPis", 1, v.ValorPis);
    no.Valor("ValorCofins", 1, v.ValorCofins);
    no.Valor("ValorInss", 1, v.ValorInss);
    no.Valor("ValorIr", 1, v.ValorIr);
    no.Valor("ValorCsll", 1, v.ValorCsll);
    no.Valor("ValorIss", 1, v.ValorIss);
    no.Valor("ValorLiquidoNfse", 1, v.ValorLiquidoNfse);
    no.Valor("ValorServicos", 1, v.ValorServicos);
    return no;
}

// ---------------------------------------------------------------- 2.04

void TNFSeW_fintelISS204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    TagTomador = "TomadorServico";
}

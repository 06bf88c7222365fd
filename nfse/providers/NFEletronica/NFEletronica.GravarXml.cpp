#include "nfse/providers/NFEletronica/NFEletronica.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_NFEletronica::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    AliquotaComoFracao();
    FormatoEmissao = tcDat;
    FormItemLServico = filsComFormatacaoSemZeroEsquerda;
    NrOcorrOutrasInformacoes = NrOcorrFoneTomador = NrOcorrEmailTomador = 1;
}

void TNFSeW_NFEletronica::DefinirIDRps() { NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie(); }

TXmlNode TNFSeW_NFEletronica::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, "Servico");
    no.Grupo(GerarValores());
    no.Grupo(
        AddNode(tcStr, "#29", "ItemListaServico", 1, 5, 1, FormatarItemServico(s.ItemListaServico, FormItemLServico)));
    no.Grupo(AddNode(tcStr, "#30", "CodigoCnae", 1, 7, 1, SoNumeros(s.CodigoCnae)));
    no.Grupo(AddNode(tcStr, "#32", "Discriminacao", 1, 4000, 1, TrocarQuebras(s.Discriminacao)));
    no.Grupo(GerarCodigoMunicipioServico());
    return no;
}

TXmlNode TNFSeW_NFEletronica::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "Valores");
    no.Grupo(AddNode(tcDe2, "#13", "ValorServicos", 1, 15, 1, v.ValorServicos));
    no.Grupo(AddNode(tcDe2, "#20", "IssRetido", 1, 15, 1, v.ValorIssRetido)); // the amount, not a code
    no.Grupo(AddNode(tcDe2, "#18", "ValorIR", 1, 15, 1, v.ValorIr));
    no.Grupo(AddNode(tcDe2, "#15", "ValorPis", 1, 15, 1, v.ValorPis));
    no.Grupo(AddNode(tcDe2, "#16", "ValorCofins", 1, 15, 1, v.ValorCofins));
    no.Grupo(AddNode(tcDe2, "#19", "ValorCsll", 1, 15, 1, v.ValorCsll));
    no.Grupo(AddNode(tcDe2, "#17", "ValorINSS", 1, 15, 1, v.ValorInss));
    no.Grupo(AddNode(tcDe2, "#21", "ValorIss", 1, 15, 1, v.ValorIss));
    no.Grupo(AddNode(tcDe2, "#24", "BaseCalculo", 1, 15, 1, v.BaseCalculo));
    no.Grupo(AddNode(FormatoAliq, "#25", "Aliquota", 1, 5, 1, NormatizarAliquota(v.Aliquota, DivAliq100)));
    no.Grupo(AddNode(tcDe2, "#26", "ValorLiquidoNfse", 1, 15, 1, v.ValorLiquidoNfse));
    return no;
}

TXmlNode TNFSeW_NFEletronica::GerarTomador()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarTomador();
    if (!no)
        return no;
    const TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    TElementoXml condicao(*this, "CondicaoPagamento", "#45");
    condicao.Grupo(AddNode(tcDat, "#56", "DataVencimento", 10, 10, 1, c.DataVencimento));
    condicao.Texto("InstrucaoPagamento", 1000, 1, c.InstrucaoPagamento);
    condicao.Campo(tcInt, "CodigoVencimento", 3, 3, 1, c.CodigoVencimento);
    no.AppendChild(condicao);
    return no;
}

TXmlNode TNFSeW_NFEletronica::GerarIdentificacaoTomador()
{
    const TIdentificacao &id = NFSe->Tomador.IdentificacaoTomador;
    TElementoXml no(*this, "IdentificacaoTomador");
    if (!id.CpfCnpj.empty()) {
        TElementoXml documento(*this, "CpfCnpj", "#34");
        documento.Campo(tcStr, "Cnpj", 11, 14, 1, SoLetrasENumeros(id.CpfCnpj, true)); // a CPF too
        no.Grupo(documento);
    }
    no.Grupo(AddNode(tcStr, "#37", "InscricaoMunicipal", 1, 15, 1, id.InscricaoMunicipal));
    no.Grupo(AddNode(tcStr, "#38", "InscricaoEstadual", 1, 20, 1, id.InscricaoEstadual));
    return no;
}

TXmlNode TNFSeW_NFEletronica::GerarEnderecoTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    if (EnderecoDoTomadorVazio())
        return {};
    TElementoXml no(*this, "Endereco");
    no.Grupo(AddNode(tcStr, "#39", "Logradouro", 1, 60, 1, e.Endereco));
    no.Grupo(AddNode(tcStr, "#40", "Numero", 1, 60, 1, e.Numero));
    no.Grupo(AddNode(tcStr, "#42", "Bairro", 1, 60, 1, e.Bairro));
    no.Grupo(AddNode(tcStr, "#43", "CodigoMunicipio", 7, 7, 1, SoNumeros(e.CodigoMunicipio)));
    no.Grupo(AddNode(tcStr, "#44", "Uf", 2, 2, 1, e.UF));
    no.Grupo(AddNode(tcStr, "#45", "Cep", 8, 8, 1, SoNumeros(e.CEP)));
    return no;
}

#include "nfse/providers/SoftPlan/SoftPlan.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

// A substitute has the elements of a new invoice but for amounts, dates and the taker's identity and city.
bool TNFSeW_SoftPlan::GerarXml()
{
    TNFSe &n = *NFSe;
    n.InfID.ID = n.IdentificacaoRps.Numero;

    const bool nova = n.NfseSubstituida.empty();
    const int soNaNova = nova ? 1 : -1, opcionalNaNova = nova ? 0 : -1, soNaSubstituta = nova ? -1 : 1;
    const TDadosTomador &t = n.Tomador;
    const TValores &v = n.Servico.Valores;

    TElementoXml no(*this, nova ? "xmlProcessamentoNfpse" : "xmlProcessamentoNfpseSubstituta");
    no.Campo(tcStr, "bairroTomador", 0, 60, 1, t.Endereco.Bairro);
    no.Valor("baseCalculo", soNaNova, v.BaseCalculo);
    no.Campo(tcStr, "cfps", 4, 4, soNaNova, n.Servico.CFPS);
    no.Campo(tcStr, "codigoMunicipioTomador", 7, 7, opcionalNaNova, t.Endereco.CodigoMunicipio);
    no.Campo(tcStr, "codigoPostalTomador", 8, 8, 1, SoNumeros(t.Endereco.CEP));
    no.Campo(tcStr, "complementoEnderecoTomador", 1, 30, 0, t.Endereco.Complemento);
    no.Campo(tcStr, "dadosAdicionais", 0, 600, 0, n.OutrasInformacoes);
    no.Campo(tcDat, "dataEmissao", 1, 10, soNaNova, n.DataEmissao);
    no.Campo(tcStr, "emailTomador", 6, 500, 1, t.Contato.Email);
    no.Campo(tcStr, "identificacao", 1, 10, 1, n.InfID.ID);
    no.Campo(tcStr, "identificacaoTomador", 0, 20, soNaNova, SoLetrasENumeros(t.IdentificacaoTomador.CpfCnpj, true));
    no.Campo(tcStr, "inscricaoMunicipalTomador", 0, 30, 0, t.IdentificacaoTomador.InscricaoMunicipal);
    no.Grupo(GerarItensServico(soNaNova));
    no.Campo(tcStr, "logradouroTomador", 0, 60, 1, t.Endereco.Endereco);
    no.Campo(tcStr, "nomeMunicipioTomador", 0, 60, opcionalNaNova, t.Endereco.xMunicipio);
    no.Campo(tcStr, "numeroAEDF", 6, 7, 1, ChaveAutoriz);
    no.Campo(tcStr, "numeroEnderecoTomador", 0, 9, 0, t.Endereco.Numero);
    no.Campo(tcInt, "nuNotaFiscal", 0, 9, soNaSubstituta, TextoParaInteiro(n.NfseSubstituida));
    no.Campo(tcInt, "paisTomador", 0, 9, opcionalNaNova, t.Endereco.CodigoPais);
    no.Campo(tcStr, "razaoSocialTomador", 0, 80, 1, t.RazaoSocial);
    no.Campo(tcStr, "telefoneTomador", 0, 10, 0, SoNumeros(t.Contato.Telefone));
    no.Campo(tcStr, "ufTomador", 2, 2, opcionalNaNova, t.Endereco.UF);
    no.Valor("valorISSQN", soNaNova, v.ValorIss);
    no.Valor("valorTotalServicos", soNaNova, v.ValorServicos);
    Document.SetRoot(no);
    return true;
}

TXmlNode TNFSeW_SoftPlan::GerarItensServico(int soNaNova)
{
    TElementoXml itens(*this, "itensServico");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "itemServico");
        no.Campo(tcDe4, "aliquota", 1, 6, soNaNova, item.Aliquota / 100);
        no.Campo(tcDe4, "baseCalculo", 1, 15, soNaNova, item.BaseCalculo);
        no.Campo(tcStr, "cst", 1, 5, soNaNova, item.CodServ);
        no.Campo(tcStr, "descricaoServico", 0, 1500, 1, item.Descricao);
        no.Campo(tcStr, "idCNAE", 0, 5, soNaNova, item.idCnae.empty() ? item.CodigoCnae : item.idCnae);
        no.Campo(tcDe2, "quantidade", 1, 8, soNaNova, item.Quantidade);
        no.Campo(tcDe4, "valorTotal", 1, 15, soNaNova, item.ValorTotal);
        no.Campo(tcDe4, "valorUnitario", 1, 15, soNaNova, item.ValorUnitario);
        itens.Grupo(no);
    }
    return itens;
}

#include "nfse/providers/RLZ/RLZ.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_RLZ::GerarXml()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml nota(*this, "nota");
    Document.SetRoot(nota);
    nota.Campo(tcStr, "cpfcnpj", 11, 14, 1, SoLetrasENumeros(prestador.IdentificacaoPrestador.CpfCnpj, true));
    nota.Texto("inscricao", 20, 1, SoNumeros(prestador.IdentificacaoPrestador.InscricaoMunicipal));
    nota.Grupo(AddCredencial("#1", "chave", 50, 1, ChaveAcesso));
    nota.Texto("cep", 10, 1, prestador.Endereco.CEP);
    nota.Campo(tcDat, "data", 1, 10, 1, NFSe->DataEmissao);
    nota.Texto("modelo", 10, 1, "Eletronica");
    nota.Texto("serie", 5, 1, NFSe->IdentificacaoRps.Serie);
    nota.Campo(tcDat, "vencimento", 1, 10, 1, NFSe->Vencimento);
    nota.Valor("pis", 1, valores.ValorPis);
    nota.Valor("csll", 1, valores.ValorCsll);
    nota.Valor("cofins", 1, valores.ValorCofins);
    nota.Valor("irff", 1, valores.ValorIr);
    nota.Texto("situacao", 10, 1, "Emitida");
    nota.Texto("optante", 3, 1, NFSe->OptanteSimplesNacional == snSim ? "Sim" : "Nao");
    nota.Campo(tcDe4, "aliquota", 1, 6, 0, valores.Aliquota);
    nota.Texto("texto", 3200, 0, NFSe->OutrasInformacoes);
    nota.Grupo(GerarServicos());
    nota.Grupo(GerarTomador());
    return true;
}

TXmlNode TNFSeW_RLZ::GerarServicos()
{
    TElementoXml lista(*this, "servicos");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "servico");
        no.Campo(tcDe2, "quantidade", 1, 18, 1, item.Quantidade);
        no.Texto("atividade", 320, 1, item.Descricao);
        no.Campo(tcDe2, "valor", 1, 18, 1, item.ValorUnitario);
        no.Campo(tcDe2, "deducao", 1, 18, 1, item.DescontoIncondicionado);
        no.Texto("codigoservico", 5, 1, item.ItemListaServico);
        no.Campo(tcDe2, "aliquota", 1, 6, 0, item.Aliquota);
        no.Campo(tcDe2, "inss", 1, 18, 0, item.ValorINSS);
        no.Campo(tcDe2, "total", 1, 18, 0, item.ValorTotal);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#1", "servico", NFSe->Servico.ItemServico.Count(), 10);
    return lista;
}

TXmlNode TNFSeW_RLZ::GerarTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    TElementoXml no(*this, "tomador", "#2");
    no.Texto("endereco", 40, 1, endereco.Endereco);
    no.Texto("numero", 10, 0, endereco.Numero);
    no.Texto("complemento", 20, 0, endereco.Complemento);
    no.Texto("bairro", 40, 1, endereco.Bairro);
    no.Texto("cep", 10, 1, endereco.CEP);
    no.Texto("cidade", 50, 1, endereco.xMunicipio);
    no.Texto("uf", 2, 1, endereco.UF);
    no.Texto("nome", 80, 1, tomador.RazaoSocial);
    no.Texto("nomefantasia", 40, 0, tomador.NomeFantasia);
    no.Texto("inscricao", 20, 0, tomador.IdentificacaoTomador.InscricaoMunicipal);
    no.Campo(tcStr, "cpfcnpj", 11, 14, 1, SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true));
    no.Texto("rgie", 20, 0, SoNumeros(tomador.IdentificacaoTomador.InscricaoEstadual));
    no.Texto("email", 40, 0, tomador.Contato.Email);
    no.Texto("ddd", 2, 0, tomador.Contato.DDD);
    no.Texto("fone", 8, 0, SoNumeros(tomador.Contato.Telefone));
    return no;
}

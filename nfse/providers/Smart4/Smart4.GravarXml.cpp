#include "nfse/providers/Smart4/Smart4.h"
#include "dfe/DFeTexto.h"

void TNFSeW_Smart4::GerarNota(TElementoXml &nota)
{
    nota.Texto("RPS", 15, 1, NFSe->IdentificacaoRps.Numero);
    nota.Texto("LOTE", 15, 1, NFSe->NumeroLote);
    GerarDadosDaPrestacao(nota);
    nota.Texto("OBSERVACAO", 1000, 0, TrocarQuebras(NFSe->Servico.Discriminacao));
    nota.Texto("DEDMATERIAIS", 1, 1, "S");
    nota.Grupo(GerarTomador());
    nota.Grupo(GerarImpostos());
    nota.Grupo(GerarServicos());
}

TXmlNode TNFSeW_Smart4::GerarTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const std::string &documento = tomador.IdentificacaoTomador.CpfCnpj;
    TElementoXml no(*this, "TOMADOR");
    no.Texto("NATUREZA", 1, 1, Aparar(documento).size() == 11 ? "F" : "J");
    no.Texto("CPFCNPJ", 14, 1, documento);
    no.Texto("NOMERAZAO", 60, 1, tomador.RazaoSocial);
    no.Texto("NOMEFANTASIA", 60, 0, tomador.NomeFantasia);
    GerarEnderecoDoTomador(no);
    no.Texto("DENTROPAIS", 1, 1, "S");
    return no;
}

TXmlNode TNFSeW_Smart4::GerarImpostos()
{
    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml no(*this, "IMPOSTOS");
    no.Texto("RESPONSAVELIMPOSTO", 1, 1, "P");
    for (const auto &[nome, valor] : smart4::TributosFederais)
        no.Valor(nome, 1, valores.*valor);
    no.Valor("OUTRASRETENCOES", 1, valores.valorOutrasRetencoes);
    return no;
}

void TNFSeW_Smart4::GerarServico(TElementoXml &servico, const TItemServicoCollectionItem &item)
{
    servico.Texto("SERVDESCRICAO", 60, 1, item.Descricao);
    servico.Valor("SERVVALORUNIT", 1, item.ValorUnitario);
    servico.Campo(tcDe2, "SERVQUANTIDADE", 1, 10, 1, item.Quantidade);
}

#include "nfse/layouts/proprios/Smart4.h"
#include "dfe/DFeTexto.h"

namespace smart4 {

bool TEscritor::GerarXml()
{
    TElementoXml nota(*this, "NOTA");
    Document.SetRoot(nota);
    GerarNota(nota);
    return true;
}

bool TEscritor::ForaDoMunicipio() const
{
    return NFSe->Servico.CodigoMunicipio != std::to_string(NFSe->Servico.MunicipioIncidencia);
}

void TEscritor::GerarDadosDaPrestacao(TElementoXml &nota)
{
    const TDadosServico &servico = NFSe->Servico;
    const TValores &valores = servico.Valores;
    nota.Campo(tcDatVcto, "DATAEMISSAO", 1, 10, 1, NFSe->DataEmissao);
    nota.Campo(tcHor, "HORAEMISSAO", 1, 10, 1, NFSe->DataEmissao);
    nota.Texto("LOCAL", 1, 1, ForaDoMunicipio() ? "F" : "D");
    if (ForaDoMunicipio()) {
        nota.Texto("UFFORA", 1, 1, servico.UFPrestacao);
        nota.Texto("MUNICIPIOFORA", 1, 1, servico.MunicipioIncidencia);
    }
    nota.Campo(tcInt, "SITUACAO", 1, 4, 1, NFSe->Situacao);
    nota.Texto("RETIDO", 1, 1, valores.IssRetido == stRetencao ? "S" : "N");
    nota.Texto("ATIVIDADE", 10, 1, servico.CodigoCnae);
    nota.Campo(tcDe2, "ALIQUOTAAPLICADA", 1, 5, 1, valores.Aliquota);
    nota.Valor("DEDUCAO", 1, valores.ValorDeducoes);
    nota.Valor("IMPOSTO", 1, valores.valorOutrasRetencoes);
    nota.Valor("RETENCAO", 1, valores.ValorIssRetido);
}

void TEscritor::GerarEnderecoDoTomador(TElementoXml &no)
{
    for (const TCampoDoEndereco &campo : EnderecoDoTomador)
        no.Texto(campo.Nome, campo.Maximo, 1, NFSe->Tomador.Endereco.*campo.Valor);
}

TXmlNode TEscritor::GerarServicos()
{
    TElementoXml servicos(*this, "SERVICOS");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml servico(*this, "SERVICO");
        GerarServico(servico, item);
        servicos.Grupo(servico);
    }
    VerificarOcorrencias("#54", "SERVICO", NFSe->Servico.ItemServico.Count(), 10);
    return servicos;
}

} // namespace smart4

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

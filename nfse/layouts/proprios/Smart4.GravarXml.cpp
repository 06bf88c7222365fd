#include "nfse/layouts/proprios/Smart4.h"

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

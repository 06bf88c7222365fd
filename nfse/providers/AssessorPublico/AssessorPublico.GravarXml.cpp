#include "nfse/providers/AssessorPublico/AssessorPublico.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

bool TNFSeW_AssessorPublico::ForaDoMunicipio() const
{
    return TEscritor::ForaDoMunicipio() && NFSe->Servico.LocalPrestacao == lpForaMunicipio;
}

void TNFSeW_AssessorPublico::GerarNota(TElementoXml &nota)
{
    const TDadosTomador &tomador = NFSe->Tomador;
    nota.Texto("LOTE", 15, 1, NFSe->NumeroLote);
    nota.Texto("SEQUENCIA", 15, 1, NFSe->IdentificacaoRps.Numero);
    GerarDadosDaPrestacao(nota);
    nota.Texto("OBSERVACAO", 1000, 1, NFSe->Servico.Discriminacao);
    nota.Texto("CPFCNPJ", 14, 1, tomador.IdentificacaoTomador.CpfCnpj);
    nota.Texto("RGIE", 14, 1, tomador.IdentificacaoTomador.InscricaoEstadual);
    nota.Texto("NOMERAZAO", 60, 1, tomador.RazaoSocial);
    nota.Texto("NOMEFANTASIA", 60, 1, tomador.NomeFantasia);
    GerarEnderecoDoTomador(nota);
    nota.Texto("EMAIL", 100, 1, tomador.Contato.Email);
    nota.Texto("DENTROPAIS", 1, 1, "S");
    nota.Campo(tcDatVcto, "DATAVENCIMENTO", 1, 10, 0, NFSe->Vencimento);
    for (const auto &[nome, campo] : smart4::TributosFederais) {
        nota.Valor(nome, 1, NFSe->Servico.Valores.*campo);
        if (ValorRetido(NFSe->Servico.Valores, campo) > 0)
            nota.Texto(std::string("RET") + nome, 1, 1, "S");
    }
    nota.Grupo(GerarServicos());
}

void TNFSeW_AssessorPublico::GerarServico(TElementoXml &servico, const TItemServicoCollectionItem &item)
{
    servico.Texto("DESCRICAO", 60, 1, item.Descricao);
    servico.Valor("VALORUNIT", 1, item.ValorUnitario);
    servico.Campo(tcDe2, "QUANTIDADE", 1, 10, 1, item.Quantidade);
    servico.Campo(tcDe2, "DESCONTO", 1, 10, 1, item.DescontoIncondicionado);
}

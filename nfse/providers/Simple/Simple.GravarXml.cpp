#include "nfse/providers/Simple/Simple.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/LinhasDeTexto.h"

bool TNFSeW_Simple::GerarXml()
{
    NFSe->InfID.ID = NFSe->IdentificacaoRps.Numero;

    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml nota(*this, "Nota");
    Document.SetRoot(nota);
    nota.Texto("sRetorno", 2000, 1, "");
    nota.Texto("sContribuinte", 14, 1, SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj, true));
    nota.Campo(tcInt, "iRecibo", 1, 8, 1, NFSe->IdentificacaoRps.Numero);
    nota.Campo(tcDat, "dDataRecibo", 1, 10, 1, NFSe->DataEmissao);
    nota.Campo(tcInt, "iNota", 1, 8, 1, 0);
    nota.Texto("sSerie", 2, 1, NFSe->IdentificacaoRps.Serie);
    nota.Campo(tcDat, "dDataEmissao", 1, 10, 1, NFSe->DataEmissao);
    nota.Texto("sCodigoVerificador", 2000, 1, "");
    nota.Texto("sSituacao", 1, 1, NFSe->StatusRps == srCancelado ? "C" : "N");
    nota.Texto("sSt", 1, 1, "N");
    nota.Texto("sTributacao", 1, 1, FpAOwner->TipoTributacaoRPSToStr(TributacaoOuRetencao()));
    nota.Valor("nValorTotal", 1, valores.ValorServicos);
    nota.Valor("nValorIss", 1, valores.ValorIss);
    nota.Valor("nValorBaseCalculo", 1, valores.BaseCalculo);
    nota.Grupo(GerarTomador());
    nota.Campo(tcInt, "iLinhas", 2, 2, 1, NFSe->Servico.ItemServico.Count());
    nota.Valor("nIrAliquota", 1, valores.AliquotaIr);
    nota.Valor("nIrValor", 1, valores.ValorIr);
    nota.Valor("nPisPasep", 1, valores.ValorPis);
    nota.Valor("nCofins", 1, valores.ValorCofins);
    nota.Valor("nInss", 1, valores.ValorInss);
    nota.Valor("nCsll", 1, valores.ValorCsll);
    nota.Grupo(GerarTItens());
    GerarObservacoes(nota);
    return true;
}

TXmlNode TNFSeW_Simple::GerarTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    TElementoXml no(*this, "tTomador", "#2");
    no.Grupo(
        AddNode(tcStr, "#1", "sCPFTomador", 1, 14, 0, SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true)));
    no.Texto("sNomeTomador", 60, 0, tomador.RazaoSocial);
    no.Texto("sCidadeTomador", 70, 0, tomador.Endereco.xMunicipio);
    no.Texto("sEnderecoTomador", 80, 0, tomador.Endereco.Endereco);
    no.Texto("sEmailTomador", 50, 0, tomador.Contato.Email);
    no.Texto("sUfTomador", 2, 0, tomador.Endereco.UF);
    no.Texto("sTipoTomador", 1, 0, tomador.TomadorExterior == snSim ? "E" : "");
    return no;
}

TXmlNode TNFSeW_Simple::GerarTItens()
{
    constexpr std::string_view Descricao = "Valor da Parcela";
    TElementoXml lista(*this, "tItens");
    int sequencia = 0;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "Itens", "#55"), valores(*this, no, "#57");
        no.Campo(tcInt, "iSequencia", 1, 2, 1, ++sequencia);
        no.Texto("iServico", 6, 1, SoNumeros(item.ItemListaServico));
        no.Texto("sCNAE", 9, 1, item.CodigoCnae);
        valores.Valor("nValorServico", 1, item.ValorUnitario, Descricao);
        no.Texto("sDescricao", 140, 1, item.Descricao);
        valores.Valor("nAliquota", 1, item.Aliquota, Descricao);
        valores.Valor("nValorIss", 1, item.ValorISS, Descricao);
        valores.Valor("nValorTotal", 1, item.ValorTotal, Descricao);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#1", "Itens", NFSe->Servico.ItemServico.Count(), 99);
    return lista;
}

void TNFSeW_Simple::GerarObservacoes(TElementoXml &nota)
{
    int numero = 0;
    for (const std::string &linha : DividirEmLinhas(NFSe->OutrasInformacoes, simple::CaracteresPorObservacao))
        if (++numero <= simple::LinhasDeObservacao)
            nota.Texto("sObservacao" + std::to_string(numero), simple::CaracteresPorObservacao, 1, linha);
}

#include "nfse/providers/Simple/Simple.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXResponses.h"

bool TNFSeR_Simple::LerXml()
{
    return LerDocumento([](const std::string &,
                           TXmlNode raiz) { return NumeroInformado(TextoDoFilho(raiz, "iNota")) ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_Simple::LerXmlNfse(TXmlNode nota)
{
    LerXmlRps(nota);
    NFSe->Numero = Texto(nota, "iNota");
    NFSe->CodigoVerificacao = Texto(nota, "sCodigoVerificador");
    LerCampoLink();
    return true;
}

bool TNFSeR_Simple::LerXmlRps(TXmlNode nota)
{
    if (nota.LocalName() != "Nota")
        return true;
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = Texto(nota, "sContribuinte");
    NFSe->IdentificacaoRps.Numero = Texto(nota, "iRecibo");
    NFSe->dhRecebimento = ObterConteudo(Filho(nota, "dDataRecibo"), tcDatHor);
    NFSe->SeriePrestacao = Texto(nota, "sSerie");
    if (tpXML == txmlRPS)
        NFSe->IdentificacaoRps.Serie = NFSe->SeriePrestacao;
    NFSe->DataEmissao = ObterConteudo(Filho(nota, "dDataEmissao"), tcDatHor);
    NFSe->Competencia = NFSe->DataEmissao;
    NFSe->SituacaoNfse = IgualSemCaixa(Texto(nota, "sSituacao"), "C") ? snCancelado : snNormal;
    LerValores(nota);
    LerTomador(Filho(nota, "tTomador"));
    LerTItens(Filho(nota, "tItens"));
    if (const TXmlNode no = Filho(nota, "sTributacao"); tpXML == txmlRPS && no && Aparar(no.Content()).empty())
        NFSe->TipoTributacaoRPS = ttTribnoMunImune; // it has no letter
    else if (tpXML == txmlRPS && NFSe->TipoTributacaoRPS != ttTribnoMunIsento)
        DefinirIssNaoDevido();

    std::string observacoes;
    for (int numero = 1; numero <= simple::LinhasDeObservacao; ++numero)
        observacoes += Texto(nota, "sObservacao" + std::to_string(numero));
    NFSe->OutrasInformacoes = RestaurarQuebras(observacoes);
    return true;
}

void TNFSeR_Simple::LerValores(TXmlNode nota)
{
    TValores &valores = NFSe->Servico.Valores;
    valores.ValorLiquidoNfse = valores.ValorServicos = Decimal(nota, "nValorTotal");
    valores.ValorIss = Decimal(nota, "nValorIss");
    valores.BaseCalculo = Decimal(nota, "nValorBaseCalculo");
    valores.AliquotaIr = Decimal(nota, "nIrAliquota");
    valores.ValorIr = Decimal(nota, "nIrValor");
    valores.ValorPis = Decimal(nota, "nPisPasep");
    valores.ValorCofins = Decimal(nota, "nCofins");
    valores.ValorInss = Decimal(nota, "nInss");
    valores.ValorCsll = Decimal(nota, "nCsll");
    LerCodigo(NFSe->TipoTributacaoRPS, Texto(nota, "sTributacao"), &INFSeXProvider::StrToTipoTributacaoRPS);
    if (NFSe->TipoTributacaoRPS == ttRetidonoMun) {
        valores.IssRetido = stRetencao;
        valores.ValorIssRetido = valores.ValorIss;
    }
    TotalizarValores(valores);
}

void TNFSeR_Simple::LerTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &tomador = NFSe->Tomador;
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "sCPFTomador");
    tomador.RazaoSocial = Texto(no, "sNomeTomador");
    tomador.Endereco.xMunicipio = Texto(no, "sCidadeTomador");
    tomador.Endereco.Endereco = Texto(no, "sEnderecoTomador");
    tomador.Endereco.UF = Texto(no, "sUfTomador");
    tomador.Contato.Email = Texto(no, "sEmailTomador");
    tomador.TomadorExterior = Texto(no, "sTipoTomador") == "E" ? snSim : snNao;
}

void TNFSeR_Simple::LerTItens(TXmlNode lista)
{
    if (!lista)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode no : Filhos(lista, "Itens")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.ItemListaServico = NormatizarItemListaServico(Texto(no, "iServico"));
        item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
        item.ValorUnitario = Decimal(no, "nValorServico");
        item.Descricao = RestaurarQuebras(Texto(no, "sDescricao"));
        item.Aliquota = Decimal(no, "nAliquota");
        item.ValorISS = Decimal(no, "nValorIss");
        item.ValorTotal = Decimal(no, "nValorTotal");
        item.Quantidade = item.ValorUnitario == 0 ? 1 : item.ValorTotal / item.ValorUnitario;
        item.CodigoCnae = NFSe->Servico.CodigoCnae = Texto(no, "sCNAE");
    }
}

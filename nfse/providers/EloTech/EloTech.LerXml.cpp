#include "nfse/providers/EloTech/EloTech.h"

#include "nfse/model/SecaoIni.h"

void TNFSeR_EloTech203::Configuracao()
{
    TNFSeR_ABRASFv2::Configuracao();
    TagIBSCBS = "InfIbsCbs";
    TagCST = "Cst";
    TagCSTReg = "CstReg";
}

void TNFSeR_EloTech203::LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest)
{
    dest.CNPJCPF = LerCpfCnpj(no);
    dest.NIF = Texto(no, "NIF");
    LerCodigo(dest.cNaoNIF, Texto(no, "cNaoNif"), StrToNaoNIF);
    dest.xNome = Texto(no, "XNome");
    dest.fone = Texto(no, "fone");
    dest.email = Texto(no, "email");
    dest.ender.xLgr = Texto(no, "end");
}

void TNFSeR_EloTech203::LerListaServicos(TXmlNode no)
{
    for (const TXmlNode item : Filhos(Filho(Filho(no, "Servico"), "ListaItensServico"), "ItemServico"))
        LerItemServico(item, NFSe->Servico.ItemServico.New());
}

void TNFSeR_EloTech203::LerItemServico(TXmlNode no, TItemServicoCollectionItem &item)
{
    item.ItemListaServico = NormatizarItemListaServico(Texto(no, "ItemListaServico"));
    item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
    item.CodigoCnae = Texto(no, "CodigoCnae");
    item.Descricao = RestaurarQuebras(Texto(no, "Descricao"));
    LerCodigo(item.Tributavel, Texto(no, "Tributavel"), &INFSeXProvider::StrToSimNao);
    item.Quantidade = ObterConteudo(Filho(no, "Quantidade"), tcDe5);
    item.ValorUnitario = ObterConteudo(Filho(no, "ValorUnitario"), tcDe5);
    item.DescontoIncondicionado = Decimal(no, "ValorDesconto");
    item.ValorTotal = Decimal(no, "ValorLiquido");
    LerDadosDeducao(Filho(no, "DadosDeducao"), item.DadosDeducao);
}

void TNFSeR_EloTech203::LerDadosDeducao(TXmlNode no, TDadosDeducao &d)
{
    LerCodigo(d.TipoDeducao, Texto(no, "TipoDeducao"), &INFSeXProvider::StrToTipoDeducao);
    d.CpfCnpj = LerCpfCnpj(no);
    d.NumeroNotaFiscalReferencia = Texto(no, "NumeroNotaFiscalReferencia");
    d.ValorTotalNotaFiscal = Decimal(no, "ValorTotalNotaFiscal");
    d.PercentualADeduzir = Decimal(no, "PercentualADeduzir");
    d.ValorADeduzir = Decimal(no, "ValorADeduzir");
}

// The list ends at a section without description, and an item has no tax of its own.
void TNFSeR_EloTech203::LerINISecaoItens(const TIni &ini)
{
    TNFSeR_ABRASFv2::LerINISecaoItens(ini);
    auto &itens = NFSe->Servico.ItemServico.Items;
    std::size_t descritos = 0;
    while (descritos < itens.size() && ini.LerTexto(SecaoNumerada("Itens", descritos, 3), "Descricao", "FIM") != "FIM")
        ++descritos;
    itens.resize(descritos);
    for (TItemServicoCollectionItem &item : itens) {
        item.Descricao = RestaurarQuebras(item.Descricao);
        item.ValorISS = item.Aliquota = item.BaseCalculo = 0;
    }
}

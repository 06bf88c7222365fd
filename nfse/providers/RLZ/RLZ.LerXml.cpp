#include "nfse/providers/RLZ/RLZ.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_RLZ::LerXml()
{
    // Only the city gives a number.
    const auto tipo = [this](const std::string &, TXmlNode raiz) {
        return Texto(raiz, "numero").empty() ? txmlRPS : txmlNFSe;
    };
    return LerDocumento(
        tipo, [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_RLZ::LerXmlRps(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    LerXmlNfse(ANode);
    if (Filho(ANode, "cpfcnpj")) { // it has no group
        n.Prestador.IdentificacaoPrestador.CpfCnpj = Texto(ANode, "cpfcnpj");
        n.Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(ANode, "inscricao");
        n.Prestador.Endereco.CEP = Texto(ANode, "cep");
    }
    n.IdentificacaoRps.Serie = n.SeriePrestacao;
    n.Vencimento = ObterConteudo(Filho(ANode, "vencimento"), tcDat);
    n.OutrasInformacoes = RestaurarQuebras(Texto(ANode, "texto"));

    TValores &valores = n.Servico.Valores;
    valores.ValorPis = Decimal(ANode, "pis");
    valores.ValorCsll = Decimal(ANode, "csll");
    valores.ValorCofins = Decimal(ANode, "cofins");
    valores.ValorIr = Decimal(ANode, "irff");
    valores.Aliquota = ObterConteudo(Filho(ANode, "aliquota"), tcDe4);

    const TXmlNode tomador = Filho(ANode, "tomador");
    n.Tomador.NomeFantasia = Texto(tomador, "nomefantasia");
    n.Tomador.IdentificacaoTomador.InscricaoEstadual = Texto(tomador, "rgie");
    n.Tomador.Contato.Email = Texto(tomador, "email");
    n.Tomador.Contato.DDD = Texto(tomador, "ddd");
    n.Tomador.Contato.Telefone = Texto(tomador, "fone");
    return true;
}

bool TNFSeR_RLZ::LerXmlNfse(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    n.Numero = Texto(ANode, "numero");
    n.DataEmissao = ObterConteudo(Filho(ANode, "data"), tcDat);
    n.SeriePrestacao = Texto(ANode, "serie");
    const std::string optante = TextoDoFilho(ANode, {"optantesimples", "optante"});
    n.OptanteSimplesNacional = IgualSemCaixa(optante, "Sim") || optante == "1" ? snSim : snNao;
    n.CodigoVerificacao = Texto(ANode, "codigoverificacao");
    const std::string situacao = Texto(ANode, "situacao");
    if (situacao == "Emitida")
        n.SituacaoNfse = snNormal;
    else if (situacao.starts_with("Cancelad"))
        n.SituacaoNfse = snCancelado;
    n.Link = RepararLink(Texto(ANode, "url"));
    LerServicos(Filho(ANode, "servicos"));
    LerPessoa(Filho(ANode, "prestador"), n.Prestador.RazaoSocial, n.Prestador.IdentificacaoPrestador,
              n.Prestador.Endereco);
    LerPessoa(Filho(ANode, "tomador"), n.Tomador.RazaoSocial, n.Tomador.IdentificacaoTomador, n.Tomador.Endereco);
    return true;
}

void TNFSeR_RLZ::LerServicos(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode servico : Filhos(no, "servico")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Quantidade = Decimal(servico, "quantidade");
        item.Descricao = RestaurarQuebras(Texto(servico, "atividade"));
        item.ValorUnitario = Decimal(servico, "valor");
        item.DescontoIncondicionado = Decimal(servico, "deducao");
        item.ItemListaServico = Texto(servico, "codigoservico");
        item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
        item.Aliquota = Decimal(servico, "aliquota");
        item.ValorINSS = Decimal(servico, "inss");
        item.ValorTotal = Decimal(servico, "total");
    }
}

void TNFSeR_RLZ::LerPessoa(TXmlNode no, std::string &nome, TIdentificacao &identificacao, TEndereco &endereco)
{
    if (!no)
        return;
    endereco.Endereco = Texto(no, "endereco");
    endereco.Numero = Texto(no, "numero");
    endereco.Complemento = Texto(no, "complemento");
    endereco.Bairro = Texto(no, "bairro");
    endereco.CEP = Texto(no, "cep");
    endereco.UF = Texto(no, "uf");
    if (const std::string cidade = Texto(no, "cidade"); SoNumeros(cidade).empty()) {
        endereco.xMunicipio = cidade;
    } else {
        endereco.CodigoMunicipio = cidade;
        CompletarMunicipio(endereco);
    }
    nome = Texto(no, "nome");
    identificacao.InscricaoMunicipal = Texto(no, "inscricao");
    identificacao.CpfCnpj = Texto(no, "cpfcnpj");
}

#include "nfse/providers/NFEletronica/NFEletronica.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_NFEletronica::EhNFSe(const std::string &texto) const { return texto.find("</NFSE>") != std::string::npos; }

bool TNFSeR_NFEletronica::LerXml()
{
    if (!EhNFSe(Arquivo))
        return TNFSeR_ABRASFv1::LerXml();
    // The layout lacks much of what was sent, such as discounts and withheld amounts: the invoice is not emptied.
    const bool lido = LerDocumento([](const std::string &, TXmlNode) { return txmlNFSe; }, {},
                                   [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
    NFSe->DetalharServico = snoSim;
    return lido;
}

void TNFSeR_NFEletronica::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerValores(no);
    const TXmlNode grupo = Filho(no, "Valores");
    TValores &v = NFSe->Servico.Valores;
    v.ValorIssRetido = Decimal(grupo, "IssRetido"); // the amount, not a code
    v.IssRetido = v.ValorIssRetido > 0 ? stRetencao : stNormal;
    v.ValorIr = Decimal(grupo, "ValorIR");
    v.ValorInss = Decimal(grupo, "ValorINSS");
}

void TNFSeR_NFEletronica::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    TNFSeR_ABRASFv1::LerEndereco(no, endereco);
    if (const std::string logradouro = Texto(Filho(no, "Endereco"), "Logradouro"); !logradouro.empty())
        endereco.Endereco = logradouro;
}

void TNFSeR_NFEletronica::LerCondicaoPagamento(TXmlNode no)
{
    const TXmlNode grupo = Filho(Filho(no, "Tomador"), "CondicaoPagamento");
    TCondicaoPagamento &c = NFSe->CondicaoPagamento;
    c.DataVencimento = ObterConteudo(Filho(grupo, "DataVencimento"), tcDat);
    c.InstrucaoPagamento = Texto(grupo, "InstrucaoPagamento");
    c.CodigoVencimento = Inteiro(grupo, "CodigoVencimento");
}

bool TNFSeR_NFEletronica::LerXmlNfse(TXmlNode raiz)
{
    TNFSe &n = *NFSe;
    if (const TXmlNode nf = Filho(raiz, "NF")) {
        n.Numero = Texto(nf, "Numero");
        n.DataEmissao = ObterConteudo(Filho(nf, "Data_Emissao"), tcDat);
        n.IdentificacaoRps.Numero = Texto(nf, "Referencia");
        n.Servico.ItemListaServico = NormatizarItemListaServico(Texto(nf, "codigo_servico"));
        n.Servico.xItemListaServico = ItemListaServicoDescricao(n.Servico.ItemListaServico);
    }
    LerTotais(raiz);
    TCondicaoPagamento &c = n.CondicaoPagamento;
    c.InstrucaoPagamento = Texto(raiz, "InstrucaoPagamento");
    c.DataCriacao = ObterConteudo(Filho(raiz, "dt_cria"), tcDat);
    c.DataVencimento = ObterConteudo(Filho(raiz, "dt_vecto"), tcDat);
    c.QtdParcela = Inteiro(raiz, "num_parc");
    LerPrestador(raiz);
    LerTomador(raiz);
    LerItens(raiz);
    n.Assinatura = Texto(raiz, "Assinatura");
    return true;
}

void TNFSeR_NFEletronica::LerTotais(TXmlNode raiz)
{
    TValores &v = NFSe->Servico.Valores;
    if (const TXmlNode totais = Filho(raiz, "Totais")) {
        v.ValorServicos = Decimal(totais, "Valor_Total");
        v.ValorDeducoes = Decimal(totais, "Deducao_Base");
        v.ValorIss = Decimal(totais, "ISS_incluso");
    }
    v.Aliquota = Decimal(raiz, "aliq_iss");
    if (const TXmlNode retencao = Filho(raiz, "Retencao")) {
        if (const double retida = Decimal(retencao, "ISS"); retida > 0)
            v.Aliquota = retida;
        v.AliquotaIr = Decimal(retencao, "IRRF");
        v.AliquotaPis = Decimal(retencao, "PIS");
        v.AliquotaCofins = Decimal(retencao, "COFINS");
        v.AliquotaCsll = Decimal(retencao, "CSLL");
        v.AliquotaInss = Decimal(retencao, "INSS");
    }
    v.ValorTotalNotaFiscal = Arredondar(v.ValorServicos - v.DescontoCondicionado - v.DescontoIncondicionado);
    v.ValorLiquidoNfse = Arredondar(v.ValorTotalNotaFiscal - v.ValorDeducoes - v.ValorIssRetido);
}

void TNFSeR_NFEletronica::LerPrestador(TXmlNode raiz)
{
    const TXmlNode no = Filho(raiz, "Prestador");
    if (!no)
        return;
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = Texto(no, "Nome");
    p.IdentificacaoPrestador.CpfCnpj = Texto(no, "CNPJ");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
    p.IdentificacaoPrestador.InscricaoEstadual = Texto(no, "InscricaoEstadual");
    p.Endereco.Endereco = Texto(no, "xLgr");
    p.Endereco.Numero = Texto(no, "Numero");
    p.Endereco.Complemento = Texto(no, "Complemento");
    p.Endereco.Bairro = Texto(no, "Bairro");
    p.Endereco.xMunicipio = Texto(no, "Municipio");
    p.Endereco.UF = Texto(no, "UF");
    p.Contato.Email = Texto(no, "Email");
}

void TNFSeR_NFEletronica::LerTomador(TXmlNode raiz)
{
    const TXmlNode no = Filho(raiz, "Tomador");
    if (!no)
        return;
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = Texto(no, "Nome");
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "CNPJ");
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "Inscr_Municipal");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(no, "Inscr_Estadual");
    t.Endereco.Endereco = Texto(no, "xLgr");
    t.Endereco.Numero = Texto(no, "numero");
    t.Endereco.Complemento = Texto(no, "complemento");
    t.Endereco.Bairro = Texto(no, "bairro");
    t.Endereco.xMunicipio = Texto(no, "municipio");
    t.Endereco.UF = Texto(no, "UF");
    t.Contato.Email = Texto(no, "email_tomador");
}

void TNFSeR_NFEletronica::LerItens(TXmlNode raiz)
{
    const TXmlNode servico = Filho(raiz, "servico");
    if (!servico)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode no : Filhos(servico, "item")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Quantidade = Decimal(no, "qtde");
        item.Unidade = Texto(no, "unid");
        item.Descricao = RestaurarQuebras(Texto(no, "descricao"));
        item.ValorUnitario = Decimal(no, "valor_unit");
        item.ValorTotal = Decimal(no, "valor");
    }
}

void TNFSeR_NFEletronica::LerINISecaoCondicaoPagamento(const TIni &ini)
{
    TNFSeR_ABRASFv1::LerINISecaoCondicaoPagamento(ini);
    TDataHora &vencimento = NFSe->CondicaoPagamento.DataVencimento;
    if (ini.SecaoExiste("CondicaoPagamento") && vencimento.Vazia())
        vencimento = TDataHora::Agora();
}

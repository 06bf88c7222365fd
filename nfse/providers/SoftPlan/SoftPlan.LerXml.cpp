#include "nfse/providers/SoftPlan/SoftPlan.h"

#include "dfe/DFeTexto.h"

bool TNFSeR_SoftPlan::LerXml()
{
    return LerDocumento([](const std::string &,
                           TXmlNode raiz) { return raiz.LocalName().starts_with("xmlNfpse") ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_SoftPlan::LerXmlNfse(TXmlNode raiz)
{
    TNFSe &n = *NFSe;
    n.Numero = Texto(raiz, "numeroSerie");
    n.CodigoVerificacao = Texto(raiz, "codigoVerificacao");
    n.NfseCancelamento.DataHora = ObterConteudo(Filho(raiz, "dataCancelamento"), tcDat);
    if (!n.NfseCancelamento.DataHora.Vazia())
        n.SituacaoNfse = snCancelado;
    n.MotivoCancelamento = Texto(raiz, "motivoCancelamento");
    n.Situacao = Inteiro(raiz, "statusNFPSe");
    n.Producao = Texto(raiz, "homologacao") == "true" ? snNao : snSim;
    LerPrestador(raiz);
    LerDadosComuns(raiz);

    TValores &v = n.Servico.Valores;
    v.ValorIssRetido = v.IssRetido == stRetencao ? v.ValorIss : 0;
    v.ValorLiquidoNfse = Arredondar(v.ValorServicos - v.ValorIssRetido);
    v.ValorTotalNotaFiscal = v.ValorServicos;
    LerCampoLink();
    return true;
}

bool TNFSeR_SoftPlan::LerXmlRps(TXmlNode raiz)
{
    NFSe->NfseSubstituida = Texto(raiz, "nuNotaFiscal");
    LerDadosComuns(raiz);
    DefinirIssNaoDevido();
    return true;
}

void TNFSeR_SoftPlan::LerDadosComuns(TXmlNode raiz)
{
    TNFSe &n = *NFSe;
    n.IdentificacaoRps.Numero = Texto(raiz, "identificacao");
    n.DataEmissao = ObterConteudo(Filho(raiz, "dataEmissao"), tcDat);
    n.OutrasInformacoes = RestaurarQuebras(Texto(raiz, "dadosAdicionais"));
    n.Servico.CFPS = Texto(raiz, "cfps");
    n.Servico.Valores.BaseCalculo = Decimal(raiz, "baseCalculo");
    n.Servico.Valores.ValorIss = Decimal(raiz, "valorISSQN");
    n.Servico.Valores.ValorServicos = Decimal(raiz, "valorTotalServicos");
    LerTomador(raiz);
    LerItensServico(raiz);
}

void TNFSeR_SoftPlan::LerPrestador(TXmlNode raiz)
{
    TDadosPrestador &p = NFSe->Prestador;
    p.IdentificacaoPrestador.CpfCnpj = Texto(raiz, "cnpjPrestador");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(raiz, "inscricaoMunicipalPrestador");
    p.RazaoSocial = Texto(raiz, "razaoSocialPrestador");
    p.Endereco.Endereco = Texto(raiz, "logradouroPrestador");
    p.Endereco.Bairro = Texto(raiz, "bairroPrestador");
    p.Endereco.xMunicipio = Texto(raiz, "nomeMunicipioPrestador");
    p.Endereco.CEP = Texto(raiz, "codigoPostalPrestador");
    p.Endereco.UF = Texto(raiz, "ufPrestador");
    p.Contato.Email = Texto(raiz, "emailPrestador");
    p.Contato.Telefone = Texto(raiz, "telefonePrestador");
}

void TNFSeR_SoftPlan::LerTomador(TXmlNode raiz)
{
    TDadosTomador &t = NFSe->Tomador;
    t.IdentificacaoTomador.CpfCnpj = Texto(raiz, "identificacaoTomador");
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(raiz, "inscricaoMunicipalTomador");
    t.RazaoSocial = Texto(raiz, "razaoSocialTomador");
    t.Endereco.Endereco = Texto(raiz, "logradouroTomador");
    t.Endereco.Numero = Texto(raiz, "numeroEnderecoTomador");
    t.Endereco.Complemento = Texto(raiz, "complementoEnderecoTomador");
    t.Endereco.Bairro = Texto(raiz, "bairroTomador");
    t.Endereco.CodigoMunicipio = Texto(raiz, "codigoMunicipioTomador");
    t.Endereco.xMunicipio = Texto(raiz, "nomeMunicipioTomador");
    t.Endereco.CEP = Texto(raiz, "codigoPostalTomador");
    t.Endereco.UF = Texto(raiz, "ufTomador");
    t.Endereco.CodigoPais = Inteiro(raiz, "paisTomador");
    t.Contato.Email = Texto(raiz, "emailTomador");
    t.Contato.Telefone = Texto(raiz, "telefoneTomador");
}

void TNFSeR_SoftPlan::LerItensServico(TXmlNode raiz)
{
    const TXmlNode itens = Filho(raiz, "itensServico");
    if (!itens)
        return;
    NFSe->Servico.ItemServico.Clear();
    for (const TXmlNode no : Filhos(itens, "itemServico")) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Aliquota = NormatizarAliquota(Decimal(no, "aliquota"));
        item.BaseCalculo = Decimal(no, "baseCalculo");
        item.CodigoCnae = Texto(no, "codigoCNAE");
        item.CodServ = Texto(no, "cst");
        // The city adds the activity; an RPS has none.
        const std::string atividade = Texto(no, "descricaoCNAE");
        if (!item.CodigoCnae.empty() || !atividade.empty())
            item.Descricao = "(" + item.CodigoCnae + " - " + atividade + ")" + FpQuebradeLinha;
        item.Descricao = RestaurarQuebras(item.Descricao + Texto(no, "descricaoServico"));
        item.idCnae = Texto(no, "idCNAE");
        item.Quantidade = Decimal(no, "quantidade");
        item.ValorTotal = Decimal(no, "valorTotal");
        item.ValorUnitario = Decimal(no, "valorUnitario");
    }
}

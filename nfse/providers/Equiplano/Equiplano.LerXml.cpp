#include "nfse/providers/Equiplano/Equiplano.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

namespace {

// Of a list of invoices the first is read.
TXmlNode NoInicial(TXmlNode raiz)
{
    const TXmlNode no = Filho(raiz, "nfs");
    if (!no && raiz.LocalName().starts_with("listaNfs"))
        throw EDFeException("Arquivo xml vazio.");
    return no ? no : raiz;
}

} // namespace

TXmlNode equiplano::DadosDaNota(TXmlNode no) { return FilhoOuProprio(no, "nfse"); }

TXmlNode equiplano::CancelamentoDaNota(TXmlNode no)
{
    const TXmlNode dentro = Filho(DadosDaNota(no), "cancelamento");
    return dentro ? dentro : Filho(no, "cancelamento");
}

TXmlNode equiplano::ServicosDaNota(TXmlNode dados) { return Filho(dados, {"listaServicos", "servicos"}); }

bool TNFSeR_Equiplano::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return NoOuFilho(NoInicial(raiz), "nfse") ? txmlNFSe : txmlRPS; },
        [this](TXmlNode raiz) { return LerXmlRps(NoInicial(raiz)); },
        [this](TXmlNode raiz) { return LerXmlNfse(NoInicial(raiz)); });
}

bool TNFSeR_Equiplano::LerXmlNfse(TXmlNode ANode)
{
    const TXmlNode dados = equiplano::DadosDaNota(ANode);
    NFSe->Numero = TextoDoFilho(dados, {"nrNfse", "nrNfs"});
    NFSe->CodigoVerificacao = Texto(dados, "cdAutenticacao");
    // The answer to a query by RPS need not say when the invoice was issued.
    NFSe->DataEmissao = ObterConteudo(Filho(dados, {"dtEmissaoNfs", "dtEmissaoRps"}), tcDatHor);
    LerXmlRps(dados);
    NFSe->SituacaoNfse = snNormal;
    if (const TXmlNode cancelamento = equiplano::CancelamentoDaNota(ANode)) {
        NFSe->NfseCancelamento.DataHora = ObterConteudo(Filho(cancelamento, "dtCancelamento"), tcDatHor);
        NFSe->MotivoCancelamento = Texto(cancelamento, "dsCancelamento");
        NFSe->SituacaoNfse = snCancelado;
    }
    LerCampoLink();
    return true;
}

bool TNFSeR_Equiplano::LerXmlRps(TXmlNode ANode)
{
    TValores &valores = NFSe->Servico.Valores;
    NFSe->IdentificacaoRps.Numero = Texto(ANode, "nrRps");
    NFSe->IdentificacaoRps.Serie = Texto(ANode, "nrEmissorRps");
    NFSe->DataEmissaoRps = ObterConteudo(Filho(ANode, "dtEmissaoRps"), tcDatHor);
    LerCodigo<TnfseNaturezaOperacao>(NFSe->NaturezaOperacao, Texto(ANode, "tpTributacao"), StrToNaturezaOperacao);
    LerCodigo(valores.IssRetido, Texto(ANode, "isIssRetido"), &INFSeXProvider::StrToSituacaoTributaria);
    valores.ValorServicos = Decimal(ANode, "vlTotalRps");
    valores.ValorLiquidoNfse = Decimal(ANode, "vlLiquidoRps");
    if (const TXmlNode no = Filho(ANode, {"tomador", "tomadorServico"}))
        LerTomador(no);
    if (const TXmlNode no = Filho(ANode, {"prestador", "prestadorServico"}))
        LerPrestador(no);
    if (const TXmlNode no = equiplano::ServicosDaNota(ANode))
        LerServicos(no);
    if (const TXmlNode no = Filho(ANode, "retencoes"))
        for (const equiplano::TRetencao &retencao : equiplano::Retencoes) {
            valores.*retencao.Campo = Decimal(no, retencao.Nome);
            if (retencao.Tributo && valores.*retencao.Tributo > 0)
                valores.*MarcaDeRetencao(retencao.Tributo) = snSim;
        }
    valores.DescontoIncondicionado = Decimal(ANode, "vlDesconto");
    valores.dsImpostos = Texto(ANode, "dsImpostos");
    NFSe->Servico.CodigoMunicipio = Texto(ANode, "nrCidadeIbgeServico");
    LerIbsCbs(Filho(ANode, "ibsCbs"));
    DefinirIssNaoDevido();

    TotalizarValores(valores);
    if (valores.ValorLiquidoNfse == 0)
        valores.ValorLiquidoNfse = TotalMenosRetencoes(valores);
    return true;
}

void TNFSeR_Equiplano::LerIbsCbs(TXmlNode no)
{
    if (!no)
        return;
    LerXMLIBSCBSDPS(no, NFSe->IBSCBS);
    NFSe->IBSCBS.cIndOp = Texto(no, "indOp");
    NFSe->IBSCBS.valores.trib.gIBSCBS.cClassTrib = Texto(no, "cClassTrib");
}

void TNFSeR_Equiplano::LerTomador(TXmlNode no)
{
    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(no, "nmTomador");
    tomador.Contato.Email = Texto(no, "dsEmail");
    tomador.Contato.Telefone = Texto(no, "nrTelefone");
    const TXmlNode documento = FilhoOuProprio(no, "documento");
    TIdentificacao &identificacao = tomador.IdentificacaoTomador;
    LerPessoa(no, documento, identificacao, tomador.Endereco);
    if (Texto(documento, "tpDocumento") == "3" && identificacao.DocEstrangeiro.empty())
        identificacao.Nif = std::exchange(identificacao.CpfCnpj, {});
}

void TNFSeR_Equiplano::LerPrestador(TXmlNode no)
{
    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = Texto(no, "nmPrestador");
    LerPessoa(no, no, prestador.IdentificacaoPrestador, prestador.Endereco);
}

void TNFSeR_Equiplano::LerPessoa(TXmlNode no, TXmlNode documento, TIdentificacao &identificacao, TEndereco &endereco)
{
    identificacao.CpfCnpj = Texto(documento, "nrDocumento");
    identificacao.DocEstrangeiro = Texto(documento, "dsDocumentoEstrangeiro");
    identificacao.InscricaoEstadual = Texto(no, "nrInscricaoEstadual");
    identificacao.InscricaoMunicipal = Texto(no, "nrInscricaoMunicipal");
    endereco.Endereco = Texto(no, "dsEndereco");
    endereco.Numero = Texto(no, "nrEndereco");
    endereco.Complemento = Texto(no, "dsComplemento");
    endereco.Bairro = Texto(no, "nmBairro");
    endereco.CodigoMunicipio = Texto(no, "nrCidadeIbge");
    endereco.UF = Texto(no, "nmUf");
    if (const std::string cidade = Texto(no, "nmCidadeEstrangeira"); !cidade.empty()) {
        endereco.xMunicipio = cidade;
        endereco.UF = "EX";
    }
    endereco.xPais = Texto(no, "nmPais");
    endereco.CEP = Texto(no, "nrCep");
    CompletarMunicipio(endereco);
}

void TNFSeR_Equiplano::LerServicos(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    TValores &valores = servico.Valores;
    servico.ItemServico.Clear();
    servico.Discriminacao.clear();
    valores.ValorServicos = valores.Aliquota = valores.BaseCalculo = valores.ValorIss = 0;
    for (const TXmlNode lido : Filhos(no, "servico")) {
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        item.ItemListaServico =
            ZerosAEsquerda(Texto(lido, "nrServicoItem"), 2) + "." + ZerosAEsquerda(Texto(lido, "nrServicoSubItem"), 2);
        if (const std::string nacional = Texto(lido, "nrServico");
            item.ItemListaServico == "00.00" && !nacional.empty())
            item.ItemListaServico = nacional.size() < 5 ? ZerosAEsquerda(nacional, 5) : nacional;
        item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
        item.Quantidade = 1;
        item.ValorTotal = item.ValorUnitario = Decimal(lido, "vlServico");
        item.Aliquota = Decimal(lido, "vlAliquota");
        item.ValorDeducoes = Decimal(Filho(lido, "deducao"), "vlDeducao");
        item.xJustDeducao = Texto(Filho(lido, "deducao"), "dsJustificativaDeducao");
        if (!item.xJustDeducao.empty())
            valores.JustificativaDeducao = item.xJustDeducao;
        item.BaseCalculo = Decimal(lido, "vlBaseCalculo");
        item.ValorISS = Decimal(lido, "vlIssServico");
        item.Descricao = RestaurarQuebras(Texto(lido, "dsDiscriminacaoServico"));

        if (servico.ItemServico.Count() == 1) {
            servico.CodigoServicoNacional = Texto(lido, "nrServico");
            servico.CodigoNBS = Texto(lido, "cdNbs");
            servico.ItemListaServico = item.ItemListaServico;
            servico.xItemListaServico = item.xItemListaServico;
            valores.Aliquota = item.Aliquota;
        }
        valores.ValorServicos = Arredondar(valores.ValorServicos + item.ValorTotal);
        valores.BaseCalculo = Arredondar(valores.BaseCalculo + item.BaseCalculo);
        valores.ValorIss = Arredondar(valores.ValorIss + item.ValorISS);
        servico.Discriminacao += item.Descricao;
    }
}

#include "nfse/providers/Governa/Governa.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_Governa::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return NoOuFilho(raiz, "tcRps") ? txmlRPS : txmlNFSe; },
        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_Governa::LerXmlRps(TXmlNode ANode)
{
    const TXmlNode no = Filho(NoOuFilho(ANode, "tcRps"), "tcInfRps");
    if (!no)
        return true;
    TDadosTomador &tomador = NFSe->Tomador;
    TDadosServico &servico = NFSe->Servico;
    TValores &v = servico.Valores;
    NFSe->IdentificacaoRps.Numero = Texto(no, "tsNumRps");
    NFSe->CodigoVerificacao = Texto(no, "tsCodVer");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "tsNumDocTmd");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "tsInsEstTmd");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "tsInsMunTmd");
    tomador.RazaoSocial = Texto(no, "tsNomTmd");
    tomador.Endereco.Endereco = Texto(no, "tsDesEndTmd");
    tomador.Endereco.Bairro = Texto(no, "tsNomBaiTmd");
    tomador.Endereco.xMunicipio = Texto(no, "tsNomCidTmd");
    tomador.Endereco.UF = Texto(no, "tsCodEstTmd");
    tomador.Endereco.CEP = Texto(no, "tsCEPTmd");
    tomador.Contato.Email = Texto(no, "tsEmlTmd");
    tomador.Contato.Telefone = Texto(no, "tsTlfTmd");
    servico.CodigoTributacaoMunicipio = Texto(no, "tsCodAti");
    v.Aliquota = Decimal(no, "tsPerAlq");
    LerCodigo(NFSe->RegRec, Texto(no, "tsRegRec"), StrToRegRec);
    LerCodigo(NFSe->FrmRec, Texto(no, "tsFrmRec"), StrToFrmRec);
    NFSe->DataEmissao = ObterConteudo(Filho(no, "tsDatEmsRps"), tcDatCFe);
    NFSe->Competencia =
        TDataHora::De(static_cast<int>(TextoParaInteiro(TextoDoFilho(no, {"tsAnoCpt", "tsAnoCmp"}))),
                      static_cast<int>(TextoParaInteiro(TextoDoFilho(no, {"tsMesCpt", "tsMesCmp"}))), 1);
    NFSe->TipoRecolhimento = Texto(no, "tsTipRec");
    for (const auto &[nome, campo] : governa::Valores)
        v.*campo = Decimal(no, nome);
    servico.UFPrestacao = Texto(no, "tsEstServ");
    servico.CodigoMunicipio = Texto(no, "tsMunSvc");
    v.DescricaoOutrasRetencoes = Texto(no, "tsDesOtrRtn");
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "tsObs"));
    LerItensRps(Filho(no, "tcItensRps"));

    TotalizarValores(v);
    v.ValorTotalNotaFiscal = v.BaseCalculo = Arredondar(v.ValorServicos - v.DescontoIncondicionado);
    v.ValorIss = Arredondar(v.Aliquota / 100 * v.BaseCalculo);
    if (NFSe->FrmRec == frmRetidoNaFonte) {
        v.IssRetido = stRetencao;
        v.ValorIssRetido = v.ValorIss;
    }
    v.ValorLiquidoNfse =
        Arredondar(v.ValorTotalNotaFiscal - v.RetencoesFederais - v.valorOutrasRetencoes - v.ValorIssRetido);
    return true;
}

void TNFSeR_Governa::LerItensRps(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    servico.ItemServico.Clear();
    servico.Valores.ValorServicos = 0;
    for (const TXmlNode lido : Filhos(no, "tcItemRps")) {
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(lido, "tsDesSvc"));
        item.Quantidade = 1;
        item.ValorTotal = item.ValorUnitario = Decimal(lido, "tsVlrUnt");
        servico.Valores.ValorServicos = Arredondar(servico.Valores.ValorServicos + item.ValorTotal);
    }
}

bool TNFSeR_Governa::LerXmlNfse(TXmlNode ANode)
{
    const TXmlNode no = Filho(ANode, "Nfse");
    if (!no)
        return true;
    NFSe->Numero = Texto(no, "NumNot");
    NFSe->CodigoVerificacao = Texto(no, "CodVer");
    NFSe->DataEmissao = NFSe->Competencia = TextoParaData(Texto(no, "DtemiNfse"));
    NFSe->TipoRecolhimento = Texto(no, "TipRec");
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "Obs"));
    NFSe->IdentificacaoRps.Numero = Texto(no, "NumRps");

    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = Texto(no, "RzSocialPr");
    prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "CNPJPr");
    prestador.IdentificacaoPrestador.InscricaoEstadual = Texto(no, "IEPr");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "CodCadBic");
    prestador.Endereco.Endereco = Texto(no, "EndLogradouroPr");
    prestador.Endereco.Numero = Texto(no, "EndNumeroPr");
    prestador.Endereco.Bairro = Texto(no, "EndBairroPr");
    prestador.Endereco.Complemento = Texto(no, "EndComplPr");
    prestador.Endereco.xMunicipio = Texto(no, "EndCidadePr");
    prestador.Endereco.CEP = Texto(no, "EndCEPPr");
    prestador.Endereco.UF = Texto(no, "EndUFPr");

    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(no, "NomTmd");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "NumDocTmd");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "InscricaoEstadual");
    tomador.Endereco.Endereco = Texto(no, "DesEndTmd");
    tomador.Endereco.Bairro = Texto(no, "NomBaiTmd");
    tomador.Endereco.xMunicipio = Texto(no, "NomCidTmd");
    tomador.Endereco.CEP = Texto(no, "CEPTmd");
    tomador.Endereco.UF = Texto(no, "CodEstTmd");

    TDadosServico &servico = NFSe->Servico;
    TValores &v = servico.Valores;
    servico.CodigoCnae = Texto(no, "CodAti");
    servico.Discriminacao = RestaurarQuebras(Texto(no, "DesSvc"));
    servico.Descricao = RestaurarQuebras(Texto(no, "DescricaoServ"));
    v.ValorServicos = Decimal(no, "VlrUnt");
    v.ValorPis = Decimal(no, "VlrPIS");
    v.ValorCofins = Decimal(no, "VlrCofins");
    v.ValorInss = Decimal(no, "VlrINSS");
    v.ValorIr = Decimal(no, "VlrIR");
    TotalizarValores(v);

    v.ValorLiquidoNfse = 0;
    servico.ItemServico.Clear();
    for (const TXmlNode lido : Filhos(no, "ItemNfse")) {
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(lido, "DesSvc"));
        item.Quantidade = Decimal(lido, "QdeSvc");
        item.ValorUnitario = Decimal(lido, "VlrUnt");
        item.ValorTotal = Arredondar(item.ValorUnitario * item.Quantidade);
        v.ValorLiquidoNfse = Arredondar(v.ValorLiquidoNfse + item.ValorTotal);
    }
    LerCampoLink();
    return true;
}

#include "nfse/providers/ISSSaoPaulo/ISSSaoPaulo.h"
#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"

std::string TNFSeR_ISSSaoPaulo::NomeIBSCBS(std::string_view nome) const
{
    return saopaulo::NomeIBSCBS(TNFSeRClass::NomeIBSCBS(nome), FNoFornecedor);
}

void TNFSeR_ISSSaoPaulo::LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec)
{
    const TValorProvisorio noFornecedor(FNoFornecedor, true);
    TNFSeRClass::LerXMLfornec(no, fornec);
}

void TNFSeR_ISSSaoPaulo::LerXMLgTribRegular(TXmlNode no, TgTribRegular &gTribRegular)
{
    TNFSeRClass::LerXMLgTribRegular(no, gTribRegular);
    // The classification begins with the situation, which has no element here.
    LerCodigo<TCSTIBSCBS>(gTribRegular.CSTReg, gTribRegular.cClassTribReg.substr(0, 3), TextoParaCSTIBSCBS);
}

bool TNFSeR_ISSSaoPaulo::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode raiz) { return NoOuFilho(raiz, "NFe") ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(NoOuFilho(raiz, "RPS")); },
                        [this](TXmlNode raiz) { return LerXmlNfse(NoOuFilho(raiz, "NFe")); });
}

// What both documents hold under the same names.
void TNFSeR_ISSSaoPaulo::LerComum(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    TDadosTomador &tomador = NFSe->Tomador;
    servico.Discriminacao = RestaurarQuebras(Texto(no, "Discriminacao"));
    servico.ValorTotalRecebido = Decimal(no, "ValorTotalRecebido");
    servico.CodigoNBS = Texto(no, "NBS");
    servico.CodigoNCM = Texto(no, "NCM");
    if (Texto(no, "ExigibilidadeSuspensa") == "1")
        servico.ExigibilidadeISS = exiSuspensaProcessoAdministrativo;
    LerCodigo(servico.Valores.tribFed.tpRetPisCofins, Texto(no, "RetencaoPisCofins"), StrTotpRetPisCofins);
    NFSe->ConstrucaoCivil.nNumeroEncapsulamento = Texto(no, "NumeroEncapsulamento");

    tomador.RazaoSocial = Texto(no, "RazaoSocialTomador");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "InscricaoMunicipalTomador");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "InscricaoEstadualTomador");
    tomador.Contato.Email = Texto(no, "EmailTomador");
    LerCPFCNPJTomador(Filho(no, "CPFCNPJTomador"));
    LerEndereco(Filho(no, "EnderecoTomador"), tomador.Endereco);
    const TXmlNode reforma = Filho(no, "IBSCBS");
    LerXMLIBSCBSDPS(reforma, NFSe->IBSCBS);
    if (const std::string obra = Texto(Filho(reforma, "imovelobra"), "cObra"); !obra.empty())
        NFSe->ConstrucaoCivil.CodigoObra = obra;
}

void TNFSeR_ISSSaoPaulo::LerXMLDocumentos(TXmlNode no, TdocumentosCollection &documentos)
{
    TNFSeRClass::LerXMLDocumentos(no, documentos);
    const std::vector<TXmlNode> lidos = Filhos(no, "documentos");
    for (std::size_t i = 0; i < lidos.size() && i < documentos.Count(); ++i) // "1" here, "01" elsewhere
        LerCodigo(documentos.Items[i].tpReeRepRes, ZerosAEsquerda(Texto(lidos[i], "tpReeRepRes"), 2), StrTotpReeRepRes);
}

void TNFSeR_ISSSaoPaulo::LerValoresDoServico(TXmlNode no)
{
    TValores &valores = NFSe->Servico.Valores;
    valores.ValorInicialCobrado = Decimal(no, "ValorInicialCobrado");
    valores.ValorFinalCobrado = Decimal(no, "ValorFinalCobrado");
    valores.ValorServicos = Decimal(no, "ValorServicos");
    if (valores.ValorServicos == 0) // layout "2" names it otherwise
        valores.ValorServicos = saopaulo::ValorCobrado(valores);
    valores.ValorDeducoes = Decimal(no, "ValorDeducoes");
    valores.ValorPis = Decimal(no, "ValorPIS");
    valores.ValorCofins = Decimal(no, "ValorCOFINS");
    valores.ValorInss = Decimal(no, "ValorINSS");
    valores.ValorIr = Decimal(no, "ValorIR");
    valores.ValorCsll = Decimal(no, "ValorCSLL");
    valores.ValorMulta = Decimal(no, "ValorMulta");
    valores.ValorJuros = Decimal(no, "ValorJuros");
    valores.ValorIPI = Decimal(no, "ValorIPI");
}

bool TNFSeR_ISSSaoPaulo::LerXmlNfse(TXmlNode ANode)
{
    TDadosServico &servico = NFSe->Servico;
    TValores &valores = servico.Valores;
    TDadosPrestador &prestador = NFSe->Prestador;

    NFSe->dhRecebimento = TDataHora::Agora();
    NFSe->SituacaoNfse = snNormal;
    NFSe->NumeroLote = Texto(ANode, "NumeroLote");
    NFSe->DataEmissao = NFSe->Competencia = ObterConteudo(Filho(ANode, "DataEmissaoNFe"), tcDatHor).DataHora();
    NFSe->DataEmissaoRps = ObterConteudo(Filho(ANode, "DataEmissaoRPS"), tcDat);
    if (Texto(ANode, "StatusNFe") == "C") {
        NFSe->SituacaoNfse = snCancelado;
        NFSe->NfseCancelamento.DataHora = ObterConteudo(Filho(ANode, "DataCancelamento"), tcDat);
    }
    LerCodigo(NFSe->TipoTributacaoRPS, Texto(ANode, "TributacaoNFe"), &INFSeXProvider::StrToTipoTributacaoRPS);
    NFSe->OptanteSimplesNacional = Texto(ANode, "OpcaoSimples") == "0" ? snNao : snSim;

    const std::string codigo = Texto(ANode, "CodigoServico");
    servico.ItemListaServico = NormatizarItemListaServico(codigo);
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
    servico.ItemListaServico.insert(0, "0"); // the city's codes have five figures

    LerComum(ANode);
    LerValoresDoServico(ANode);
    valores.Aliquota = Arredondar(ObterConteudo(Filho(ANode, "AliquotaServicos"), tcDe4).Decimal() * 100, 4);
    valores.ValorIss = Decimal(ANode, "ValorISS");
    valores.IssRetido = Texto(ANode, "ISSRetido") == "false" ? stNormal : stRetencao;
    valores.ValorIssRetido = valores.IssRetido == stRetencao ? valores.ValorIss : 0;
    TotalizarComLiquido(valores);
    valores.BaseCalculo = BaseDoIss(valores);
    NFSe->ValoresNfse.ValorLiquidoNfse = valores.ValorLiquidoNfse;
    NFSe->ValoresNfse.BaseCalculo = valores.BaseCalculo;
    NFSe->ValoresNfse.Aliquota = valores.Aliquota;
    NFSe->ValoresNfse.ValorIss = valores.ValorIss;

    prestador.RazaoSocial = Texto(ANode, "RazaoSocialPrestador");
    prestador.Contato.Email = Texto(ANode, "EmailPrestador");
    LerChaveNFe(Filho(ANode, "ChaveNFe"));
    LerChaveRPS(Filho(ANode, "ChaveRPS"));
    if (const TXmlNode no = Filho(ANode, "CPFCNPJPrestador"))
        prestador.IdentificacaoPrestador.CpfCnpj = ObterCNPJCPF(no);
    LerEndereco(Filho(ANode, "EnderecoPrestador"), prestador.Endereco);

    const TTipoTributacaoRPS tributacao = NFSe->TipoTributacaoRPS;
    const bool noMunicipio = tributacao == ttTribnoMun || tributacao == ttTribnoMunIsento ||
                             tributacao == ttTribnoMunImune || tributacao == ttTribnoMunSuspensa;
    servico.MunicipioIncidencia = static_cast<int>(
        TextoParaInteiro(noMunicipio ? prestador.Endereco.CodigoMunicipio : NFSe->Tomador.Endereco.CodigoMunicipio));
    servico.CodigoMunicipio = Texto(ANode, "MunicipioPrestacao");
    if (servico.CodigoMunicipio.empty())
        servico.CodigoMunicipio = prestador.Endereco.CodigoMunicipio;

    LerRetornoComplementarIBSCBS(Filho(ANode, "RetornoComplementarIBSCBS"));
    LerCampoLink();
    return true;
}

bool TNFSeR_ISSSaoPaulo::LerXmlRps(TXmlNode ANode)
{
    TDadosServico &servico = NFSe->Servico;
    TValores &valores = servico.Valores;
    TDadosIntermediario &intermediario = NFSe->Intermediario;

    NFSe->Assinatura = Texto(ANode, "Assinatura");
    NFSe->DataEmissao = ObterConteudo(Filho(ANode, "DataEmissao"), tcDat);
    NFSe->StatusRps = Texto(ANode, "StatusRPS") == "N" ? srNormal : srCancelado;
    LerCodigo(NFSe->TipoTributacaoRPS, Texto(ANode, "TributacaoRPS"), &INFSeXProvider::StrToTipoTributacaoRPS);
    LerChaveRPS(Filho(ANode, "ChaveRPS"));
    const std::string tipo = Texto(ANode, "TipoRPS");
    NFSe->IdentificacaoRps.Tipo = tipo == "RPS-M" ? trNFConjugada : tipo == "RPS-C" ? trCupom : trRPS;
    servico.ItemListaServico = Texto(ANode, "CodigoServico");

    // The invoice has these twice; what is written again comes from the service.
    servico.ValorCargaTributaria = NFSe->ValorCargaTributaria = Decimal(ANode, "ValorCargaTributaria");
    servico.PercentualCargaTributaria = NFSe->PercentualCargaTributaria =
        ObterConteudo(Filho(ANode, "PercentualCargaTributaria"), tcDe4);
    servico.FonteCargaTributaria = Texto(ANode, "FonteCargaTributaria");
    servico.CodigoMunicipio = Texto(ANode, "MunicipioPrestacao");
    servico.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(servico.CodigoMunicipio));
    if (servico.CodigoMunicipio.empty())
        servico.CodigoMunicipio = Texto(ANode, "cLocPrestacao");
    if (const std::string pais = Texto(ANode, "cPaisPrestacao"); !pais.empty())
        servico.CodigoPais = SiglaISO2ToCodigoPais(pais);

    LerComum(ANode);
    LerValoresDoServico(ANode);
    valores.Aliquota = ObterConteudo(Filho(ANode, "AliquotaServicos"), tcDe4);
    valores.IssRetido = Texto(ANode, "ISSRetido") == "true" ? stRetencao : stNormal;

    if (const TXmlNode no = Filho(ANode, "CPFCNPJIntermediario"))
        intermediario.Identificacao.CpfCnpj = ObterCNPJCPF(no);
    intermediario.Identificacao.InscricaoMunicipal = Texto(ANode, "InscricaoMunicipalIntermediario");
    intermediario.Contato.Email = Texto(ANode, "EmailIntermediario");
    if (const std::string retido = Texto(ANode, "ISSRetidoIntermediario"); !retido.empty())
        intermediario.IssRetido = retido == "true" ? stRetencao : stNormal;
    NFSe->ConstrucaoCivil.nCei = Texto(ANode, "CodigoCEI");
    NFSe->ConstrucaoCivil.nMatri = Texto(ANode, "MatriculaObra");
    TotalizarComLiquido(valores);
    return true;
}

void TNFSeR_ISSSaoPaulo::LerChaveNFe(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoPrestador");
    NFSe->Numero = Texto(no, "NumeroNFe");
    NFSe->CodigoVerificacao = Texto(no, "CodigoVerificacao");
}

void TNFSeR_ISSSaoPaulo::LerChaveRPS(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoPrestador");
    NFSe->IdentificacaoRps = {Texto(no, "NumeroRPS"), Texto(no, "SerieRPS"), trRPS};
    if (NFSe->InfID.ID.empty())
        NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie();
}

void TNFSeR_ISSSaoPaulo::LerCPFCNPJTomador(TXmlNode no)
{
    if (!no)
        return;
    TIdentificacao &tomador = NFSe->Tomador.IdentificacaoTomador;
    tomador.CpfCnpj = ObterCNPJCPF(no);
    tomador.Nif = Texto(no, "NIF");
    LerCodigo(tomador.cNaoNIF, Texto(no, "NaoNIF"), StrToNaoNIF);
}

void TNFSeR_ISSSaoPaulo::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    if (!no)
        return;
    endereco.TipoLogradouro = Texto(no, "TipoLogradouro");
    endereco.Endereco = Texto(no, "Logradouro");
    endereco.Numero = Texto(no, "NumeroEndereco");
    endereco.Complemento = Texto(no, "ComplementoEndereco");
    endereco.Bairro = Texto(no, "Bairro");
    endereco.CodigoMunicipio = Texto(no, "Cidade");
    endereco.UF = Texto(no, "UF");
    endereco.CEP = Texto(no, "CEP");
    CompletarMunicipio(endereco);
}

void TNFSeR_ISSSaoPaulo::LerRetornoComplementarIBSCBS(TXmlNode no)
{
    if (!no)
        return;
    TvaloresIBSCBS &valores = NFSe->infNFSe.IBSCBS.valores;
    TtotCIBS &total = NFSe->infNFSe.IBSCBS.totCIBS;
    const struct {
        const char *Nome;
        double &Campo;
    } campos[] = {
        {"ValorBCIBSCBS", valores.vBC},
        {"ValorAliqEstadualIBS", valores.uf.pIBSUF},
        {"ValorPercRedEstadualIBS", valores.uf.pRedAliqUF},
        {"ValorAliqEfetivaEstadualIBS", valores.uf.pAliqEfetUF},
        {"ValorAliqMunicipalIBS", valores.mun.pIBSMun},
        {"ValorPercRedMunicipalIBS", valores.mun.pRedAliqMun},
        {"ValorAliqEfetivaMunicipalIBS", valores.mun.pAliqEfetMun},
        {"ValorAliqCBS", valores.fed.pCBS},
        {"ValorPercRedCBS", valores.fed.pRedAliqCBS},
        {"ValorAliqEfetivaCBS", valores.fed.pAliqEfetCBS},
        {"ValorEstadualIBS", total.gIBS.gIBSUFTot.vIBSUF},
        {"ValorMunicipalIBS", total.gIBS.gIBSMunTot.vIBSMun},
        {"ValorIBS", total.gIBS.vIBSTot},
        {"ValorCBS", total.gCBS.vCBS},
        {"ValorAliqEstadualIBSCompraGov", total.gTribCompraGov.pIBSUF},
        {"ValorAliqMunicipalIBSCompraGov", total.gTribCompraGov.pIBSMun},
        {"ValorAliqCBSCompraGov", total.gTribCompraGov.pCBS},
        {"ValorAliqEstadualRegularIBS", total.gTribRegular.pAliqEfeRegIBSUF},
        {"ValorEstadualRegularIBS", total.gTribRegular.vTribRegIBSUF},
        {"ValorAliqMunicipalRegularIBS", total.gTribRegular.pAliqEfeRegIBSMun},
        {"ValorMunicipalRegularIBS", total.gTribRegular.vTribRegIBSMun},
        {"ValorAliqRegularCBS", total.gTribRegular.pAliqEfeRegCBS},
        {"ValorRegularCBS", total.gTribRegular.vTribRegCBS},
    };
    for (const auto &campo : campos)
        campo.Campo = Decimal(no, campo.Nome);
}

#include "nfse/providers/Infisc/Infisc.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_Infisc::LerXml()
{
    const auto ler = [this](TXmlNode raiz) { return LerXmlNfse(raiz); };
    return LerDocumento([](const std::string &texto,
                           TXmlNode) { return texto.find("NFS-e") != std::string::npos ? txmlNFSe : txmlRPS; },
                        ler, ler);
}

bool TNFSeR_Infisc::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode nota = Filho(raiz, "NFS-e");
    const TXmlNode infNFSe = Filho(nota ? nota : raiz, "infNFSe");
    const TXmlNode no = infNFSe ? infNFSe : nota;
    if (!no)
        return true;
    LerIdentificacao(Filho(no, "Id"));
    LerPrestador(Filho(no, {"emit", "prest"}));
    LerTomador(Filho(no, "TomS"));
    LerDadosObra(Filho(no, "dadosDaObra"));
    LerDetalhes(no);
    LerTotal(Filho(no, "total"));
    LerDespesas(no);
    LerTransportadora(Filho(no, "transportadora"));
    LerFaturas(Filho(no, {"faturas", "cobr"}));
    LerInformacoesAdicionais(no);
    LerCampoLink();
    return true;
}

void TNFSeR_Infisc::LerIdentificacao(TXmlNode no)
{
    if (!no)
        return;
    NFSe->cNFSe = Inteiro(no, "cNFS-e");
    NFSe->CodigoVerificacao = NFSe->infNFSe.ID = std::to_string(NFSe->cNFSe);
    NFSe->NaturezaOperacao = noNenhum;
    LerCodigo(NFSe->NaturezaOperacao, Texto(no, "natOp"), StrToNaturezaOperacao);
    NFSe->SeriePrestacao = Texto(no, "serie");
    NFSe->Numero = Texto(no, "nNFS-e");
    NFSe->Competencia = ObterConteudo(Filho(no, "dEmi"), tcDat);
    NFSe->refNF = Texto(no, "refNF");
    const std::string hora = Texto(no, "hEmi");
    NFSe->DataEmissao = NFSe->Competencia.SomenteData().SomarSegundos(TextoParaInteiro(Trecho(hora, 1, 2)) * 3600 +
                                                                      TextoParaInteiro(Trecho(hora, 4, 2)) * 60);
    NFSe->Servico.CodigoMunicipio = Texto(no, "cMunFG");
    NFSe->Servico.MunicipioIncidencia = Inteiro(no, "cMunFG"); // unless the items tell
    NFSe->ModeloNFSe = Texto(no, "mod");
    NFSe->SituacaoNfse = TextoDoFilho(no, {"cancelada", "anulada"}) == "S" ? snCancelado : snNormal;
    NFSe->MotivoCancelamento = Texto(no, "motCanc");
    NFSe->Producao = Texto(no, "ambienteEmi") == "1" ? snSim : snNao;
    LerCodigo(NFSe->TipoEmissao, Texto(no, "tpEmis"), StrToTipoEmissao);
    LerCodigo(NFSe->Canhoto, Texto(no, "canhoto"), StrToCanhoto);
    if (const std::string rps = Texto(no, "rps"); !rps.empty()) {
        NFSe->IdentificacaoRps = {rps, Texto(no, "serierps"), trRPS};
        NFSe->DataEmissaoRps = ObterConteudo(Filho(no, "dataEmissaoRpsPapel"), tcDat);
        NFSe->id_sis_legado = Inteiro(no, "codRPS");
    }
    NFSe->EmpreitadaGlobal = Texto(no, "empreitadaGlobal") == "1" ? EgConstrucaoCivil : EgOutros;
}

void TNFSeR_Infisc::LerPrestador(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = Texto(no, "xNome");
    prestador.NomeFantasia = Texto(no, "xFant");
    prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "CNPJ");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "IM");
    prestador.IdentificacaoPrestador.InscricaoEstadual = Texto(no, "IE");
    LerEndereco(Filho(no, "end"), prestador.Endereco);
    const std::int64_t regime = TextoParaInteiro(Texto(no, "regimeTrib"), 1);
    NFSe->RegimeEspecialTributacao = regime == 1   ? retSimplesNacional
                                     : regime == 2 ? retMicroempresarioEmpresaPP
                                                   : retLucroReal;
    prestador.Contato.Telefone = Texto(no, "fone");
    prestador.Contato.Email = Texto(no, "xEmail");
    prestador.Contato.xSite = Texto(no, "xSite");
}

void TNFSeR_Infisc::LerTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(no, "xNome");
    tomador.IdentificacaoTomador.CpfCnpj = ObterCNPJCPF(no);
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "IM");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "IE");
    LerEndereco(Filho(no, "ender"), tomador.Endereco);
    tomador.Contato.Telefone = Texto(no, "fone");
    tomador.Contato.Email = Texto(no, "xEmail");
    // The city that the tax belongs to, by its name.
    std::string uf;
    const std::string &propria = FpAOwner->ConfigGeral.CodIBGE, cidade = ObterNomeMunicipioUF(propria, uf);
    if (!cidade.empty() && Texto(no, "Praca") == cidade + "-" + uf)
        NFSe->Servico.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(propria));
}

void TNFSeR_Infisc::LerEndereco(TXmlNode no, TEndereco &endereco) const
{
    if (!no)
        return;
    endereco.Endereco = Texto(no, "xLgr");
    endereco.Numero = Texto(no, "nro");
    endereco.Complemento = Texto(no, "xCpl");
    endereco.Bairro = Texto(no, "xBairro");
    endereco.CodigoMunicipio = Texto(no, "cMun");
    endereco.xMunicipio = Texto(no, "xMun");
    endereco.UF = Texto(no, "UF");
    endereco.CEP = Texto(no, "CEP");
    if (endereco.xMunicipio.empty())
        CompletarMunicipio(endereco);
    endereco.CodigoPais = Inteiro(no, "cPais");
    endereco.xPais = Texto(no, "xPais");
}

void TNFSeR_Infisc::LerDadosObra(TXmlNode no)
{
    if (!no)
        return;
    TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    obra.Endereco.Endereco = Texto(no, "xLogObra");
    obra.Endereco.Complemento = Texto(no, "xComplObra");
    obra.Endereco.Numero = Texto(no, "vNumeroObra");
    obra.Endereco.Bairro = Texto(no, "xBairroObra");
    obra.Endereco.CEP = Texto(no, "xCepObra");
    obra.Endereco.CodigoMunicipio = Texto(no, "cCidadeObra");
    obra.Endereco.xMunicipio = Texto(no, "xCidadeObra");
    obra.Endereco.UF = Texto(no, "xUfObra");
    obra.Endereco.CodigoPais = Inteiro(no, "cPaisObra");
    obra.Endereco.xPais = Texto(no, "xPaisObra");
    obra.Art = Texto(no, "numeroArt");
    obra.nCei = Texto(no, "numeroCei");
    obra.nProj = Texto(no, "numeroProj");
    obra.nMatri = Texto(no, "numeroMatri");
}

void TNFSeR_Infisc::LerDetalhes(TXmlNode infNFSe)
{
    TDadosServico &servico = NFSe->Servico;
    servico.ItemServico.Clear();
    int municipio = 0;
    for (const TXmlNode det : Filhos(infNFSe, "det")) {
        LerXMLIBSCBSDPS(Filho(det, "IBSCBS"), NFSe->IBSCBS);
        const TXmlNode serv = Filho(det, "serv");
        if (!serv)
            continue;
        LerItem(serv, Filho(det, "ISSST"));
        // What every item repeats of the invoice.
        if (municipio == 0)
            municipio = Inteiro(serv, "localTributacao");
        if (servico.CodigoNBS.empty())
            servico.CodigoNBS = Texto(serv, "cNBS");
        if (const std::string retencao = Texto(serv, "tpRetPisCofins"); !retencao.empty())
            LerCodigo(servico.Valores.tribFed.tpRetPisCofins, retencao, StrTotpRetPisCofins);
    }
    if (municipio != 0)
        servico.MunicipioIncidencia = municipio;
}

void TNFSeR_Infisc::LerItem(TXmlNode serv, TXmlNode ISSST)
{
    const auto retido = [&](std::string_view no100, std::string_view no11) {
        const double valor = Decimal(serv, no100);
        return valor != 0 ? valor : Decimal(serv, no11);
    };
    TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
    item.CodServ = Texto(serv, "cServ");
    if (const std::string codigo = Texto(serv, "cLCServ"); !codigo.empty()) // a number: "705"
        item.CodLCServ = NormatizarItemListaServico(codigo);
    item.Descricao = (item.CodServ.empty() ? "" : item.CodServ + " - ") + Texto(serv, "xServ");
    item.Unidade = Texto(serv, "uTrib");
    item.Quantidade = ObterConteudo(Filho(serv, "qTrib"), tcDe4);
    item.ValorUnitario = ObterConteudo(Filho(serv, "vUnit"), tcDe3);
    item.ValorTotal = ObterConteudo(Filho(serv, "vServ"), tcDe3);
    item.DescontoIncondicionado = Decimal(serv, "vDesc");
    item.ValorDeducoes = Decimal(serv, "vDed");
    item.Aliquota = Decimal(serv, "pISS");
    item.ValorISS = Decimal(serv, "vISS");
    item.BaseCalculo = Decimal(serv, "vBCISS");
    item.AliqReducao = Decimal(serv, "pRed");
    item.ValorReducao = Decimal(serv, "vRed");
    item.ValorIRRF = retido("vRetIRF", "vRetIR");
    item.AliqRetIRRF = Decimal(serv, "pRetIR");
    item.ValorBCRetIRRF = Decimal(serv, "vBCRetIR");
    item.ValorPIS = retido("vRetLei10833-PIS-PASEP", "vRetPISPASEP");
    item.AliqRetPIS = Decimal(serv, "pRetPISPASEP");
    item.ValorBCPIS = Decimal(serv, "vBCPISPASEP");
    item.ValorCOFINS = retido("vRetLei10833-COFINS", "vRetCOFINS");
    item.AliqRetCOFINS = Decimal(serv, "pRetCOFINS");
    item.ValorBCCOFINS = Decimal(serv, "vBCCOFINS");
    item.ValorCSLL = retido("vRetLei10833-CSLL", "vRetCSLL");
    item.AliqRetCSLL = Decimal(serv, "pRetCSLL");
    item.ValorBCCSLL = Decimal(serv, "vBCCSLL");
    item.ValorINSS = Decimal(serv, "vRetINSS");
    item.AliqRetINSS = Decimal(serv, "pRetINSS");
    item.ValorBCINSS = Decimal(serv, "vBCINSS");
    item.totalAproxTribServ = Decimal(serv, "totalAproxTribServ");
    if (ISSST) {
        item.AliqISSST = Decimal(ISSST, "pISSST");
        item.ValorISSST = Decimal(ISSST, "vISSST");
        item.BaseCalculo = Decimal(ISSST, "vBCST");
    }
}

void TNFSeR_Infisc::LerTotal(TXmlNode no)
{
    if (!no)
        return;
    TValores &valores = NFSe->Servico.Valores;
    valores.ValorServicos = Decimal(no, "vServ");
    valores.DescontoIncondicionado = Decimal(no, "vDesc");
    valores.OutrosDescontos = Decimal(no, "vOutro");
    valores.ValorLiquidoNfse = Decimal(no, "vtLiq");
    valores.ValorDespesasNaoTributaveis = Decimal(no, "vtDespesas");
    valores.totalAproxTrib = Decimal(no, "totalAproxTrib");
    if (const TXmlNode ISS = Filho(no, "ISS")) {
        valores.BaseCalculo = Decimal(ISS, "vBCISS");
        valores.ValorIss = Decimal(ISS, "vISS");
        valores.ValorIssRetido = Decimal(ISS, "vSTISS");
        if (valores.ValorIssRetido > 0)
            valores.IssRetido = stRetencao;
        else if (valores.BaseCalculo > 0)
            valores.IssRetido = stNormal;
    }
    if (const TXmlNode Ret = Filho(no, "Ret")) {
        valores.ValorIr = Decimal(Ret, "vRetIR");
        valores.ValorPis = Decimal(Ret, "vRetPISPASEP");
        valores.ValorCofins = Decimal(Ret, "vRetCOFINS");
        valores.ValorCsll = Decimal(Ret, "vRetCSLL");
        valores.ValorInss = Decimal(Ret, "vRetINSS");
    }
    TotalizarValores(valores);
}

// "despesas" is a list of expenses, or itself one of them.
void TNFSeR_Infisc::LerDespesas(TXmlNode infNFSe)
{
    const std::vector<TXmlNode> grupos = Filhos(infNFSe, "despesas");
    if (!grupos.empty())
        NFSe->Despesa.Clear();
    for (const TXmlNode grupo : grupos) {
        std::vector<TXmlNode> despesas = Filhos(grupo, "despesa");
        if (despesas.empty() && grupo.NodeList().Count() > 0)
            despesas = {grupo};
        for (const TXmlNode no : despesas)
            NFSe->Despesa.New() = {Texto(no, "nItemDesp"), Texto(no, "xDesp"),
                                   ObterConteudo(Filho(no, "dDesp"), tcDat).DataHora(), Decimal(no, "vDesp")};
    }
}

void TNFSeR_Infisc::LerTransportadora(TXmlNode no)
{
    if (!no)
        return;
    TDadosTransportadora &t = NFSe->Transportadora;
    t.xNomeTrans = Texto(no, "xNomeTrans");
    t.xCpfCnpjTrans = Texto(no, "xCpfCnpjTrans");
    t.xInscEstTrans = Texto(no, "xInscEstTrans");
    t.xPlacaTrans = Texto(no, "xPlacaTrans");
    t.xEndTrans = Texto(no, "xEndTrans");
    t.cMunTrans = Inteiro(no, "cMunTrans");
    t.xMunTrans = Texto(no, "xMunTrans");
    t.xUFTrans = Texto(no, "xUfTrans");
    t.cPaisTrans = Inteiro(no, "cPaisTrans");
    t.xPaisTrans = Texto(no, "xPaisTrans");
    LerCodigo(t.vTipoFreteTrans, Texto(no, "vTipoFreteTrans"), StrToFrete);
}

void TNFSeR_Infisc::LerFaturas(TXmlNode no)
{
    if (!no)
        return;
    NFSe->CondicaoPagamento.Parcelas.Clear();
    const bool faturas = no.LocalName() == "faturas";
    for (const TXmlNode fat : Filhos(no, faturas ? "fat" : "dup")) {
        TParcelasCollectionItem &parcela = NFSe->CondicaoPagamento.Parcelas.New();
        parcela.Parcela = Texto(fat, faturas ? "nFat" : "nDup");
        parcela.DataVencimento = ObterConteudo(Filho(fat, "dVenc"), tcDat);
        parcela.Valor = Decimal(fat, faturas ? "vFat" : "vDup");
    }
}

void TNFSeR_Infisc::LerInformacoesAdicionais(TXmlNode infNFSe)
{
    std::vector<TXmlNode> partes = Filhos(infNFSe, "infAdic");
    if (partes.empty())
        partes = Filhos(Filho(infNFSe, "Observacoes"), "xinf");
    std::string texto;
    for (const TXmlNode parte : partes)
        texto += Aparar(parte.Content());
    NFSe->OutrasInformacoes = RestaurarQuebras(texto);
    NFSe->infAdicAT = Texto(infNFSe, "infAdicAT") == "1" ? snSim : snNao;
}

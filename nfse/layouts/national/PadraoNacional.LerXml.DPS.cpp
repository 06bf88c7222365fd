// The DPS, alone or inside an issued invoice.

#include "nfse/layouts/national/PadraoNacional.LerXml.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXCompletar.h"

namespace {

void Completar(std::string &campo, const std::string &valor)
{
    if (campo.empty())
        campo = valor;
}

} // namespace

void TNFSeR_PadraoNacional::LerXMLDPS(TXmlNode no) { LerXMLInfDPS(Filho(no, "DPS")); }

void TNFSeR_PadraoNacional::LerXMLInfDPS(TXmlNode no)
{
    const TXmlNode infDPS = Filho(no, "infDPS");
    if (!infDPS)
        return;
    NFSe->InfID.ID = LerId(infDPS, "DPS");
    LerCodigo(NFSe->Producao, Texto(infDPS, "tpAmb"), &INFSeXProvider::StrToSimNao);
    NFSe->DataEmissaoRps = ObterConteudo(Filho(infDPS, "dhEmi"), tcDatHor);
    NFSe->verAplic = Texto(infDPS, "verAplic");
    NFSe->IdentificacaoRps.Serie = Texto(infDPS, "serie");
    NFSe->IdentificacaoRps.Numero = Texto(infDPS, "nDPS");
    NFSe->Competencia = ObterConteudo(Filho(infDPS, "dCompet"), tcDat);
    LerCodigo(NFSe->tpEmit, Texto(infDPS, "tpEmit"), StrTotpEmit);
    LerCodigo(NFSe->cMotivoEmisTI, Texto(infDPS, "cMotivoEmisTI"), StrTocMotivoEmisTI);
    NFSe->cLocEmi = Texto(infDPS, "cLocEmi");

    LerXMLSubstituicao(infDPS);
    LerXMLPrestador(infDPS);
    LerXMLTomador(infDPS);
    LerXMLIntermediario(infDPS);
    LerXMLServico(infDPS);
    LerXMLValoresDPS(infDPS);
    LerXMLIBSCBSDPS(Filho(infDPS, "IBSCBS"), NFSe->IBSCBS);
}

void TNFSeR_PadraoNacional::LerXMLSubstituicao(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "subst");
    if (!grupo)
        return;
    TSubstituicao &subst = NFSe->subst;
    subst.chSubstda = Texto(grupo, "chSubstda");
    LerCodigo(subst.cMotivo, Texto(grupo, "cMotivo"), StrTocMotivo);
    subst.xMotivo = Texto(grupo, "xMotivo");
    NFSe->NfseSubstituida = Trecho(subst.chSubstda, 24, 13); // the number inside the key
    AcrescentarInformacao("Chave da NFSe Substituida: " + subst.chSubstda);
}

void TNFSeR_PadraoNacional::AcrescentarInformacao(const std::string &texto)
{
    NFSe->OutrasInformacoes += "\r\n" + texto;
}

// --- Parties

void TNFSeR_PadraoNacional::LerIdentificacao(TXmlNode no, TIdentificacao &identificacao)
{
    identificacao.CpfCnpj = ObterCNPJCPF(no);
    identificacao.Nif = identificacao.CpfCnpj.empty() ? Texto(no, "NIF") : std::string();
    if (identificacao.Nif.empty())
        LerCodigo(identificacao.cNaoNIF, Texto(no, "cNaoNIF"), StrToNaoNIF);
    identificacao.CAEPF = Texto(no, "CAEPF");
    identificacao.InscricaoMunicipal = Texto(no, "IM");
}

void TNFSeR_PadraoNacional::LerContato(TXmlNode no, TContato &contato)
{
    contato.Telefone = Texto(no, "fone");
    contato.Email = Texto(no, "email");
}

void TNFSeR_PadraoNacional::LerLogradouro(TXmlNode no, TEndereco &endereco)
{
    endereco.Endereco = Texto(no, "xLgr");
    endereco.Numero = Texto(no, "nro");
    endereco.Complemento = Texto(no, "xCpl");
    endereco.Bairro = Texto(no, "xBairro");
}

void TNFSeR_PadraoNacional::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    const TXmlNode end = Filho(no, "end");
    if (!end)
        return;
    if (const TXmlNode endNac = Filho(end, "endNac")) {
        endereco.CodigoMunicipio = Texto(endNac, "cMun");
        endereco.CEP = Texto(endNac, "CEP");
        CompletarMunicipio(endereco);
    } else if (const TXmlNode endExt = Filho(end, "endExt")) {
        if (const TXmlNode pais = Filho(endExt, "cPais"))
            endereco.CodigoPais = SiglaISO2ToCodigoPais(std::string(ObterConteudo(pais, tcStr)));
        else
            endereco.CodigoMunicipio = "9999999"; // building sites and events: abroad, no country told
        endereco.CEP = Texto(endExt, "cEndPost");
        endereco.xMunicipio = Texto(endExt, "xCidade");
        endereco.UF = Texto(endExt, "xEstProvReg");
    } else {
        endereco.CEP = Texto(end, "CEP"); // building sites and events
    }
    LerLogradouro(end, endereco);
}

void TNFSeR_PadraoNacional::LerXMLPrestador(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "prest");
    if (!grupo)
        return;
    TDadosPrestador lido;
    LerIdentificacao(grupo, lido.IdentificacaoPrestador);
    LerContato(grupo, lido.Contato);
    LerEndereco(grupo, lido.Endereco);

    // The emitter of an issued invoice is more complete and has been read before.
    TDadosPrestador &prestador = NFSe->Prestador;
    TIdentificacao &identificacao = prestador.IdentificacaoPrestador;
    Completar(identificacao.CpfCnpj, lido.IdentificacaoPrestador.CpfCnpj);
    Completar(identificacao.InscricaoMunicipal, lido.IdentificacaoPrestador.InscricaoMunicipal);
    identificacao.Nif = lido.IdentificacaoPrestador.Nif;
    identificacao.cNaoNIF = lido.IdentificacaoPrestador.cNaoNIF;
    identificacao.CAEPF = lido.IdentificacaoPrestador.CAEPF;
    Completar(prestador.RazaoSocial, Texto(grupo, "xNome"));
    Completar(prestador.Contato.Telefone, lido.Contato.Telefone);
    Completar(prestador.Contato.Email, lido.Contato.Email);

    TEndereco &endereco = prestador.Endereco;
    if (!lido.Endereco.CodigoMunicipio.empty() && !lido.Endereco.xMunicipio.empty())
        endereco.xMunicipio = lido.Endereco.xMunicipio;
    for (std::string TEndereco::*campo :
         {&TEndereco::CodigoMunicipio, &TEndereco::CEP, &TEndereco::xMunicipio, &TEndereco::UF, &TEndereco::Endereco,
          &TEndereco::Numero, &TEndereco::Complemento, &TEndereco::Bairro})
        Completar(endereco.*campo, lido.Endereco.*campo);
    if (endereco.CodigoPais == 0)
        endereco.CodigoPais = lido.Endereco.CodigoPais;
    LerXMLRegimeTributacao(grupo);
}

void TNFSeR_PadraoNacional::LerXMLRegimeTributacao(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "regTrib");
    LerCodigo(NFSe->OptanteSN, Texto(grupo, "opSimpNac"), StrToOptanteSN);
    LerCodigo(NFSe->RegimeApuracaoSN, Texto(grupo, "regApTribSN"), StrToRegimeApuracaoSN);
    LerCodigo(NFSe->RegimeEspecialTributacao, Texto(grupo, "regEspTrib"),
              &INFSeXProvider::StrToRegimeEspecialTributacao);
}

void TNFSeR_PadraoNacional::LerXMLTomador(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "toma");
    if (!grupo)
        return;
    LerIdentificacao(grupo, NFSe->Tomador.IdentificacaoTomador);
    NFSe->Tomador.RazaoSocial = Texto(grupo, "xNome");
    LerEndereco(grupo, NFSe->Tomador.Endereco);
    LerContato(grupo, NFSe->Tomador.Contato);
}

void TNFSeR_PadraoNacional::LerXMLIntermediario(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "interm");
    if (!grupo)
        return;
    LerIdentificacao(grupo, NFSe->Intermediario.Identificacao);
    NFSe->Intermediario.RazaoSocial = Texto(grupo, "xNome");
    LerEndereco(grupo, NFSe->Intermediario.Endereco);
    LerContato(grupo, NFSe->Intermediario.Contato);
}

// --- Service

void TNFSeR_PadraoNacional::LerXMLServico(TXmlNode no)
{
    const TXmlNode serv = Filho(no, "serv");
    if (!serv)
        return;
    LerXMLLocalPrestacao(serv);
    LerXMLCodigoServico(serv);
    LerXMLComercioExterior(serv);
    LerXMLLocacao(serv);
    LerXMLObra(serv);
    LerXMLAtividadeEvento(serv);
    LerXMLExploracaoRodoviaria(serv);
    LerXMLInformacoesComplementares(serv);
}

void TNFSeR_PadraoNacional::LerXMLLocalPrestacao(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "locPrest");
    if (!grupo)
        return;
    TDadosServico &servico = NFSe->Servico;
    servico.CodigoMunicipio = Texto(grupo, "cLocPrestacao");
    if (const TXmlNode pais = Filho(grupo, "cPaisPrestacao"))
        servico.CodigoPais = SiglaISO2ToCodigoPais(std::string(ObterConteudo(pais, tcStr)));
    std::string uf;
    const std::string nome = ObterNomeMunicipioUF(servico.CodigoMunicipio, uf);
    servico.MunicipioPrestacaoServico = nome.empty() ? std::string() : nome + "/" + uf;
}

void TNFSeR_PadraoNacional::LerXMLCodigoServico(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "cServ");
    if (!grupo)
        return;
    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = Texto(grupo, "cTribNac");
    // The list has the law's items, whose code is the beginning of the national one.
    servico.xItemListaServico = tpXML == txmlNFSe && !NFSe->infNFSe.xTribNac.empty()
                                    ? NFSe->infNFSe.xTribNac
                                    : ItemListaServicoDescricao(SoNumeros(servico.ItemListaServico).substr(0, 4));
    servico.CodigoTributacaoMunicipio = Texto(grupo, "cTribMun");
    servico.Discriminacao = RestaurarQuebras(Texto(grupo, "xDescServ"));
    servico.CodigoNBS = Texto(grupo, "cNBS");
    servico.CodigoInterContr = Texto(grupo, "cIntContrib");
}

void TNFSeR_PadraoNacional::LerXMLLocacao(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "lsadppu");
    if (!grupo)
        return;
    TLocacao &locacao = NFSe->Servico.Locacao;
    LerCodigo(locacao.categ, Texto(grupo, "categ"), StrTocateg);
    LerCodigo(locacao.objeto, Texto(grupo, "objeto"), StrToobjeto);
    locacao.extensao = Texto(grupo, "extensao");
    locacao.nPostes = Inteiro(grupo, "nPostes");
}

void TNFSeR_PadraoNacional::LerXMLObra(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "obra");
    if (!grupo)
        return;
    TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    obra.CodigoObra = Texto(grupo, "cObra");
    obra.inscImobFisc = Texto(grupo, "inscImobFisc");
    obra.Cib = Inteiro(grupo, "cCIB");
    LerEndereco(grupo, obra.Endereco);
}

void TNFSeR_PadraoNacional::LerXMLAtividadeEvento(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "atvEvento");
    if (!grupo)
        return;
    TEvento &evento = NFSe->Servico.Evento;
    evento.xNome = Texto(grupo, "xNome");
    evento.dtIni = ObterConteudo(Filho(grupo, "dtIni"), tcDat);
    evento.dtFim = ObterConteudo(Filho(grupo, "dtFim"), tcDat);
    evento.idAtvEvt = Texto(grupo, "idAtvEvt");
    LerEndereco(grupo, evento.Endereco);
}

void TNFSeR_PadraoNacional::LerXMLExploracaoRodoviaria(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "explRod");
    if (!grupo)
        return;
    TExplRod &rodovia = NFSe->Servico.ExplRod;
    LerCodigo(rodovia.categVeic, Texto(grupo, "categVeic"), StrTocategVeic);
    rodovia.nEixos = Inteiro(grupo, "nEixos");
    LerCodigo(rodovia.rodagem, Texto(grupo, "rodagem"), StrTorodagem);
    rodovia.sentido = Texto(grupo, "sentido");
    rodovia.placa = Texto(grupo, "placa");
    rodovia.codAcessoPed = Texto(grupo, "codAcessoPed");
    rodovia.codContrato = Texto(grupo, "codContrato");
}

void TNFSeR_PadraoNacional::LerXMLInformacoesComplementares(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "infoCompl");
    if (!grupo)
        return;
    TinfoCompl &info = NFSe->Servico.infoCompl;
    info.idDocTec = Texto(grupo, "idDocTec");
    info.docRef = Texto(grupo, "docRef");
    info.xPed = Texto(grupo, "xPed");
    info.gItemPed.Clear();
    for (const TXmlNode item : Filhos(Filho(grupo, "gItemPed"), "xItemPed"))
        info.gItemPed.New().xItemPed = ObterConteudo(item, tcStr);
    info.xInfComp = RestaurarQuebras(Texto(grupo, "xInfComp"));
    AcrescentarInformacao(info.xInfComp);
}

// --- Values and taxes

void TNFSeR_PadraoNacional::LerXMLValoresDPS(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "valores");
    if (!grupo)
        return;
    TValores &valores = NFSe->Servico.Valores;
    const TXmlNode vServPrest = Filho(grupo, "vServPrest");
    valores.ValorRecebido = Decimal(vServPrest, "vReceb");
    valores.ValorServicos = Decimal(vServPrest, "vServ");
    const TXmlNode descontos = Filho(grupo, "vDescCondIncond");
    valores.DescontoIncondicionado = Decimal(descontos, "vDescIncond");
    valores.DescontoCondicionado = Decimal(descontos, "vDescCond");
    LerXMLDeducaoReducao(grupo);
    const TXmlNode trib = Filho(grupo, "trib");
    LerXMLTributacaoMunicipal(trib);
    LerXMLTributacaoFederal(trib);
    LerXMLTotalTributos(trib);
}

void TNFSeR_PadraoNacional::LerXMLDeducaoReducao(TXmlNode no)
{
    TValores &valores = NFSe->Servico.Valores;
    const TXmlNode grupo = Filho(no, "vDedRed");
    valores.AliquotaDeducoes = Decimal(grupo, "pDR");
    valores.ValorDeducoes = Decimal(grupo, "vDR");
    if (valores.ValorDeducoes == 0 && tpXML == txmlNFSe && NFSe->infNFSe.valores.vCalcDR > 0)
        valores.ValorDeducoes = NFSe->infNFSe.valores.vCalcDR;
    valores.DocDeducao.Clear();
    for (const TXmlNode documento : Filhos(Filho(grupo, "documentos"), "docDedRed"))
        LerXMLDocDeducao(documento, valores.DocDeducao.New());
}

void TNFSeR_PadraoNacional::LerXMLDocDeducao(TXmlNode docDedRed, TDocDeducaoCollectionItem &item)
{
    item.chNFSe = Texto(docDedRed, "chNFSe");
    item.chNFe = Texto(docDedRed, "chNFe");
    const TXmlNode NFSeMun = Filho(docDedRed, "NFSeMun");
    item.NFSeMun.cMunNFSeMun = Texto(NFSeMun, "cMunNFSeMun");
    item.NFSeMun.nNFSeMun = Texto(NFSeMun, "nNFSeMun");
    item.NFSeMun.cVerifNFSeMun = Texto(NFSeMun, "cVerifNFSeMun");
    const TXmlNode NFNFS = Filho(docDedRed, "NFNFS");
    item.NFNFS.nNFS = Texto(NFNFS, "nNFS");
    item.NFNFS.modNFS = Texto(NFNFS, "modNFS");
    item.NFNFS.serieNFS = Texto(NFNFS, "serieNFS");
    item.nDocFisc = Texto(docDedRed, "nDocFisc");
    item.nDoc = Texto(docDedRed, "nDoc");
    LerCodigo(item.tpDedRed, Texto(docDedRed, "tpDedRed"), &INFSeXProvider::StrTotpDedRed);
    item.xDescOutDed = Texto(docDedRed, "xDescOutDed");
    item.dtEmiDoc = ObterConteudo(Filho(docDedRed, "dtEmiDoc"), tcDat);
    item.vDedutivelRedutivel = Decimal(docDedRed, "vDedutivelRedutivel");
    item.vDeducaoReducao = Decimal(docDedRed, "vDeducaoReducao");
    LerXMLFornecedor(docDedRed, item.fornec);
}

void TNFSeR_PadraoNacional::LerXMLFornecedor(TXmlNode no, TInfoPessoa &fornec)
{
    const TXmlNode grupo = Filho(no, "fornec");
    if (!grupo)
        return;
    LerIdentificacao(grupo, fornec.Identificacao);
    fornec.RazaoSocial = Texto(grupo, "xNome");
    LerEndereco(grupo, fornec.Endereco);
    LerContato(grupo, fornec.Contato);
}

void TNFSeR_PadraoNacional::LerXMLTributacaoFederal(TXmlNode no)
{
    TNFSeRClass::LerXMLTributacaoFederal(no);
    CopiarTributosFederais();
}

void TNFSeR_PadraoNacional::CopiarTributosFederais()
{
    TValores &valores = NFSe->Servico.Valores;
    const TtribFed &tribFed = valores.tribFed;
    valores.ValorPis = tribFed.vPis;
    valores.ValorCofins = tribFed.vCofins;
    valores.ValorIr = tribFed.vRetIRRF;
    valores.ValorCsll = CsllRetida(tribFed);
    valores.ValorInss = tribFed.vRetCP;
}

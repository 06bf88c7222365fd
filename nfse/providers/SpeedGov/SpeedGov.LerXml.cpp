#include "nfse/providers/SpeedGov/SpeedGov.h"

namespace {

// The groups repeat what the document has said already: where they are silent, that stays.
template <class T> void Substituir(T &campo, const T &valor)
{
    if (valor != T())
        campo = valor;
}

} // namespace

bool TNFSeR_SpeedGov::LerXmlRps(TXmlNode raiz)
{
    const bool lido = TNFSeR_ABRASFv1::LerXmlRps(raiz); // with the recipient
    const TXmlNode inf = Filho(raiz, "InfRps");
    LerDadosDPS(inf);
    LerControleIBSCBS(inf);
    LerIBSCBS(inf);
    Substituir(NFSe->Competencia, TDataHora(ObterConteudo(Filho(inf, "DataCompetencia"), tcDat)));
    return lido;
}

void TNFSeR_SpeedGov::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerInfNfse(no);
    const TXmlNode inf = Filho(no, "InfNfse");
    LerDadosDPS(inf);
    LerDestinatario(inf);
    LerControleIBSCBS(inf);
    LerIBSCBS(inf);
}

void TNFSeR_SpeedGov::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    NFSe->Servico.Descricao = Texto(Filho(no, "Servico"), "xDescServ");
}

void TNFSeR_SpeedGov::LerDadosDPS(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "DadosDPS");
    if (!grupo)
        return;
    TNFSe &n = *NFSe;
    LerCodigo(n.tpEmit, Texto(grupo, "TpEmit"), StrTotpEmit);
    Substituir(n.DataEmissaoRps, Data(grupo, "DhEmi"));
    n.verAplic = Texto(grupo, "VerAplic");
    n.cLocEmi = Texto(grupo, "CLocEmi");
    Substituir(n.Servico.CodigoMunicipio, Texto(grupo, "CLocPrestacao"));
    n.Servico.CodigoServicoNacional = Texto(grupo, "CTribNac");
    LerCodigo(n.Servico.Valores.tribMun.tribISSQN, Texto(grupo, "TribIssqn"), StrTotribISSQN);
    LerCodigo(n.Servico.Valores.tribMun.tpRetISSQN, Texto(grupo, "TpRetIssqn"), StrTotpRetISSQN);
    LerCodigo(n.OptanteSN, Texto(grupo, "OpSimpNac"), StrToOptanteSN);
    // An RPS must go out again with its own regime, which the Simples Nacional hides here.
    if (Emitida())
        LerCodigo(n.RegimeEspecialTributacao, Texto(grupo, "RegEspTrib"),
                  &INFSeXProvider::StrToRegimeEspecialTributacao);
    if (n.OptanteSN == osnOptanteMEEPP)
        LerCodigo(n.RegimeApuracaoSN, Texto(grupo, "RegApTribSN"), StrToRegimeApuracaoSN);
    Substituir(n.IdentificacaoRps.Serie, Texto(grupo, "serie"));
    Substituir(n.IdentificacaoRps.Numero, Texto(grupo, "nDPS"));
    Substituir(n.Competencia, Data(grupo, "dCompet"));
}

void TNFSeR_SpeedGov::LerDestinatario(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Destinatario");
    TDadosdaPessoa &d = NFSe->IBSCBS.dest;
    d.CNPJCPF = Texto(grupo, "CnpjCpf");
    d.xNome = Texto(grupo, "Nome");
    d.ender.xLgr = Texto(grupo, "Logradouro");
    d.ender.nro = Texto(grupo, "Numero");
    d.ender.xCpl = Texto(grupo, "Complemento");
    d.ender.xBairro = Texto(grupo, "Bairro");
    d.ender.DescricaoMunicipio = Texto(grupo, "Cidade");
    d.ender.UF = Texto(grupo, "UF");
    d.ender.endNac.CEP = Texto(grupo, "CEP");
    d.ender.endNac.cMun = Inteiro(grupo, "CodMunicipio");
    d.ender.endExt.cPais = Inteiro(grupo, "CodPais");
    d.email = Texto(grupo, "Email");
    d.fone = Texto(grupo, "Telefone");
}

// The service begins these names with a capital, the RPS does not.
void TNFSeR_SpeedGov::LerControleIBSCBS(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "ControleIBSCBS");
    if (!grupo)
        return;
    TIBSCBSDPS &d = NFSe->IBSCBS;
    LerCodigo<TfinNFSe>(d.finNFSe, TextoDoFilho(grupo, {"FinNFSe", "finNFSe"}), StrTofinNFSe);
    d.indFinal = TextoDoFilho(grupo, {"IndFinal", "indFinal"}) == indFinalToStr(ifSim) ? ifSim : ifNao;
    LerCodigo<TtpOperGovNFSe>(d.tpOper, TextoDoFilho(grupo, {"TpOper", "tpOper"}), StrTotpOperGovNFSe);
    LerCodigo<TtpEnteGov>(d.tpEnteGov, TextoDoFilho(grupo, {"TpEnteGov", "tpEnteGov"}), TextoParaEnteGov);
    LerCodigo<TindDest>(d.indDest, TextoDoFilho(grupo, {"IndDest", "indDest"}), StrToindDest);
    d.cIndOp = TextoDoFilho(grupo, {"CIndOp", "cIndOp"});
    LerCodigo<TCSTIBSCBS>(d.valores.trib.gIBSCBS.CST, Texto(grupo, "CST"), TextoParaCSTIBSCBS);
    d.valores.trib.gIBSCBS.cClassTrib = Texto(grupo, "cClassTrib");
}

void TNFSeR_SpeedGov::LerIBSCBS(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "IBSCBS");
    if (!grupo)
        return;
    TIBSCBSNfse &calculados = NFSe->infNFSe.IBSCBS;
    TValores &v = NFSe->Servico.Valores;
    calculados.valores.vBC = Decimal(grupo, "IBSCBSBaseCalculo");
    // The base of the ISS is another amount; this one only stands in for it.
    if (Emitida() && v.BaseCalculo == 0)
        v.BaseCalculo = calculados.valores.vBC;
    for (const SpeedGov::TValorDaReforma &campo : SpeedGov::ValoresDaReforma(*NFSe))
        campo.Valor = Decimal(grupo, campo.Nome);
    TgDif &diferimento = NFSe->IBSCBS.valores.trib.gIBSCBS.gDif;
    diferimento.pDifUF = Decimal(grupo, "IBSUFPercDiferimento");
    diferimento.pDifMun = Decimal(grupo, "IBSMunPercDiferimento");
    diferimento.pDifCBS = Decimal(grupo, "CBSPercDiferimento");
    auto &ibs = calculados.totCIBS.gIBS;
    auto &cbs = calculados.totCIBS.gCBS;
    ibs.gIBSUFTot.vDifUF = Decimal(grupo, "IBSUFValorDiferido");
    ibs.gIBSMunTot.vDifMun = Decimal(grupo, "IBSMunValorDiferido");
    cbs.vDifCBS = Decimal(grupo, "CBSValorDiferido");
    ibs.gIBSCredPres.pCredPresIBS = Decimal(grupo, "IBSCreditoPresumidoAliq");
    ibs.gIBSCredPres.vCredPresIBS = Decimal(grupo, "IBSCreditoPresumidoValor");
    cbs.gCBSCredPres.pCredPresCBS = Decimal(grupo, "CBSCreditoPresumidoAliq");
    cbs.gCBSCredPres.vCredPresCBS = Decimal(grupo, "CBSCreditoPresumidoValor");
    calculados.pRedutor = Decimal(grupo, "PercRedutorCompraGov");
    Substituir(v.ValorTotalNotaFiscal, Decimal(grupo, "ValorTotalComTributos"));
    calculados.cLocalidadeIncid = Inteiro(grupo, "LocalidadeIncidenciaCod");
    calculados.xLocalidadeIncid = Texto(grupo, "LocalidadeIncidenciaNome");
}

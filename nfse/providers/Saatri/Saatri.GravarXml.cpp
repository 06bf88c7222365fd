#include "nfse/providers/Saatri/Saatri.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Saatri201::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    NrOcorrValorIss = NrOcorrAliquota = 1;
    GerarIDRps = true;
}

void TNFSeW_Saatri201::DefinirIDRps()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    NFSe->InfID.ID = "rps" + rps.NumeroESerie() + FpAOwner->TipoRPSToStr(rps.Tipo);
}

// Number and series tell the declarations of a batch apart, each of which is signed.
void TNFSeW_Saatri201::DefinirIDDeclaracao()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    NFSe->InfID.ID =
        "Declaracao_" + SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj, true) + rps.NumeroESerie();
}

void TNFSeW_Saatri203::Configuracao()
{
    TNFSeW_Saatri201::Configuracao();
    DiscriminacaoAposCodigos();
    NrOcorrIncentCultural = 0;
}

TXmlNode TNFSeW_Saatri203::GerarInfDeclaracaoPrestacaoServico()
{
    TElementoXml no(*this, TNFSeW_Saatri201::GerarInfDeclaracaoPrestacaoServico());
    no.Texto("RegimeApuracaoSN", 1, 1, RegimeApuracaoSNToStr(NFSe->RegimeApuracaoSN));
    no.Grupo(GerarIbsCbs());
    return no;
}

TXmlNode TNFSeW_Saatri203::GerarServico()
{
    const TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    TElementoXml no(*this, TNFSeW_Saatri201::GerarServico());
    no.Texto("CSTPisCofins", 15, 0, CSTToStr(tribFed.CST));
    no.Texto("RetencaoPisCofinsCsll", 15, 0, tpRetPisCofinsToStr(tribFed.tpRetPisCofins));
    return no;
}

TXmlNode TNFSeW_Saatri203::GerarValores()
{
    TElementoXml no(*this, TNFSeW_Saatri201::GerarValores());
    no.Valor("AliquotaPis", 0, NFSe->Servico.Valores.AliquotaPis);
    no.Valor("AliquotaCofins", 0, NFSe->Servico.Valores.AliquotaCofins);
    return no;
}

TXmlNode TNFSeW_Saatri203::GerarIbsCbs()
{
    const TIBSCBSDPS &declarado = NFSe->IBSCBS;
    const TIBSCBSNfse &apurado = NFSe->infNFSe.IBSCBS;
    const auto &v = apurado.valores;
    const auto &total = apurado.totCIBS;
    TElementoXml no(*this, "IbsCbs");
    no.Campo(tcInt, "MunicipioIncidencia", 7, 7, 1, apurado.cLocalidadeIncid);
    no.Texto("IndicadorFinalidade", 1, 1, declarado.indFinal == ifSim ? "1" : "2");
    no.Campo(tcStr, "IndicadorOperacao", 6, 6, 1, declarado.cIndOp);
    no.Campo(tcStr, "ClassificacaoTributaria", 6, 6, 1, declarado.valores.trib.gIBSCBS.cClassTrib);
    no.Texto("IndicadorDestino", 1, 1, indDestToStr(declarado.indDest));
    no.Valor("BaseCalculo", 1, v.vBC);
    no.Grupo(GerarTributo("IbsMunicipal", v.mun.pIBSMun, v.mun.pRedAliqMun, v.mun.pAliqEfetMun,
                          total.gIBS.gIBSMunTot.vIBSMun));
    no.Grupo(GerarTributo("IbsEstadual", v.uf.pIBSUF, v.uf.pRedAliqUF, v.uf.pAliqEfetUF, total.gIBS.gIBSUFTot.vIBSUF));
    no.Grupo(GerarTributo("Cbs", v.fed.pCBS, v.fed.pRedAliqCBS, v.fed.pAliqEfetCBS, total.gCBS.vCBS));
    return no;
}

TXmlNode TNFSeW_Saatri203::GerarTributo(std::string_view nome, double aliquota, double reducao, double efetiva,
                                        double valor)
{
    TElementoXml no(*this, nome);
    no.Campo(tcDe2, "Percentual", 1, 7, 1, aliquota);
    no.Campo(tcDe2, "PercRedAliq", 1, 7, 0, reducao);
    no.Campo(tcDe2, "PercAliqEfet", 1, 7, 1, efetiva);
    no.Valor("Valor", 1, valor);
    return no;
}

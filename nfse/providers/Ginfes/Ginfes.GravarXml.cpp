#include "nfse/providers/Ginfes/Ginfes.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Ginfes::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    NrOcorrValorInss = NrOcorrValorIr = NrOcorrValorCsll = NrOcorrValorIss = 1;
    DivAliq100 = !FpAOwner->ConfigGeral.Params.TemParametro("NaoDividir100");
    PrefixoPadrao = "ns4";
    GerarTagTomadorMesmoVazia = true;
}

bool TNFSeW_Ginfes::GerarXml()
{
    NrOcorrAliquota = NFSe->OptanteSimplesNacional == snSim ? 1 : 0;
    return TNFSeW_ABRASFv1::GerarXml();
}

TXmlNode TNFSeW_Ginfes::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarServico();
    no.AppendChild(
        AddNode(tcStr, "#32", "CodigoNbs", 1, 9, 0, SoNumeros(NFSe->Servico.CodigoNBS), "Código IBGE do município"));
    if (NFSe->Servico.comExt.vServMoeda > 0)
        no.AppendChild(GerarXMLComercioExterior());
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarValores()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarValores();
    const TtotTrib &total = NFSe->Servico.Valores.totTrib;
    if (total.pTotTribFed > 0 || total.pTotTribEst > 0 || total.pTotTribMun > 0 || total.pTotTribSN > 0) {
        TXmlNode trib = CreateElement("trib");
        trib.AppendChild(GerarXMLTributacaoFederal());
        trib.AppendChild(GerarXMLTotalTributos());
        no.AppendChild(trib);
    }
    if (TemIBSCBS(NFSe->IBSCBS))
        no.AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarXMLTributacaoFederal()
{
    if (NFSe->Servico.Valores.tribFed.CST == cstVazio)
        return {};
    TXmlNode no = CreateElement("tribFed");
    no.AppendChild(GerarXMLPisCofins());
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarXMLPisCofins()
{
    const TtribFed &t = NFSe->Servico.Valores.tribFed;
    TElementoXml no(*this, "piscofins");
    no.Campo(tcStr, "CST", 2, 2, 1, CSTToStr(t.CST));
    const int aliquotas = t.CST == cst04 || t.CST == cst06 ? 1 : 0;
    const bool temValores =
        t.vBCPisCofins > 0 || t.pAliqPis > 0 || t.pAliqCofins > 0 || t.vPis > 0 || t.vCofins > 0 || aliquotas == 1;
    if (t.CST == cst00 || t.CST == cst08 || t.CST == cst09 || !temValores)
        return no;
    no.Valor("vBCPisCofins", 0, t.vBCPisCofins);
    no.Campo(tcDe2, "pAliqPis", 1, 5, aliquotas, t.pAliqPis);
    no.Campo(tcDe2, "pAliqCofins", 1, 5, aliquotas, t.pAliqCofins);
    no.Valor("vPis", 0, t.vPis);
    no.Valor("vCofins", 0, t.vCofins);
    no.Texto("tpRetPisCofins", 1, 0, tpRetPisCofinsToStr(t.tpRetPisCofins));
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarXMLTotalTributos()
{
    const TtotTrib &total = NFSe->Servico.Valores.totTrib;
    TElementoXml no(*this, "totTrib");
    if (total.pTotTribFed > 0 || total.pTotTribEst > 0 || total.pTotTribMun > 0)
        no.Grupo(GerarXMLPercentualTotalTributos());
    else
        no.Campo(tcDe2, "pTotTribSN", 1, 5, 1, total.pTotTribSN);
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarXMLValores(const Tvalorestrib &valores)
{
    const TIBSCBSNfse &nfse = NFSe->infNFSe.IBSCBS;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarXMLValores(valores));
    no.Campo(tcInt, "cLocalidadeIncid", 7, 7, 1, nfse.cLocalidadeIncid);
    no.Campo(tcDe2, "pRedutor", 1, 7, 1, nfse.pRedutor);
    no.Valor("vBC", 0, nfse.valores.vBC);
    return no;
}

TXmlNode TNFSeW_Ginfes::GerarEnderecoTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    if (!TomadorNoExterior())
        return TNFSeW_ABRASFv1::GerarEnderecoTomador();
    if (e.Endereco.empty())
        return {};
    TElementoXml no(*this, "EnderecoExterior");
    no.Grupo(AddNode(tcInt, "#38", "CodigoPais", 4, 4, 0, CodigoPaisToCodigoISO(e.CodigoPais), "Código do País"));
    no.Grupo(AddNode(tcStr, "#39", "EnderecoCompletoExterior", 1, 255, 0, e.Endereco, "Logradouro"));
    no.Texto("cEndPost", 11, 1, e.CEP);
    no.Texto("xCidade", 60, 1, e.xMunicipio);
    no.Texto("xEstProvReg", 60, 1, e.UF);
    return no;
}

#include "nfse/providers/Ginfes/Ginfes.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Ginfes::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    NrOcorrValorInss = NrOcorrValorIr = NrOcorrValorCsll = NrOcorrValorIss = 1;
    AliquotaComoFracao();
    PrefixoPadrao = "ns4";
    GerarTagTomadorMesmoVazia = AliquotaNoSimplesNacional = true;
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

bool TNFSeW_Ginfes::DetalharPisCofins(const TtribFed &t) const
{
    if (t.CST == cst00 || t.CST == cst08 || t.CST == cst09)
        return false;
    return t.vBCPisCofins > 0 || t.pAliqPis > 0 || t.pAliqCofins > 0 || t.vPis > 0 || t.vCofins > 0 || AliquotaZero(t);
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

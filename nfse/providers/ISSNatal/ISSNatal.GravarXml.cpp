#include "nfse/providers/ISSNatal/ISSNatal.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_ISSNatal::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    NrOcorrBaseCalc = 1;
    DivAliq100 = true;
}

TXmlNode TNFSeW_ISSNatal::GerarServico()
{
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarServico());
    no.Texto("CodigoNbs", 9, 1, SoNumeros(NFSe->Servico.CodigoNBS));
    if (TemIBSCBS(NFSe->IBSCBS))
        no.Grupo(GerarXMLIBSCBS(NFSe->IBSCBS));
    return no;
}

TXmlNode TNFSeW_ISSNatal::GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarXMLIBSCBS(IBSCBS);
    no.AppendChild(GerarResumo());
    return no;
}

// The group of an issued national invoice, without presumed credits and with the reduction also when it is zero.
TXmlNode TNFSeW_ISSNatal::GerarResumo()
{
    TIBSCBSNfse calculados = NFSe->infNFSe.IBSCBS;
    calculados.totCIBS.gIBS.gIBSCredPres = {};
    calculados.totCIBS.gCBS.gCBSCredPres = {};
    const TXmlNode nacional = GerarXMLIBSCBSNFSe(calculados);

    TElementoXml no(*this, "resumo");
    no.Grupo(Filho(nacional, "cLocalidadeIncid"));
    no.Grupo(Filho(nacional, "xLocalidadeIncid"));
    no.Campo(tcDe2, "pRedutor", 1, 7, 1, calculados.pRedutor);
    no.Grupo(Filho(nacional, "valores"));
    no.Grupo(Filho(nacional, "totCIBS"));
    return no;
}

#include "nfse/providers/Tinus/Tinus203.h"

#include "nfse/model/ElementoXml.h"

void TNFSeW_Tinus203::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    DiscriminacaoAposCodigos();
    NrOcorrCodigoNBS = 1;
    NrOcorrValTotTrib = 0;
    GerarIBSCBSNaDeclaracao = true;
}

bool TNFSeW_Tinus203::GerarXml()
{
    const bool gerado = TNFSeW_ABRASFv2::GerarXml();
    if (NFSe->infNFSe.IBSCBS.cLocalidadeIncid > 0)
        Document.Root().AppendChild(GerarXMLIBSCBSNFSe(NFSe->infNFSe.IBSCBS));
    return gerado;
}

TXmlNode TNFSeW_Tinus203::GerarInfDeclaracaoPrestacaoServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico();
    no.InsertAfter(AddNode(tcStr, "#8", "regApTribSN", 1, 1, 1, RegimeApuracaoSNToStr(NFSe->RegimeApuracaoSN)),
                   Filho(no, "IncentivoFiscal"));
    return no;
}

TXmlNode TNFSeW_Tinus203::GerarValores()
{
    const TtribFed &federal = NFSe->Servico.Valores.tribFed;
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarValores(), "#15");
    no.Campo(FormatoAliq, "AliquotaPis", 1, 15, 0, federal.pAliqPis, "Alíquota");
    no.Campo(FormatoAliq, "AliquotaCofins", 1, 15, 0, federal.pAliqCofins, "Alíquota");
    no.Grupo(AddNode(tcDe2, "#13", "ValorBaseCalculoPisCofins", 1, 15, 0, federal.vBCPisCofins));
    no.Texto("tpRetPisCofins", 1, 0, tpRetPisCofinsToStr(federal.tpRetPisCofins));
    no.Campo(tcStr, "CSTPisCofins", 2, 2, 0, CSTToStr(federal.CST));
    return no;
}

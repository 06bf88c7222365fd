#include "nfse/providers/ISSIntel/ISSIntel.h"

#include "nfse/model/ElementoXml.h"

void TNFSeW_ISSIntel::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
    AliquotaComoFracao();
    AliquotaNoSimplesNacional = true;
    FormItemLServico =
        params.TemParametro("NaoFormatarItemServico") ? filsSemFormatacao : filsComFormatacaoSemZeroEsquerda;
}

bool TNFSeW_ISSIntel::GerarXml()
{
    NrOcorrAliquota = NFSe->NaturezaOperacao == no4 ? 1 : 0;
    return TNFSeW_ABRASFv1::GerarXml();
}

TXmlNode TNFSeW_ISSIntel::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TXmlNode no = TNFSeW_ABRASFv1::GerarServico();
    const TXmlNode item = Filho(no, "ItemListaServico");
    // Each comes right behind the item: the last one first.
    no.InsertAfter(AddNode(tcStr, "#29", "CodigoNbs", 1, 12, 0, s.CodigoNBS), item);
    no.InsertAfter(AddNode(tcStr, "#29", "CodigoServicoNacional", 1, 12, 0, s.CodigoServicoNacional), item);
    return no;
}

TXmlNode TNFSeW_ISSIntel::GerarValores()
{
    const TtribFed &t = NFSe->Servico.Valores.tribFed;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarValores(), "#");
    no.Texto("TpRetPisCofins", 1, 1, tpRetPisCofinsToStr(t.tpRetPisCofins));
    no.Campo(tcStr, "PisCofinsCst", 2, 2, 1, CSTToStr(t.CST));
    no.Valor("BcPisCofins", 0, t.vBCPisCofins);
    no.Campo(FormatoAliq, "AliquotaPis", 1, 5, 0, t.pAliqPis);
    no.Campo(FormatoAliq, "AliquotaCofins", 1, 5, 0, t.pAliqCofins);
    return no;
}

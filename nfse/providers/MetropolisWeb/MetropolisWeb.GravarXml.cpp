#include "nfse/providers/MetropolisWeb/MetropolisWeb.h"

void TNFSeW_MetropolisWeb::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    TagConstrucaoCivil = "ContrucaoCivil";
    NrOcorrAliquota = 1;
    AliquotaComoFracao();
}

TXmlNode TNFSeW_MetropolisWeb::GerarServico()
{
    const TIBSCBSDPS &reforma = NFSe->IBSCBS;
    TXmlNode no = TNFSeW_ABRASFv1::GerarServico();
    const TXmlNode discriminacao = Filho(no, "Discriminacao");
    no.InsertBefore(AddNode(tcStr, "#31", "CodigoNbs", 1, 9, 0, NFSe->Servico.CodigoNBS), discriminacao);
    no.InsertBefore(AddNode(tcStr, "#31", "IndOp", 6, 6, 0, reforma.cIndOp), discriminacao);
    no.InsertBefore(AddNode(tcStr, "#31", "CclassTrib", 6, 6, 0, reforma.valores.trib.gIBSCBS.cClassTrib),
                    discriminacao);
    return no;
}

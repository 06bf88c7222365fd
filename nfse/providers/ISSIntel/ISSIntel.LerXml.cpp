#include "nfse/providers/ISSIntel/ISSIntel.h"

void TNFSeR_ISSIntel::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    const TXmlNode grupo = Filho(no, "Servico");
    NFSe->Servico.CodigoServicoNacional = Texto(grupo, "CodigoServicoNacional");
    NFSe->Servico.CodigoNBS = Texto(grupo, "CodigoNbs");
    // Neither belongs to this system's layout.
    NFSe->InformacoesComplementares.clear();
    NFSe->Servico.ItemServico.Clear();
}

void TNFSeR_ISSIntel::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerValores(no);
    const TXmlNode grupo = Filho(no, "Valores");
    TtribFed &t = NFSe->Servico.Valores.tribFed;
    LerCodigo(t.tpRetPisCofins, Texto(grupo, "TpRetPisCofins"), StrTotpRetPisCofins);
    LerCodigo(t.CST, Texto(grupo, "PisCofinsCst"), StrToCST);
    t.vBCPisCofins = Decimal(grupo, "BcPisCofins");
    t.pAliqPis = Decimal(grupo, "AliquotaPis");
    t.pAliqCofins = Decimal(grupo, "AliquotaCofins");
}

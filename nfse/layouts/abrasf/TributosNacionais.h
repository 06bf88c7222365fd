#pragma once

#include "nfse/model/ElementoXml.h"
#include "nfse/model/NFSeXGravarXml.h"

// The tax groups of the national layout in the form that Ginfes and Giss give them, on a writer of either ABRASF.
template <class TBase> class TComTributosNacionais : public TBase {
public:
    using TBase::TBase;

protected:
    // False: "piscofins" holds the tax situation alone.
    virtual bool DetalharPisCofins(const TtribFed &) const { return true; }
    // These situations state their rates, although they are zero.
    static bool AliquotaZero(const TtribFed &t) { return t.CST == cst04 || t.CST == cst06; }

    TXmlNode GerarXMLPisCofins() override
    {
        const TtribFed &t = this->NFSe->Servico.Valores.tribFed;
        TElementoXml no(*this, "piscofins");
        no.Campo(tcStr, "CST", 2, 2, 1, CSTToStr(t.CST));
        if (!DetalharPisCofins(t))
            return no;
        const int aliquotas = AliquotaZero(t) ? 1 : 0;
        no.Valor("vBCPisCofins", 0, t.vBCPisCofins);
        no.Campo(tcDe2, "pAliqPis", 1, 5, aliquotas, t.pAliqPis);
        no.Campo(tcDe2, "pAliqCofins", 1, 5, aliquotas, t.pAliqCofins);
        no.Valor("vPis", 0, t.vPis);
        no.Valor("vCofins", 0, t.vCofins);
        no.Texto("tpRetPisCofins", 1, 0, tpRetPisCofinsToStr(t.tpRetPisCofins));
        return no;
    }

    TXmlNode GerarXMLTotalTributos() override
    {
        const TtotTrib &total = this->NFSe->Servico.Valores.totTrib;
        TElementoXml no(*this, "totTrib");
        if (total.pTotTribFed > 0 || total.pTotTribEst > 0 || total.pTotTribMun > 0)
            no.Grupo(this->GerarXMLPercentualTotalTributos());
        else
            no.Campo(tcDe2, "pTotTribSN", 1, 5, 1, total.pTotTribSN);
        return no;
    }

    TXmlNode GerarXMLValores(const Tvalorestrib &valores) override
    {
        const TIBSCBSNfse &nfse = this->NFSe->infNFSe.IBSCBS;
        TElementoXml no(*this, TBase::GerarXMLValores(valores));
        no.Campo(tcInt, "cLocalidadeIncid", 7, 7, 1, nfse.cLocalidadeIncid);
        no.Campo(tcDe2, "pRedutor", 1, 7, 1, nfse.pRedutor);
        no.Valor("vBC", 0, nfse.valores.vBC);
        return no;
    }
};

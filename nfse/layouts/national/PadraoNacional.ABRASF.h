#pragma once

#include "nfse/layouts/abrasf/ComMensagensABRASF.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

// Systems that take national documents inside the messages of ABRASF 2.

extern template class TComMensagensABRASF<TNFSeProviderNacionalXml>;

class TNFSeProviderNacionalABRASF : public TComMensagensABRASF<TNFSeProviderNacionalXml> {
public:
    using TComMensagensABRASF::TComMensagensABRASF;
    void Configuracao() override;

protected:
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    // Some answers hold national invoices, others those of ABRASF.
    bool CarregarNFSeRetornoLote(TXmlNode compNfse, TNFSeWebserviceResponse &Response,
                                 bool listaEsvaziada = false) override;
};

// Reads the national documents, and the RPS and invoices of ABRASF 2 that some of these systems take or give back.
class TNFSeR_NacionalOuABRASF : public TNFSeR_PadraoNacional {
public:
    using TNFSeR_PadraoNacional::TNFSeR_PadraoNacional;
    bool LerXml() override;
};

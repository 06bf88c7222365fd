#pragma once

#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"

// Base of the systems that speak ABRASF 2.0x: batches answered at once or later, single invoices, queries, cancellation
// and substitution. A city derives through TProviderCom, which adds its writer, reader and client.
class TNFSeProviderABRASFv2 : public TComMensagensABRASF<TNFSeXProvider> {
public:
    using TComMensagensABRASF::TComMensagensABRASF;
    void Configuracao() override;

protected:
    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override;
    void GerarMsgDadosConsultaSituacao(TNFSeConsultaSituacaoResponse &Response, TNFSeParamsResponse &Params) override;
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override;
};

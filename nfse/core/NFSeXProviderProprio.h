#pragma once

#include "nfse/core/NFSeXProviderBase.h"

// Base of the systems with a layout of their own, of the REST systems and of the national layout.
class TNFSeProviderProprio : public TNFSeXProvider {
public:
    using TNFSeXProvider::TNFSeXProvider;
    void Configuracao() override;

protected:
    // An emission is its documents, as they were written.
    std::string AjustarRpsParaLote(const std::string &rps) override { return rps; }
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override;

    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;
    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;

private:
    struct TConsulta;
    static TConsulta PassosDaConsulta(TtpConsulta tipo);
};

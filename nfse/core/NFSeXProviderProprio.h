#pragma once

#include "nfse/core/NFSeXProviderBase.h"

// Base of the systems with a layout of their own, of the REST systems and of the national layout.
class TNFSeProviderProprio : public TNFSeXProvider {
public:
    using TNFSeXProvider::TNFSeXProvider;
    void Configuracao() override;

protected:
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;
    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override;
};

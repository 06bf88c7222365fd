#include "nfse/providers/VersaTecnologia/VersaTecnologia.h"

namespace {

using TNFSeW_TaxTecnologia204 = VersaTecnologia::TEscritor204;
using TNFSeR_TaxTecnologia204 = TNFSeR_ABRASFv2;
using TNFSeXWebserviceTaxTecnologia204 = TNFSeXWebserviceVersaTecnologia200;

} // namespace

// Here each environment has its own schema and namespace.
class TNFSeProviderTaxTecnologia204 : public TProviderCom<TNFSeProviderVersaTecnologia204, TNFSeW_TaxTecnologia204,
                                                          TNFSeR_TaxTecnologia204, TNFSeXWebserviceTaxTecnologia204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigSchemas.PastaPorAmbiente = true;
    }

protected:
    std::string NameSpaceDosDocumentos() override { return XMLNameSpaceDaCidade(); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTaxTecnologia204>(TNFSeX &);

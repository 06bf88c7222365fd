#include "nfse/layouts/abrasf/VersaTecnologia.h"

// Here each environment has its own schema and namespace.
class TNFSeProviderTaxTecnologia204
    : public TProviderCom<TNFSeProviderVersaTecnologia204, VersaTecnologia::TEscritor204, TNFSeR_ABRASFv2,
                          TNFSeXWebserviceVersaTecnologia200> {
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

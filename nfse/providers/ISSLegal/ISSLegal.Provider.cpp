#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

using TNFSeXWebserviceISSLegal203 = TClienteABRASFv2<ConverterEntidadesXml, ApagarDeclaracaoXml>;

} // namespace

class TNFSeProviderISSLegal203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceISSLegal203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = ConfigGeral.UseAuthorizationHeader = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSLegal203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceISSLegal203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderISSLegal203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceISSLegal203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = ConfigGeral.UseAuthorizationHeader = true;
        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "2.03";
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSLegal203>(TNFSeX &);

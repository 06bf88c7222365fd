#include "nfse/providers/GovDigital/GovDigital.h"

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

using TNFSeXWebserviceGovDigital200 =
    TClienteABRASFv2<ConverterEntidadesXml, LimparQuebrasDeLinha, RetirarPrefixos, ApagarDeclaracaoXml>;

} // namespace

class TNFSeProviderGovDigital200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_GovDigital200, TNFSeR_ABRASFv2, TNFSeXWebserviceGovDigital200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.CancPreencherMotivo = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
    }

protected:
    // Code and reason have names of their own. From 2.01 on the standard code stands before them.
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        Params.Motivo =
            Elemento("CMotivo", pedido.CodCancelamento) + Elemento("XMotivo", Aparar(pedido.MotCancelamento));
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
        if (ConfigGeral.Versao == ve200)
            Response.ArquivoEnvio = RemoverElemento(Response.ArquivoEnvio, "CodigoCancelamento");
    }
};

// Its messages say "2.00" too.
class TNFSeProviderGovDigital201 : public TProviderCom<TNFSeProviderGovDigital200, TNFSeW_GovDigital201,
                                                       TNFSeR_GovDigital201, TNFSeXWebserviceGovDigital200> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGovDigital200>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGovDigital201>(TNFSeX &);

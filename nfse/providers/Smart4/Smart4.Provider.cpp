#include "nfse/providers/Smart4/Smart4.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"

namespace {

class TNFSeXWebserviceSmart4 : public smart4::TCliente {
public:
    using TCliente::TCliente;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacaoUnica("ExecuteRequest");
        o.Linhas = {
            {tmRecepcionarSincrono, "1"}, {tmCancelarNFSe, "2"}, {tmConsultarLote, "3"}, {tmConsultarNFSePorRps, "3"}};
        return o;
    }
};

} // namespace

class TNFSeProviderSmart4
    : public TProviderCom<smart4::TProvedor, TNFSeW_Smart4, smart4::TLeitor, TNFSeXWebserviceSmart4> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProvedor::Configuracao();
        ConfigGeral.ModoEnvio = meLoteSincrono;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteSincrono = s.ConsultarRps = true;
    }

protected:
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroLote.empty(), X111}, {Response.NumeroRps.empty(), X108}}))
            Response.ArquivoEnvio = PedidoDoLote(Response.NumeroLote, Elemento("RPS", Response.NumeroRps));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroRps == 0, X102}, {pedido.NumeroLote.empty(), X111}}))
            Response.ArquivoEnvio = PedidoDoLote(pedido.NumeroLote, Elemento("RPS", std::to_string(pedido.NumeroRps)));
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerNotas(Response); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSmart4>(TNFSeX &);

#include "nfse/providers/AssessorPublico/AssessorPublico.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"

namespace {

class TNFSeXWebserviceAssessorPublico : public smart4::TCliente {
public:
    using TCliente::TCliente;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacaoUnica("Nfse.Execute");
        o.NameSpace = "nfse";
        o.Acao = "nfseaction/ANFSE.Execute";
        o.Linhas = {{tmRecepcionar, "1"}, {tmCancelarNFSe, "2"}, {tmConsultarLote, "3"}, {tmConsultarNFSe, "4"}};
        return o;
    }
};

} // namespace

class TNFSeProviderAssessorPublico : public TProviderCom<smart4::TProvedor, TNFSeW_AssessorPublico,
                                                         TNFSeR_AssessorPublico, TNFSeXWebserviceAssessorPublico> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProvedor::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarNfse = true;
    }

protected:
    std::string Inscricao() const override
    {
        const std::string &codigo = Emitente().CodigoImobiliario;
        return codigo.empty() ? TProvedor::Inscricao() : codigo;
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (Conferir(Response, {{pedido.NumeroLote.empty(), X111}, {pedido.NumeroIniNFSe.empty(), X108}}))
            Response.ArquivoEnvio = PedidoDoLote(pedido.NumeroLote, Elemento("SEQUENCIA", pedido.NumeroIniNFSe));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroRps == 0, X102},
                                {pedido.NumeroLote.empty(), X111},
                                {pedido.MotCancelamento.empty(), X110}}))
            Response.ArquivoEnvio =
                PedidoDoLote(pedido.NumeroLote, Elemento("SEQUENCIA", std::to_string(pedido.NumeroRps)) +
                                                    Elemento("OBSERVACAO", pedido.MotCancelamento));
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAssessorPublico>(TNFSeX &);

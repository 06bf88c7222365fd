#include "nfse/providers/Centi/Centi.h"

#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// Answers say "S" and "N", an RPS "1" and "2".
constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snSim, "S"}, {snNao, "N"}, {snNao, ""}, {snSim, "1"}, {snNao, "2"}};

// The first four rows are how the codes are read, the last two how they are written otherwise.
constexpr TCodigo<TnfseSituacaoTributaria> CodigosSituacaoTributaria[] = {
    {stNormal, "0", "0 - Não"},
    {stRetencao, "1", "1 - Sim"},
    {stSubstituicao, "2", "2 - Substituição"},
    {stNenhum, ""},
    {stNormal, "2"},
    {stSubstituicao, ""},
};

class TNFSeXWebserviceCenti202 : public TNFSeXWebserviceRest2 {
public:
    using TNFSeXWebserviceRest2::TNFSeXWebserviceRest2;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        // No header carries it: it reaches only an AoTransmitir that takes the place of the request.
        o.Acao = NS_TEMPURI + std::string("IServiceNfse/{op}");
        if (Provedor().ConfigGeral.Ambiente == taHomologacao)
            o.Acao += "Homologacao";
        o.Retorno = {"{op}Resposta"};
        o.Linhas = {
            {tmGerar, "GerarNfse"}, {tmConsultarNFSePorRps, "ConsultarNfseRps"}, {tmCancelarNFSe, "CancelarNfse"}};
        return o;
    }
};

} // namespace

class TNFSeProviderCenti202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Centi202, TNFSeR_Centi202, TNFSeXWebserviceCenti202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.CancPreencherCodVerificacao = true;
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .ConsultarRps = true, .CancelarNfse = true};
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        SetXmlNameSpace("http://www.centi.com.br/files/nfse.xsd");
        DefinirVersao("2.02");
        ConfigSchemas.Validar = false;
        Codigos.Usar(CodigosSimNao);
        Codigos.Usar(CodigosSituacaoTributaria);
    }

protected:
    // An RPS is signed in the exclusive canonical form, a cancellation in the usual one.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        const TValorProvisorio forma(FAOwner.SSL.SSLC14NMode, cmC14N_EXCLUSIVE);
        TProviderCom::PrepararEmitir(Response);
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!pedido.MotCancelamento.empty())
            Params.Motivo = Elemento("DescricaoCancelamento", Aparar(pedido.MotCancelamento));
        const std::string identificacao = Elemento("Numero", pedido.NumeroNFSe) + BlocoPrestador(tmCancelarNFSe, "") +
                                          Elemento("CodigoMunicipio", ConfigGeral.CodIBGE) + Params.CodigoVerificacao +
                                          Params.Motivo + Elemento("Id", pedido.ChaveNFSe);
        const std::string inf =
            GrupoXml("IdentificacaoNfse", identificacao) + Elemento("CodigoCancelamento", pedido.CodCancelamento);
        Response.ArquivoEnvio =
            GrupoXml(Params.TagEnvio, GrupoXml("Pedido", GrupoXml("InfPedidoCancelamento", inf)), Params.NameSpace);
    }

    // The answer is the invoice itself, whose status tells.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode lista = Filho(raiz, "ListaNfse"), comp = Filho(lista, "CompNfse");
            const std::string status = TextoDoFilho(Filho(Filho(comp, "Nfse"), "InfNfse"), "Status");
            if (!Conferir(Response, {{!lista, X202}, {!comp, X203}, {status != "2" && status != "3", X204}}))
                return;
            DarPorAceito(Response); // what else the answer says does not undo the cancellation
            Response.SucessoCanc = true;
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCenti202>(TNFSeX &);

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.ABRASF.h"

class TNFSeXWebserviceCoplanAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        const TNFSeXProvider &provedor = Provedor();
        const bool producao = provedor.ConfigGeral.Ambiente == taProducao;
        // Actions and elements name a module of the service; a city's own goes before these.
        const std::string &daCidade = provedor.InfoAmbiente().SoapAction; // "Tributarioaction/A" and the module
        const struct {
            TMetodo Metodo;
            const char *Elemento, *Acao, *Nome, *Pedido, *Resposta;
        } operacoes[] = {
            {tmRecepcionar, "nfse_web.", "WEB", "RECEPCIONARLOTEDPS", "Recepcionarlotedps", "EnviarLoteDpsResposta"},
            {tmRecepcionarSincrono, "nfse_web.", "WEB", "RECEPCIONARLOTEDPSSINCRONO", "Recepcionarlotedpssincrono",
             "EnviarLoteDpsSincronoResposta"},
            {tmGerar, "nfse_web.", "WEB", "GERARNFSE", "Gerarnfse", "GerarNfseResposta"},
            {tmConsultarLote, "nfse_ws.", "WS", "CONSULTARLOTEDPS", "Consultarlotedps", "ConsultarLoteDpsResposta"},
            {tmConsultarNFSePorRps, "nfse_ws.", "WS", "CONSULTARNFSEPORDPS", "Consultarnfsepordps",
             "ConsultarNfseRpsResposta"},
            {tmConsultarNFSePorFaixa, "nfse_ws.", "WS", "CONSULTARNFSEFAIXA", "Consultarnfseporfaixa",
             "ConsultarNfseProFaixaResposta"},
            {tmConsultarNFSeServicoPrestado, "nfse_ws.", "WS", "CONSULTARNFSESERVICOPRESTADO",
             "Consultarnfseservicoprestado", "ConsultarNfseServicoPrestadoResposta"},
            {tmConsultarNFSeServicoTomado, "nfse_ws.", "WS", "CONSULTARNFSESERVICOTOMADO", "Consultarnfseservicotomado",
             "ConsultarNfseServicoTomadoResposta"},
            {tmCancelarNFSe, "nfse_ws.", "WEB", "CANCELARNFSE", "Cancelarnfse", "CancelarNfseResposta"},
            {tmSubstituirNFSe, "nfse_ws.", "WEB", "SUBSTITUIRNFSE", "Substituirnfse", "SubstituirNfseResposta"},
        };
        TOperacoesWS o;
        o.NameSpace = producao ? "Tributario_PRODUCAO_FULL" : "Tributario_HOMOLOGACAO_FULL";
        o.Corpo = "<trib:{op}><trib:{op2}request><trib1:nfseCabecMsg>{cab:cdata}</trib1:nfseCabecMsg>"
                  "<trib1:nfseDadosMsg>{msg:cdata}</trib1:nfseDadosMsg></trib:{op2}request></trib:{op}>";
        o.Retorno = {"{op2}response", "outputXML", "{resposta}"};
        o.Declaracoes = {"xmlns:trib=\"Tributario\"", "xmlns:trib1=\"{ns}\""};
        for (const auto &op : operacoes) {
            const std::string acao =
                daCidade.empty() ? "Tributarioaction/ANFSE_" + std::string(op.Acao) + "." : daCidade;
            const std::string elemento =
                daCidade.empty() ? op.Elemento
                                 : Minusculas(daCidade.substr(std::min(daCidade.size(), daCidade.find('/') + 2)));
            o.Linhas.push_back({.Metodo = op.Metodo,
                                .Op = elemento + op.Nome,
                                .Resposta = op.Resposta,
                                .Op2 = op.Pedido,
                                .Acao = acao + op.Nome});
        }
        return ComNacionais(std::move(o)).Sem({tmEnviarEvento});
    }
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        return Trocar(TNFSeXWebserviceNacionalSoap::TratarXmlRetornado(resposta), "GX_KB_Tributario_Tributario", "");
    }
};

class TNFSeProviderCoplanAPIPropria : public TProviderCom<TNFSeProviderNacionalABRASF, TNFSeW_PadraoNacional,
                                                          TNFSeR_NacionalOuABRASF, TNFSeXWebserviceCoplanAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\n"; // the two characters
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.CancelarNfse = servicos.SubstituirNfse = true; // by messages of their own
        servicos.EnviarEvento = false;
        ConfigAssinar.CancelarNFSe = true;
    }

protected:
    std::string AjustarRpsParaLote(const std::string &rps) override
    {
        return "<DPS versao=\"" + ConfigWebServices.VersaoAtrib + "\">" + rps.substr(rps.find('>') + 1);
    }
    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &, TNFSeParamsResponse &Params) override
    {
        if (metodo == tmRecepcionar || metodo == tmRecepcionarSincrono)
            Params.NameSpace += std::string(" xmlns:ns2=\"") + NS_XMLDSIG + "\"";
    }
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.Serie.clear(); // asked for, but no part of the message
        Params.Motivo.clear();
        Params.CodigoVerificacao.clear();
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
    }
    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                         TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio =
            Raiz(Params, Elemento("IdentificacaoDPS", IdDaDPS(Response.SerieRps, Response.NumeroRps)) +
                             GrupoPrestador(tmConsultarNFSePorRps, "Prestador", Params));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCoplanAPIPropria>(TNFSeX &);

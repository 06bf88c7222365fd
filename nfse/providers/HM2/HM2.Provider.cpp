// The documents of ABRASF 2.03 with the national codes of the service; requests and answers are JSON.

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

class TNFSeW_HM2203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        NrOcorrCodigoNBS = -1;
    }

protected:
    TXmlNode GerarServico() override
    {
        const TDadosServico &servico = NFSe->Servico;
        const TtribMun &tribMun = servico.Valores.tribMun;
        TElementoXml no(*this, TNFSeW_ABRASFv2::GerarServico());
        no.Campo(tcStr, "cTribNac", 6, 6, 1, servico.CodigoTributacaoNacional);
        no.Campo(tcStr, "cNBS", 9, 9, 0, servico.CodigoNBS);
        no.Texto("tribISSQN", 1, 1, tribISSQNToStr(tribMun.tribISSQN));
        if (tribMun.tribISSQN == tiImunidade)
            no.Texto("tpImunidade", 1, 0, tpImunidadeToStr(tribMun.tpImunidade));
        return no;
    }
};

class TNFSeR_HM2203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerServico(no);
        const TXmlNode grupo = Filho(no, "Servico");
        if (!grupo)
            return;
        TDadosServico &servico = NFSe->Servico;
        bool ok = false;
        servico.CodigoTributacaoNacional = Texto(grupo, "cTribNac");
        servico.Valores.tribMun.tribISSQN = StrTotribISSQN(ok, Texto(grupo, "tribISSQN"));
        servico.Valores.tribMun.tpImunidade = StrTotpImunidade(ok, Texto(grupo, "tpImunidade"));
    }
};

class TNFSeXWebserviceHM2203 : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmRecepcionar},
                    {tmConsultarNFSePorRps},
                    {tmConsultarNFSeServicoPrestado},
                    {tmConsultarNFSeServicoTomado},
                    {tmCancelarNFSe}};
        o.Reparos = {JsonOuErro};
        return o;
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        if (!emitente.WSUser.empty())
            cabecalhos.AddHeader("Authorization", AutorizacaoBasic(emitente.WSUser, emitente.WSSenha));
    }
};

// {"name": "value", ...}
std::string Pedido(std::initializer_list<std::pair<std::string_view, std::string>> membros)
{
    std::string json;
    for (const auto &[nome, valor] : membros)
        json += (json.empty() ? "" : ", ") + TextoJson(nome) + ": " + TextoJson(valor);
    return "{" + json + "}";
}

void LerMensagem(const TJsonValor &item, TNFSeEventoCollection &mensagens)
{
    for (const auto &[codigo, descricao] : {std::pair{"código", "descrição"}, std::pair{"codigo", "descricao"}})
        if (!item[codigo].Texto().empty() || !item[descricao].Texto().empty()) {
            mensagens.New(item[codigo].Texto(), item[descricao].Texto(), item["complemento"].Texto());
            return;
        }
    // In another form it is a message all the same: beside the answer's date a refusal would else pass for a success.
    if (std::ranges::any_of(item.Membros(), [](const auto &membro) { return !membro.second.Texto().empty(); }))
        mensagens.New("", item.Json());
    else if (item.EhTexto() && !item.Texto().empty())
        mensagens.New("", item.Texto());
}

void LerLista(const TJsonValor &lista, TNFSeEventoCollection &mensagens)
{
    if (!lista.EhLista())
        LerMensagem(lista, mensagens);
    for (const TJsonValor &item : lista)
        LerMensagem(item, mensagens);
}

} // namespace

class TNFSeProviderHM2203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_HM2203, TNFSeR_HM2203, TNFSeXWebserviceHM2203> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        MimeType = "application/json";
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.FormatoArqRetorno = ConfigGeral.FormatoArqRetornoSoap = tfaJson;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .ConsultarRps = true,
                                                .ConsultarServicoPrestado = true,
                                                .ConsultarServicoTomado = true,
                                                .CancelarNfse = true};
        DefinirVersao("2.03");
        ConfigAssinar.Rps = true;
        ConfigSchemas.Validar = false;
    }

    std::unique_ptr<TNFSeXWebservice> CriarClienteWeb(TMetodo metodo) override
    {
        Path = "?sys=TRB";
        return TProviderCom::CriarClienteWeb(metodo);
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        return metodo == tmRecepcionar ? Pedido({{"xml", xml}}) : xml;
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
            Response.ArquivoEnvio = Pedido({{"numeroRPS", Response.NumeroRps}});
    }

    void PrepararConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (Conferir(Response, {{pedido.CodServ.empty(), X123}}))
            Response.ArquivoEnvio = Pedido({{"itemlistaservico", pedido.CodServ},
                                            {"datainicial", DataParaTexto(pedido.DataInicial, "yyyy-mm-dd")},
                                            {"datafinal", DataParaTexto(pedido.DataFinal, "yyyy-mm-dd")}});
    }
    void PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override
    {
        PrepararConsultaNFSeServicoPrestado(Response);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                {pedido.MotCancelamento.empty(), X110},
                                {pedido.CodCancelamento.empty(), X109}}))
            Response.ArquivoEnvio = Pedido({{"numeronotacancelamento", pedido.NumeroNFSe},
                                            {"motivocancelamento", pedido.MotCancelamento},
                                            {"descricaocancelamento", pedido.CodCancelamento}});
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { LerRespostaJson(Response); }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerRespostaJson(Response);
    }
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override { LerRespostaJson(Response); }
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRespostaJson(Response, [&](const TJsonValor &raiz) {
            if (const std::string mensagem = raiz["mensagem"].Texto(); NegaOuAdia(mensagem))
                DarPorRecusado(Response, mensagem);
        });
        if (!Response.Data.Vazia())
            DarPorConfirmado(Response);
    }

    void ProcessarMensagemErrosJson(const TJsonValor &objeto, TNFSeWebserviceResponse &Response,
                                    const std::string &lista) override
    {
        for (const char *nome : {lista.c_str(), "erros", "erro"})
            LerLista(objeto[nome], Response.Erros);
        for (const char *nome : {"Alertas", "alertas"})
            LerLista(objeto[nome], Response.Alertas);
    }

private:
    // Every answer has the same form, and none holds a document.
    void LerRespostaJson(
        TNFSeWebserviceResponse &Response, const std::function<void(const TJsonValor &)> &leitura = [](const auto &) {})
    {
        LerRetornoJson(Response, [&](const TJsonValor &raiz) {
            ProcessarMensagemErrosJson(raiz, Response, "Erros");
            Response.Data = raiz["dataHoraProcessamento"].DataHora();
            Response.idNota = raiz[raiz["idDPS"].Texto().empty() ? "idDps" : "idDPS"].Texto();
            Response.Link = raiz["chaveAcesso"].Texto();
            if (NumeroInformado(Response.idNota) || NumeroInformado(Response.Link))
                DarPorConfirmado(Response);
            leitura(raiz);
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderHM2203>(TNFSeX &);

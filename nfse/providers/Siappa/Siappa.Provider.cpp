#include "nfse/providers/Siappa/Siappa.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

constexpr std::string_view SemInformacoes = "Webservice não retornou informações";

// A record of an answer: the names of its fields begin with the number of the service.
struct TRegistro {
    TXmlNode No;
    std::string Prefixo;

    std::string operator[](const char *campo) const { return TextoDoFilho(No, Prefixo + "_out_" + campo); }

    // The token service may leave the status out.
    bool Recusado() const
    {
        const std::string status = (*this)["status_retorno"];
        return status.empty() ? (*this)["token"].empty() : status == "N";
    }
};

class TNFSeXWebserviceSiappa : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "issqnwebev3v2";
        o.Corpo = "<{op}.Execute xmlns=\"{ns}\">{msg}</{op}.Execute>";
        o.Retorno = {"{op}.ExecuteResponse"};
        o.Reparos = {RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        o.Linhas = {{tmRecepcionarSincrono, "ws_gera_nfse_token"},
                    {tmConsultarNFSe, "ws_consulta_nfse_token"},
                    {tmCancelarNFSe, "ws_cancela_nfse_token"},
                    {tmGerarToken, "ws_gera_token"}};
        return o;
    }
};

} // namespace

class TNFSeProviderSiappa
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Siappa, TNFSeR_Siappa, TNFSeXWebserviceSiappa> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.ModoEnvio = meLoteSincrono;
        ConfigGeral.NumMaxRpsEnviar = 1;
        ConfigGeral.ConsultaNFSe = false; // the query after a cancellation would have no date
        ConfigGeral.QuebradeLinha = "&#10;";
        ConfigGeral.Autenticacao.RequerLogin = ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteSincrono = s.ConsultarNfse = s.CancelarNfse = s.GerarToken = true;
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    // A text that came escaped already would be printed so.
    std::string LimparRps(const std::string &texto, const std::string &) const override
    {
        return Trocar(TNFSeProviderProprio::LimparRps(texto, ConfigGeral.QuebradeLinha), "&amp;amp;", "&amp;");
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        const TNota nota{pedido.DataInicial, pedido.NumeroIniNFSe, pedido.CodServ, pedido.CodVerificacao};
        if (ConferirNota(Response, nota, X115))
            Response.ArquivoEnvio =
                GrupoXml("Sdt_ws_003_in_cons_nfse_token", CamposDaNota("ws_003_in_", nota) +
                                                              Elemento("ws_003_in_nfse_opcao_envio_e_mail", "N") +
                                                              Elemento("ws_003_in_opcao_execucao", DadosOpcExecucao()));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        const TNota nota{pedido.DataEmissaoNFSe, pedido.NumeroNFSe, pedido.CodServ, pedido.CodVerificacao};
        if (ConferirNota(Response, nota, X122))
            Response.ArquivoEnvio =
                GrupoXml("Sdt_ws_002_in_canc_nfse_token",
                         CamposDaNota("ws_002_in_", nota) + Elemento("ws_002_in_opcao_execucao", DadosOpcExecucao()));
    }

    void PrepararGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        if (ConferirLogin(Response))
            Response.ArquivoEnvio =
                CamposDoEmitente("Ws_000_in_") + Elemento("Ws_000_in_opc_execucao", DadosOpcExecucao());
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const TRegistro registro{Filho(raiz, "Sdt_ws_001_out_gera_nfse_token"), "ws_001"};
            ConferirRegistro(registro, Response);
            // A number is kept whatever the status says; without one, the date does not make an invoice.
            if (!NumeroInformado(registro["nfse_numero"]))
                return;
            LerNota(registro, Response);
            Response.CodigoVerificacao = registro["nfse_cod_validacao"];
        });
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const std::vector<TXmlNode> registros = Filhos(raiz, "Sdt_ws_003_out_cons_nfse_token");
            if (registros.empty())
                Response.Erros.New(X999, SemInformacoes);
            for (const TXmlNode no : registros)
                if (const TRegistro registro{no, "ws_003"};
                    ConferirRegistro(registro, Response) && NumeroInformado(registro["nfse_numero"])) {
                    LerNota(registro, Response);
                    AtualizarNota(registro, Response);
                }
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const TRegistro registro{Filho(raiz, "Sdt_ws_002_out_canc_nfse_token"), "ws_002"};
            if (!registro.No)
                Response.Erros.New(X999, SemInformacoes);
            Response.RetCancelamento.MsgCanc = SemSegredos(registro["msg_retorno"]);
            if (ConferirRegistro(registro, Response) && registro["status_retorno"] == "S")
                Response.RetCancelamento.DataHora = TDataHora::Hoje();
        });
    }

    // The token is for the operator to put into the settings: the requests go on with the one that stands there.
    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const TRegistro registro{NoOuFilho(raiz, "ws_gera_token.ExecuteResponse"), "Ws_000"};
            if (!ConferirRegistro(registro, Response))
                return;
            Response.Token = registro["token"];
            Response.DataExpiracao = TextoParaData(registro["data_expiracao"], "dd/mm/yyyy hh:nn");
        });
    }

private:
    // What names an invoice to the service.
    struct TNota {
        TDataHora Emissao;
        std::string Numero, Atividade, Validacao;
    };

    const char *DadosOpcExecucao() const { return siappa::OpcaoDeExecucao(ConfigGeral.Ambiente); }

    bool ConferirNota(TNFSeWebserviceResponse &Response, const TNota &nota, const TErroDoMotor &semData) const
    {
        return Conferir(Response, {{nota.Emissao.Vazia(), semData},
                                   {nota.Numero.empty(), X108},
                                   {nota.Atividade.empty(), X123},
                                   {nota.Validacao.empty(), X117}}) &&
               ConferirLogin(Response);
    }

    std::string CamposDoEmitente(const std::string &prefixo) const
    {
        return Elemento(prefixo + "prest_insc_seq", Emitente().WSUser) +
               Elemento(prefixo + "prest_cnpj", CnpjDoEmitente()) +
               Elemento(prefixo + "prest_ws_senha", Emitente().WSSenha);
    }

    std::string CamposDaNota(const std::string &prefixo, const TNota &nota) const
    {
        std::string campos = CamposDoEmitente(prefixo);
        campos += Elemento(prefixo + "prest_ws_token", Emitente().WSChaveAutoriz);
        campos += ElementoData(prefixo + "nfse_ano", nota.Emissao, "yyyy");
        campos += ElementoData(prefixo + "nfse_mes", nota.Emissao, "mm");
        campos += Elemento(prefixo + "nfse_numero", nota.Numero);
        campos += Elemento(prefixo + "nfse_cod_especie", "10");
        campos += Elemento(prefixo + "nfse_cod_atividade", nota.Atividade);
        campos += Elemento(prefixo + "nfse_cod_validacao", nota.Validacao);
        return campos;
    }

    // False for a record that is not there, and for a refusal, which becomes an error.
    static bool ConferirRegistro(const TRegistro &registro, TNFSeWebserviceResponse &Response)
    {
        if (!registro.No)
            return false;
        if (!registro.Recusado())
            return true;
        const std::string mensagem = registro["msg_retorno"];
        Response.Erros.New(registro["codigo_retorno"],
                           mensagem.empty() ? "O serviço recusou o pedido sem informar o motivo." : mensagem);
        DarPorRecusado(Response, mensagem); // also when it repeats a number
        return false;
    }

    static void LerNota(const TRegistro &registro, TNFSeWebserviceResponse &Response)
    {
        Response.NumeroNota = registro["nfse_numero"];
        Response.Data = TextoParaData(registro["nfse_data_hora"], "dd/mm/yyyy hh:nn:ss");
        Response.Link = RepararLink(registro["nfse_url_emissao"]);
    }

    // The record has neither parties nor amounts: it takes the place of no document, in the list or on disk.
    void AtualizarNota(const TRegistro &registro, TNFSeWebserviceResponse &Response)
    {
        const std::string xml = DocumentoSemSegredos(registro.No.OuterXml());
        TNotaFiscal *conhecida = NotaDaResposta(Response, {xml, Response.NumeroNota});
        TNFSe &nota = (conhecida ? *conhecida : CarregarXmlNfse(nullptr, xml)).NFSe;
        if (nota.Numero.empty())
            nota.Numero = Response.NumeroNota;
        if (nota.Link.empty())
            nota.Link = Response.Link;
        if (nota.CodigoVerificacao.empty())
            nota.CodigoVerificacao = registro["nfse_cod_validacao"];
        // Only the test service's wording is known, so its absence undoes no cancellation.
        const bool cancelada = nota.SituacaoNfse == snCancelado ||
                               registro["msg_retorno"].find("nfs-e de teste está cancelada") != std::string::npos;
        nota.StatusRps = cancelada ? srCancelado : srNormal;
        nota.SituacaoNfse = cancelada ? snCancelado : snNormal;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSiappa>(TNFSeX &);

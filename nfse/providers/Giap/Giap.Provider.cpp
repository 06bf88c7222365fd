#include "nfse/providers/Giap/Giap.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"
#include "nfse/layouts/abrasf/MensagensV03.h"

namespace {

constexpr TCodigo<TnfseSituacaoTributaria> CodigosRetencao[] = {{stNormal, "0", "0 - Não"},
                                                                {stRetencao, "1", "1 - Sim"}};

class TNFSeXWebserviceGiap : public TNFSeXWebserviceNoSoap {
public:
    using TNFSeXWebserviceNoSoap::TNFSeXWebserviceNoSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmRecepcionar}, {tmConsultarNFSePorRps}, {tmCancelarNFSe}};
        o.Reparos = {[](std::string_view texto) { // the service refuses in plain text too
                         return TemMarcacaoXml(texto)
                                    ? std::string(texto)
                                    : "<nfeReposta><notaFiscal><messages>" + Elemento("message", texto) +
                                          "</messages></notaFiscal></nfeReposta>";
                     },
                     ConverterEntidadesXml,
                     ApagarDeclaracaoXml,
                     RetirarEspacosEntreTags,
                     LimparQuebrasDeLinha,
                     EscaparEComercial,
                     Aparar};
        return o;
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        cabecalhos.AddHeader("Authorization", emitente.InscMun + "-" + emitente.WSChaveAutoriz);
        cabecalhos.AddHeader("postman-token", emitente.WSChaveAutoriz);
    }
};

// The service, whichever layout its batches have.
template <class TLayout, class TEscritor, class TLeitor> class TServicoGiap
    : public TProviderCom<TLayout, TEscritor, TLeitor, TNFSeXWebserviceGiap> {
public:
    using TProviderCom<TLayout, TEscritor, TLeitor, TNFSeXWebserviceGiap>::TProviderCom;

    void Configuracao() override
    {
        TLayout::Configuracao();
        TConfigGeral &geral = this->ConfigGeral;
        geral.ModoEnvio = meLoteAssincrono; // but answered at once
        geral.ConsultaSitLote = geral.ConsultaLote = geral.ConsultaNFSe = false;
        geral.Autenticacao.RequerChaveAutorizacao = true;
        geral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true, .ConsultarRps = true, .CancelarNfse = true};
        this->MimeType = "application/xml";
    }

protected:
    // ------------------------------------------------------------ requests

    std::string AjustarRpsParaLote(const std::string &rps) override { return rps; }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        const std::string inscricao = SoNumeros(this->Emitente().InscMun);
        if (this->Conferir(Response, {{Response.CodigoVerificacao.empty(), X117}}))
            Response.ArquivoEnvio = GrupoXml("consulta", Elemento("inscricaoMunicipal", inscricao) +
                                                             Elemento("codigoVerificacao", Response.CodigoVerificacao));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (this->Conferir(Response, {{pedido.CodCancelamento.empty(), X109}, {pedido.NumeroNFSe.empty(), X108}}))
            Response.ArquivoEnvio =
                GrupoXml("nfe", GrupoXml("cancelaNota", Elemento("codigoMotivo", pedido.CodCancelamento) +
                                                            Elemento("numeroNota", pedido.NumeroNFSe)));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        this->LerRetornoXml(Response, [&](TXmlNode raiz) {
            const std::vector<TXmlNode> notas = Filhos(raiz, "notaFiscal");
            if (notas.empty())
                Recusada(raiz, Response);
            for (const TXmlNode no : notas)
                if (!Recusada(no, Response))
                    LerEmitida(no, Response);
        });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        this->LerRetornoXml(Response, [&](TXmlNode raiz) {
            Recusada(FilhoOuProprio(raiz, "notaFiscal"), Response);
            Response.CodigoVerificacao = TextoDoFilho(raiz, {"codVerificacao", "codigoVerificacao"});
            Response.NumeroNota = TextoDoFilho(raiz, "numeroNota");
            Response.Link = TextoDoFilho(raiz, "wsLink");
            Response.Data = TextoParaData(TextoDoFilho(raiz, "dataEmissao"));
            const std::string existe = TextoDoFilho(raiz, "notaExiste");
            if (existe == "Sim") {
                Response.DescSituacao = "Nota Autorizada";
                this->DarPorConfirmado(Response);
            } else if (existe == "Cancelada") {
                Response.DescSituacao = Response.Cancelamento.Motivo = "Nota Cancelada";
                Response.Cancelamento.DataHora = LerConteudoTipado(Filho(raiz, "dataCancelamento"), tcDatVcto);
                this->DarPorConfirmado(Response);
            } else {
                Response.DescSituacao = "Nota não Encontrada";
                if (!existe.empty())
                    this->DarPorRecusado(Response, Response.DescSituacao);
            }
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        this->LerRetornoXml(Response, [&](TXmlNode raiz) {
            const TXmlNode nota = Filho(raiz, "notaFiscal");
            Recusada(nota ? nota : raiz, Response);
            Response.NumeroLote = TextoDoFilho(raiz, "NumeroLote");
            if (!nota)
                Response.Erros.New(X203);
            else if (Aceita(nota))
                this->DarPorConfirmado(Response);
        });
    }

    // The errors of an element whose status is not that of success.
    virtual void LerMensagensDaNota(TXmlNode no, const std::string &status, TNFSeEventoCollection &erros) const = 0;

private:
    static bool Aceita(TXmlNode no) { return TextoParaInteiro(SoNumeros(TextoDoFilho(no, "statusEmissao"))) == 200; }

    // Each invoice has a status of its own; the answer to a query has none.
    bool Recusada(TXmlNode no, TNFSeWebserviceResponse &Response) const
    {
        if (Aceita(no))
            return false;
        const std::string status = TextoDoFilho(no, "statusEmissao");
        TNFSeEventoCollection erros;
        LerMensagensDaNota(no, status, erros);
        if (erros.Count() == 0 && !status.empty())
            erros.New(status, "O serviço recusou o pedido.");
        for (const TNFSeEventoCollectionItem &erro : erros)
            Response.Erros.New(erro.Codigo, erro.Descricao).NumeroRps = TextoDoFilho(no, "numeroRps");
        return erros.Count() > 0;
    }

    // The service returns only the numbers: the document is written again with them.
    void LerEmitida(TXmlNode no, TNFSeEmiteResponse &Response)
    {
        if (!NumeroInformado(TextoDoFilho(no, "numeroNota"))) {
            Response.Erros.New(X203).NumeroRps = TextoDoFilho(no, "numeroRps");
            return;
        }
        Response.NumeroNota = TextoDoFilho(no, "numeroNota");
        Response.CodigoVerificacao = TextoDoFilho(no, "codigoVerificacao");
        Response.Situacao = TextoDoFilho(no, "statusEmissao");
        Response.Link = RepararLink(TextoDoFilho(no, "link"));
        Response.NumeroRps = TextoDoFilho(no, "numeroRps");
        this->NovoResumo(Response);
        const auto montar = [&](const TNotaFiscal &rascunho) {
            TNFSe nota = rascunho.NFSe;
            nota.Numero = Response.NumeroNota;
            nota.CodigoVerificacao = Response.CodigoVerificacao;
            nota.Link = Response.Link;
            nota.tpXML = txmlNFSe;
            std::string xml;
            std::vector<std::string> alertas;
            this->GerarXml(nota, xml, alertas);
            return xml;
        };
        this->GuardarNfseMontada(
            Response,
            {.Xml = {}, .NumeroNFSe = Response.NumeroNota, .NumeroRps = Response.NumeroRps, .Link = Response.Link},
            montar);
    }
};

} // namespace

// Intertec's service is the same.
class TNFSeProviderGiap : public TServicoGiap<TNFSeProviderProprio, TNFSeW_Giap, TNFSeR_Giap> {
public:
    using TServicoGiap::TServicoGiap;

    void Configuracao() override
    {
        TServicoGiap::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.QuebradeLinha = "\r\n";
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.UseAuthorizationHeader = ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        Codigos.Usar(CodigosRetencao);
        SetXmlNameSpace("");
        ConfigMsgDados.XmlRps = ConfigMsgDados.LoteRps = {"", "notaFiscal", "nfe"};
        ConfigSchemas.Validar = false;
    }

protected:
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio = GrupoXml("nfe", Params.Xml);
    }

    void LerMensagensDaNota(TXmlNode no, const std::string &status, TNFSeEventoCollection &erros) const override
    {
        if (const std::string texto = TextoDaMensagem(Filho(no, "messages")); !texto.empty())
            erros.New(std::to_string(TextoParaInteiro(SoNumeros(status))), texto);
    }
};

class TNFSeProviderGiap101 : public TServicoGiap<TNFSeProviderABRASFv1, TNFSeW_Giap101, TNFSeR_Giap101> {
public:
    using TServicoGiap::TServicoGiap;

    void Configuracao() override
    {
        TServicoGiap::Configuracao();
        ConfigGeral.QuebradeLinha = "\\n";
        ConfigAssinar.LoteRps = true;
        ConfigMsgDados.Prefixo = "ns3";
        ConfigMsgDados.PrefixoTS = "ns4";
        ConfigMsgDados.XmlRps.xmlns = std::string(NS_GINFES) + "tipos_v03.xsd";
        SetSchema("***");
        DefinirMensagens(NS_GINFES, {{tmRecepcionar, "servico_enviar_lote_rps_envio_v03.xsd"}});
        ConfigSchemas.Validar = false;
    }

protected:
    void LerMensagensDaNota(TXmlNode no, const std::string &status, TNFSeEventoCollection &erros) const override
    {
        if (const std::string texto = TextoDaMensagem(Filho(no, "messages")); !texto.empty()) {
            erros.New(status, texto);
            return;
        }
        for (const TXmlNode mensagem : Filhos(no, "messages")) {
            const auto valor = [&](std::string_view nome) {
                const TXmlAttribute atributo = mensagem.AttributeList().Find(nome);
                return atributo ? ConteudoAtributo(atributo) : TextoDoFilho(mensagem, nome);
            };
            if (!valor("code").empty() || !valor("message").empty())
                erros.New(valor("code"), valor("message"));
        }
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGiap>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGiap101>(TNFSeX &);

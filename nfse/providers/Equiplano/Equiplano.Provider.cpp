#include "nfse/providers/Equiplano/Equiplano.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

const std::string NSEQ = "http://www.equiplano.com.br/esnfs";

constexpr TCodigo<TSituacaoLoteRps> CodigosSituacao[] = {
    {sLoteNaoProcessado, "1"}, {sLoteProcessadoErro, "2"}, {sLoteProcessadoSucesso, "3"}, {sLoteProcessadoAviso, "4"}};

// The service returns only the numbers of an invoice: the rest is what was sent.
std::string GerarXmlNota(const std::string &xmlRps, TXmlNode dados)
{
    std::string numeros;
    for (const TXmlNode no : dados.NodeList()) {
        if (no.LocalName() == "nrRps" || no.LocalName() == "nrEmissorRps")
            break;
        numeros += no.OuterXml();
    }
    return GrupoXml("compNfse", GrupoXml("nfse", numeros + ConteudoDaRaiz(xmlRps)), " xmlns=\"" + NSEQ + "\"");
}

class TNFSeXWebserviceEquiplano : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://services.enfsws.es";
        o.Corpo = "<ser:{op}><ser:nrVersaoXml>{cab}</ser:nrVersaoXml><ser:xml>{msg:texto}</ser:xml></ser:{op}>";
        o.Acao = "urn:{op}";
        o.Declaracoes = {"xmlns:ser=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Linhas = {{tmRecepcionar, "esRecepcionarLoteRps", "esEnviarLoteRpsResposta"},
                    {tmConsultarSituacao, "esConsultarSituacaoLoteRps", "esConsultarSituacaoLoteRpsResposta"},
                    {tmConsultarLote, "esConsultarLoteRps", "esConsultarLoteRpsResposta"},
                    {tmConsultarNFSePorRps, "esConsultarNfsePorRps", "esConsultarNfsePorRpsResposta"},
                    {tmConsultarNFSe, "esConsultarNfse", "esConsultarNfseResposta"},
                    {tmCancelarNFSe, "esCancelarNfse", "esCancelarNfseResposta"}};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha,    EscaparEComercial,
                     ApagarDeclaracaoXml,   RetirarEspacosEntreTags, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderEquiplano
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Equiplano, TNFSeR_Equiplano, TNFSeXWebserviceEquiplano> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.DetalharServico = ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarSituacao = s.ConsultarLote = true;
        s.ConsultarRps = s.ConsultarNfse = s.CancelarNfse = true;
        TConfigAssinar &a = ConfigAssinar;
        a.LoteRps = a.ConsultarSituacao = a.ConsultarLote = true;
        a.ConsultarNFSeRps = a.ConsultarNFSe = a.CancelarNFSe = true;
        Codigos.Usar(CodigosSituacao);

        SetXmlNameSpace(NSEQ);
        TConfigMsgDados &m = ConfigMsgDados;
        m.Prefixo = "es";
        m.UsarNumLoteConsLote = true;
        m.DadosCabecalho = "1";
        m.ListaDeMensagens = "listaErros";
        m.MensagemDaLista = "erro";
        m.TagsMensagem.Codigo = {"cdMensagem"};
        m.TagsMensagem.Mensagem = {"dsMensagem"};
        m.LoteRps = {NSEQ, "lote", "enviarLoteRpsEnvio"};
        m.ConsultarSituacao = {NSEQ, "prestador", "esConsultarSituacaoLoteRpsEnvio"};
        m.ConsultarLote = {NSEQ, "prestador", "esConsultarLoteRpsEnvio"};
        m.ConsultarNFSeRps = {NSEQ, "rps", "esConsultarNfsePorRpsEnvio"};
        m.ConsultarNFSe = {NSEQ, "prestador", "esConsultarNfseEnvio"};
        m.CancelarNFSe = {NSEQ, "prestador", "esCancelarNfseEnvio"};

        SetSchema("***");
        ConfigSchemas.Recepcionar = "esRecepcionarLoteRpsEnvio_v01.xsd";
        ConfigSchemas.ConsultarSituacao = "esConsultarSituacaoLoteRpsEnvio_v01.xsd";
        ConfigSchemas.ConsultarLote = "esConsultarLoteRpsEnvio_v01.xsd";
        ConfigSchemas.ConsultarNFSeRps = "esConsultarNfsePorRpsEnvio_v01.xsd";
        ConfigSchemas.ConsultarNFSe = "esConsultarNfseEnvio_v01.xsd";
        ConfigSchemas.CancelarNFSe = "esCancelarNfseEnvio_v01.xsd";
    }

protected:
    // ------------------------------------------------------------ requests

    std::string AjustarRpsParaLote(const std::string &rps) override { return Reembrulhar(rps, "rps"); }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        TNotasFiscais &notas = FAOwner.NotasFiscais;
        const std::string prestador =
            Elemento("nrCnpj", CnpjDoEmitente()) + InscricaoMunicipal() +
            Elemento("isOptanteSimplesNacional", SimNaoToStr(notas.Items(0).NFSe.OptanteSimplesNacional)) +
            Entidade(Response);
        const std::string lote = Elemento("nrLote", Response.NumeroLote) +
                                 Elemento("qtRps", std::to_string(notas.Count())) + Elemento("nrVersaoXml", "1") +
                                 GrupoXml("prestador", prestador) + GrupoXml("listaRps", Params.Xml);
        Montar(Response, ConfigMsgDados.LoteRps, GrupoXml("lote", lote));
    }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        PrepararPorLote(Response, ConfigMsgDados.ConsultarSituacao);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        PrepararPorLote(Response, ConfigMsgDados.ConsultarLote);
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (!Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
            return;
        const std::string rps = Elemento("nrRps", Response.NumeroRps) +
                                Elemento("nrEmissorRps", Response.SerieRps.empty() ? "1" : Response.SerieRps);
        Montar(Response, ConfigMsgDados.ConsultarNFSeRps, GrupoXml("rps", rps) + Prestador(Response));
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Montar(Response, ConfigMsgDados.ConsultarNFSe, Prestador(Response) + Elemento("nrNfse", numero));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.MotCancelamento.empty(), X110}}))
            Montar(Response, ConfigMsgDados.CancelarNFSe,
                   Prestador(Response) + Elemento("nrNfse", pedido.NumeroNFSe) +
                       Elemento("dsMotivoCancelamento", pedido.MotCancelamento));
    }

    // ------------------------------------------------------------ answers

    // The published schema gives the answer to a batch this name.
    TXmlNode RaizDaResposta(TXmlNode raiz) const override { return FilhoOuProprio(raiz, "enviarLoteRpsResposta"); }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        TProviderCom::ProcessarMensagemErros(Filho(raiz, "mensagemRetorno"), Response);
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode protocolo = Filho(raiz, "protocolo");
            Response.Data = LerConteudoTipado(Filho(protocolo, "dtRecebimento"), tcDatHor);
            Response.Protocolo = TextoDoFilho(protocolo, "nrProtocolo");
        });
    }

    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = TextoDoFilho(raiz, "nrLoteRps");
            Response.Situacao = TextoDoFilho(raiz, "stLote");
            Response.DescSituacao = DescricaoDaSituacao(Response.Situacao);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode no : Filhos(Filho(raiz, "nfse") ? raiz : Filho(raiz, "listaNfse"), "nfse"))
                if (LerNumeros(no, Response))
                    CompletarNota(no, Response);
        });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode no = Filho(raiz, "nfse"), cancelamento = equiplano::CancelamentoDaNota(no);
            Response.Cancelamento = {LerConteudoTipado(Filho(cancelamento, "dtCancelamento"), tcDatHor),
                                     TextoDoFilho(cancelamento, "dsCancelamento")};
            if (LerNumeros(no, Response, true))
                CompletarNota(no, Response);
        });
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode no : Filhos(Filho(raiz, "listaNfse"), "nfse")) {
                if (!LerNumeros(no, Response))
                    continue;
                // Numbers alone must not take the place of an invoice of the list.
                const TNfseRetornada nfse = Retornada(Response, no.OuterXml());
                if (equiplano::ServicosDaNota(equiplano::DadosDaNota(no)) || !NotaDaResposta(Response, nfse))
                    GuardarNfseRetornada(Response, nfse);
                else
                    CompletarNota(no, Response);
            }
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TConteudo sucesso = LerConteudoTipado(Filho(raiz, "sucesso"), tcStr);
            Response.RetCancelamento.Situacao = sucesso.Texto();
            if (sucesso.Logico())
                DarPorConfirmado(Response);
            else if (!sucesso.Vazio())
                return DarPorRecusado(Response, "O serviço não confirmou o cancelamento.");
            Response.RetCancelamento.DataHora = LerConteudoTipado(Filho(raiz, "dtCancelamento"), tcDatHor);
        });
    }

private:
    std::string InscricaoMunicipal() const { return Elemento("nrInscricaoMunicipal", SoNumeros(Emitente().InscMun)); }
    // The city's number at the service.
    std::string Entidade(TNFSeWebserviceResponse &Response) const
    {
        return Elemento("idEntidade", ParametroObrigatorio(Response, "CodigoCidade"));
    }
    std::string Prestador(TNFSeWebserviceResponse &Response) const
    {
        return GrupoXml("prestador", InscricaoMunicipal() + Elemento("cnpj", CnpjDoEmitente()) + Entidade(Response));
    }

    static void Montar(TNFSeWebserviceResponse &Response, const TDocElement &D, const std::string &conteudo)
    {
        Response.ArquivoEnvio = GrupoXml("es:" + D.DocElemento, conteudo, " xmlns:es=\"" + D.xmlns + "\"");
    }

    void PrepararPorLote(TNFSeWebserviceResponse &Response, const TDocElement &D)
    {
        if (Response.Protocolo.empty() && Response.NumeroLote.empty()) {
            Response.Erros.New(X101);
            Response.Erros.New(X111);
            return;
        }
        Montar(Response, D,
               Prestador(Response) + (Response.Protocolo.empty() ? Elemento("nrLoteRps", Response.NumeroLote)
                                                                 : Elemento("nrProtocolo", Response.Protocolo)));
    }

    // False when the element names no invoice. doRpsPedido: it is of the RPS in the response, unless it names another.
    static bool LerNumeros(TXmlNode no, TNFSeWebserviceResponse &Response, bool doRpsPedido = false)
    {
        const TXmlNode dados = equiplano::DadosDaNota(no);
        const std::string numero = TextoDoFilho(dados, {"nrNfse", "nrNfs"});
        if (!NumeroInformado(numero))
            return false;
        Response.NumeroNota = numero;
        Response.CodigoVerificacao = TextoDoFilho(dados, "cdAutenticacao");
        Response.Link = RepararLink(TextoDoFilho(dados, "dsLink"));
        Response.Data = LerConteudoTipado(Filho(dados, "dtEmissaoNfs"), tcDatHor);
        if (!doRpsPedido || Filho(dados, "nrRps"))
            Response.NumeroRps = TextoDoFilho(dados, "nrRps");
        if (!doRpsPedido || Filho(dados, "nrEmissorRps"))
            Response.SerieRps = TextoDoFilho(dados, "nrEmissorRps");
        NovoResumo(Response);
        return true;
    }

    static TNfseRetornada Retornada(const TNFSeWebserviceResponse &Response, const std::string &xml = {})
    {
        return {.Xml = xml,
                .NumeroNFSe = Response.NumeroNota,
                .NumeroRps = Response.NumeroRps,
                .SerieRps = Response.SerieRps,
                .Link = Response.Link};
    }

    // A draft gets its document, and an issued invoice the cancellation that it does not know yet.
    void CompletarNota(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        GuardarNfseMontada(Response, Retornada(Response), [&](const TNotaFiscal &nota) {
            return GerarXmlNota(nota.XmlRps, equiplano::DadosDaNota(no));
        });
        const TNotaFiscal *nota = NotaDaResposta(Response, Retornada(Response));
        const TXmlNode cancelamento = equiplano::CancelamentoDaNota(no);
        if (cancelamento && nota && nota->TemXmlNfse() && nota->NFSe.SituacaoNfse != snCancelado)
            GuardarNfseRetornada(Response, Retornada(Response, InserirNoElemento(nota->XmlNfse(), "nfse",
                                                                                 cancelamento.OuterXml(), true)));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEquiplano>(TNFSeX &);

#include "nfse/providers/NFSeBrasil/NFSeBrasil.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

// A plain text in place of the answer's document is its error.
std::string NormalizarRespostaLote(std::string_view resposta)
{
    const std::string texto = ConteudoDoElemento(resposta, "return", false, true, true);
    if (texto.empty() || TemMarcacaoXml(texto))
        return std::string(resposta);
    return "<a><RespostaLoteRps><erros><erro>" + texto + "</erro></erros></RespostaLoteRps></a>";
}

class TNFSeXWebserviceNFSeBrasil : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const auto linha = [&](TMetodo metodo, const std::string &op, const std::string &dados, TTagsRetorno retorno) {
            const std::string elemento = "urn:tm_lote_rps_service." + op + (metodo == tmTeste ? "Request" : "");
            return TLinhaWS{.Metodo = metodo,
                            .Op = op,
                            .Corpo = GrupoXml(elemento, dados + MontarDadosUsuario(),
                                              " soapenv:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\""),
                            .Retorno = std::move(retorno)};
        };
        const TTagsRetorno doLote{"return", "RespostaLoteRps"}, daNota{"return", "ConsultarNfseResposta"};
        TOperacoesWS o;
        o.Linhas = {
            linha(tmRecepcionar, "importarLoteRPS", Parte("xml", "{msg:cdata}"), doLote),
            linha(tmTeste, "testarLoteRPS", Parte("xml", "{msg:texto}"), doLote),
            linha(tmConsultarLote, "consultarLoteRPS", "<protocolo>{msg:texto}</protocolo>", {"return"}),
            linha(tmConsultarNFSePorRps, "consultarRPS", "<numeroRPS>{msg:texto}</numeroRPS>", {"return"}),
            linha(tmConsultarNFSe, "consultarNFSE", "<numeroNFSE>{msg:texto}</numeroNFSE>", daNota),
            linha(tmCancelarNFSe, "cancelarNFSE", "<numeroNFSE>{msg:texto}</numeroNFSE>", daNota),
        };
        o.Acao = "urn:loterpswsdl#tm_lote_rps_service.{op}";
        o.Declaracoes = DeclaracoesXsiXsd();
        o.Declaracoes.insert(o.Declaracoes.begin(), "xmlns:urn=\"urn:loterpswsdl\"");
        o.Reparos = {ConverterEntidadesXml, RetirarCDATA,         RetirarDeclaracoesXml, RetirarEspacosEntreTags,
                     RetirarPrefixos,       LimparQuebrasDeLinha, NormalizarRespostaLote};
        return o;
    }

private:
    static std::string Parte(const std::string &nome, const std::string &conteudo)
    {
        return GrupoXml(nome, conteudo, " xsi:type=\"xsd:string\"");
    }

    std::string MontarDadosUsuario() const
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        return Parte("codMunicipio", Provedor().ConfigGeral.CodIBGE) +
               Parte("cnpjPrestador", SoLetrasENumeros(emitente.CNPJ, true)) +
               Parte("hashValidador", ValorXml(Minusculas(emitente.WSChaveAcesso)));
    }
};

} // namespace

class TNFSeProviderNFSeBrasil
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_NFSeBrasil, TNFSeR_NFSeBrasil, TNFSeXWebserviceNFSeBrasil> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        FpFormatoDataEmissao = FpFormatoDataHora = tcDatVcto;
        ConfigGeral.PrefixoIdLote.clear();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.ConsultaSitLote = false;
        ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados.ConsultarSituacao = false;
        ConfigGeral.ServicosDisponibilizados.TestarEnvio = true;
        SetXmlNameSpace(""); // only a test batch has one
        SetSchema("rps.xsd");
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests: but for the batch, a bare number

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (Response.ModoEnvio == meLoteSincrono || Response.ModoEnvio == meUnitario)
            Response.Erros.New(X001);
        if (!ConferirQuantidade(Response))
            return;
        TNFSeParamsResponse Params = NovosParams(tmRecepcionar, Response, ConfigMsgDados.LoteRps);
        Params.Xml = MontarListaRps(AssinaRps(Response.ModoEnvio));
        GerarMsgDadosEmitir(Response, Params);
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (Response.ModoEnvio == meTeste) {
            // Only that of production is published.
            const std::string ns = ConfigGeral.Ambiente == taProducao
                                       ? NameSpaceDaCidade("http://www.nfsebrasil.net.br/nfse/rps/xsd/rps.xsd")
                                       : NameSpaceDaCidade();
            const std::string xsi = DeclaracoesXsiXsd().front();
            Response.ArquivoEnvio = GrupoXml("xs:" + Params.TagEnvio, Params.Xml, " xmlns:xs=\"" + ns + "\" " + xsi);
            return;
        }
        Params.IdAttr =
            " codMunicipio=\"" + ConfigGeral.CodIBGE + "\" versao=\"1.00\"" + AtributoIdLote(Response.NumeroLote);
        TProviderCom::GerarMsgDadosEmitir(Response, Params);
    }

    void GerarMsgDadosConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response, TNFSeParamsResponse &) override
    {
        Response.ArquivoEnvio = Response.Protocolo;
    }

    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response, TNFSeParamsResponse &) override
    {
        Response.ArquivoEnvio = Response.NumeroRps;
    }

    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        Response.Metodo = tmConsultarNFSe;
        Response.ArquivoEnvio = Response.InfConsultaNFSe.NumeroIniNFSe;
        Conferir(Response, {{Response.ArquivoEnvio.empty(), X105}});
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        Response.ArquivoEnvio = Response.InfCancelamento.NumeroNFSe;
        Conferir(Response, {{Response.ArquivoEnvio.empty(), X108}});
    }

    // ------------------------------------------------------------ answers

    TXmlNode RaizDaResposta(TXmlNode raiz) const override
    {
        const TXmlNode lote = NoOuFilho(raiz, "RespostaLoteRps");
        return lote ? lote : TProviderCom::RaizDaResposta(raiz);
    }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        TProviderCom::ProcessarMensagemErros(raiz, Response);
        const auto ler = [&](const char *nomeDaLista, const char *nome, TNFSeEventoCollection &mensagens) {
            for (const TXmlNode lista : Filhos(raiz, nomeDaLista))
                for (const TXmlNode mensagem : Filhos(lista, nome))
                    if (const std::string texto = TextoDaMensagem(mensagem); !texto.empty())
                        mensagens.New("", texto);
        };
        ler("erros", "erro", Response.Erros);
        ler("avisos", "aviso", Response.Alertas);
    }

    std::vector<TXmlNode> ListarCompNfse(TXmlNode no) const override
    {
        std::vector<TXmlNode> notas = TProviderCom::ListarCompNfse(no);
        for (const TXmlNode nota : Filhos(Filho(no, "notas"), "nota"))
            if (const TXmlNode comp = Filho(Filho(nota, "xml"), "CompNfse"))
                notas.push_back(comp);
        return notas;
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Situacao = TextoDoFilho(raiz, "status");
            Response.Protocolo = Protocolo(raiz);
            // A test is given no protocol.
            if (Response.ModoEnvio != meTeste || Response.Situacao.empty())
                return;
            if (DizRecusa(Response.Situacao))
                DarPorRecusado(Response, Response.Situacao);
            else
                DarPorConfirmado(Response);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        Response.Situacao = "3";
        LerResposta(Response, [&](TXmlNode raiz) { LerNotas(raiz, Response, X201); });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        Response.Situacao = "3";
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Protocolo = Protocolo(raiz);
            LerNotas(raiz, Response, X202);
        });
    }

    // The service answers with the invoice, which says whether it is cancelled now.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        if (ConteudoDoElemento(Response.ArquivoRetorno, "CompNfse").empty()) {
            TProviderCom::TratarRetornoCancelaNFSe(Response);
            return;
        }
        LerResposta(Response, [&](TXmlNode raiz) {
            const std::string &numero = Response.InfCancelamento.NumeroNFSe;
            for (const TXmlNode comp : ListarCompNfse(raiz)) {
                if (!TNotasFiscais::MesmoNumero(numero, TextoDoFilho(Filho(Filho(comp, "Nfse"), "InfNfse"), "Numero")))
                    continue;
                ProcessarConfirmacaoCancelamento(comp, Response);
                if (!Response.SucessoCanc)
                    return;
                Response.RetCancelamento.DataHora = Response.DataCanc;
                Response.RetCancelamento.Situacao = "Cancelado";
                Response.RetCancelamento.Sucesso = "Sim";
                DarPorAceito(Response);
                GuardarComprovante(Response, ConfigGeral.PrefixoIdCancelamento + numero, comp.OuterXml());
            }
        });
    }

private:
    // Without one the service writes a dash.
    static std::string Protocolo(TXmlNode lote)
    {
        const std::string protocolo = TextoDoFilho(lote, "protocolo");
        return SoNumeros(protocolo).empty() ? "" : protocolo;
    }

    void LerNotas(TXmlNode lote, TNFSeWebserviceResponse &Response, const TErroDoMotor &semLote)
    {
        if (lote.LocalName() != "RespostaLoteRps") {
            Response.Erros.New(semLote);
            return;
        }
        Response.Situacao = TextoDoFilho(lote, "status");
        if (TComMensagensABRASF::LerListaNfse(lote, Response, false, Filho(lote, "notas") ? X203 : X202) > 0)
            Response.Situacao = "4";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderNFSeBrasil>(TNFSeX &);

#include "nfse/providers/Infisc/Infisc.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

#include <algorithm>

namespace {

constexpr char NameSpaceInfisc[] = "http://ws.pc.gif.com.br/";
constexpr std::string_view SituacaoAceita = "100";

constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snNao, "N"}, {snSim, "S"}};

std::vector<TXmlNode> NotasDaResposta(TXmlNode raiz)
{
    const std::vector<TXmlNode> notas = Filhos(raiz, "NFS-e");
    return notas.empty() ? Filhos(raiz, "NFSe") : notas;
}

// Layout 1.00 wants both dates of a period; this one is its "none".
std::string DataObrigatoria(std::string_view nome, TDataHora data)
{
    return Elemento(nome, data.Vazia() ? "1899-12-30" : DataParaTexto(data, "yyyy-mm-dd"));
}

} // namespace

class TNFSeXWebserviceInfisc : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NameSpaceInfisc;
        o.Corpo = "<{op}Request>{msg}</{op}Request>";
        o.Declaracoes = {"xmlns=\"{ns}\""};
        o.Retorno = {"{resposta}"};
        o.Linhas = {{tmRecepcionar, "enviarLoteNotas", "confirmaLote"},
                    {tmConsultarLote, "obterCriticaLote", "resultadoLote"},
                    {tmConsultarNFSePorFaixa, "obterLoteNotaFiscal", "resPedidoLoteNFSe"},
                    {tmConsultarNFSePorChave, "obterNotaFiscal", "resPedidoNFSe"},
                    {tmCancelarNFSe, "cancelarNotaFiscal", "resCancelaNFSe"}};
        o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml, RetirarEspacosEntreTags};
        return o;
    }
};

class TNFSeProviderInfisc
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Infisc, TNFSeR_Infisc, TNFSeXWebserviceInfisc> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaPorFaixa = ConfigGeral.DetalharServico = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarLote = s.ConsultarFaixaNfse = s.ConsultarNfseChave = s.CancelarNfse = true;

        Codigos.Usar(CodigosSimNao);
        ConfigWebServices.VersaoDados = "1.00";
        ConfigWebServices.VersaoAtrib = "1.0";
        ConfigWebServices.AtribVerLote = "versao";
        ConfigMsgDados.UsarNumLoteConsLote = true;
        const auto raiz = [](const char *nome) { return TDocElement{"", nome, nome}; };
        ConfigMsgDados.LoteRps = raiz("envioLote");
        ConfigMsgDados.ConsultarLote = raiz("pedidoStatusLote");
        ConfigMsgDados.ConsultarNFSePorFaixa = raiz("pedidoLoteNFSe");
        ConfigMsgDados.ConsultarNFSePorChave = raiz("pedidoNFSe");
        ConfigMsgDados.CancelarNFSe = raiz("pedCancelaNFSe");
        SetXmlNameSpace(NameSpaceInfisc);
    }

protected:
    // ------------------------------------------------------------ requests

    // Only the items say what the service was.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (ConferirItens(Response))
            TNFSeProviderProprio::PrepararEmitir(Response);
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio =
            Mensagem(tmRecepcionar, ElementoData("dhTrans", TDataHora::Agora(), "yyyy-mm-dd hh:mm:ss") + Params.Xml);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
            Response.ArquivoEnvio = Mensagem(tmConsultarLote, Elemento("cLote", Response.NumeroLote));
    }

    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        Response.ArquivoEnvio =
            Mensagem(tmConsultarNFSePorFaixa, Faixa(pedido) + ElementoOpcional("serieNotaFiscal", pedido.SerieNFSe));
    }

    // The numbers, or else the dates.
    virtual std::string Faixa(const TInfConsultaNFSe &pedido) const
    {
        if (!pedido.NumeroIniNFSe.empty() && !pedido.NumeroFinNFSe.empty())
            return Numeros(pedido);
        return DataObrigatoria("emissaoInicial", pedido.DataInicial) +
               DataObrigatoria("emissaoFinal", pedido.DataFinal);
    }

    static std::string Numeros(const TInfConsultaNFSe &pedido)
    {
        return Elemento("notaInicial", pedido.NumeroIniNFSe) + Elemento("notaFinal", pedido.NumeroFinNFSe);
    }

    void PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override
    {
        const std::string &chave = Response.InfConsultaNFSe.ChaveNFSe;
        if (Conferir(Response, {{chave.empty(), X118}}))
            Response.ArquivoEnvio = Mensagem(tmConsultarNFSePorChave, Elemento("chvAcessoNFS-e", chave));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.ChaveNFSe.empty(), X118}, {pedido.CodCancelamento.empty(), X109}}))
            Response.ArquivoEnvio = Mensagem(tmCancelarNFSe, Elemento("chvAcessoNFS-e", pedido.ChaveNFSe) +
                                                                 Elemento("motivo", pedido.CodCancelamento));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = TextoDoFilho(raiz, "cLote");
            if (LerSituacao(raiz, Response, "Lote recusado"))
                Response.Data = LerConteudoTipado(Filho(raiz, "dhRecbto"), tcDatHor);
        });
    }

    // Tells of each invoice whether it was issued, and its key; the documents come with the other queries.
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = TextoDoFilho(raiz, "cLote");
            Response.Data = LerConteudoTipado(Filho(raiz, "dhRecbto"), tcDatHor);
            Response.Situacao = TextoDoFilho(raiz, "sit");
            const std::vector<TXmlNode> notas = NotasDaResposta(raiz);
            if (notas.empty()) {
                LerMotivos(raiz, Response);
                Response.Erros.New(X203.Codigo, X203.Descricao,
                                   Response.Situacao.empty() ? "" : "Situação do lote: " + Response.Situacao);
            }
            for (const TXmlNode nota : notas) {
                Response.idNota = TextoDoFilho(nota, "chvAcessoNFSe");
                const std::string recusa = "NFS-e " + Response.idNota + " não emitida";
                if (!LerSituacao(nota, Response, recusa))
                    DarPorRecusado(Response, recusa + ".");
                TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
                resumo.ChaveDFe = Response.idNota;
                resumo.Situacao = Response.Situacao;
            }
        });
    }

    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response); }
    void TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response); }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            Response.Protocolo = TextoDoFilho(raiz, "nProt");
            if (!LerSituacao(raiz, Response, "Cancelamento recusado"))
                return;
            Response.DataCanc = LerConteudoTipado(Filho(raiz, "dhRecbto"), tcDatHor);
            Response.DescSituacao = "NFS-e Cancelada";
            Response.SucessoCanc = true;
        });
    }

private:
    std::string Mensagem(TMetodo metodo, const std::string &campos) const
    {
        return GrupoXml(ConfigMsgDados.Elemento(metodo).DocElemento, Elemento("CNPJ", CnpjDoEmitente()) + campos,
                        " " + ConfigWebServices.AtribVerLote + "=\"" + ConfigWebServices.VersaoAtrib + "\"");
    }

    // The messages of an element are errors, unless its own situation says that it was accepted.
    void LerMotivos(TXmlNode no, TNFSeWebserviceResponse &Response) const
    {
        TNFSeEventoCollection &mensagens =
            TextoDoFilho(no, "sit") == SituacaoAceita ? Response.Alertas : Response.Erros;
        for (const TXmlNode mot : Filhos(FilhoOuProprio(no, "motivos"), "mot")) {
            const std::string interno = TextoDaMensagem(Filho(mot, "mot"));
            if (const std::string texto = interno.empty() ? TextoDaMensagem(mot) : interno; !texto.empty())
                mensagens.New("", texto);
        }
    }

    // True when accepted. Any other situation is a refusal, also without a message.
    bool LerSituacao(TXmlNode no, TNFSeWebserviceResponse &Response, const std::string &recusa) const
    {
        const std::size_t errosAntes = Response.Erros.Count();
        Response.Situacao = TextoDoFilho(no, "sit");
        LerMotivos(no, Response);
        if (Response.Situacao == SituacaoAceita) {
            DarPorConfirmado(Response);
            return true;
        }
        if (!Response.Situacao.empty() && Response.Erros.Count() == errosAntes)
            Response.Erros.New("", recusa + " (situação " + Response.Situacao + ").");
        return false;
    }

    void LerNotas(TNFSeWebserviceResponse &Response)
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            LerMotivos(raiz, Response);
            for (const TXmlNode nota : NotasDaResposta(raiz)) {
                const TXmlNode id = Filho(Filho(nota, "infNFSe"), "Id");
                TNfseRetornada nfse{nota.OuterXml(), TextoDoFilho(id, "nNFS-e"), TextoDoFilho(id, "rps"),
                                    TextoDoFilho(id, "serierps")};
                if (nfse.NumeroNFSe.empty())
                    continue;
                nfse.Nota = AcharNota(nfse, TextoDoFilho(id, "serie"));
                nfse.Nova = !nfse.Nota;
                GuardarNfseRetornada(Response, nfse);
            }
        });
    }

    // Each series has its own numbers. A draft has both already, and needs no RPS: layout 1.00 names none.
    TNotaFiscal *AcharNota(const TNfseRetornada &nfse, const std::string &serie) const
    {
        const auto mesmo = TNotasFiscais::MesmoNumero;
        const auto nota = std::ranges::find_if(FAOwner.NotasFiscais, [&](const TNotaFiscal &n) {
            const TIdentificacaoRps &rps = n.NFSe.IdentificacaoRps;
            if (!n.TemXmlNfse() && NumeroInformado(rps.Numero) && NumeroInformado(nfse.NumeroRps))
                return mesmo(rps.Numero, nfse.NumeroRps) && (nfse.SerieRps.empty() || mesmo(rps.Serie, nfse.SerieRps));
            return mesmo(n.NFSe.Numero.empty() ? rps.Numero : n.NFSe.Numero, nfse.NumeroNFSe) &&
                   (n.NFSe.SeriePrestacao.empty() || mesmo(n.NFSe.SeriePrestacao, serie));
        });
        return nota == FAOwner.NotasFiscais.end() ? nullptr : &*nota;
    }
};

class TNFSeProviderInfisc101
    : public TProviderCom<TNFSeProviderInfisc, TNFSeW_Infisc101, TNFSeR_Infisc, TNFSeXWebserviceInfisc> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderInfisc::Configuracao();
        TConfigAssinar &a = ConfigAssinar;
        a.LoteRps = a.ConsultarLote = a.ConsultarNFSePorFaixa = a.ConsultarNFSePorChave = a.CancelarNFSe = true;
        a.IncluirURI = false;
        ConfigWebServices.VersaoDados = "1.1";
    }

protected:
    // The numbers always, and the dates that are given.
    std::string Faixa(const TInfConsultaNFSe &pedido) const override
    {
        return Numeros(pedido) +
               (pedido.DataInicial.Vazia() ? "" : ElementoData("emissaoInicial", pedido.DataInicial)) +
               (pedido.DataFinal.Vazia() ? "" : ElementoData("emissaoFinal", pedido.DataFinal));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderInfisc>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderInfisc101>(TNFSeX &);

// What holds for every system, whatever its answer steps read: silence is no success, and what is refused stays so.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

#include <algorithm>

namespace {

using TResposta = const TNFSeWebserviceResponse &;
using TResumo = const TNFSeResumoCollectionItem &;

bool TrazNota(TResposta r)
{
    return r.Leitura.NotasRecebidas > 0 || NumeroInformado(r.NumeroNota) ||
           std::ranges::any_of(r.Resumos.Items, [](TResumo resumo) {
               return NumeroInformado(resumo.NumeroNota) || NumeroInformado(resumo.ChaveDFe) ||
                      !resumo.XmlRetorno.empty();
           });
}

bool TrazNotaEmitida(const TNFSeEmiteResponse &r) { return TrazNota(r) || NumeroInformado(r.ChaveNotaNacional); }

bool TrazLink(TResposta r)
{
    return !r.Link.empty() || std::ranges::any_of(r.Resumos.Items, [](TResumo resumo) { return !resumo.Link.empty(); });
}

struct TResultado {
    const TErroDoMotor &Falta;
    bool Certo;           // only the operation's success can have brought it
    bool Indicio = false; // a status or a date, which pages of error have too
};

TResultado ResultadoDe(TResposta r, TMetodo metodo)
{
    const bool situacao = !r.Situacao.empty() || !r.DescSituacao.empty();
    switch (metodo) {
    case tmGerar:
    case tmRecepcionar:
    case tmRecepcionarSincrono:
    case tmTeste: {
        const bool loteNumerado = NumeroInformado(r.NumeroLote) && r.NumeroLote != r.Leitura.LotePedido;
        return {X203, TrazNotaEmitida(dynamic_cast<const TNFSeEmiteResponse &>(r)) || NumeroInformado(r.Protocolo),
                metodo != tmGerar && (loteNumerado || !r.Data.Vazia())};
    }
    case tmConsultarSituacao:
    case tmConsultarLote:
        return {X203, TrazNota(r) || NumeroInformado(r.idNota), situacao};
    case tmCancelarNFSe: {
        const TRetCancelamento &retorno = dynamic_cast<const TNFSeCancelaNFSeResponse &>(r).RetCancelamento;
        return {X204, !retorno.DataHora.Vazia() || !r.DataCanc.Vazia() || retorno.NotasCanceladas.Count() > 0,
                r.SucessoCanc};
    }
    case tmSubstituirNFSe:
        return {X205, TrazNota(r) || NumeroInformado(r.NumNotaSubstituidora)};
    case tmEnviarEvento:
        return {X211, NumeroInformado(r.idEvento) || NumeroInformado(r.Protocolo) || !r.DataCanc.Vazia(),
                NumeroInformado(r.idNota) || TrazNota(r) || !r.Data.Vazia()};
    case tmConsultarEvento:
        return {X211, TrazNota(r)};
    case tmGerarToken:
        return {X213, false, !dynamic_cast<const TNFSeGerarTokenResponse &>(r).Token.empty()};
    case tmConsultarParam:
        return {X203, false, !dynamic_cast<const TNFSeConsultarParamResponse &>(r).Parametros.empty()};
    case tmConsultarSeqRps:
        return {X203, dynamic_cast<const TNFSeConsultarSeqRpsResponse &>(r).NroUltimoRps > 0};
    case tmObterDANFSE:
        return {X214, !r.PathNome.empty()};
    case tmConsultarLinkNFSe:
        return {X203, !r.PathNome.empty(), TrazLink(r)};
    default: // the queries of invoices
        return {X203, TrazNota(r) || NumeroInformado(r.idNota) || !r.PathNome.empty()};
    }
}

// The engine's remark that the answer lacks something, as against the service's own words.
bool SoDizQueFalta(const TNFSeEventoCollectionItem &erro)
{
    return erro.Codigo.size() == 4 && erro.Codigo >= X202.Codigo && erro.Codigo <= X214.Codigo && erro.Correcao.empty();
}

// Beside a number alone the words decide: a refusal may repeat one, or name the invoice that the RPS has made before.
bool RecusaANota(const std::string &mensagem, bool emissao)
{
    const std::string texto = " " + Minusculas(RemoverAcentos(mensagem));
    const auto diz = [&](std::initializer_list<std::string_view> partes) {
        return std::ranges::any_of(partes, [&](std::string_view parte) { return texto.find(parte) != texto.npos; });
    };
    // That the e-mail was not sent does not matter.
    return DizRecusa(diz({"mail"}) ? Trocar(texto, "nao ", "") : texto) || diz({"obrigatori", " informe "}) ||
           (emissao && diz({" ja "}) && diz({" rps", "numero", "nota"}));
}

void ErrosViramAlertas(TNFSeWebserviceResponse &Response)
{
    for (const TNFSeEventoCollectionItem &erro : Response.Erros)
        Response.Alertas.New() = erro;
    Response.Erros.Clear();
}

} // namespace

// An invoice issued with a remark is issued, in every system. What confirms a cancellation only its step can tell.
void TNFSeXProvider::AceitarNotas(TNFSeWebserviceResponse &Response)
{
    const auto *emissao = dynamic_cast<const TNFSeEmiteResponse *>(&Response);
    const bool pedeNotas = (emissao && emissao->ModoEnvio != meTeste) ||
                           dynamic_cast<const TNFSeConsultaLoteRpsResponse *>(&Response) ||
                           dynamic_cast<const TNFSeConsultaNFSeporRpsResponse *>(&Response) ||
                           dynamic_cast<const TNFSeConsultaNFSeResponse *>(&Response);
    // That the invoice exists does not mean that its cancellation was accepted.
    if (!pedeNotas || Response.Leitura.Recusada || Response.tpEvento != teNenhum)
        return;
    const bool soNumero = Response.Leitura.NotasRecebidas == 0;
    if (std::ranges::none_of(Response.Erros.Items, [&](const TNFSeEventoCollectionItem &erro) {
            return erro.Codigo == X999.Codigo || (soNumero && RecusaANota(erro.Descricao, emissao));
        }))
        DarPorAceito(Response);
}

void TNFSeXProvider::ExigirResultado(TNFSeWebserviceResponse &Response, TMetodo metodo) const
{
    if (Response.Leitura.NadaConsta || !std::ranges::all_of(Response.Erros.Items, SoDizQueFalta))
        return;
    const TResultado resultado = ResultadoDe(Response, metodo);
    const bool paginaDeErro = Response.RespStatusCode >= 300;
    if (resultado.Certo || (!paginaDeErro && (resultado.Indicio || Response.Leitura.Confirmada))) {
        // A protocol in place of the invoices: the batch is accepted and issued later.
        if (metodo == tmRecepcionarSincrono && NumeroInformado(Response.Protocolo) && !TrazNota(Response))
            Response.Erros.Clear();
        // What is not said of one invoice of a batch is no success either.
        const bool imediata = metodo == tmGerar || metodo == tmRecepcionarSincrono;
        const int enviadas = std::min(Response.Leitura.NotasAntes, FAOwner.NotasFiscais.Count());
        if (imediata && Response.Erros.Count() == 0 && Response.Leitura.NotasRecebidas > 0 &&
            static_cast<int>(Response.Resumos.Count()) < enviadas)
            for (int i = 0; i < enviadas; ++i)
                if (const TNotaFiscal &nota = FAOwner.NotasFiscais.Items(i); !nota.TemXmlNfse()) {
                    const std::string &rps = nota.NFSe.IdentificacaoRps.Numero;
                    Response.Erros.New(X203.Codigo, X203.Descricao, "RPS " + rps).NumeroRps = rps;
                }
        return;
    }

    const bool semDanfse = metodo == tmObterDANFSE && Response.RespStatusCode == 404;
    if (paginaDeErro && !semDanfse) {
        Response.Erros.Clear();
        Response.Erros.New(X999, "Erro HTTP: " + std::to_string(Response.RespStatusCode));
    } else if (Response.Erros.Count() == 0) {
        Response.Erros.New(resultado.Falta);
    }
    // What the service has said instead, in whatever form.
    Response.Erros.Items.front().Correcao = CortarCaracteres(TextoCorrido(SemSegredos(Response.ArquivoRetorno)), 500);
    Response.SucessoCanc = false;
    Response.DescSituacao.clear();
}

void TNFSeXProvider::DarPorConfirmado(TNFSeWebserviceResponse &Response) { Response.Leitura.Confirmada = true; }

void TNFSeXProvider::DarPorVazio(TNFSeWebserviceResponse &Response)
{
    Response.Leitura.NadaConsta = true;
    ErrosViramAlertas(Response);
}

void TNFSeXProvider::DarPorRecusado(TNFSeWebserviceResponse &Response, const std::string &texto)
{
    Response.Leitura.Recusada = true;
    if (Response.Erros.Count() == 0)
        Response.Erros.New("", texto);
}

void TNFSeXProvider::DarPorAceito(TNFSeWebserviceResponse &Response)
{
    // A cancellation, substitution or event is of one invoice: its step has seen the confirmation.
    const bool confirmada =
        dynamic_cast<TNFSeCancelaNFSeResponse *>(&Response) || dynamic_cast<TNFSeEnviarEventoResponse *>(&Response);
    if (Response.Erros.Count() > 0 && (confirmada || TodasEmitidas(Response)))
        ErrosViramAlertas(Response);
}

bool TNFSeXProvider::TodasEmitidas(const TNFSeWebserviceResponse &Response) const
{
    TNotasFiscais &notas = FAOwner.NotasFiscais;
    const auto *emissao = dynamic_cast<const TNFSeEmiteResponse *>(&Response);
    if (!(emissao ? TrazNotaEmitida(*emissao) : TrazNota(Response)))
        return false;

    // Some systems give numbers only, and of a single invoice not even that of its RPS.
    const bool unica = notas.Count() == 1 && !NumeroInformado(Response.NumeroRps);
    const auto numerada = [&](const auto &dados, const std::string &numero, const std::string &serie) {
        return NumeroInformado(dados.NumeroNota) && TNotasFiscais::MesmoNumero(dados.NumeroRps, numero) &&
               (serie.empty() || dados.SerieRps.empty() || TNotasFiscais::MesmoNumero(dados.SerieRps, serie));
    };
    const auto emitida = [&](const TNotaFiscal *nota, const std::string &numero, const std::string &serie) {
        return (nota && (unica || nota->TemXmlNfse())) || numerada(Response, numero, serie) ||
               std::ranges::any_of(Response.Resumos.Items,
                                   [&](TResumo resumo) { return numerada(resumo, numero, serie); });
    };
    // A batch answers for all that were sent. Other queries do not: what else the list holds was not asked for.
    const bool doLote = emissao || dynamic_cast<const TNFSeConsultaLoteRpsResponse *>(&Response) ||
                        dynamic_cast<const TNFSeConsultaSituacaoResponse *>(&Response);
    const int enviadas = doLote ? std::min(Response.Leitura.NotasAntes, notas.Count()) : 0;
    if (doLote && enviadas == 0)
        return false;
    for (int i = 0; i < enviadas; ++i) {
        const TIdentificacaoRps &rps = notas.Items(i).NFSe.IdentificacaoRps;
        if (!emitida(&notas.Items(i), rps.Numero, rps.Serie))
            return false;
    }
    return std::ranges::all_of(Response.Erros.Items, [&](const TNFSeEventoCollectionItem &erro) {
        return !NumeroInformado(erro.NumeroRps) || emitida(notas.FindByRps(erro.NumeroRps), erro.NumeroRps, {});
    });
}

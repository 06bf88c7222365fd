#include "tests/apoio/provedores/Resultado.h"

#include "dfe/DFeTexto.h"

std::string Entendido(const TNFSeWebserviceResponse &r)
{
    std::string texto;
    const auto incluir = [&](const std::string &nome, const std::string &valor) {
        if (!valor.empty())
            texto += (texto.empty() ? "" : "; ") + nome + (nome.empty() ? "" : " ") + valor;
    };
    const auto mensagem = [](const TNFSeEventoCollectionItem &item) {
        return item.Codigo + ": " + item.Descricao + (item.Correcao.empty() ? "" : " / " + item.Correcao);
    };
    for (const TNFSeEventoCollectionItem &erro : r.Erros)
        incluir("erro", mensagem(erro));
    if (r.Sucesso != (r.Erros.Count() == 0))
        incluir("", r.Sucesso ? "sucesso apesar dos erros" : "falha sem erro");
    for (const TNFSeEventoCollectionItem &alerta : r.Alertas)
        if (!alerta.Descricao.starts_with("O arquivo de schema "))
            incluir("alerta", mensagem(alerta));
    for (const TNFSeResumoCollectionItem &resumo : r.Resumos)
        incluir("nota", resumo.NumeroNota + (resumo.NumeroRps.empty() ? "" : " do RPS " + resumo.NumeroRps) +
                            (resumo.CodigoVerificacao.empty() ? "" : " código " + resumo.CodigoVerificacao));
    if (r.Resumos.Count() == 0)
        incluir("nota", r.NumeroNota);
    incluir("protocolo", r.Protocolo);
    incluir("situação", r.Situacao);
    const auto *cancela = dynamic_cast<const TNFSeCancelaNFSeResponse *>(&r);
    incluir("", r.SucessoCanc || (cancela && !cancela->RetCancelamento.DataHora.Vazia()) ? "cancelada" : "");
    return texto;
}

namespace {

struct TCampoLido {
    TCampoLido(const char *nome, std::string valor) : Nome(nome), Valor(std::move(valor)) {}
    TCampoLido(const char *nome, std::int64_t valor) : Nome(nome), Valor(std::to_string(valor)) {}
    TCampoLido(const char *nome, const TDataHora &valor)
        : Nome(nome), Valor(valor.Vazia() ? "" : Trocar(DataParaTexto(valor, "dd/mm/yyyy hh:nn:ss"), " 00:00:00", ""))
    {
    }
    std::string Nome, Valor;
};

} // namespace

std::map<std::string, std::string> CamposLidos(TNFSeX &componente, const TNFSeWebserviceResponse &r)
{
    std::map<std::string, std::string> campos;
    const auto incluir = [&](const std::string &grupo, std::initializer_list<TCampoLido> lidos) {
        for (const TCampoLido &campo : lidos)
            campos[grupo + campo.Nome] = campo.Valor;
    };
    incluir("", {{"Situacao", r.Situacao},
                 {"DescSituacao", r.DescSituacao},
                 {"NumeroLote", r.NumeroLote},
                 {"NumeroNota", r.NumeroNota},
                 {"SerieNota", r.SerieNota},
                 {"idNota", r.idNota},
                 {"idRps", r.idRps},
                 {"Link", r.Link},
                 {"LinkVerificacao", r.LinkVerificacao},
                 {"Protocolo", r.Protocolo},
                 {"NumeroRps", r.NumeroRps},
                 {"SerieRps", r.SerieRps},
                 {"CodigoVerificacao", r.CodigoVerificacao},
                 {"idEvento", r.idEvento},
                 {"NumNotaSubstituidora", r.NumNotaSubstituidora},
                 {"Data", r.Data},
                 {"DataCanc", r.DataCanc},
                 {"Status", r.Status},
                 {"nSeqEvento", r.nSeqEvento},
                 {"HtmlRetorno", r.HtmlRetorno},
                 {"ArquivoRetorno", r.ArquivoRetorno},
                 {"tpEvento", tpEventoToStr(r.tpEvento)}});

    const TWebServiceRespostas &w = componente.WebService;
    std::string parametros;
    for (const std::string &parametro : w.ConsultarParam.Parametros)
        parametros += (parametros.empty() ? "" : "; ") + parametro;
    incluir("", {{"Token", w.GerarToken.Token},
                 {"DataExpiracao", w.GerarToken.DataExpiracao},
                 {"ChaveNotaNacional", w.Emite.ChaveNotaNacional},
                 {"NroUltimoRps", w.ConsultarSeqRps.NroUltimoRps},
                 {"NSU", w.ConsultarDFe.NSU},
                 {"NumNotaSubstituida", w.SubstituiNFSe.NumNotaSubstituida},
                 {"Parametros", parametros},
                 {"Notas", componente.NotasFiscais.Count()},
                 {"Lote", Entendido(w.ConsultaLoteRps)}});
    incluir("Cancelamento.", {{"DataHora", w.ConsultaNFSeporRps.Cancelamento.DataHora},
                              {"Motivo", w.ConsultaNFSeporRps.Cancelamento.Motivo}});
    if (const auto *cancela = dynamic_cast<const TNFSeCancelaNFSeResponse *>(&r)) {
        const TRetCancelamento &c = cancela->RetCancelamento;
        incluir("RetCancelamento.", {{"NumeroLote", c.NumeroLote},
                                     {"Situacao", c.Situacao},
                                     {"DataHora", c.DataHora},
                                     {"MsgCanc", c.MsgCanc},
                                     {"Sucesso", c.Sucesso},
                                     {"Link", c.Link},
                                     {"NumeroNota", c.NumeroNota},
                                     {"NotasCanceladas", std::ssize(c.NotasCanceladas.Items)}});
    }

    int numero = 0;
    for (const TNFSeResumoCollectionItem &i : r.Resumos)
        incluir("Resumo" + std::to_string(++numero) + ".", {{"NumeroNota", i.NumeroNota},
                                                            {"SerieNota", i.SerieNota},
                                                            {"CodigoVerificacao", i.CodigoVerificacao},
                                                            {"NumeroRps", i.NumeroRps},
                                                            {"SerieRps", i.SerieRps},
                                                            {"Situacao", i.Situacao},
                                                            {"DescSituacao", i.DescSituacao},
                                                            {"Link", i.Link},
                                                            {"LinkVerificacao", i.LinkVerificacao},
                                                            {"Protocolo", i.Protocolo},
                                                            {"Data", i.Data},
                                                            {"NSU", i.NSU},
                                                            {"ChaveDFe", i.ChaveDFe},
                                                            {"TipoDoc", i.TipoDoc},
                                                            {"TipoEvento", i.TipoEvento},
                                                            {"idNota", i.idNota},
                                                            {"idRps", i.idRps}});
    numero = 0;
    for (const TNotaFiscal &nota : componente.NotasFiscais)
        incluir("Nota" + std::to_string(++numero) + ".",
                {{"XmlRps", nota.XmlRps}, {"XmlNfse", nota.XmlNfse()}, {"XmlEspelho", nota.XmlEspelho}});
    return campos;
}

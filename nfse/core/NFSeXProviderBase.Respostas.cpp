// What nearly every answer step is made of.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

#include <algorithm>
#include <optional>

extern const std::string_view TomadorNaoIdentificado; // what LerXML calls a taker without name

namespace {

// Text of the first child that bears one of the names, in the order of the names, case ignored.
std::string TextoPorNomes(const TNFSeXProvider &provedor, TXmlNode no, const std::vector<std::string> &nomes)
{
    for (const std::string &nome : nomes)
        for (const TXmlNode filho : no.NodeList())
            if (IgualSemCaixa(filho.LocalName(), nome)) {
                std::string texto = provedor.TextoDaMensagem(filho);
                if (!texto.empty())
                    return texto;
            }
    return {};
}

// The RPS of a batch that a message is about.
std::string RpsDaMensagem(const TNFSeXProvider &provedor, TXmlNode mensagem)
{
    for (const char *nome : {"IdentificacaoRps", "IdentificacaoDps", "ChaveRPS"})
        if (const TXmlNode rps = Filho(mensagem, nome))
            return TextoPorNomes(provedor, rps, {"Numero", "NumDPS", "NumeroRps"});
    return TextoPorNomes(provedor, mensagem, {"NumeroRps"});
}

} // namespace

void TNFSeXProvider::LerResposta(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode)> &leitura)
{
    LerRetornoXml(Response, [&](TXmlNode documento) {
        // A bare text in place of an answer says what went wrong.
        if (const std::string texto = Aparar(documento.Content()); documento.NodeList().Count() == 0 && !texto.empty())
            throw EDFeException(texto);
        const TXmlNode raiz = RaizDaResposta(documento);
        ProcessarMensagemErros(raiz, Response);
        leitura(raiz);
    });
}

void TNFSeXProvider::LerRetornoXml(TNFSeWebserviceResponse &Response, const std::function<void(TXmlNode)> &leitura)
{
    if (Response.ArquivoRetorno.empty()) {
        Response.Erros.New(X201);
        return;
    }
    // The service's own words say more than the parser's complaint about them.
    if (!TemMarcacaoXml(Response.ArquivoRetorno))
        throw EDFeException(CortarCaracteres(Aparar(SemSegredos(Response.ArquivoRetorno)), 500));
    TXmlDocument documento;
    documento.LoadFromXml(Response.ArquivoRetorno);
    leitura(documento.Root());
}

void TNFSeXProvider::LerRetornoJson(TNFSeWebserviceResponse &Response,
                                    const std::function<void(const TJsonValor &)> &leitura)
{
    if (Response.ArquivoRetorno.empty()) {
        Response.Erros.New(X201);
        return;
    }
    const std::string_view texto = SemEspacosAoRedor(Response.ArquivoRetorno);
    if (!texto.starts_with('{') && !texto.starts_with('[')) {
        Response.Erros.New(X212.Codigo, X212.Descricao, texto);
        return;
    }
    leitura(TJsonValor::Ler(texto));
}

// ---------------------------------------------------------------- messages

bool TNFSeXProvider::VerificarAlerta(const std::string &, const std::string &, const std::string &) const
{
    return false;
}

bool TNFSeXProvider::VerificarErro(const std::string &, const std::string &, const std::string &) const { return true; }

void TNFSeXProvider::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    LerMensagens(FilhoOuProprio(raiz, ConfigMsgDados.ListaDeMensagens), Response, ConfigMsgDados.MensagemDaLista);
}

void TNFSeXProvider::LerMensagens(TXmlNode lista, TNFSeWebserviceResponse &Response, const std::string &tagMensagem,
                                  bool somenteAlertas)
{
    if (!lista)
        return;
    std::vector<TXmlNode> mensagens = Filhos(lista, tagMensagem);
    if (mensagens.empty() && lista.Parent())
        mensagens.push_back(lista);

    const TTagsMensagem &tags = ConfigMsgDados.TagsMensagem;
    for (const TXmlNode no : mensagens) {
        std::string codigo, texto, correcao;
        if (no.NodeList().Count() == 0) {
            texto = Aparar(no.Content());
        } else {
            codigo = TextoPorNomes(*this, no, tags.Codigo);
            texto = TextoPorNomes(*this, no, tags.Mensagem);
            if (const std::string contexto = TextoPorNomes(*this, no, tags.Contexto); !contexto.empty())
                texto += (texto.empty() ? "" : "\r\n") + contexto;
            correcao = TextoPorNomes(*this, no, tags.Correcao);
            if (const std::string documento = TextoPorNomes(*this, no, tags.Documento); !documento.empty())
                correcao += (correcao.empty() ? "" : " ") + documento;
        }
        if (codigo.empty() && texto.empty())
            continue;
        if (somenteAlertas || VerificarAlerta(codigo, texto, correcao))
            Response.Alertas.New(codigo, texto, correcao);
        else if (VerificarErro(codigo, texto, correcao))
            Response.Erros.New(codigo, texto, correcao).NumeroRps = RpsDaMensagem(*this, no);
    }
}

void TNFSeXProvider::ProcessarMensagemErrosJson(const TJsonValor &objeto, TNFSeWebserviceResponse &Response,
                                                const std::string &lista)
{
    const auto lerItem = [](const TJsonValor &item, TNFSeEventoCollection &mensagens) {
        for (const auto &[codigo, descricao, complemento] :
             {std::tuple{"Codigo", "Descricao", "Complemento"}, std::tuple{"codigo", "descricao", "complemento"},
              std::tuple{"codigo_erro", "mensagem", "detalhes"}}) {
            const std::string c = item[codigo].Texto();
            if (c.empty())
                continue;
            const std::string texto = item[descricao].Texto();
            mensagens.New(c, texto.empty() ? item["mensagem"].Texto() : texto, item[complemento].Texto());
            return;
        }
    };
    const auto lerLista = [&](std::string_view nome, TNFSeEventoCollection &mensagens) {
        const TJsonValor &membro = objeto[nome];
        if (membro.EhObjeto())
            lerItem(membro, mensagens);
        for (const TJsonValor &item : membro)
            lerItem(item, mensagens);
    };
    lerLista(lista, Response.Erros);
    for (const char *nome : {"erros", "erro"})
        if (lista != nome)
            lerLista(nome, Response.Erros);
    lerLista("Alertas", Response.Alertas);
    lerLista("alertas", Response.Alertas);
}

void TNFSeXProvider::ProcessarConfirmacaoCancelamento(TXmlNode, TNFSeWebserviceResponse &) {}

void TNFSeXProvider::DescreverSituacao(TNFSeWebserviceResponse &Response) const
{
    if (Response.Erros.Count() > 0)
        Response.Situacao = "3";
    bool ok = false;
    const TSituacaoLoteRps situacao = StrToSituacaoLoteRps(ok, Response.Situacao);
    if (ok)
        Response.DescSituacao = SituacaoLoteRpsToDescr(situacao);
}

std::string TNFSeXProvider::DescricaoDaSituacao(const std::string &codigo) const
{
    bool ok = false;
    return codigo.empty() ? std::string() : SituacaoLoteRpsToDescr(StrToSituacaoLoteRps(ok, codigo));
}

TNFSeResumoCollectionItem &TNFSeXProvider::NovoResumo(TNFSeWebserviceResponse &Response)
{
    TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
    resumo.NumeroNota = Response.NumeroNota;
    resumo.SerieNota = Response.SerieNota;
    resumo.CodigoVerificacao = Response.CodigoVerificacao;
    resumo.NumeroRps = Response.NumeroRps;
    resumo.SerieRps = Response.SerieRps;
    resumo.Situacao = Response.Situacao;
    resumo.DescSituacao = Response.DescSituacao;
    resumo.Link = Response.Link;
    resumo.LinkVerificacao = Response.LinkVerificacao;
    resumo.Protocolo = Response.Protocolo;
    resumo.Data = Response.Data;
    resumo.idNota = Response.idNota;
    resumo.idRps = Response.idRps;
    resumo.idEvento = Response.idEvento;
    resumo.tpEvento = Response.tpEvento;
    resumo.nSeqEvento = Response.nSeqEvento;
    return resumo;
}

// ---------------------------------------------------------------- returned invoices

TNotaFiscal *TNFSeXProvider::NotaDoRps(const std::string &numero, const std::string &serie,
                                       const std::string &numeroNFSe, bool soDaSerie)
{
    const auto mesmo = TNotasFiscais::MesmoNumero;
    const std::string figuras = SoNumeros(numero);
    TNotaFiscal *melhor = nullptr;
    int pontos = 0;
    for (TNotaFiscal &nota : FAOwner.NotasFiscais) {
        const TIdentificacaoRps &rps = nota.NFSe.IdentificacaoRps;
        const bool igual = mesmo(rps.Numero, numero);
        // Some services answer "2026/15" with "202615".
        if (!igual && (figuras.empty() || rps.Numero.empty() || rps.Numero.back() != numero.back() ||
                       !mesmo(SoNumeros(rps.Numero), figuras)))
            continue;
        if (nota.TemXmlNfse() && !mesmo(nota.NFSe.Numero, numeroNFSe))
            continue; // that one was issued as another invoice
        const bool mesmaSerie = mesmo(rps.Serie, serie);
        // Where the series is a word, such as "NF", the service counts by another one.
        if (soDaSerie && !mesmaSerie && NumeroInformado(SoNumeros(serie)) && NumeroInformado(SoNumeros(rps.Serie)))
            continue;
        const int valor = 1 + (igual ? 2 : 0) + (mesmaSerie ? 1 : 0);
        if (valor > pontos) {
            melhor = &nota;
            pontos = valor;
        }
    }
    return melhor;
}

namespace {

// Invoices of several issuers may share all their numbers, but not their codes.
bool EmitidaComOutroCodigo(const TNotaFiscal &nota, const std::string &codigo)
{
    const std::string daNota = SoLetrasENumeros(nota.NFSe.CodigoVerificacao, true),
                      outro = SoLetrasENumeros(codigo, true);
    return nota.TemXmlNfse() && !daNota.empty() && !outro.empty() && daNota != outro;
}

} // namespace

TNotaFiscal *TNFSeXProvider::NotaDaResposta(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse)
{
    if (nfse.Nota || nfse.Nova)
        return nfse.Nota;
    TNotasFiscais &notas = FAOwner.NotasFiscais;
    const TLeituraDaResposta &leitura = Response.Leitura;
    const bool porRps = dynamic_cast<TNFSeConsultaNFSeporRpsResponse *>(&Response) != nullptr;
    const bool emissao = dynamic_cast<TNFSeEmiteResponse *>(&Response) != nullptr;
    const bool nomeado = NumeroInformado(nfse.NumeroRps);
    if (nomeado || (porRps && NumeroInformado(leitura.RpsPedido))) {
        const std::string &serie = porRps && !leitura.SeriePedida.empty() ? leitura.SeriePedida : nfse.SerieRps;
        // A query finds invoices of every series, also with the number of a draft.
        const bool consulta = porRps || dynamic_cast<TNFSeConsultaNFSeResponse *>(&Response);
        if (TNotaFiscal *nota =
                NotaDoRps(nomeado ? nfse.NumeroRps : leitura.RpsPedido, serie, nfse.NumeroNFSe, consulta);
            nota && !EmitidaComOutroCodigo(*nota, nfse.CodigoVerificacao))
            return nota;
    }
    // In a draft Numero is the draft's own.
    if (!nfse.NumeroNFSe.empty())
        for (TNotaFiscal &nota : notas)
            if (nota.TemXmlNfse() && TNotasFiscais::MesmoNumero(nota.NFSe.Numero, nfse.NumeroNFSe) &&
                !EmitidaComOutroCodigo(nota, nfse.CodigoVerificacao))
                return &nota;
    return !nomeado && emissao && notas.Count() == 1 ? &notas.Items(0) : nullptr;
}

namespace {

bool EhCancelamento(const TNFSeWebserviceResponse &Response)
{
    return dynamic_cast<const TNFSeCancelaNFSeResponse *>(&Response) &&
           !dynamic_cast<const TNFSeSubstituiNFSeResponse *>(&Response);
}

// An answer that says less takes nothing from an invoice, and nothing makes a cancelled one valid again.
void ManterOQueSeSabia(TNotaFiscal &nota, const TNotaFiscal &antes, const std::string &serieRps, bool cancelamento)
{
    TNFSe &n = nota.NFSe;
    const TNFSe &a = antes.NFSe;
    const bool resumo = n.Servico.Valores.ValorServicos == 0 && a.Servico.Valores.ValorServicos != 0 &&
                        n.Servico.Discriminacao.empty() && n.Servico.ItemServico.Count() == 0 &&
                        n.OutrasInformacoes.empty() && n.Tomador.IdentificacaoTomador.CpfCnpj.empty() &&
                        n.Tomador.RazaoSocial == TomadorNaoIdentificado;
    if (resumo || (cancelamento && antes.TemXmlNfse())) {
        const TNFSe lida = std::exchange(n, a);
        for (std::string TNFSe::*campo :
             {&TNFSe::Numero, &TNFSe::CodigoVerificacao, &TNFSe::Link, &TNFSe::ChaveAcesso, &TNFSe::NfseSubstituidora})
            if (!(lida.*campo).empty())
                n.*campo = lida.*campo;
        if (!antes.TemXmlNfse() && !lida.DataEmissao.Vazia())
            n.DataEmissao = lida.DataEmissao;
        n.tpXML = lida.tpXML;
        n.SituacaoNfse = lida.SituacaoNfse;
        n.NfseCancelamento = lida.NfseCancelamento;
        if (antes.TemXmlNfse())
            nota.GuardarXmlNfse(antes.XmlNfse());
    }
    if (antes.TemXmlNfse() && a.SituacaoNfse != snNormal && n.SituacaoNfse == snNormal) {
        n.SituacaoNfse = a.SituacaoNfse;
        n.NfseCancelamento = a.NfseCancelamento;
        n.NfseSubstituidora = a.NfseSubstituidora;
    }
    // By its RPS the program finds the invoice that it sent; not every document names it as it was sent.
    if (!a.IdentificacaoRps.Numero.empty()) {
        n.IdentificacaoRps = a.IdentificacaoRps;
        if (NumeroInformado(serieRps) && !TNotasFiscais::MesmoNumero(serieRps, a.IdentificacaoRps.Serie))
            n.IdentificacaoRps.Serie = serieRps;
    }
}

// Invoices of several series or issuers may share their numbers.
bool MesmaNota(const auto &dados, const TNFSe &n)
{
    const auto iguais = [](const std::string &a, const std::string &b) {
        return !NumeroInformado(a) || !NumeroInformado(b) || TNotasFiscais::MesmoNumero(a, b);
    };
    return TNotasFiscais::MesmoNumero(dados.NumeroNota, n.Numero) && iguais(dados.SerieNota, n.SeriePrestacao) &&
           iguais(dados.CodigoVerificacao, n.CodigoVerificacao) &&
           iguais(SoNumeros(dados.NumeroRps), SoNumeros(n.IdentificacaoRps.Numero));
}

void CopiarNumeros(auto &destino, const TNFSe &n, bool numerada)
{
    const bool deOutra = NumeroInformado(destino.NumeroNota) && !MesmaNota(destino, n);
    const std::pair<std::string &, const std::string &> campos[] = {
        {destino.NumeroNota, numerada ? n.Numero : std::string()},
        {destino.SerieNota, n.SeriePrestacao},
        {destino.CodigoVerificacao, n.CodigoVerificacao},
        {destino.Link, n.Link},
        {destino.NumeroRps, n.IdentificacaoRps.Numero},
        {destino.SerieRps, n.IdentificacaoRps.Serie}};
    for (const auto &[campo, valor] : campos)
        if (!valor.empty() || deOutra)
            campo = valor;
}

} // namespace

TNotaFiscal &TNFSeXProvider::GuardarNfseRetornada(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse)
{
    TNotaFiscal *achada = NotaDaResposta(Response, nfse);
    TNotaFiscal &nota = achada ? *achada : FAOwner.NotasFiscais.New();
    const std::optional<TNotaFiscal> antes = achada ? std::optional(nota) : std::nullopt;
    // What the answer says stands before the reading, which makes the link of it, and where the reading leaves nothing.
    const std::pair<std::string &, const std::string &> daResposta[] = {
        {nota.NFSe.Numero, nfse.NumeroNFSe},
        {nota.NFSe.CodigoVerificacao, nfse.CodigoVerificacao},
        {nota.NFSe.Link, nfse.Link}};
    for (const auto &[campo, valor] : daResposta)
        if (!valor.empty())
            campo = valor;
    try {
        CarregarXmlNfse(&nota, nfse.Xml, nfse.Leitura.empty() ? nfse.Xml : nfse.Leitura);
    } catch (const std::exception &e) {
        nota.GuardarXmlNfse(nfse.Xml);
        Response.Alertas.New("", "A NFS-e " + nfse.NumeroNFSe + " foi emitida, mas não pôde ser lida: " + e.what());
    }
    // In a draft Numero is the draft's own.
    const bool recebida = NumeroInformado(nfse.NumeroNFSe) || (!achada && NumeroInformado(nota.NFSe.Numero));
    for (const auto &[campo, valor] : daResposta)
        if (campo.empty())
            campo = valor;
    if (antes)
        ManterOQueSeSabia(nota, *antes, nfse.SerieRps, EhCancelamento(Response));
    try {
        SalvarXmlNfse(nota);
    } catch (const std::exception &e) {
        Response.Alertas.New("", "A NFS-e " + nfse.NumeroNFSe + " foi emitida, mas não pôde ser gravada: " + e.what());
    }
    Response.Leitura.NotasRecebidas += recebida;
    // The response speaks of the invoice that was returned last, and a summary of each.
    CopiarNumeros(Response, nota.NFSe, recebida);
    const bool resumida = Response.Resumos.Count() > 0 && MesmaNota(Response.Resumos.Items.back(), nota.NFSe);
    TNFSeResumoCollectionItem &resumo = resumida ? Response.Resumos.Items.back() : NovoResumo(Response);
    CopiarNumeros(resumo, nota.NFSe, recebida);
    resumo.NomeArq = nota.NomeArq;
    return nota;
}

void TNFSeXProvider::GuardarNfseMontada(TNFSeWebserviceResponse &Response, TNfseRetornada nfse,
                                        const std::function<std::string(const TNotaFiscal &)> &montar)
{
    TNotaFiscal *nota = NotaDaResposta(Response, nfse);
    if (!nota || nota->TemXmlNfse())
        return;
    try {
        if (nota->XmlRps.empty()) // a draft loaded again after its answer was lost
            nota->GerarXML();
        nfse.Xml = montar(*nota);
    } catch (const std::exception &e) {
        Response.Alertas.New("", "A NFS-e " + nfse.NumeroNFSe + " foi emitida, mas não pôde ser montada: " + e.what());
        return;
    }
    GuardarNfseRetornada(Response, nfse);
}

// Each invoice of the component's list says what the answer has made of it, also where no document came.
void TNFSeXProvider::AnotarNaLista(TNFSeWebserviceResponse &Response)
{
    const bool semErros = Response.Erros.Count() == 0;
    if (const auto *cancela = dynamic_cast<const TNFSeCancelaNFSeResponse *>(&Response)) {
        if (semErros)
            MarcarCancelada(*cancela);
        return;
    }
    // Other queries speak of invoices of every issuer, whose RPS may have the number of a draft. A test issues nothing.
    const auto *emissao = dynamic_cast<const TNFSeEmiteResponse *>(&Response);
    const bool dosRascunhos = (emissao && emissao->ModoEnvio != meTeste) ||
                              dynamic_cast<const TNFSeConsultaLoteRpsResponse *>(&Response) ||
                              dynamic_cast<const TNFSeConsultaNFSeporRpsResponse *>(&Response);
    if (!dosRascunhos || Response.Leitura.NotasRecebidas > 0 || Response.Leitura.Recusada)
        return;
    if (semErros && Response.Resumos.Count() == 0 && NumeroInformado(Response.NumeroNota))
        NovoResumo(Response);
    // Where each error names its RPS, the others of the batch are issued.
    const auto recusado = [&](const std::string &rps) {
        return std::ranges::any_of(Response.Erros.Items, [&](const TNFSeEventoCollectionItem &erro) {
            return !NumeroInformado(erro.NumeroRps) || TNotasFiscais::MesmoNumero(erro.NumeroRps, rps);
        });
    };
    for (TNFSeResumoCollectionItem &resumo : Response.Resumos) {
        if (!NumeroInformado(resumo.NumeroNota) || recusado(resumo.NumeroRps))
            continue;
        TNotaFiscal *nota = NotaDaResposta(
            Response,
            {.Xml = {}, .NumeroNFSe = resumo.NumeroNota, .NumeroRps = resumo.NumeroRps, .SerieRps = resumo.SerieRps});
        if (!nota || nota->TemXmlNfse())
            continue;
        TNFSe &n = nota->NFSe;
        n.Numero = resumo.NumeroNota;
        for (const auto &[campo, valor] :
             {std::pair<std::string &, const std::string &>{n.CodigoVerificacao, resumo.CodigoVerificacao},
              {n.Link, resumo.Link}})
            if (!valor.empty())
                campo = valor;
        CopiarNumeros(resumo, n, true);
        if (MesmaNota(Response, n))
            CopiarNumeros(Response, n, true);
    }
}

void TNFSeXProvider::MarcarCancelada(const TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    const auto *substituicao = dynamic_cast<const TNFSeSubstituiNFSeResponse *>(&Response);
    const auto mesmo = [](const std::string &pedida, const std::string &daNota) {
        return pedida.empty() || daNota.empty() || TNotasFiscais::MesmoNumero(pedida, daNota);
    };
    for (TNotaFiscal &nota : FAOwner.NotasFiscais) {
        TNFSe &n = nota.NFSe;
        // The list may hold invoices of other issuers, whose numbers are theirs.
        const std::string emissor = SoLetrasENumeros(n.Prestador.IdentificacaoPrestador.CpfCnpj, true);
        const bool pedida = pedido.NumeroNFSe.empty()
                                ? !pedido.ChaveNFSe.empty() && ExtrairChaveDoId(n.infNFSe.ID) == pedido.ChaveNFSe
                                : !n.Numero.empty() && mesmo(pedido.NumeroNFSe, n.Numero) &&
                                      mesmo(pedido.SerieNFSe, n.SeriePrestacao) && mesmo(CnpjDoEmitente(), emissor);
        if (!pedida || n.SituacaoNfse != snNormal)
            continue;
        n.SituacaoNfse = substituicao ? snSubstituido : snCancelado;
        n.NfseCancelamento.DataHora = Response.DataCanc.Vazia() ? Response.RetCancelamento.DataHora : Response.DataCanc;
        if (substituicao && n.NfseSubstituidora.empty())
            n.NfseSubstituidora = substituicao->NumNotaSubstituidora;
    }
}

void TNFSeXProvider::TratarRetornoObterDANFSE(TNFSeObterDANFSEResponse &Response)
{
    if (Response.ArquivoRetorno.empty()) {
        Response.Erros.New(X201);
        return;
    }
    if (TextoEhPDF(Response.ArquivoRetorno)) {
        Response.PathNome = SalvarPDFNfse(Response.ChaveNFSe, Response.ArquivoRetorno);
        return;
    }
    TJsonValor json;
    if (TJsonValor::TentarLer(Response.ArquivoRetorno, json))
        ProcessarMensagemErrosJson(json, Response, "Erros");
}

// What nearly every answer step is made of.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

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

TNotaFiscal *TNFSeXProvider::NotaDaResposta(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse)
{
    if (nfse.Nota || nfse.Nova)
        return nfse.Nota;
    TNotasFiscais &notas = FAOwner.NotasFiscais;
    if (TextoParaInteiro(nfse.NumeroRps) > 0) {
        TNotaFiscal *nota = notas.FindByRps(nfse.NumeroRps, nfse.SerieRps);
        if (nota && (!nota->TemXmlNfse() || TNotasFiscais::MesmoNumero(nota->NFSe.Numero, nfse.NumeroNFSe)))
            return nota;
    }
    // In a draft Numero is the draft's own.
    if (!nfse.NumeroNFSe.empty())
        for (TNotaFiscal &nota : notas)
            if (nota.TemXmlNfse() && TNotasFiscais::MesmoNumero(nota.NFSe.Numero, nfse.NumeroNFSe))
                return &nota;
    if (nfse.NumeroRps.empty() && notas.Count() == 1 && dynamic_cast<TNFSeEmiteResponse *>(&Response))
        return &notas.Items(0);
    return nullptr;
}

TNotaFiscal &TNFSeXProvider::GuardarNfseRetornada(TNFSeWebserviceResponse &Response, const TNfseRetornada &nfse)
{
    TNotaFiscal *achada = NotaDaResposta(Response, nfse);
    TNotaFiscal &nota = achada ? *achada : FAOwner.NotasFiscais.New();
    const TIdentificacaoRps rps = nota.NFSe.IdentificacaoRps;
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
    if (NumeroInformado(nfse.NumeroNFSe) || (!achada && NumeroInformado(nota.NFSe.Numero)))
        ++Response.Leitura.NotasRecebidas;
    for (const auto &[campo, valor] : daResposta)
        if (campo.empty())
            campo = valor;
    // By it the program finds the invoice that it sent; not every document names it, or names it as it was sent.
    const bool mesmoRps = !rps.Numero.empty() && TNotasFiscais::MesmoNumero(rps.Numero, nfse.NumeroRps) &&
                          (nfse.SerieRps.empty() || TNotasFiscais::MesmoNumero(rps.Serie, nfse.SerieRps));
    if (mesmoRps || nota.NFSe.IdentificacaoRps.Numero.empty())
        nota.NFSe.IdentificacaoRps = rps;
    try {
        SalvarXmlNfse(nota);
    } catch (const std::exception &e) {
        Response.Alertas.New("", "A NFS-e " + nfse.NumeroNFSe + " foi emitida, mas não pôde ser gravada: " + e.what());
    }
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

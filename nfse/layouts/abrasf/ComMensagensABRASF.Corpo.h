#pragma once

// Include this only to instantiate TComMensagensABRASF for a base:
//     template class TComMensagensABRASF<TMinhaBase>;

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASF.LerXml.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"

template <class TBase>
void TComMensagensABRASF<TBase>::DefinirVersao(const std::string &versao, const std::string &atributo)
{
    ConfigWebServices.VersaoDados = versao;
    ConfigWebServices.VersaoAtrib = atributo.empty() ? versao : atributo;
    ConfigMsgDados.DadosCabecalho = this->GetCabecalho();
}

// ---------------------------------------------------------------- pieces of the messages

template <class TBase> std::string TComMensagensABRASF<TBase>::BlocoPessoa(const std::string &cpfCnpj,
                                                                           const std::string &inscricao,
                                                                           const std::string &P2) const
{
    return GrupoXml(P2 + "CpfCnpj", this->GetCpfCnpj(cpfCnpj, P2)) + this->GetInscMunic(inscricao, P2);
}

template <class TBase> std::string TComMensagensABRASF<TBase>::BlocoPrestador(TMetodo, const std::string &P2) const
{
    const auto &emitente = this->Emitente();
    return BlocoPessoa(emitente.CNPJ, emitente.InscMun, P2);
}

template <class TBase> std::string TComMensagensABRASF<TBase>::GrupoPrestador(TMetodo metodo, const std::string &tag,
                                                                              const TNFSeParamsResponse &Params) const
{
    return FilhoDaRaiz(Params, tag, BlocoPrestador(metodo, Params.Prefixo2));
}

template <class TBase> void TComMensagensABRASF<TBase>::PreencherNameSpaces(const TDocElement &D,
                                                                            const std::string &nsComparacao,
                                                                            TNFSeParamsResponse &Params)
{
    TBase::PreencherNameSpaces(D, nsComparacao, Params);
    if (ConfigMsgDados.XmlRps.xmlns.empty())
        Params.Prefixo2.clear();
}

template <class TBase> TNFSeParamsResponse
TComMensagensABRASF<TBase>::NovosParams(TMetodo metodo, TNFSeWebserviceResponse &Response, const TDocElement &D)
{
    TNFSeParamsResponse Params;
    Params.TagEnvio = D.DocElemento;
    this->PreencherNameSpaces(D, D.xmlns, Params);
    this->AjustarParams(metodo, Response, Params);
    return Params;
}

template <class TBase>
std::string TComMensagensABRASF<TBase>::Raiz(const TNFSeParamsResponse &Params, const std::string &conteudo)
{
    return GrupoXml(Params.Prefixo + Params.TagEnvio, conteudo, Params.IdAttr + Params.NameSpace);
}

template <class TBase> std::string TComMensagensABRASF<TBase>::FilhoDaRaiz(const TNFSeParamsResponse &Params,
                                                                           const std::string &tag,
                                                                           const std::string &conteudo)
{
    return GrupoXml(Params.Prefixo + tag, conteudo, Params.NameSpace2);
}

// ---------------------------------------------------------------- pieces of the answers

template <class TBase> TXmlNode TComMensagensABRASF<TBase>::RaizDaResposta(TXmlNode raiz) const
{
    for (TXmlNode no = raiz; no;) {
        if (Minusculas(no.LocalName()).ends_with("resposta"))
            return no;
        const TXMLNodeList filhos = no.NodeList();
        if (filhos.Count() != 1)
            break;
        no = filhos[0];
    }
    return raiz;
}

template <class TBase>
void TComMensagensABRASF<TBase>::LerMensagensDaLista(TXmlNode lista, TNFSeWebserviceResponse &Response)
{
    const std::string &mensagem = this->ConfigMsgDados.MensagemDaLista;
    bool achou = false;
    for (const std::string &tag :
         {mensagem, std::string("MensagemRetornoLote"), std::string("Erro"), std::string("Resultado")})
        if (!Filhos(lista, tag).empty()) {
            this->LerMensagens(lista, Response, tag);
            achou = true;
        }
    if (!achou)
        this->LerMensagens(lista, Response, mensagem); // the list itself is a message
}

template <class TBase>
void TComMensagensABRASF<TBase>::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    const TConfigMsgDados &m = this->ConfigMsgDados;
    const std::size_t antes = Response.Erros.Count() + Response.Alertas.Count();
    LerMensagensDaLista(Filho(raiz, {m.ListaDeMensagens, "MensagemRetorno"}), Response);
    LerMensagensDaLista(Filho(raiz, "ListaMensagemRetornoLote"), Response);
    for (const char *nome : {"ListaMensagemAlertaRetorno", "ListaMensagemAlertaRetornoLote"})
        this->LerMensagens(Filho(raiz, nome), Response, m.MensagemDaLista, true);
    if (Response.Erros.Count() + Response.Alertas.Count() > antes)
        return;
    LerMensagensDaLista(FilhoOuProprio(raiz, "ErroWebServiceResposta"), Response);
}

template <class TBase> bool TComMensagensABRASF<TBase>::VerificarAlerta(const std::string &codigo,
                                                                        const std::string &mensagem,
                                                                        const std::string &correcao) const
{
    return !(mensagem.empty() && correcao.empty()) && codigo.find("L000") != std::string::npos;
}

template <class TBase> bool TComMensagensABRASF<TBase>::VerificarErro(const std::string &codigo,
                                                                      const std::string &mensagem,
                                                                      const std::string &correcao) const
{
    return !(mensagem.empty() && correcao.empty()) && codigo.find("L000") == std::string::npos;
}

template <class TBase> std::vector<TXmlNode> TComMensagensABRASF<TBase>::ListarCompNfse(TXmlNode no) const
{
    const TXmlNode lista = Filho(no, "ListaNfse");
    std::vector<TXmlNode> grupos = Filhos(lista ? lista : no, "CompNfse");
    if (grupos.empty())
        grupos = Filhos(lista ? lista : no, "ComplNfse");
    if (grupos.empty() && no.LocalName() == "CompNfse")
        grupos.push_back(no); // the answer is the invoice itself
    std::vector<TXmlNode> notas;
    for (const TXmlNode grupo : grupos) {
        const std::vector<TXmlNode> varias = Filhos(grupo, "tcCompNfse");
        if (varias.size() > 1)
            notas.insert(notas.end(), varias.begin(), varias.end());
        else
            notas.push_back(grupo);
    }
    if (notas.empty()) { // some services leave out the element around each invoice
        notas = Filhos(lista ? lista : no, "Nfse");
        if (lista && notas.size() == 1)
            notas = {lista}; // where its cancellation may stand too
    }
    return notas;
}

template <class TBase> int TComMensagensABRASF<TBase>::LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response,
                                                                    bool listaEsvaziada, const TErroDoMotor &semLista)
{
    const TXmlNode lista = Filho(no, "ListaNfse");
    if (lista)
        this->ProcessarMensagemErros(lista, Response);
    int lidas = 0;
    for (const TXmlNode comp : ListarCompNfse(no)) {
        ProcessarConfirmacaoCancelamento(comp, Response);
        ProcessarConfirmacaoSubstituicao(comp, Response);
        lidas += CarregarNFSeRetornoLote(comp, Response, listaEsvaziada);
    }
    if (lidas == 0)
        Response.Erros.New(lista ? X203 : semLista);
    return lidas;
}

template <class TBase> bool TComMensagensABRASF<TBase>::CarregarNFSeRetornoLote(TXmlNode compNfse,
                                                                                TNFSeWebserviceResponse &Response,
                                                                                bool listaEsvaziada)
{
    const TXmlNode inf = Filho(FilhoOuProprio(AcharCompNfse(compNfse), "Nfse"), "InfNfse");
    // Some services fill the place of an invoice that they did not issue with blanks and zeros.
    if (!NumeroInformado(TextoDoFilho(inf, "Numero")) && !NumeroInformado(TextoDoFilho(inf, "CodigoVerificacao")))
        return false;
    const auto texto = [](TXmlNode no, const char *nome) { return LerConteudoTipado(Filho(no, nome), tcStr).Texto(); };

    // The RPS stands in the invoice, in its declaration or in the declared RPS.
    const TXmlNode declaracao = Filho(inf, {"DeclaracaoPrestacaoServico", "Rps"});
    const TXmlNode infDeclaracao = Filho(declaracao, "InfDeclaracaoPrestacaoServico");
    const TXmlNode rps = Filho(infDeclaracao, "Rps");
    TXmlNode identificacao;
    for (const TXmlNode onde : {inf, declaracao, infDeclaracao, rps})
        if (!identificacao)
            identificacao = Filho(onde, "IdentificacaoRps");

    Response.Data = LerConteudoTipado(Filho(inf, "DataEmissao"), FpFormatoDataEmissao);
    Response.idNota = IdDoElemento(inf);
    Response.Status = LerConteudoTipado(Filho(rps, "Status"), tcInt);
    const std::string chave = texto(inf, "ChaveAcesso");
    if (auto *emite = dynamic_cast<TNFSeEmiteResponse *>(&Response))
        emite->ChaveNotaNacional = chave;

    const bool soNumero = identificacao && identificacao.NodeList().Count() == 0;
    typename TBase::TNfseRetornada nfse{.Xml = compNfse.OuterXml(),
                                        .NumeroNFSe = texto(inf, "Numero"),
                                        .NumeroRps =
                                            soNumero ? Aparar(identificacao.Content()) : texto(identificacao, "Numero"),
                                        .SerieRps = texto(identificacao, "Serie"),
                                        .Nova = listaEsvaziada,
                                        .CodigoVerificacao = texto(inf, "CodigoVerificacao")};
    if (nfse.NumeroRps.empty())
        nfse.NumeroRps = texto(inf, "NumeroRps");
    // The new invoice of a substitution is the one that was sent, also when the answer names no RPS.
    if (nfse.NumeroRps.empty() && compNfse.Parent().LocalName() == "NfseSubstituidora" &&
        FAOwner.NotasFiscais.Count() > 0)
        nfse.NumeroRps = FAOwner.NotasFiscais.Items(0).NFSe.IdentificacaoRps.Numero;
    this->GuardarNfseRetornada(Response, nfse);
    Response.Resumos.Items.back().ChaveDFe = chave;
    return true;
}

template <class TBase> TDataHora TComMensagensABRASF<TBase>::DataDoCancelamento(TXmlNode grupo) const
{
    return DataDoCancelamentoABRASF(grupo, FpFormatoDataHora);
}

template <class TBase>
void TComMensagensABRASF<TBase>::ProcessarConfirmacaoCancelamento(TXmlNode compNfse, TNFSeWebserviceResponse &Response)
{
    const TXmlNode grupo = AcharDestino(compNfse, {"NfseCancelamento", "CancelamentoNfse"});
    Response.DataCanc = grupo ? DataDoCancelamento(grupo) : TDataHora();
    Response.SucessoCanc = !Response.DataCanc.Vazia();
    Response.DescSituacao = Response.SucessoCanc ? "Nota Cancelada" : "";
}

template <class TBase>
void TComMensagensABRASF<TBase>::ProcessarConfirmacaoSubstituicao(TXmlNode compNfse, TNFSeWebserviceResponse &Response)
{
    const TXmlNode grupo = Filho(AcharDestino(compNfse, {"NfseSubstituicao"}), "SubstituicaoNfse");
    Response.NumNotaSubstituidora = LerConteudoTipado(Filho(grupo, "NfseSubstituidora"), tcStr).Texto();
    if (!Response.NumNotaSubstituidora.empty())
        Response.DescSituacao = "Nota Substituida";
}

// ---------------------------------------------------------------- emission

template <class TBase> void TComMensagensABRASF<TBase>::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    TNFSeXProvider::PrepararEmitir(Response);
}

template <class TBase> std::string TComMensagensABRASF<TBase>::GerarLote(const TNFSeEmiteResponse &Response,
                                                                         const TNFSeParamsResponse &Params) const
{
    const std::string &P2 = Params.Prefixo2;
    const TMetodo metodo = Response.ModoEnvio == meLoteSincrono ? tmRecepcionarSincrono
                           : Response.ModoEnvio == meTeste      ? tmTeste
                           : Response.ModoEnvio == meUnitario   ? tmGerar
                                                                : tmRecepcionar;
    std::string prestador = BlocoPrestador(metodo, P2);
    if (ConfigMsgDados.GerarPrestadorLoteRps)
        prestador = GrupoXml(P2 + "Prestador", prestador);
    return GrupoXml(Params.Prefixo + "Lote" + SiglaDocumento,
                    Elemento(P2 + "NumeroLote", Response.NumeroLote) + prestador +
                        Elemento(P2 + "Quantidade" + SiglaDocumento, std::to_string(FAOwner.NotasFiscais.Count())) +
                        GrupoXml(P2 + "Lista" + SiglaDocumento, Params.Xml),
                    Params.NameSpace2 + Params.IdAttr + Params.Versao);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params)
{
    const TmodoEnvio modo = Response.ModoEnvio;
    const bool lote = modo == meLoteAssincrono || modo == meLoteSincrono || modo == meTeste;
    Response.ArquivoEnvio =
        GrupoXml(Params.Prefixo + Params.TagEnvio, lote ? GerarLote(Response, Params) : Params.Xml, Params.NameSpace);
}

template <class TBase> void TComMensagensABRASF<TBase>::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    this->LerResposta(Response, [&](TXmlNode raiz) {
        Response.Data = LerConteudoTipado(Filho(raiz, "DataRecebimento"), FpFormatoDataRecebimento);
        Response.Protocolo = LerConteudoTipado(Filho(raiz, "Protocolo"), tcStr).Texto();
        Response.Situacao = LerConteudoTipado(Filho(raiz, "status"), tcStr).Texto();
        // The answer decides, not the mode: some services issue at once what was sent to wait, and the other way round.
        // A test batch issues nothing, whatever it returns.
        const bool teste = Response.ModoEnvio == meTeste, assincrono = teste || Response.ModoEnvio == meLoteAssincrono;
        if (!assincrono || (!teste && !ListarCompNfse(raiz).empty()))
            LerListaNfse(raiz, Response);
        if (assincrono && NumeroInformado(TextoDoFilho(raiz, "NumeroLote")))
            this->DarPorConfirmado(Response);
    });
}

// ---------------------------------------------------------------- batch query

template <class TBase> void TComMensagensABRASF<TBase>::PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    if (Response.Protocolo.empty()) {
        Response.Erros.New(X101);
        return;
    }
    TNFSeParamsResponse Params = NovosParams(tmConsultarLote, Response, ConfigMsgDados.ConsultarLote);
    this->GerarMsgDadosConsultaLoteRps(Response, Params);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response,
                                                              TNFSeParamsResponse &Params)
{
    std::string conteudo = GrupoPrestador(tmConsultarLote, "Prestador", Params) +
                           FilhoDaRaiz(Params, "Protocolo", ValorXml(Response.Protocolo));
    if (ConfigMsgDados.UsarNumLoteConsLote)
        conteudo += FilhoDaRaiz(Params, "NumeroLote", ValorXml(Response.NumeroLote));
    Response.ArquivoEnvio = Raiz(Params, conteudo);
}

template <class TBase>
void TComMensagensABRASF<TBase>::TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    if (!Response.ArquivoRetorno.empty())
        Response.Situacao = "3";
    this->LerResposta(Response, [&](TXmlNode raiz) {
        Response.Situacao = LerConteudoTipado(Filho(raiz, "Situacao"), tcStr).Texto();
        if (Response.Situacao.empty())
            Response.Situacao = LerConteudoTipado(Filho(raiz, "SituacaoLoteRps"), tcStr).Texto();
        if (LerListaNfse(raiz, Response) > 0)
            Response.Situacao = "4";
    });
}

// ---------------------------------------------------------------- query by RPS

template <class TBase>
void TComMensagensABRASF<TBase>::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Response.NumeroRps.empty()) {
        Response.Erros.New(X102);
        return;
    }
    TNFSeParamsResponse Params = NovosParams(tmConsultarNFSePorRps, Response, ConfigMsgDados.ConsultarNFSeRps);
    this->GerarMsgDadosConsultaNFSeporRps(Response, Params);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                                                 TNFSeParamsResponse &Params)
{
    const std::string &P2 = Params.Prefixo2;
    Response.ArquivoEnvio = Raiz(Params, FilhoDaRaiz(Params, "IdentificacaoRps",
                                                     Elemento(P2 + "Numero", Response.NumeroRps) +
                                                         Elemento(P2 + "Serie", Response.SerieRps) +
                                                         Elemento(P2 + "Tipo", Response.TipoRps)) +
                                             GrupoPrestador(tmConsultarNFSePorRps, "Prestador", Params));
}

template <class TBase>
void TComMensagensABRASF<TBase>::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    this->LerResposta(Response, [&](TXmlNode raiz) { LerListaNfse(raiz, Response, false, X203); });
}

// ---------------------------------------------------------------- invoice queries

template <class TBase> void TComMensagensABRASF<TBase>::PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
    case tcPorFaixa:
    case tcPorPeriodo:
        Response.Metodo = tmConsultarNFSePorFaixa;
        this->PrepararConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        Response.Metodo = tmConsultarNFSeServicoPrestado;
        this->PrepararConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        Response.Metodo = tmConsultarNFSeServicoTomado;
        this->PrepararConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
    case tcPorCodigoVerificacao:
        Response.Metodo = Response.InfConsultaNFSe.tpConsulta == tcPorChave ? tmConsultarNFSePorChave : tmConsultarNFSe;
        TBase::PrepararConsultaNFSe(Response);
        break;
    }
}

template <class TBase> void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response,
                                                                                  TNFSeParamsResponse &Params)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
    case tcPorFaixa:
    case tcPorPeriodo:
        this->GerarMsgDadosConsultaNFSeporFaixa(Response, Params);
        break;
    case tcServicoPrestado:
        this->GerarMsgDadosConsultaNFSeServicoPrestado(Response, Params);
        break;
    case tcServicoTomado:
        this->GerarMsgDadosConsultaNFSeServicoTomado(Response, Params);
        break;
    case tcPorChave:
    case tcPorCodigoVerificacao:
        TBase::GerarMsgDadosConsultaNFSe(Response, Params);
        break;
    }
}

template <class TBase> void TComMensagensABRASF<TBase>::AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
    case tcPorFaixa:
    case tcPorPeriodo:
        this->AssinarConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        this->AssinarConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        this->AssinarConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
    case tcPorCodigoVerificacao:
        TBase::AssinarConsultaNFSe(Response);
        break;
    }
}

template <class TBase> void TComMensagensABRASF<TBase>::TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    switch (Response.InfConsultaNFSe.tpConsulta) {
    case tcPorNumero:
    case tcPorFaixa:
    case tcPorPeriodo:
        this->TratarRetornoConsultaNFSeporFaixa(Response);
        break;
    case tcServicoPrestado:
        this->TratarRetornoConsultaNFSeServicoPrestado(Response);
        break;
    case tcServicoTomado:
        this->TratarRetornoConsultaNFSeServicoTomado(Response);
        break;
    case tcPorChave:
    case tcPorCodigoVerificacao:
        TBase::TratarRetornoConsultaNFSe(Response);
        break;
    }
}

template <class TBase>
void TComMensagensABRASF<TBase>::PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response)
{
    const std::string inicial = SoNumeros(Response.InfConsultaNFSe.NumeroIniNFSe);
    std::string ultimo = SoNumeros(Response.InfConsultaNFSe.NumeroFinNFSe);
    if (inicial.empty()) {
        Response.Erros.New(X105);
        return;
    }
    Response.Metodo = tmConsultarNFSePorFaixa;
    TNFSeParamsResponse Params = NovosParams(tmConsultarNFSePorFaixa, Response, ConfigMsgDados.ConsultarNFSePorFaixa);
    if (ultimo.empty())
        ultimo = inicial;
    std::string faixa = Elemento(Params.Prefixo2 + "NumeroNfseInicial", inicial);
    if (ultimo != inicial || ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal)
        faixa += Elemento(Params.Prefixo2 + "NumeroNfseFinal", ultimo);
    Params.Xml = FilhoDaRaiz(Params, "Faixa", faixa);
    this->GerarMsgDadosConsultaNFSeporFaixa(Response, Params);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response,
                                                                   TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmConsultarNFSePorFaixa, "Prestador", Params) + Params.Xml +
                                             Pagina(Response, Params));
}

template <class TBase> std::string TComMensagensABRASF<TBase>::Pagina(const TNFSeConsultaNFSeResponse &Response,
                                                                      const TNFSeParamsResponse &Params)
{
    return FilhoDaRaiz(Params, "Pagina", std::to_string(std::max(1, Response.InfConsultaNFSe.Pagina)));
}

template <class TBase> std::string TComMensagensABRASF<TBase>::CriteriosDaConsulta(const TInfConsultaNFSe &pedido,
                                                                                   const TNFSeParamsResponse &Params,
                                                                                   bool comPrestador) const
{
    const std::string &P = Params.Prefixo, &P2 = Params.Prefixo2;
    std::string xml;
    if (const std::string numero = SoNumeros(pedido.NumeroIniNFSe); !numero.empty())
        xml += FilhoDaRaiz(Params, "NumeroNfse", numero);
    if (!pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia())
        xml += FilhoDaRaiz(Params, pedido.tpPeriodo == tpCompetencia ? "PeriodoCompetencia" : "PeriodoEmissao",
                           ElementoData(P + "DataInicial", pedido.DataInicial) +
                               ElementoData(P + "DataFinal", pedido.DataFinal));
    if (comPrestador && !pedido.CNPJPrestador.empty())
        xml += FilhoDaRaiz(Params, "Prestador", BlocoPessoa(pedido.CNPJPrestador, pedido.IMPrestador, P2));
    if (!pedido.CNPJTomador.empty())
        xml += FilhoDaRaiz(Params, "Tomador", BlocoPessoa(pedido.CNPJTomador, pedido.IMTomador, P2));
    if (!pedido.CNPJInter.empty())
        xml += FilhoDaRaiz(Params, "Intermediario", BlocoPessoa(pedido.CNPJInter, pedido.IMInter, P2));
    return xml;
}

template <class TBase>
void TComMensagensABRASF<TBase>::PrepararConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response)
{
    Response.Metodo = tmConsultarNFSeServicoPrestado;
    TNFSeParamsResponse Params =
        NovosParams(tmConsultarNFSeServicoPrestado, Response, ConfigMsgDados.ConsultarNFSeServicoPrestado);
    Params.Xml = CriteriosDaConsulta(Response.InfConsultaNFSe, Params, false);
    this->GerarMsgDadosConsultaNFSeServicoPrestado(Response, Params);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response,
                                                                          TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmConsultarNFSeServicoPrestado, "Prestador", Params) +
                                             Params.Xml + Pagina(Response, Params));
}

template <class TBase>
void TComMensagensABRASF<TBase>::PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response)
{
    Response.Metodo = tmConsultarNFSeServicoTomado;
    TNFSeParamsResponse Params =
        NovosParams(tmConsultarNFSeServicoTomado, Response, ConfigMsgDados.ConsultarNFSeServicoTomado);
    Params.Xml = CriteriosDaConsulta(Response.InfConsultaNFSe, Params, true);
    this->GerarMsgDadosConsultaNFSeServicoTomado(Response, Params);
}

template <class TBase>
void TComMensagensABRASF<TBase>::GerarMsgDadosConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response,
                                                                        TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmConsultarNFSeServicoTomado, "Consulente", Params) +
                                             Params.Xml + Pagina(Response, Params));
}

template <class TBase> void TComMensagensABRASF<TBase>::TratarRetornoComLista(TNFSeConsultaNFSeResponse &Response)
{
    FAOwner.NotasFiscais.Clear();
    this->LerResposta(Response, [&](TXmlNode raiz) { LerListaNfse(raiz, Response, true); });
}

template <class TBase>
void TComMensagensABRASF<TBase>::TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response)
{
    TratarRetornoComLista(Response);
}

template <class TBase>
void TComMensagensABRASF<TBase>::TratarRetornoConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response)
{
    TratarRetornoComLista(Response);
}

template <class TBase>
void TComMensagensABRASF<TBase>::TratarRetornoConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response)
{
    TratarRetornoComLista(Response);
}

// ---------------------------------------------------------------- cancellation

template <class TBase> void TComMensagensABRASF<TBase>::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    const TConfigGeral &c = ConfigGeral;
    const struct {
        bool Exigido;
        const std::string &Valor;
        const TErroDoMotor &Erro;
    } exigencias[] = {{true, pedido.NumeroNFSe, X108},
                      {true, pedido.CodCancelamento, X109},
                      {c.CancPreencherSerieNfse, pedido.SerieNFSe, X112},
                      {c.CancPreencherMotivo, pedido.MotCancelamento, X110},
                      {c.CancPreencherCodVerificacao, pedido.CodVerificacao, X117}};
    for (const auto &exigencia : exigencias)
        if (exigencia.Exigido && exigencia.Valor.empty()) {
            Response.Erros.New(exigencia.Erro);
            return;
        }

    if (CancelarNaCidadeConfigurada)
        Response.InfCancelamento.CodMunicipio = FAOwner.Configuracoes.Geral.CodigoMunicipio();

    const TDocElement &D = ConfigMsgDados.CancelarNFSe;
    TNFSeParamsResponse Params;
    Params.TagEnvio = "CancelarNfseEnvio"; // DocElemento names the signed element here
    this->PreencherNameSpaces(D, D.xmlns, Params);
    if (!D.xmlns.empty() && NameSpaceNoPedido)
        Params.NameSpace2 =
            " xmlns" + (ConfigMsgDados.Prefixo.empty() ? "" : ":" + ConfigMsgDados.Prefixo) + "=\"" + D.xmlns + "\"";
    this->AjustarParams(tmCancelarNFSe, Response, Params);
    if (Params.IdAttr.empty()) {
        Params.IdAttr = this->AtributoIdCancelamento(this->CnpjDoEmitente(), SoNumeros(this->Emitente().InscMun),
                                                     pedido.NumeroNFSe);
    }
    if (c.CancPreencherSerieNfse)
        Params.Serie = Elemento(Params.Prefixo2 + "Serie", Aparar(pedido.SerieNFSe));
    if (c.CancPreencherMotivo)
        Params.Motivo = Elemento((NameSpaceNoPedido ? Params.Prefixo : Params.Prefixo2) + "MotivoCancelamento",
                                 Aparar(pedido.MotCancelamento));
    if (c.CancPreencherCodVerificacao)
        Params.CodigoVerificacao = Elemento(Params.Prefixo + "CodigoVerificacao", Aparar(pedido.CodVerificacao));
    this->GerarMsgDadosCancelaNFSe(Response, Params);
}

template <class TBase> void TComMensagensABRASF<TBase>::GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response,
                                                                                 TNFSeParamsResponse &Params)
{
    const std::string &P2 = Params.Prefixo2;
    const TInfCancelamento &pedido = Response.InfCancelamento;
    const std::string identificacao =
        GrupoXml(P2 + "IdentificacaoNfse",
                 Elemento(P2 + "Numero", pedido.NumeroNFSe) + Params.Serie + BlocoPrestador(tmCancelarNFSe, P2) +
                     Elemento(P2 + "CodigoMunicipio", std::to_string(pedido.CodMunicipio)) + Params.CodigoVerificacao);
    const std::string inf =
        GrupoXml(P2 + "InfPedidoCancelamento",
                 identificacao + Elemento(P2 + "CodigoCancelamento", pedido.CodCancelamento) + Params.Motivo,
                 Params.IdAttr + Params.NameSpace2);
    Response.ArquivoEnvio = GrupoXml(Params.Prefixo + Params.TagEnvio, GrupoXml(P2 + "Pedido", inf), Params.NameSpace);
}

template <class TBase> void TComMensagensABRASF<TBase>::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    this->LerResposta(Response, [&](TXmlNode raiz) {
        TXmlNode retorno;
        for (const char *nome : {"RetCancelamento", "tcRetCancelamento", "RetornoCancelamento", "Cancelamento"})
            if (!retorno)
                retorno = Filho(raiz, nome);
        if (retorno)
            this->ProcessarMensagemErros(retorno, Response);
        else if (Filho(raiz, {"NfseCancelamento", "Sucesso"})) // a date alone may be that of a refusal
            retorno = raiz;
        else {
            Response.Erros.New(X209);
            return;
        }
        const TXmlNode grupo = FilhoOuProprio(retorno, "NfseCancelamento");

        TRetCancelamento &r = Response.RetCancelamento;
        r.DataHora = DataDoCancelamento(grupo);
        r.Situacao = r.DataHora.Vazia() ? "" : "Cancelado";
        r.Sucesso = r.DataHora.Vazia() ? "" : "Sim";

        // What was asked for, when the answer repeats it.
        const TXmlNode confirmacao = AcharConfirmacao(grupo);
        const TXmlNode pedido = Filho(confirmacao, {"Pedido", "PedidoCancelamento"});
        const TXmlNode inf = Filho(pedido ? pedido : confirmacao, "InfPedidoCancelamento");
        const TXmlNode id = Filho(inf, "IdentificacaoNfse");
        const auto texto = [](TXmlNode no, const char *nome) {
            return LerConteudoTipado(Filho(no, nome), tcStr).Texto();
        };
        r.Pedido.InfID.ID = IdDoElemento(inf);
        r.Pedido.CodigoCancelamento = texto(inf, "CodigoCancelamento");
        r.Pedido.IdentificacaoNfse.Numero = texto(id, "Numero");
        for (const TXmlNode onde : {Filho(id, "CpfCnpj"), id})
            for (const char *nome : {"Cnpj", "Cpf"})
                if (r.Pedido.IdentificacaoNfse.Cnpj.empty())
                    r.Pedido.IdentificacaoNfse.Cnpj = texto(onde, nome);
        r.Pedido.IdentificacaoNfse.InscricaoMunicipal = texto(id, "InscricaoMunicipal");
        r.Pedido.IdentificacaoNfse.CodigoMunicipio = texto(id, "CodigoMunicipio");

        if (r.DataHora.Vazia()) {
            this->ProcessarMensagemErros(Filho(confirmacao, "InfConfirmacaoCancelamento"), Response);
            Response.Erros.New(X204);
            return;
        }
        this->DarPorAceito(Response); // what else the answer says does not undo the cancellation
        SalvarComprovante(Response);
    });
}

template <class TBase> void TComMensagensABRASF<TBase>::SalvarComprovante(TNFSeCancelaNFSeResponse &Response)
{
    const std::string &envio = Response.ArquivoEnvio;
    std::string atributos;
    if (const std::size_t raiz = envio.find("CancelarNfseEnvio"); raiz != std::string::npos) {
        const std::size_t inicio = raiz + std::string_view("CancelarNfseEnvio").size();
        atributos = Aparar(envio.substr(inicio, envio.find('>', inicio) - inicio));
    }
    std::string confirmacao;
    for (const std::string &tag : {TagDaConfirmacao(), std::string("DataHora"), std::string("DataHoraCancelamento")})
        if (confirmacao.empty())
            confirmacao = ConteudoDoElemento(Response.ArquivoRetorno, tag, true, true, true);

    std::string id = Response.RetCancelamento.Pedido.InfID.ID;
    if (id.empty())
        id = ObterIdElemento(envio, "InfPedidoCancelamento", ConfigGeral.Identificador);
    if (id.empty())
        id = this->ConfigGeral.PrefixoIdCancelamento + Response.InfCancelamento.NumeroNFSe;
    GuardarComprovante(Response, id,
                       "<Cancelamento " + atributos + ">" +
                           this->DocumentoSemSegredos(ConteudoDoElemento(envio, "Pedido", true, true, true)) +
                           confirmacao + "</Cancelamento>");
}

template <class TBase> void TComMensagensABRASF<TBase>::GuardarComprovante(TNFSeWebserviceResponse &Response,
                                                                           const std::string &id,
                                                                           const std::string &xml)
{
    try {
        Response.PathNome = this->SalvarCancelamento(id + "-procCancNFSe", xml);
    } catch (const std::exception &e) {
        Response.Alertas.New("", std::string("O comprovante do cancelamento não pôde ser gravado: ") + e.what());
    }
}

// ---------------------------------------------------------------- substitution

template <class TBase> void TComMensagensABRASF<TBase>::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    this->PrepararSubstituicao(Response);
}

template <class TBase> void TComMensagensABRASF<TBase>::GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response,
                                                                                   TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = GrupoXml(
        Params.Prefixo + Params.TagEnvio,
        GrupoXml(Params.Prefixo + "SubstituicaoNfse", Response.PedCanc + Params.Xml, Params.IdAttr), Params.NameSpace);
}

template <class TBase>
std::string TComMensagensABRASF<TBase>::LerNumeroNfseSubstituicao(TXmlNode grupo, TNFSeSubstituiNFSeResponse &Response)
{
    const std::vector<TXmlNode> notas = ListarCompNfse(grupo);
    if (notas.empty() || !CarregarNFSeRetornoLote(notas.front(), Response)) {
        Response.Erros.New(X203);
        return {};
    }
    return Response.NumeroNota;
}

template <class TBase> void TComMensagensABRASF<TBase>::TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    this->LerResposta(Response, [&](TXmlNode raiz) {
        const TXmlNode retorno = Filho(raiz, "RetSubstituicao");
        if (!retorno) {
            Response.Erros.New(X205);
            return;
        }
        this->ProcessarMensagemErros(retorno, Response);

        // The new invoice first: it counts, whatever the answer says of the old one.
        std::string nova;
        if (const TXmlNode grupo = Filho(retorno, "NfseSubstituidora"))
            nova = LerNumeroNfseSubstituicao(grupo, Response);
        else
            Response.Erros.New(X207);
        if (const TXmlNode grupo = Filho(retorno, "NfseSubstituida"))
            Response.NumNotaSubstituida = LerNumeroNfseSubstituicao(grupo, Response);
        else
            Response.Erros.New(X206);
        Response.NumNotaSubstituidora = nova;
        if (!nova.empty())
            this->DarPorAceito(Response); // issued, whatever else the answer lacks
    });
}

#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

#include <algorithm>

void TNFSeProviderABRASFv1::Configuracao()
{
    TComMensagensABRASF::Configuracao();
    FpFormatoDataRecebimento = FpFormatoDataEmissao = FpFormatoDataHora = tcDatHor;
    NameSpaceNoPedido = false;

    ConfigGeral.Layout = loABRASF;
    ConfigGeral.ModoEnvio = meLoteAssincrono;
    ConfigGeral.ConsultaSitLote = true;
    ConfigGeral.ConsultaPorFaixa = false;
    ConfigGeral.MotivoPelaNatureza = true;
    TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
    servicos.EnviarLoteAssincrono = servicos.ConsultarSituacao = servicos.ConsultarLote = true;
    servicos.ConsultarRps = servicos.ConsultarNfse = servicos.CancelarNfse = true;

    SetXmlNameSpace(NS_ABRASF_V1_XSD);
    DefinirVersao("1.00");
    ConfigMsgDados.ConsultarNFSePorFaixa.InfElemento.clear();
    ConfigMsgDados.ConsultarNFSePorFaixa.DocElemento = "ConsultarNfseEnvio";
}

std::string TNFSeProviderABRASFv1::BlocoPrestador(TMetodo, const std::string &P2) const
{
    return GrupoXml(P2 + "Cnpj", CnpjDoEmitente()) + GetInscMunic(Emitente().InscMun, P2);
}

// ---------------------------------------------------------------- answers

void TNFSeProviderABRASFv1::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    const std::string &tagMensagem = ConfigMsgDados.MensagemDaLista;
    const std::size_t antes = Response.Erros.Count();
    const auto ler = [&](TXmlNode lista) {
        for (const std::string &tag : {tagMensagem, std::string("tcMensagemRetorno")})
            if (!Filhos(lista, tag).empty()) {
                LerMensagens(lista, Response, tag);
                return;
            }
        if (lista != raiz)
            LerMensagens(lista, Response, tagMensagem); // the list itself is the message
    };
    const TXmlNode lista = Filho(raiz, ConfigMsgDados.ListaDeMensagens),
                   doLote = Filho(raiz, "ListaMensagemRetornoLote");
    if (lista || doLote) {
        ler(lista);
        ler(doLote);
    } else {
        ler(FilhoOuProprio(raiz, "Listamensagemretorno"));
    }

    auto &erros = Response.Erros.Items;
    for (std::size_t i = antes; i < erros.size();) {
        const auto item = erros.begin() + static_cast<std::ptrdiff_t>(i);
        const bool repetido = std::any_of(erros.begin(), item, [&](const TNFSeEventoCollectionItem &e) {
            return e.Codigo == item->Codigo && e.Descricao == item->Descricao && e.Correcao == item->Correcao &&
                   e.NumeroRps == item->NumeroRps;
        });
        if (repetido)
            erros.erase(item);
        else
            ++i;
    }
}

bool TNFSeProviderABRASFv1::VerificarAlerta(const std::string &, const std::string &, const std::string &) const
{
    return false;
}

bool TNFSeProviderABRASFv1::VerificarErro(const std::string &, const std::string &mensagem, const std::string &) const
{
    return !mensagem.empty();
}

int TNFSeProviderABRASFv1::LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada,
                                        const TErroDoMotor &semLista)
{
    // The messages say already why there is no invoice.
    if (Response.Erros.Count() > 0 && ListarCompNfse(no).empty())
        return 0;
    return TComMensagensABRASF::LerListaNfse(no, Response, listaEsvaziada, semLista);
}

// ---------------------------------------------------------------- emission

void TNFSeProviderABRASFv1::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    const TmodoEnvio modo = Response.ModoEnvio;
    if (modo == ModoDireto) {
        const bool unitario = modo == meUnitario;
        PrepararEmissaoDireta(Response, unitario ? ConfigMsgDados.GerarNFSe : ConfigMsgDados.LoteRpsSincrono,
                              !unitario || LoteNoModoUnitario);
        return;
    }
    if (modo == meLoteSincrono || modo == meUnitario || modo == meTeste)
        Response.Erros.New(X001);
    TComMensagensABRASF::PrepararEmitir(Response);
}

void TNFSeProviderABRASFv1::PrepararEmissaoDireta(TNFSeEmiteResponse &Response, const TDocElement &D, bool lote)
{
    if (!ConferirQuantidade(Response))
        return;
    TNFSeParamsResponse Params = NovosParams(tmGerar, Response, D);
    if (!lote)
        Params.TagEnvio = "GerarNfseEnvio"; // D names the element that is signed
    Params.Xml = MontarListaRps(AssinaRps(Response.ModoEnvio));
    CompletarParamsDoLote(Response, Params);
    Response.ArquivoEnvio =
        GrupoXml(Params.Prefixo + Params.TagEnvio, lote ? GerarLote(Response, Params) : Params.Xml, Params.NameSpace);
}

// ---------------------------------------------------------------- situation and batch

void TNFSeProviderABRASFv1::PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response)
{
    if (Response.Protocolo.empty()) {
        Response.Erros.New(X101);
        return;
    }
    TNFSeParamsResponse Params = NovosParams(tmConsultarSituacao, Response, ConfigMsgDados.ConsultarSituacao);
    GerarMsgDadosConsultaSituacao(Response, Params);
}

void TNFSeProviderABRASFv1::GerarMsgDadosConsultaSituacao(TNFSeConsultaSituacaoResponse &Response,
                                                          TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmConsultarSituacao, "Prestador", Params) +
                                             FilhoDaRaiz(Params, "Protocolo", ValorXml(Response.Protocolo)));
}

void TNFSeProviderABRASFv1::TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response)
{
    LerResposta(Response, [&](TXmlNode raiz) { LerSituacao(raiz, Response); });
}

void TNFSeProviderABRASFv1::LerSituacao(TXmlNode no, TNFSeConsultaSituacaoResponse &Response)
{
    if (const std::string lote = LerConteudoTipado(Filho(no, "NumeroLote"), tcStr); !lote.empty())
        Response.NumeroLote = lote;
    Response.Situacao = LerConteudoTipado(Filho(no, "Situacao"), tcStr).Texto();
    DescreverSituacao(Response);
}

void TNFSeProviderABRASFv1::TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    TComMensagensABRASF::TratarRetornoConsultaLoteRps(Response);
    if (Response.Erros.Count() > 0 && Response.Resumos.Count() == 0)
        Response.Situacao = "3";
}

// ---------------------------------------------------------------- queries

void TNFSeProviderABRASFv1::PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
    Response.Metodo = pedido.tpConsulta == tcPorFaixa          ? tmConsultarNFSePorFaixa
                      : pedido.tpConsulta == tcServicoPrestado ? tmConsultarNFSeServicoPrestado
                      : pedido.tpConsulta == tcServicoTomado   ? tmConsultarNFSeServicoTomado
                      : pedido.tpConsulta == tcPorChave        ? tmConsultarNFSePorChave
                                                               : tmConsultarNFSe;
    if (pedido.tpConsulta != tcPorNumero && pedido.tpConsulta != tcPorPeriodo) {
        Response.Erros.New(X001);
        return;
    }
    TNFSeParamsResponse Params = NovosParams(tmConsultarNFSe, Response, ConfigMsgDados.ConsultarNFSe);
    const std::string &P = Params.Prefixo, &P2 = Params.Prefixo2;
    if (const std::string numero = SoNumeros(pedido.NumeroIniNFSe); !numero.empty())
        Params.Xml += FilhoDaRaiz(Params, "NumeroNfse", numero);
    if (!pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia())
        Params.Xml += FilhoDaRaiz(Params, "PeriodoEmissao",
                                  ElementoData(P + "DataInicial", pedido.DataInicial) +
                                      ElementoData(P + "DataFinal", pedido.DataFinal));
    if (!pedido.CNPJTomador.empty())
        Params.Xml += FilhoDaRaiz(Params, "Tomador", BlocoPessoa(pedido.CNPJTomador, pedido.IMTomador, P2));
    if (!pedido.CNPJInter.empty())
        Params.Xml += FilhoDaRaiz(Params, "IntermediarioServico",
                                  ElementoOpcional(P2 + "RazaoSocial", pedido.RazaoInter) +
                                      BlocoPessoa(pedido.CNPJInter, pedido.IMInter, P2));
    GerarMsgDadosConsultaNFSe(Response, Params);
}

void TNFSeProviderABRASFv1::GerarMsgDadosConsultaNFSe(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params)
{
    Response.ArquivoEnvio = Raiz(Params, GrupoPrestador(tmConsultarNFSe, "Prestador", Params) + Params.Xml);
}

void TNFSeProviderABRASFv1::AssinarConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    TNFSeXProvider::AssinarConsultaNFSe(Response);
}

void TNFSeProviderABRASFv1::TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response)
{
    FAOwner.NotasFiscais.Clear();
    LerResposta(Response, [&](TXmlNode raiz) {
        if (LerListaNfse(raiz, Response, true) > 0)
            Response.Situacao = "4";
    });
}

// ---------------------------------------------------------------- cancellation and substitution

void TNFSeProviderABRASFv1::GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params)
{
    const std::string &P2 = Params.Prefixo2;
    const TInfCancelamento &pedido = Response.InfCancelamento;
    const std::string identificacao = GrupoXml(
        P2 + "IdentificacaoNfse", Elemento(P2 + "Numero", pedido.NumeroNFSe) + BlocoPrestador(tmCancelarNFSe, P2) +
                                      Elemento(P2 + "CodigoMunicipio", ConfigGeral.CodIBGE));
    const std::string inf = GrupoXml(
        P2 + "InfPedidoCancelamento",
        identificacao + Elemento(P2 + "CodigoCancelamento", pedido.CodCancelamento) + Params.Motivo, Params.IdAttr);
    Response.ArquivoEnvio =
        GrupoXml(Params.Prefixo + Params.TagEnvio, FilhoDaRaiz(Params, "Pedido", inf), Params.NameSpace);
}

void TNFSeProviderABRASFv1::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    Response.Erros.New(X001);
    NaoImplementado("Preparar Substituir NFSe");
}

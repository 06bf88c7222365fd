// The public operations: one flow for all, each naming its own steps.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXWebserviceBase.h"

#include <deque>

struct TNFSeXProvider::TFluxo {
    TStatusComponenteNFSe Status;
    std::function<void()> Preparar, Assinar, TratarRetorno;
    std::function<TMetodo()> Metodo;
    std::function<std::string()> Prefixo = [] { return std::string(); };
    bool EnviaNotas = false;  // those of the list
    bool MontarCorpo = false; // the request text passes MontarCorpoEnvio
    std::function<void()> DepoisDeEnviar = [] {};
};

// On every way out status and request line are put back, and the messages lose their secrets.
class TNFSeXProvider::TGuardaDoEstado {
public:
    TGuardaDoEstado(TNFSeXProvider &provedor, TNFSeWebserviceResponse &resposta)
        : FEmCurso(provedor.FAOwner), FProvedor(provedor), FResposta(resposta), FStatus(provedor.FAOwner.Status()),
          FPath(provedor.Path), FMethod(provedor.Method), FMimeType(provedor.MimeType)
    {
        provedor.Path.clear();
        provedor.Method = "POST";
    }
    ~TGuardaDoEstado()
    {
        FProvedor.OcultarNasMensagens(FResposta);
        FProvedor.Path = FPath;
        FProvedor.Method = FMethod;
        FProvedor.MimeType = FMimeType;
        FProvedor.FAOwner.SetStatus(FStatus);
    }
    TGuardaDoEstado(const TGuardaDoEstado &) = delete;
    TGuardaDoEstado &operator=(const TGuardaDoEstado &) = delete;

private:
    TNFSeX::TOperacaoEmCurso FEmCurso;
    TNFSeXProvider &FProvedor;
    TNFSeWebserviceResponse &FResposta;
    TStatusComponenteNFSe FStatus;
    std::string FPath, FMethod, FMimeType;
};

// While it lives the list holds completed copies; then the caller has his own invoices again.
class TNFSeXProvider::TNotasCompletas {
public:
    explicit TNotasCompletas(TNFSeXProvider &provedor) : FNotas(provedor.FAOwner.NotasFiscais)
    {
        for (TNotaFiscal &nota : FNotas)
            FOriginais.push_back(std::exchange(nota.NFSe, provedor.NotaCompleta(nota.NFSe)));
    }
    ~TNotasCompletas()
    {
        auto original = FOriginais.begin();
        for (TNotaFiscal &nota : FNotas) {
            if (original == FOriginais.end())
                break;
            DevolverIdentificacao(*original, nota.NFSe);
            nota.NFSe = std::move(*original++);
        }
    }
    TNotasCompletas(const TNotasCompletas &) = delete;
    TNotasCompletas &operator=(const TNotasCompletas &) = delete;

private:
    TNotasFiscais &FNotas;
    std::deque<TNFSe> FOriginais;
};

struct TNFSeXProvider::PreservarConfiguracao::TGuardado {
    TConfigGeral Geral;
    TConfigMsgDados MsgDados;
    TConfigAssinar Assinar;
    TConfigSchemas Schemas;
    TConfigWebServices WebServices;
    std::string Path, Method, MimeType;
};

TNFSeXProvider::PreservarConfiguracao::PreservarConfiguracao(TNFSeXProvider &provedor)
    : FProvedor(provedor),
      FGuardado(new TGuardado{provedor.ConfigGeral, provedor.ConfigMsgDados, provedor.ConfigAssinar,
                              provedor.ConfigSchemas, provedor.ConfigWebServices, provedor.Path, provedor.Method,
                              provedor.MimeType})
{
}

TNFSeXProvider::PreservarConfiguracao::~PreservarConfiguracao()
{
    FProvedor.ConfigGeral = std::move(FGuardado->Geral);
    FProvedor.ConfigMsgDados = std::move(FGuardado->MsgDados);
    FProvedor.ConfigAssinar = std::move(FGuardado->Assinar);
    FProvedor.ConfigSchemas = std::move(FGuardado->Schemas);
    FProvedor.ConfigWebServices = std::move(FGuardado->WebServices);
    FProvedor.Path = std::move(FGuardado->Path);
    FProvedor.Method = std::move(FGuardado->Method);
    FProvedor.MimeType = std::move(FGuardado->MimeType);
}

// Prepared, signed, validated; false when the response has errors and nothing may be sent.
bool TNFSeXProvider::PrepararEnvio(TNFSeWebserviceResponse &Response, const TFluxo &fluxo)
{
    Response.Sucesso = false;
    Response.Erros.Clear();
    Response.Alertas.Clear();
    Response.Resumos.Clear();
    FAOwner.SetStatus(fluxo.Status);

    const auto semErros = [&] { return Response.Erros.Count() == 0; };
    if (FSemXMLNameSpace) {
        Response.Erros.New(X999, FaltaNaTabela("XMLNameSpace"));
    } else if (fluxo.EnviaNotas) {
        const TNotasCompletas completas(*this);
        fluxo.Preparar();
        if (semErros())
            ConferirNotas(Response);
    } else {
        fluxo.Preparar();
    }
    if (semErros())
        fluxo.Assinar();
    if (semErros())
        ValidarSchema(Response, fluxo.Metodo());
    if (semErros() && fluxo.MontarCorpo)
        Response.ArquivoEnvio = MontarCorpoEnvio(Response.ArquivoEnvio, fluxo.Metodo());
    return semErros();
}

void TNFSeXProvider::ExecutarFluxo(TNFSeWebserviceResponse &Response, const TFluxo &fluxo)
{
    const TGuardaDoEstado guarda(*this, Response);
    if (!PrepararEnvio(Response, fluxo))
        return;
    try {
        Response.ArquivoRetorno = Transmitir(Response, fluxo.Metodo(), Response.ArquivoEnvio, fluxo.Prefixo());
        Response.Sucesso = true;
    } catch (const std::exception &e) {
        Response.Erros.New(X999, e.what());
        return;
    }
    fluxo.DepoisDeEnviar();
    FAOwner.SetStatus(stNFSeAguardaProcesso);
    // Answer steps ask whether the service has said anything: the program's own remarks, such as a schema that is not
    // there, stand aside meanwhile.
    TNFSeEventoCollection proprios;
    std::swap(proprios, Response.Alertas);
    const TMetodo metodo = fluxo.Metodo();
    Response.Leitura = {.NotasAntes = FAOwner.NotasFiscais.Count(),
                        .LotePedido = Response.NumeroLote,
                        .RpsPedido = Response.NumeroRps,
                        .SeriePedida = Response.SerieRps};
    try {
        fluxo.TratarRetorno();
        AceitarNotas(Response);
        ExigirResultado(Response, metodo);
        AnotarNaLista(Response);
    } catch (const std::exception &e) {
        Response.Erros.New(X999, e.what());
    }
    for (const TNFSeEventoCollectionItem &alerta : proprios)
        Response.Alertas.New(alerta.Codigo, alerta.Descricao, alerta.Correcao);
    Response.Sucesso = Response.Erros.Count() == 0;
}

std::string TNFSeXProvider::Transmitir(TNFSeWebserviceResponse &Response, TMetodo metodo, const std::string &mensagem,
                                       const std::string &prefixo)
{
    // Outside an operation nobody else would end the busy status.
    struct TVoltarAoRepouso {
        TNFSeX &Componente;
        const bool Repousava = Componente.Status() == stNFSeIdle;
        ~TVoltarAoRepouso()
        {
            if (Repousava)
                Componente.SetStatus(stNFSeIdle);
        }
    } const voltar{FAOwner};
    if (metodo != tmConsultarLinkNFSe)
        FAOwner.SetStatus(stNFSeEnvioWebService);
    const std::unique_ptr<TNFSeXWebservice> cliente = CriarClienteWeb(metodo);
    cliente->Prefixo = prefixo;

    // Also after a failure: it is then that the details are asked for.
    const auto copiarDetalhes = [&] {
        Response.EnvelopeEnvio = SemSegredos(cliente->FPEnvio);
        Response.EnvelopeRetorno = SemSegredos(cliente->RetornoVisivel(cliente->FPRetorno));
        if (metodo == tmGerar)
            Response.HtmlRetorno = cliente->HtmlRetorno;
        Response.ReqUrl = SemSegredos(cliente->FPURL);
        Response.ReqMethod = cliente->FPMethod;
        Response.ReqHeaders = SemSegredos(cliente->ReqHeaders);
        Response.ReqContentType = cliente->FPMimeType;
        Response.ReqContent = Response.EnvelopeEnvio;
        Response.ReqContentLength = static_cast<std::int64_t>(cliente->FPEnvio.size());
        Response.RespHeaders = SemSegredos(cliente->RespHeaders);
        Response.RespStatusCode = cliente->RespStatusCode;
        Response.RespContent = Response.EnvelopeRetorno;
        Response.RespContentLength = static_cast<std::int64_t>(cliente->FPRetorno.size());
        Response.RespTime = cliente->RespTime;
        Response.InternalErrorCode = cliente->InternalErrorCode;
    };
    try {
        std::string retorno = cliente->Chamar(metodo, ConfigMsgDados.DadosCabecalho, mensagem);
        copiarDetalhes();
        return retorno;
    } catch (...) {
        copiarDetalhes();
        throw;
    }
}

// ---------------------------------------------------------------- operations

TNFSeXProvider::TFluxo TNFSeXProvider::FluxoDaEmissao()
{
    TNFSeEmiteResponse &R = FAOwner.WebService.Emite;
    if (R.ModoEnvio == meAutomatico)
        R.ModoEnvio = ConfigGeral.ModoEnvio;
    R.MinRps = ConfigGeral.NumMinRpsEnviar;
    R.MaxRps = R.ModoEnvio == meUnitario ? ConfigGeral.NumMaxRpsGerar : ConfigGeral.NumMaxRpsEnviar;
    return {.Status = stNFSeRecepcao,
            .Preparar = [this, &R] { PrepararEmitir(R); },
            .Assinar = [this, &R] { AssinarEmitir(R); },
            .TratarRetorno = [this, &R] { TratarRetornoEmitir(R); },
            .Metodo =
                [&R] {
                    switch (R.ModoEnvio) {
                    case meLoteAssincrono:
                        return tmRecepcionar;
                    case meLoteSincrono:
                        return tmRecepcionarSincrono;
                    case meTeste:
                        return tmTeste;
                    default:
                        return tmGerar;
                    }
                },
            .Prefixo = [&R] { return R.NumeroLote; },
            .EnviaNotas = true,
            .MontarCorpo = true};
}

void TNFSeXProvider::Emite() { ExecutarFluxo(FAOwner.WebService.Emite, FluxoDaEmissao()); }

void TNFSeXProvider::GeraLote()
{
    TNFSeEmiteResponse &R = FAOwner.WebService.Emite;
    const TGuardaDoEstado guarda(*this, R);
    if (!PrepararEnvio(R, FluxoDaEmissao()))
        return;
    R.NomeArq =
        JuntarCaminho(FAOwner.Configuracoes.Arquivos.PathSalvar, NomeDeArquivoSeguro(R.NumeroLote) + "-env-lot.xml");
    GravarArquivo(R.NomeArq, ParaBytes(R.ArquivoEnvio));
    R.Sucesso = true;
}

void TNFSeXProvider::ConsultaSituacao()
{
    TNFSeConsultaSituacaoResponse &R = FAOwner.WebService.ConsultaSituacao;
    ExecutarFluxo(R, {.Status = stNFSeConsultaSituacao,
                      .Preparar = [&] { PrepararConsultaSituacao(R); },
                      .Assinar = [&] { AssinarConsultaSituacao(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultaSituacao(R); },
                      .Metodo = [] { return tmConsultarSituacao; },
                      .Prefixo = [&] { return R.Protocolo; }});
}

void TNFSeXProvider::ConsultaLoteRps()
{
    TNFSeConsultaLoteRpsResponse &R = FAOwner.WebService.ConsultaLoteRps;
    ExecutarFluxo(R, {.Status = stNFSeConsulta,
                      .Preparar = [&] { PrepararConsultaLoteRps(R); },
                      .Assinar = [&] { AssinarConsultaLoteRps(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultaLoteRps(R); },
                      .Metodo = [] { return tmConsultarLote; },
                      .Prefixo = [&] { return R.Protocolo; }});
}

void TNFSeXProvider::ConsultaNFSeporRps()
{
    TNFSeConsultaNFSeporRpsResponse &R = FAOwner.WebService.ConsultaNFSeporRps;
    ExecutarFluxo(R, {.Status = stNFSeConsulta,
                      .Preparar = [&] { PrepararConsultaNFSeporRps(R); },
                      .Assinar = [&] { AssinarConsultaNFSeporRps(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultaNFSeporRps(R); },
                      .Metodo = [] { return tmConsultarNFSePorRps; },
                      .Prefixo = [&] { return R.NumeroRps + R.SerieRps; }});
}

void TNFSeXProvider::ConsultaNFSe()
{
    TNFSeConsultaNFSeResponse &R = FAOwner.WebService.ConsultaNFSe;
    const TInfConsultaNFSe &pedido = R.InfConsultaNFSe;
    ExecutarFluxo(R, {.Status = stNFSeConsulta,
                      .Preparar = [&] { PrepararConsultaNFSe(R); },
                      .Assinar = [&] { AssinarConsultaNFSe(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultaNFSe(R); },
                      .Metodo = [&] { return R.Metodo; },
                      .Prefixo =
                          [&] {
                              if (!pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia())
                                  return DataParaTexto(pedido.DataInicial, "yyyymmdd") +
                                         DataParaTexto(pedido.DataFinal, "yyyymmdd");
                              return ZerosAEsquerda(pedido.NumeroIniNFSe, 15) +
                                     ZerosAEsquerda(pedido.NumeroFinNFSe, 15) + ZerosAEsquerda(pedido.Pagina, 6);
                          },
                      .DepoisDeEnviar =
                          [&] {
                              TtpConsulta &tipo = R.InfConsultaNFSe.tpConsulta;
                              switch (R.Metodo) {
                              case tmConsultarNFSePorFaixa:
                                  tipo = tcPorFaixa;
                                  break;
                              case tmConsultarNFSeServicoPrestado:
                                  tipo = tcServicoPrestado;
                                  break;
                              case tmConsultarNFSeServicoTomado:
                                  tipo = tcServicoTomado;
                                  break;
                              case tmConsultarNFSePorChave:
                                  tipo = tcPorChave;
                                  break;
                              default:
                                  tipo = tcPorNumero;
                              }
                          }});
}

void TNFSeXProvider::ConsultaLinkNFSe()
{
    TNFSeConsultaLinkNFSeResponse &R = FAOwner.WebService.ConsultaLinkNFSe;
    ExecutarFluxo(R, {.Status = stNFSeConsulta,
                      .Preparar = [&] { PrepararConsultaLinkNFSe(R); },
                      .Assinar = [&] { AssinarConsultaLinkNFSe(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultaLinkNFSe(R); },
                      .Metodo = [&] { return R.Metodo; },
                      .Prefixo = [&] { return R.Protocolo; }});
}

void TNFSeXProvider::CancelaNFSe()
{
    TNFSeCancelaNFSeResponse &R = FAOwner.WebService.CancelaNFSe;
    ExecutarFluxo(R, {.Status = stNFSeCancelamento,
                      .Preparar = [&] { PrepararCancelaNFSe(R); },
                      .Assinar = [&] { AssinarCancelaNFSe(R); },
                      .TratarRetorno = [&] { TratarRetornoCancelaNFSe(R); },
                      .Metodo = [] { return tmCancelarNFSe; },
                      .Prefixo =
                          [&] {
                              const TInfCancelamento &pedido = R.InfCancelamento;
                              return pedido.NumeroNFSe.empty() ? pedido.ChaveNFSe : pedido.NumeroNFSe;
                          }});
}

void TNFSeXProvider::SubstituiNFSe()
{
    TNFSeSubstituiNFSeResponse &R = FAOwner.WebService.SubstituiNFSe;
    R.PedCanc.clear();
    R.Erros.Clear();
    {
        // The request to cancel the old invoice goes inside the substitution.
        const TGuardaDoEstado guarda(*this, R);
        FAOwner.SetStatus(stNFSeSubstituicao);
        TNFSeCancelaNFSeResponse cancela;
        cancela.InfCancelamento = R.InfCancelamento;
        PrepararCancelaNFSe(cancela);
        if (cancela.Erros.Count() == 0)
            AssinarCancelaNFSe(cancela);
        if (cancela.Erros.Count() > 0) {
            R.Sucesso = false;
            R.Erros = cancela.Erros;
            return;
        }
        R.PedCanc = ConteudoDoElemento(cancela.ArquivoEnvio, "CancelarNfseEnvio", false, true);
    }
    ExecutarFluxo(R, {.Status = stNFSeSubstituicao,
                      .Preparar = [&] { PrepararSubstituiNFSe(R); },
                      .Assinar = [&] { AssinarSubstituiNFSe(R); },
                      .TratarRetorno = [&] { TratarRetornoSubstituiNFSe(R); },
                      .Metodo = [] { return tmSubstituirNFSe; },
                      .Prefixo = [&] { return R.InfCancelamento.NumeroNFSe; },
                      .EnviaNotas = true});
}

void TNFSeXProvider::GerarToken()
{
    TNFSeGerarTokenResponse &R = FAOwner.WebService.GerarToken;
    ExecutarFluxo(R, {.Status = stNFSeGerarToken,
                      .Preparar = [&] { PrepararGerarToken(R); },
                      .Assinar = [&] { AssinarGerarToken(R); },
                      .TratarRetorno = [&] { TratarRetornoGerarToken(R); },
                      .Metodo = [] { return tmGerarToken; }});
}

void TNFSeXProvider::EnviarEvento()
{
    TNFSeEnviarEventoResponse &R = FAOwner.WebService.EnviarEvento;
    ExecutarFluxo(R, {.Status = stNFSeGerarToken,
                      .Preparar = [&] { PrepararEnviarEvento(R); },
                      .Assinar = [&] { AssinarEnviarEvento(R); },
                      .TratarRetorno = [&] { TratarRetornoEnviarEvento(R); },
                      .Metodo = [] { return tmEnviarEvento; },
                      .Prefixo = [&] { return R.InfEvento.pedRegEvento.ID; },
                      .MontarCorpo = true});
}

void TNFSeXProvider::ConsultarEvento()
{
    TNFSeConsultarEventoResponse &R = FAOwner.WebService.ConsultarEvento;
    ExecutarFluxo(R, {.Status = stNFSeConsultarEvento,
                      .Preparar = [&] { PrepararConsultarEvento(R); },
                      .Assinar = [&] { AssinarConsultarEvento(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultarEvento(R); },
                      .Metodo = [] { return tmConsultarEvento; },
                      .Prefixo = [&] { return R.ChaveNFSe; }});
}

void TNFSeXProvider::ConsultarDFe()
{
    TNFSeConsultarDFeResponse &R = FAOwner.WebService.ConsultarDFe;
    ExecutarFluxo(R, {.Status = stNFSeConsultarDFe,
                      .Preparar = [&] { PrepararConsultarDFe(R); },
                      .Assinar = [&] { AssinarConsultarDFe(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultarDFe(R); },
                      .Metodo = [] { return tmConsultarDFe; },
                      .Prefixo = [&] { return R.ChaveNFSe; }});
}

void TNFSeXProvider::ConsultarParam()
{
    TNFSeConsultarParamResponse &R = FAOwner.WebService.ConsultarParam;
    ExecutarFluxo(R, {.Status = stNFSeConsultarParam,
                      .Preparar = [&] { PrepararConsultarParam(R); },
                      .Assinar = [&] { AssinarConsultarParam(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultarParam(R); },
                      .Metodo = [] { return tmConsultarParam; },
                      .Prefixo =
                          [&] {
                              return std::to_string(R.CodigoMunicipio) + "-" +
                                     std::to_string(static_cast<int>(R.tpParamMunic));
                          }});
}

void TNFSeXProvider::ConsultarSeqRps()
{
    TNFSeConsultarSeqRpsResponse &R = FAOwner.WebService.ConsultarSeqRps;
    ExecutarFluxo(R, {.Status = stNFSeConsultarSeqRps,
                      .Preparar = [&] { PrepararConsultarSeqRps(R); },
                      .Assinar = [&] { AssinarConsultarSeqRps(R); },
                      .TratarRetorno = [&] { TratarRetornoConsultarSeqRps(R); },
                      .Metodo = [] { return tmConsultarSeqRps; }});
}

void TNFSeXProvider::ObterDANFSE()
{
    TNFSeObterDANFSEResponse &R = FAOwner.WebService.ObterDANFSE;
    ExecutarFluxo(R, {.Status = stNFSEObterDANFSE,
                      .Preparar = [&] { PrepararObterDANFSE(R); },
                      .Assinar = [&] { AssinarObterDANFSE(R); },
                      .TratarRetorno = [&] { TratarRetornoObterDANFSE(R); },
                      .Metodo = [] { return tmObterDANFSE; }});
}

#include "dfe/DFeSSL.h"

#include <algorithm>
#include <chrono>
#include <mutex>

namespace {

std::timed_mutex TravaDeEnvio;
thread_local bool Enviando = false;

} // namespace

void TDFeSSLHttpClass::THeaderReq::AddHeader(const std::string &nome, const std::string &valor)
{
    std::erase_if(Linhas, [&](const auto &linha) { return linha.first == nome; });
    Linhas.emplace_back(nome, valor);
}

void TDFeSSLHttpClass::Clear()
{
    URL.clear();
    Method = "POST";
    MimeType.clear();
    SoapAction.clear();
    UseCertificate = true;
    HeaderReq.Linhas.clear();
    DataReq.clear();
    DataResp.clear();
    HeaderResp.clear();
    HTTPResultCode = 0;
    InternalErrorCode = 0;
    RespTime = 0;
}

void TDFeSSLHttpClass::Execute()
{
    DataResp.clear();
    HeaderResp.clear();
    HTTPResultCode = 0;
    InternalErrorCode = 0;
    RespTime = 0;

    THttpPedido pedido;
    pedido.URL = URL;
    pedido.Metodo = Method;
    pedido.Cabecalhos = HeaderReq.Linhas;
    pedido.TipoConteudo = MimeType;
    if (!SoapAction.empty()) {
        const bool comAspas = SoapAction.front() == '"';
        pedido.Cabecalhos.emplace_back("SOAPAction", comAspas ? SoapAction : "\"" + SoapAction + "\"");
    }
    if (Method == "POST") {
        pedido.Corpo = DataReq;
    }
    try {
        THttpResposta resposta = FSSL.Enviar(std::move(pedido), UseCertificate);
        DataResp = std::move(resposta.Corpo);
        HeaderResp = std::move(resposta.Cabecalhos);
        HTTPResultCode = resposta.Status;
        RespTime = resposta.Duracao;
    } catch (const EHttpFalha &e) {
        InternalErrorCode = e.Codigo;
        throw;
    } catch (const EDFeExceptionTimeOut &) {
        InternalErrorCode = ErroTimeOut;
        throw;
    }
}

TDFeSSL::TDFeSSL(const TConfiguracoes &configuracoes) : FConfiguracoes(configuracoes) {}

TDFeSSL::~TDFeSSL() = default;

bool TDFeSSL::TemCertificado() const
{
    const TCertificadosConf &conf = FConfiguracoes.Certificados;
    return !conf.ArquivoPFX.empty() || !NormalizarNumeroSerie(conf.NumeroSerie).empty();
}

std::shared_ptr<const TDFeCertificado> TDFeSSL::Certificado() const
{
    if (!FCertificado || !(FConfCarregada == FConfiguracoes.Certificados)) {
        FCertificado.reset();
        FCertificado = CarregarCertificado(FConfiguracoes.Certificados, AoPedirSenha);
        FConfCarregada = FConfiguracoes.Certificados;
    }
    return FCertificado;
}

void TDFeSSL::VerificarValidade() const
{
    if (!FConfiguracoes.WebServices.VerificarValidade) {
        return;
    }
    const std::shared_ptr<const TDFeCertificado> certificado = Certificado();
    if (certificado->Vencido()) {
        throw EDFeException("Data de Validade do Certificado já expirou: " +
                            DataParaTexto(certificado->DataVencimento(), "dd/mm/yyyy") + " (número de série " +
                            certificado->NumeroSerie() + ")");
    }
}

THttpResposta TDFeSSL::Enviar(THttpPedido pedido, bool comCertificado)
{
    const TWebServicesConf &conf = FConfiguracoes.WebServices;
    pedido.TimeOut = conf.TimeOut;
    pedido.Proxy = conf.Proxy;
    pedido.SSLType = SSLType;
    pedido.PastaCertificados = FConfiguracoes.Certificados.PastaCertificados;
    if (comCertificado && TemCertificado()) {
        pedido.Certificado = Certificado();
    }

    // AoEsperar lets the program's events run, and one of them could send again from within this request.
    if (Enviando) {
        throw EDFeException("Outra comunicação ainda está em andamento. Aguarde o seu término.");
    }
    std::unique_lock trava(TravaDeEnvio, std::defer_lock);
    while (!trava.try_lock_for(std::chrono::milliseconds(50))) {
        if (AoEsperar) {
            AoEsperar();
        }
    }
    struct TMarca {
        TMarca() { Enviando = true; }
        ~TMarca() { Enviando = false; }
    } marca;
    return THttp::Enviar(pedido, AoEsperar);
}

std::string TDFeSSL::HTTPGet(const std::string &url)
{
    THttpPedido pedido;
    pedido.URL = url;
    THttpResposta resposta = Enviar(std::move(pedido), false);
    if (resposta.Status >= 400) {
        throw EWinReqResp("O servidor respondeu com o erro HTTP " + std::to_string(resposta.Status) + " em " +
                          url.substr(0, url.find('?')) + ".");
    }
    return std::move(resposta.Corpo);
}

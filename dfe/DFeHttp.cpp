#include "dfe/DFeHttp.h"

#include "dfe/DFeCertificado.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include <curl/curl.h>
#include <openssl/ssl.h>

#ifndef _WIN32
#include <csignal>
#endif

namespace {

using TRelogio = std::chrono::steady_clock;

constexpr int TimeOutPadrao = 30000;

bool IgualSemCaixa(std::string_view a, std::string_view b)
{
    const auto minuscula = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [&](char x, char y) { return minuscula(x) == minuscula(y); });
}

// A line break in a value would start a header of its own.
std::string SemQuebras(std::string texto)
{
    std::erase_if(texto, [](char c) { return c == '\r' || c == '\n' || c == '\0'; });
    return texto;
}

struct TUrl {
    TUrl() : Handle(curl_url()) {}
    ~TUrl() { curl_url_cleanup(Handle); }
    TUrl(const TUrl &) = delete;
    TUrl &operator=(const TUrl &) = delete;

    std::string Parte(CURLUPart parte) const
    {
        char *texto = nullptr;
        if (curl_url_get(Handle, parte, &texto, 0) != CURLUE_OK) {
            return {};
        }
        std::string retorno = texto;
        curl_free(texto);
        return retorno;
    }

    CURLU *Handle;
};

bool EhLocal(std::string_view host)
{
    return IgualSemCaixa(host, "localhost") || host.starts_with("127.") || host == "[::1]";
}

// Read once in a run: the library would do it for each request, which takes longer than the request itself when the
// server is near. Empty where the system keeps its roots in another way; the library then loads them.
const std::vector<X509 *> &RaizesDoSistema()
{
    static const auto *const raizes = [] { // kept until the program ends
        const char *arquivo = curl_version_info(CURLVERSION_NOW)->cainfo;
        return new std::vector<X509 *>(arquivo ? LerCertificados(arquivo) : std::vector<X509 *>());
    }();
    return *raizes;
}

// The request with all it needs; it lives until the send thread has ended.
class TEnvio {
public:
    explicit TEnvio(const THttpPedido &pedido);
    ~TEnvio();
    TEnvio(const TEnvio &) = delete;
    TEnvio &operator=(const TEnvio &) = delete;

    void Executar();
    void Cancelar();
    bool EsperarFim(std::chrono::milliseconds tempo);
    [[noreturn]] void LevantarFalha() const;
    [[noreturn]] void LevantarTimeOut(int ms) const;

    CURLcode Resultado = CURLE_ABORTED_BY_CALLBACK;
    THttpResposta Resposta;

private:
    void Preparar();
    void PrepararTLS();
    void AjustarContexto(SSL_CTX *ctx);
    std::string CausaTLS() const;
    std::string Detalhe() const { return FErro[0] ? std::string(" (") + FErro + ")" : std::string(); }

    static size_t ReceberCorpo(char *dados, size_t tamanho, size_t n, void *envio);
    static size_t ReceberCabecalho(char *dados, size_t tamanho, size_t n, void *envio);
    static CURLcode AoCriarContexto(CURL *, void *ctx, void *envio);
    static int AoPedirCertificado(SSL *, void *envio);

    const THttpPedido &FPedido;
    TUrl FUrl;
    std::string FHost;
    CURL *FEasy = nullptr;
    CURLM *FMulti = nullptr;
    curl_slist *FCabecalhos = nullptr;
    char FErro[CURL_ERROR_SIZE] = {};
    bool FPediuCertificado = false;
    long FVerificacao = X509_V_OK;
    std::vector<std::string> FIlegiveis;

    std::mutex FTrava;
    std::condition_variable FAviso;
    bool FFim = false;
    bool FCancelado = false;
};

TEnvio::TEnvio(const THttpPedido &pedido) : FPedido(pedido)
{
    static const CURLcode iniciado = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (iniciado != CURLE_OK) {
        throw EHttpFalha("Não foi possível iniciar a comunicação por rede.", iniciado);
    }
    if (curl_url_set(FUrl.Handle, CURLUPART_URL, pedido.URL.c_str(), CURLU_ALLOW_SPACE | CURLU_URLENCODE) ==
        CURLUE_OK) {
        FHost = FUrl.Parte(CURLUPART_HOST);
    }
    const std::string esquema = FUrl.Parte(CURLUPART_SCHEME);
    if (FHost.empty() || (esquema != "http" && esquema != "https")) {
        // Credentials stand before "@" and behind "?".
        std::string visivel = pedido.URL.substr(0, pedido.URL.find('?'));
        visivel.erase(0, visivel.rfind('@') + 1);
        throw EHttpFalha("Endereço de servidor inválido: \"" + visivel + "\".", CURLE_URL_MALFORMAT);
    }
    FEasy = curl_easy_init();
    FMulti = curl_multi_init();
    if (!FEasy || !FMulti) {
        throw EHttpFalha("Não foi possível iniciar a comunicação por rede.", CURLE_FAILED_INIT);
    }
    Preparar();
}

TEnvio::~TEnvio()
{
    curl_easy_cleanup(FEasy);
    curl_multi_cleanup(FMulti);
    curl_slist_free_all(FCabecalhos);
}

void TEnvio::Preparar()
{
    curl_easy_setopt(FEasy, CURLOPT_CURLU, FUrl.Handle);
    curl_easy_setopt(FEasy, CURLOPT_ERRORBUFFER, FErro);
    curl_easy_setopt(FEasy, CURLOPT_NOSIGNAL, 1L);
#if LIBCURL_VERSION_NUM >= 0x075700
    curl_easy_setopt(FEasy, CURLOPT_QUICK_EXIT, 1L); // a name look-up that hangs must not hold back the cancellation
#endif
    // On a kept connection that died the library would send the request again by itself.
    curl_easy_setopt(FEasy, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(FEasy, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(FEasy, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(FEasy, CURLOPT_ACCEPT_ENCODING, "gzip, deflate");
    curl_easy_setopt(FEasy, CURLOPT_CONNECTTIMEOUT_MS, 0x7fffffffL); // the caller keeps the time

    const std::string &metodo = FPedido.Metodo;
    const bool seguro = FUrl.Parte(CURLUPART_SCHEME) == "https";
#if LIBCURL_VERSION_NUM >= 0x075500
    curl_easy_setopt(FEasy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(FEasy, CURLOPT_REDIR_PROTOCOLS_STR, seguro ? "https" : "http,https");
#else
    curl_easy_setopt(FEasy, CURLOPT_PROTOCOLS, long(CURLPROTO_HTTP | CURLPROTO_HTTPS));
    curl_easy_setopt(FEasy, CURLOPT_REDIR_PROTOCOLS, long(seguro ? CURLPROTO_HTTPS : CURLPROTO_HTTP | CURLPROTO_HTTPS));
#endif
    if (metodo == "HEAD") {
        curl_easy_setopt(FEasy, CURLOPT_NOBODY, 1L);
    } else if (!FPedido.Corpo.empty() || metodo == "POST" || metodo == "PUT" || metodo == "PATCH") {
        curl_easy_setopt(FEasy, CURLOPT_POST, 1L);
        curl_easy_setopt(FEasy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(FPedido.Corpo.size()));
        curl_easy_setopt(FEasy, CURLOPT_POSTFIELDS, FPedido.Corpo.data());
    }
    if (metodo == "GET" || metodo == "HEAD") {
        curl_easy_setopt(FEasy, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(FEasy, CURLOPT_MAXREDIRS, 5L);
    }
    if (metodo != "HEAD") {
        curl_easy_setopt(FEasy, CURLOPT_CUSTOMREQUEST, metodo.c_str());
    }

    const auto acrescentar = [this](const std::string &nome, const std::string &valor) {
        const std::string linha = valor.empty() ? nome + ";" : nome + ": " + valor;
        FCabecalhos = curl_slist_append(FCabecalhos, SemQuebras(linha).c_str());
    };
    for (const auto &[nome, valor] : FPedido.Cabecalhos) {
        acrescentar(nome, valor);
    }
    if (!FPedido.TipoConteudo.empty()) {
        acrescentar("Content-Type", FPedido.TipoConteudo);
    } else if (std::none_of(FPedido.Cabecalhos.begin(), FPedido.Cabecalhos.end(),
                            [](const auto &c) { return IgualSemCaixa(c.first, "Content-Type"); })) {
        FCabecalhos = curl_slist_append(FCabecalhos, "Content-Type:"); // no form, as the library would say
    }
    FCabecalhos = curl_slist_append(FCabecalhos, "Expect:"); // old servers never answer "100 Continue"
    curl_easy_setopt(FEasy, CURLOPT_HTTPHEADER, FCabecalhos);

    if (!FPedido.Usuario.empty()) {
        curl_easy_setopt(FEasy, CURLOPT_HTTPAUTH, long(CURLAUTH_BASIC));
        curl_easy_setopt(FEasy, CURLOPT_USERNAME, FPedido.Usuario.c_str());
        curl_easy_setopt(FEasy, CURLOPT_PASSWORD, FPedido.Senha.c_str());
    }
    if (!FPedido.Proxy.Host.empty()) {
        curl_easy_setopt(FEasy, CURLOPT_PROXY, FPedido.Proxy.Host.c_str());
        curl_easy_setopt(FEasy, CURLOPT_PROXYPORT, long(FPedido.Proxy.Porta));
        if (!FPedido.Proxy.Usuario.empty()) {
            curl_easy_setopt(FEasy, CURLOPT_PROXYAUTH, long(CURLAUTH_ANY));
            curl_easy_setopt(FEasy, CURLOPT_PROXYUSERNAME, FPedido.Proxy.Usuario.c_str());
            curl_easy_setopt(FEasy, CURLOPT_PROXYPASSWORD, FPedido.Proxy.Senha.c_str());
        }
    } else if (EhLocal(FHost)) {
        curl_easy_setopt(FEasy, CURLOPT_PROXY, ""); // the environment's proxy does not reach this computer
    }

    curl_easy_setopt(FEasy, CURLOPT_WRITEFUNCTION, &TEnvio::ReceberCorpo);
    curl_easy_setopt(FEasy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(FEasy, CURLOPT_HEADERFUNCTION, &TEnvio::ReceberCabecalho);
    curl_easy_setopt(FEasy, CURLOPT_HEADERDATA, this);
    PrepararTLS();
}

void TEnvio::PrepararTLS()
{
    long versao = CURL_SSLVERSION_TLSv1_2;
    switch (FPedido.SSLType) {
    case LT_TLSv1:
        versao = CURL_SSLVERSION_TLSv1_0;
        break;
    case LT_TLSv1_1:
        versao = CURL_SSLVERSION_TLSv1_1;
        break;
    case LT_TLSv1_2:
        versao = long(CURL_SSLVERSION_TLSv1_2) | long(CURL_SSLVERSION_MAX_TLSv1_2);
        break;
    case LT_TLSv1_3:
        versao = CURL_SSLVERSION_TLSv1_3;
        break;
    default:
        break;
    }
    curl_easy_setopt(FEasy, CURLOPT_SSLVERSION, versao);
    curl_easy_setopt(FEasy, CURLOPT_SSL_CTX_FUNCTION, &TEnvio::AoCriarContexto);
    curl_easy_setopt(FEasy, CURLOPT_SSL_CTX_DATA, this);
#ifdef _WIN32
    curl_easy_setopt(FEasy, CURLOPT_SSL_OPTIONS, long(CURLSSLOPT_NATIVE_CA));
#else
    if (!RaizesDoSistema().empty()) {
        curl_easy_setopt(FEasy, CURLOPT_CAINFO, nullptr);
        curl_easy_setopt(FEasy, CURLOPT_CAPATH, nullptr);
    }
#endif
}

CURLcode TEnvio::AoCriarContexto(CURL *, void *ctx, void *envio)
{
    try {
        static_cast<TEnvio *>(envio)->AjustarContexto(static_cast<SSL_CTX *>(ctx));
        return CURLE_OK;
    } catch (const std::exception &e) {
        const std::string_view texto = e.what();
        char *erro = static_cast<TEnvio *>(envio)->FErro;
        erro[texto.copy(erro, CURL_ERROR_SIZE - 1)] = '\0';
        return CURLE_SSL_CERTPROBLEM;
    }
}

void TEnvio::AjustarContexto(SSL_CTX *ctx)
{
    if (FPedido.SSLType == LT_TLSv1 || FPedido.SSLType == LT_TLSv1_1) {
        SSL_CTX_set_security_level(ctx, 0);
        SSL_CTX_set_options(ctx, SSL_OP_LEGACY_SERVER_CONNECT);
    }
    for (X509 *raiz : RaizesDoSistema()) {
        X509_STORE_add_cert(SSL_CTX_get_cert_store(ctx), raiz);
    }
    ConfiarNaPasta(SSL_CTX_get_cert_store(ctx), FPedido.PastaCertificados, FIlegiveis);
    SSL_CTX_set_cert_cb(ctx, &TEnvio::AoPedirCertificado, this);
    if (!FPedido.Certificado) {
        return;
    }
    if (SSL_CTX_use_certificate(ctx, FPedido.Certificado->Certificado()) != 1 ||
        SSL_CTX_use_PrivateKey(ctx, FPedido.Certificado->Chave()) != 1) {
        throw EDFeException("certificado ou chave não aceitos pela criptografia deste computador");
    }
    for (X509 *c : FPedido.Certificado->Cadeia()) {
        SSL_CTX_add1_chain_cert(ctx, c);
    }
}

int TEnvio::AoPedirCertificado(SSL *, void *envio)
{
    static_cast<TEnvio *>(envio)->FPediuCertificado = true;
    return 1;
}

size_t TEnvio::ReceberCorpo(char *dados, size_t tamanho, size_t n, void *envio)
{
    try {
        static_cast<TEnvio *>(envio)->Resposta.Corpo.append(dados, tamanho * n);
        return tamanho * n;
    } catch (const std::exception &) {
        return 0; // out of memory: the library reports a failed write
    }
}

size_t TEnvio::ReceberCabecalho(char *dados, size_t tamanho, size_t n, void *envio)
{
    try {
        THttpResposta &resposta = static_cast<TEnvio *>(envio)->Resposta;
        std::string_view linha(dados, tamanho * n);
        while (!linha.empty() && std::string_view(" \t\r\n").find(linha.back()) != linha.npos) {
            linha.remove_suffix(1);
        }
        const size_t separador = linha.find(':');
        if (linha.starts_with("HTTP/")) {
            resposta.Cabecalhos.clear(); // of an answer before a redirection
        } else if (separador != linha.npos) {
            std::string_view valor = linha.substr(separador + 1);
            valor.remove_prefix(std::min(valor.find_first_not_of(" \t"), valor.size()));
            resposta.Cabecalhos.emplace_back(linha.substr(0, separador), valor);
        }
        return tamanho * n;
    } catch (const std::exception &) {
        return 0;
    }
}

void TEnvio::Executar()
{
#ifndef _WIN32
    // Writing to a connection that the server has closed must not end the program.
    sigset_t sinais;
    sigemptyset(&sinais);
    sigaddset(&sinais, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &sinais, nullptr);
#endif
    const auto inicio = TRelogio::now();
    CURLcode resultado = CURLE_ABORTED_BY_CALLBACK;
    curl_multi_add_handle(FMulti, FEasy);
    for (int ativos = 1; ativos;) {
        if (curl_multi_perform(FMulti, &ativos) != CURLM_OK) {
            resultado = CURLE_FAILED_INIT;
            break;
        }
        {
            const std::lock_guard trava(FTrava);
            if (FCancelado) {
                break;
            }
        }
        if (ativos) {
            curl_multi_poll(FMulti, nullptr, 0, 1000, nullptr);
        }
    }
    int restam = 0;
    while (const CURLMsg *aviso = curl_multi_info_read(FMulti, &restam)) {
        if (aviso->msg == CURLMSG_DONE) {
            resultado = aviso->data.result;
        }
    }
    long status = 0;
    curl_easy_getinfo(FEasy, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(FEasy, CURLINFO_SSL_VERIFYRESULT, &FVerificacao);
    curl_multi_remove_handle(FMulti, FEasy);

    const std::lock_guard trava(FTrava);
    Resultado = resultado;
    Resposta.Status = int(status);
    Resposta.Duracao = int(std::chrono::duration_cast<std::chrono::milliseconds>(TRelogio::now() - inicio).count());
    FFim = true;
    FAviso.notify_all();
}

void TEnvio::Cancelar()
{
    {
        const std::lock_guard trava(FTrava);
        FCancelado = true;
    }
    curl_multi_wakeup(FMulti);
}

bool TEnvio::EsperarFim(std::chrono::milliseconds tempo)
{
    std::unique_lock trava(FTrava);
    return FAviso.wait_for(trava, tempo, [this] { return FFim; });
}

void TEnvio::LevantarTimeOut(int ms) const
{
    const std::string tempo = ms % 1000 ? std::to_string(ms) + " ms" : std::to_string(ms / 1000) + " s";
    throw EDFeExceptionTimeOut("O servidor " + FHost + " não respondeu em " + tempo + ".");
}

// Why a TLS connection failed, empty when it was something else.
std::string TEnvio::CausaTLS() const
{
    struct TCausa {
        std::string_view Alerta;
        const char *Texto;
    };
    static constexpr TCausa recusas[] = {
        {"certificate expired", "está vencido"},
        {"certificate revoked", "foi revogado"},
        {"unknown ca", "foi emitido por uma autoridade em que o servidor não confia"},
        {"bad certificate", "não foi aceito"},
        {"unsupported certificate", "não é do tipo que o servidor aceita"},
        {"certificate unknown", "não foi aceito"},
        {"certificate required", "não chegou ao servidor"},
        {"access denied", "não tem acesso ao serviço"},
        {"handshake failure", "ou a forma de conexão não foi aceita"},
    };
    const std::string_view erro = FErro;
    if (erro.find("alert") == erro.npos) {
        // The alert that tells the cause can get lost when the server closes at once.
        if (!FPediuCertificado || Resposta.Status != 0) {
            return {};
        }
        return "O servidor " + FHost + " encerrou a conexão sem responder. " +
               (FPedido.Certificado ? "Ele pode ter recusado o certificado digital de número de série " +
                                          FPedido.Certificado->NumeroSerie() + "."
                                    : "Ele pede um certificado digital, e nenhum foi apresentado.");
    }
    if (FPediuCertificado && !FPedido.Certificado) {
        return "O servidor " + FHost +
               " exige um certificado digital, e nenhum foi apresentado. Confira o certificado nas configurações.";
    }
    if (FPedido.Certificado) {
        for (const TCausa &c : recusas) {
            if (erro.find(c.Alerta) != erro.npos) {
                return "O servidor " + FHost + " recusou o certificado digital de número de série " +
                       FPedido.Certificado->NumeroSerie() + ": ele " + c.Texto + ".";
            }
        }
    }
    return "O servidor " + FHost + " recusou a conexão segura. Confira o protocolo TLS nas configurações.";
}

void TEnvio::LevantarFalha() const
{
    const std::string servidor = "O servidor " + FHost;
    std::string texto;
    switch (Resultado) {
    case CURLE_COULDNT_RESOLVE_HOST:
        texto = servidor + " não foi encontrado. Confira a conexão com a internet e o endereço.";
        break;
    case CURLE_COULDNT_RESOLVE_PROXY:
        texto = "O proxy " + FPedido.Proxy.Host + " não foi encontrado. Confira as configurações de rede.";
        break;
    case CURLE_COULDNT_CONNECT:
        if (!FPedido.Proxy.Host.empty()) {
            texto = "O proxy " + FPedido.Proxy.Host + " não aceita conexões. Confira as configurações de rede.";
            break;
        }
        texto = servidor + " não aceita conexões no momento. Confira a conexão com a internet e tente mais tarde.";
        break;
    case CURLE_PEER_FAILED_VERIFICATION:
        switch (FVerificacao) {
        case X509_V_OK:
        case X509_V_ERR_UNSPECIFIED: // what the library leaves when only the name is wrong
        case X509_V_ERR_HOSTNAME_MISMATCH:
        case X509_V_ERR_IP_ADDRESS_MISMATCH:
            texto = "O certificado apresentado pelo servidor " + FHost + " pertence a outro endereço.";
            break;
        case X509_V_ERR_CERT_HAS_EXPIRED:
        case X509_V_ERR_CERT_NOT_YET_VALID:
            texto = "O certificado do servidor " + FHost +
                    " está fora da validade. Confira também a data e a hora deste computador.";
            break;
        default:
            texto = "O certificado do servidor " + FHost +
                    " não é confiável. Se o endereço está certo, peça à "
                    "prefeitura o certificado da autoridade que o emitiu e grave-o (.pem ou .crt) na pasta " +
                    (FPedido.PastaCertificados.empty() ? "certificados" : FPedido.PastaCertificados) + ".";
            for (const std::string &arquivo : FIlegiveis) {
                texto += " O arquivo " + arquivo + " dessa pasta não pôde ser lido.";
            }
        }
        break;
    case CURLE_SSL_CERTPROBLEM:
        texto = "O certificado digital não pôde ser usado na conexão com o servidor " + FHost + ".";
        break;
    case CURLE_SSL_CACERT_BADFILE:
        texto = "A lista de autoridades certificadoras deste computador não pôde ser lida. Instale-a (no Debian: "
                "ca-certificates).";
        break;
    case CURLE_TOO_MANY_REDIRECTS:
        texto = servidor + " encaminha o pedido sem fim.";
        break;
    default:
        if (std::string_view(FErro).find("CONNECT") != std::string_view::npos) {
            texto =
                "O proxy não permitiu a conexão com o servidor " + FHost + ". Confira o usuário e a senha do proxy.";
            break;
        }
        texto = CausaTLS();
        if (!texto.empty()) {
            break;
        }
        texto = Resultado == CURLE_SSL_CONNECT_ERROR
                    ? "Não foi possível estabelecer uma conexão segura com o servidor " + FHost +
                          ". Um servidor antigo pode exigir outro protocolo TLS, que se escolhe nas configurações."
                    : servidor + " interrompeu a conexão antes de concluir a resposta.";
    }
    throw EHttpFalha(texto + Detalhe(), Resultado);
}

} // namespace

THttpResposta THttp::Enviar(const THttpPedido &pedido, const std::function<void()> &aoEsperar)
{
    TEnvio envio(pedido);
    const int timeOut = pedido.TimeOut > 0 ? pedido.TimeOut : TimeOutPadrao;
    const auto prazo = TRelogio::now() + std::chrono::milliseconds(timeOut);

    // Ends the thread on every way out, also when aoEsperar raises.
    struct TLinha {
        TEnvio &Envio;
        std::thread Thread;

        void Encerrar()
        {
            if (Thread.joinable()) {
                Envio.Cancelar();
                Thread.join();
            }
        }
        ~TLinha() { Encerrar(); }
    } linha{envio, std::thread(&TEnvio::Executar, &envio)};

    while (!envio.EsperarFim(std::chrono::milliseconds(50))) {
        if (TRelogio::now() >= prazo) {
            linha.Encerrar();
            break;
        }
        if (aoEsperar) {
            aoEsperar();
        }
    }
    linha.Encerrar();
    // An answer that came in the very last moment counts.
    if (envio.Resultado == CURLE_ABORTED_BY_CALLBACK || envio.Resultado == CURLE_OPERATION_TIMEDOUT) {
        envio.LevantarTimeOut(timeOut);
    }
    if (envio.Resultado != CURLE_OK) {
        envio.LevantarFalha();
    }
    return std::move(envio.Resposta);
}

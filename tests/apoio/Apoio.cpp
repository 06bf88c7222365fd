#include "tests/apoio/Apoio.h"

#include <cerrno>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <locale>
#include <stdexcept>

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/rsa.h>
#include <openssl/x509v3.h>

extern char **environ;

namespace {

struct TProcesso {
    pid_t Id = -1;
    int Saida = -1;
};

TProcesso Iniciar(const std::vector<std::string> &comando, bool comErros, int entrada = -1)
{
    int canal[2];
    if (pipe2(canal, O_CLOEXEC) != 0) {
        throw std::runtime_error("pipe");
    }
    posix_spawn_file_actions_t acoes;
    posix_spawn_file_actions_init(&acoes);
    if (entrada >= 0) {
        posix_spawn_file_actions_adddup2(&acoes, entrada, 0);
    } else {
        posix_spawn_file_actions_addopen(&acoes, 0, "/dev/null", O_RDONLY, 0);
    }
    posix_spawn_file_actions_adddup2(&acoes, canal[1], 1);
    if (comErros) {
        posix_spawn_file_actions_adddup2(&acoes, canal[1], 2);
    }
    std::vector<char *> argumentos;
    for (const std::string &a : comando) {
        argumentos.push_back(const_cast<char *>(a.c_str()));
    }
    argumentos.push_back(nullptr);
    TProcesso processo;
    const int erro = posix_spawnp(&processo.Id, argumentos[0], &acoes, nullptr, argumentos.data(), environ);
    posix_spawn_file_actions_destroy(&acoes);
    close(canal[1]);
    if (erro != 0) {
        close(canal[0]);
        throw std::runtime_error("could not start " + comando.front());
    }
    processo.Saida = canal[0];
    return processo;
}

std::string Pem(int (*escrever)(BIO *, const void *), const void *objeto)
{
    BIO *bio = BIO_new(BIO_s_mem());
    escrever(bio, objeto);
    char *texto = nullptr;
    const long n = BIO_get_mem_data(bio, &texto);
    std::string retorno(texto, size_t(n));
    BIO_free(bio);
    return retorno;
}

void Acrescentar(X509 *certificado, X509 *emissor, int tipo, const std::string &valor)
{
    X509V3_CTX ctx;
    X509V3_set_ctx(&ctx, emissor, certificado, nullptr, nullptr, 0);
    X509_EXTENSION *extensao = X509V3_EXT_conf_nid(nullptr, &ctx, tipo, valor.c_str());
    if (!extensao) {
        throw std::runtime_error("extension " + valor);
    }
    X509_add_ext(certificado, extensao, -1);
    X509_EXTENSION_free(extensao);
}

} // namespace

TPastaTemporaria::TPastaTemporaria()
{
    std::string modelo = (std::filesystem::temp_directory_path() / "nfse-XXXXXX").string();
    if (!mkdtemp(modelo.data())) {
        throw std::runtime_error("mkdtemp");
    }
    FCaminho = modelo;
}

TPastaTemporaria::~TPastaTemporaria()
{
    std::error_code erro;
    std::filesystem::remove_all(FCaminho, erro);
}

std::string TPastaTemporaria::Gravar(const std::string &nome, const std::string &conteudo) const
{
    const std::filesystem::path caminho = std::filesystem::path(FCaminho) / nome;
    std::filesystem::create_directories(caminho.parent_path());
    std::ofstream arquivo(caminho, std::ios::binary);
    arquivo << conteudo;
    if (!arquivo.flush()) {
        throw std::runtime_error("could not write " + caminho.string());
    }
    return caminho.string();
}

TDiscoCheio::TDiscoCheio(std::size_t bytes)
{
    signal(SIGXFSZ, SIG_IGN); // the write fails instead
    getrlimit(RLIMIT_FSIZE, &FAntes);
    const rlimit limite{bytes, FAntes.rlim_max};
    if (setrlimit(RLIMIT_FSIZE, &limite) != 0)
        throw std::runtime_error("setrlimit");
}

TDiscoCheio::~TDiscoCheio() { setrlimit(RLIMIT_FSIZE, &FAntes); }

std::string LerTudo(const std::string &caminho)
{
    std::ifstream arquivo(caminho, std::ios::binary);
    if (!arquivo) {
        throw std::runtime_error("could not read " + caminho);
    }
    return std::string(std::istreambuf_iterator<char>(arquivo), {});
}

TSaidaPrograma Rodar(const std::vector<std::string> &comando)
{
    const TProcesso processo = Iniciar(comando, true);
    TSaidaPrograma retorno;
    char bloco[4096];
    for (ssize_t n; (n = read(processo.Saida, bloco, sizeof bloco)) != 0;) {
        if (n > 0) {
            retorno.Texto.append(bloco, size_t(n));
        } else if (errno != EINTR) {
            break;
        }
    }
    close(processo.Saida);
    int estado = 0;
    waitpid(processo.Id, &estado, 0);
    retorno.Codigo = WIFEXITED(estado) ? WEXITSTATUS(estado) : -1;
    return retorno;
}

void UsarNumerosEstranhos()
{
    class TNumeros : public std::numpunct<char> {
        char do_decimal_point() const override { return ';'; }
        char do_thousands_sep() const override { return '\''; }
        std::string do_grouping() const override { return "\3"; }
    };
    std::locale::global(std::locale(std::locale::classic(), new TNumeros));

    // Few machines have this one ready.
    static const TPastaTemporaria pasta;
    Rodar({"localedef", "--no-archive", "-i", "pt_BR", "-f", "UTF-8", pasta.Caminho() + "/pt_BR.UTF-8"});
    setenv("LOCPATH", pasta.Caminho().c_str(), 1);
    if (!std::setlocale(LC_ALL, "pt_BR.UTF-8"))
        std::cerr << "The locale pt_BR could not be made (package \"locales\"): the C library writes 1234.56.\n";
}

int PortaLivre()
{
    const int s = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in endereco{};
    endereco.sin_family = AF_INET;
    endereco.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t tamanho = sizeof endereco;
    const bool certo = bind(s, reinterpret_cast<sockaddr *>(&endereco), tamanho) == 0 &&
                       getsockname(s, reinterpret_cast<sockaddr *>(&endereco), &tamanho) == 0;
    close(s);
    if (!certo) {
        throw std::runtime_error("no free port");
    }
    return ntohs(endereco.sin_port);
}

TServidor::TServidor(const std::vector<std::string> &comando)
{
    // Never written: a server that reads its input sees by the end of it that the test has died.
    int vida[2];
    if (pipe2(vida, O_CLOEXEC) != 0) {
        throw std::runtime_error("pipe");
    }
    FVida = vida[1];
    const TProcesso processo = Iniciar(comando, false, vida[0]);
    close(vida[0]);
    FProcesso = processo.Id;
    FSaida = processo.Saida;
    std::string linha;
    for (char c = 0; read(FSaida, &c, 1) == 1 && c != '\n';) {
        linha += c;
    }
    FPorta = std::atoi(linha.c_str() + linha.rfind(':') + 1); // a line may be a whole address
    if (FPorta == 0) {
        kill(FProcesso, SIGKILL);
        waitpid(FProcesso, nullptr, 0);
        close(FSaida);
        throw std::runtime_error("the server did not start: " + comando.front());
    }
}

TServidor::~TServidor()
{
    kill(FProcesso, SIGKILL);
    waitpid(FProcesso, nullptr, 0);
    close(FSaida);
    close(FVida);
}

struct TCertificadoTeste::TDados {
    EVP_PKEY *Chave = nullptr;
    X509 *Certificado = nullptr;
    X509 *Emissor = nullptr;
};

TCertificadoTeste::TCertificadoTeste(const TDadosCertificado &dados, const TCertificadoTeste *emissor)
    : FDados(std::make_unique<TDados>())
{
    FDados->Chave = EVP_RSA_gen(2048);
    X509 *c = FDados->Certificado = X509_new();
    X509_set_version(c, 2);
    BIGNUM *numero = nullptr;
    BN_hex2bn(&numero, dados.NumeroSerie.c_str());
    BN_to_ASN1_INTEGER(numero, X509_get_serialNumber(c));
    BN_free(numero);
    constexpr long Dia = 86400;
    X509_gmtime_adj(X509_getm_notBefore(c), -400 * Dia);
    X509_gmtime_adj(X509_getm_notAfter(c), dados.DiasAteVencer * Dia);
    X509_set_pubkey(c, FDados->Chave);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(c), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char *>(dados.Nome.c_str()), -1, -1, 0);

    X509 *acima = emissor ? emissor->FDados->Certificado : c;
    X509_set_issuer_name(c, X509_get_subject_name(acima));
    Acrescentar(c, acima, NID_basic_constraints, dados.Autoridade ? "critical,CA:TRUE" : "CA:FALSE");
    if (!dados.Servidor.empty()) {
        const bool numerico = dados.Servidor.find_first_not_of("0123456789.") == std::string::npos;
        Acrescentar(c, acima, NID_subject_alt_name, (numerico ? "IP:" : "DNS:") + dados.Servidor);
    } else if (!dados.CNPJ.empty()) {
        Acrescentar(c, acima, NID_subject_alt_name, "otherName:2.16.76.1.3.3;OCT:" + dados.CNPJ);
    }
    X509_sign(c, emissor ? emissor->FDados->Chave : FDados->Chave, EVP_sha256());
    if (emissor) {
        FDados->Emissor = acima;
        X509_up_ref(acima);
    }
}

TCertificadoTeste::~TCertificadoTeste()
{
    EVP_PKEY_free(FDados->Chave);
    X509_free(FDados->Certificado);
    X509_free(FDados->Emissor);
}

std::string TCertificadoTeste::Certificado() const
{
    return Pem([](BIO *b, const void *c) { return PEM_write_bio_X509(b, static_cast<const X509 *>(c)); },
               FDados->Certificado);
}

std::string TCertificadoTeste::Chave() const
{
    return Pem(
        [](BIO *b, const void *c) {
            return PEM_write_bio_PrivateKey(b, static_cast<const EVP_PKEY *>(c), nullptr, nullptr, 0, nullptr, nullptr);
        },
        FDados->Chave);
}

std::string TCertificadoTeste::PFX(const std::string &senha, bool comChave) const
{
    STACK_OF(X509) *outros = sk_X509_new_null();
    if (FDados->Emissor) {
        sk_X509_push(outros, FDados->Emissor);
    }
    PKCS12 *pfx = PKCS12_create(senha.c_str(), "teste", comChave ? FDados->Chave : nullptr, FDados->Certificado, outros,
                                0, 0, 0, 0, 0);
    sk_X509_free(outros);
    unsigned char *bytes = nullptr;
    const int n = i2d_PKCS12(pfx, &bytes);
    PKCS12_free(pfx);
    if (n <= 0) {
        throw std::runtime_error("PKCS12_create");
    }
    std::string retorno(reinterpret_cast<char *>(bytes), size_t(n));
    OPENSSL_free(bytes);
    return retorno;
}

std::unique_ptr<TServidor> IniciarPrograma(const std::string &programa, const std::vector<std::string> &argumentos)
{
    std::vector<std::string> comando = {PYTHON_TESTES, "-B", PASTA_APOIO "/" + programa};
    comando.insert(comando.end(), argumentos.begin(), argumentos.end());
    return std::make_unique<TServidor>(comando);
}

std::unique_ptr<TServidor> IniciarServidor(const TPastaTemporaria &pasta, const TOpcoesServidor &opcoes)
{
    std::vector<std::string> comando = {PYTHON_TESTES, "-B",           "-Wignore", PASTA_APOIO "/servidor.py",
                                        "--pasta",     pasta.Caminho()};
    if (opcoes.Certificado) {
        comando.push_back("--certificado");
        comando.push_back(
            pasta.Gravar("servidor/identidade.pem", opcoes.Certificado->Chave() + opcoes.Certificado->Certificado()));
    }
    if (opcoes.AutoridadeDosClientes) {
        comando.push_back("--clientes");
        comando.push_back(pasta.Gravar("servidor/clientes.pem", opcoes.AutoridadeDosClientes->Certificado()));
    }
    if (!opcoes.VersaoTLS.empty()) {
        comando.push_back("--tls");
        comando.push_back(opcoes.VersaoTLS);
    }
    return std::make_unique<TServidor>(comando);
}

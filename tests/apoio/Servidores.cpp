#include "tests/apoio/Servidores.h"

#include <arpa/inet.h>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <grp.h>
#include <netinet/in.h>
#include <openssl/evp.h>
#include <pwd.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Servers refuse to run as root, or should not.
const passwd *UsuarioDosServidores()
{
    if (geteuid() != 0)
        return nullptr;
    const passwd *usuario = getpwnam("nobody");
    if (!usuario)
        throw std::runtime_error("there is no user \"nobody\" to run servers as");
    return usuario;
}

void EntregarPasta(const std::string &pasta)
{
    const passwd *usuario = UsuarioDosServidores();
    if (!usuario)
        return;
    const auto entregar = [&](const fs::path &caminho) {
        if (chown(caminho.c_str(), usuario->pw_uid, usuario->pw_gid) != 0)
            throw std::runtime_error("chown " + caminho.string());
    };
    entregar(pasta);
    for (const auto &item : fs::recursive_directory_iterator(pasta))
        entregar(item.path());
}

std::string Exigir(const std::string &programa, const std::string &pacote)
{
    if (!fs::exists(programa))
        throw std::runtime_error("Install the package " + pacote + " (scripts/pacotes --testes does it): there is no " +
                                 programa);
    return programa;
}

bool Escuta(int porta)
{
    const int s = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in endereco{};
    endereco.sin_family = AF_INET;
    endereco.sin_port = htons(uint16_t(porta));
    endereco.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const bool sim = connect(s, reinterpret_cast<sockaddr *>(&endereco), sizeof endereco) == 0;
    close(s);
    return sim;
}

pid_t Disparar(const std::vector<std::string> &comando, const std::string &registro)
{
    const passwd *usuario = UsuarioDosServidores();
    std::vector<char *> argumentos;
    for (const std::string &argumento : comando)
        argumentos.push_back(const_cast<char *>(argumento.c_str()));
    argumentos.push_back(nullptr);
    const pid_t pai = getpid();
    const pid_t processo = fork();
    if (processo != 0)
        return processo;
    const int saida = open(registro.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
    const int nada = open("/dev/null", O_RDONLY);
    dup2(nada, 0);
    dup2(saida, 1);
    dup2(saida, 2);
    if (usuario && (setgroups(0, nullptr) != 0 || setgid(usuario->pw_gid) != 0 || setuid(usuario->pw_uid) != 0))
        _exit(126);
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    // A test that crashes leaves no server behind.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != pai)
        _exit(125);
    execv(argumentos[0], argumentos.data());
    _exit(127);
}

void RodarAteOFim(const std::vector<std::string> &comando, const std::string &registro)
{
    int estado = 0;
    waitpid(Disparar(comando, registro), &estado, 0);
    if (!WIFEXITED(estado) || WEXITSTATUS(estado) != 0)
        throw std::runtime_error(comando[0] + ":\n" + LerTudo(registro));
}

std::string PastaPostgres()
{
    fs::path achada;
    std::error_code erro;
    for (const auto &versao : fs::directory_iterator("/usr/lib/postgresql", erro)) {
        if (fs::exists(versao.path() / "bin/initdb") && versao.path() > achada)
            achada = versao.path();
    }
    return Exigir(achada.empty() ? "/usr/lib/postgresql/*/bin/initdb" : achada.string() + "/bin", "postgresql");
}

} // namespace

TProcessoServidor::TProcessoServidor(const std::vector<std::string> &comando, const std::string &registro, int sinal)
    : Processo(Disparar(comando, registro)), Registro(registro), Sinal(sinal)
{
}

TProcessoServidor::~TProcessoServidor()
{
    if (Processo <= 0)
        return;
    kill(Processo, Sinal);
    for (int i = 0; i < 500; ++i) {
        if (waitpid(Processo, nullptr, WNOHANG) != 0)
            return;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    kill(Processo, SIGKILL);
    waitpid(Processo, nullptr, 0);
}

void TProcessoServidor::EsperarPorta(int porta)
{
    for (int i = 0; i < 1500; ++i) {
        if (waitpid(Processo, nullptr, WNOHANG) != 0) {
            Processo = -1;
            break;
        }
        if (Escuta(porta))
            return;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    throw std::runtime_error("the server did not start:\n" + LerTudo(Registro));
}

// ---- PostgreSQL ----

TPostgres::TPostgres()
{
    const std::string programas = PastaPostgres();
    const std::string senha = Pasta.Gravar("senha", Senha + "\n");
    EntregarPasta(Pasta.Caminho());
    RodarAteOFim({programas + "/initdb", "-D", Pasta.Caminho() + "/dados", "-U", Usuario, "--pwfile=" + senha,
                  "--auth=scram-sha-256", "--encoding=UTF8", "--locale=C.UTF-8", "--no-sync"},
                 Pasta.Caminho() + "/registro");
    Iniciar();
    Banco = NovoBanco();
}

TPostgres::~TPostgres() = default;

void TPostgres::Iniciar()
{
    if (Porta == 0)
        Porta = PortaLivre();
    Processo = std::make_unique<TProcessoServidor>(
        std::vector<std::string>{PastaPostgres() + "/postgres", "-D", Pasta.Caminho() + "/dados", "-p",
                                 std::to_string(Porta), "-c", "listen_addresses=127.0.0.1", "-k", Pasta.Caminho(), "-c",
                                 "fsync=off", "-c", "max_connections=60"},
        Pasta.Caminho() + "/registro", SIGINT);
    Processo->EsperarPorta(Porta);
    // It listens a moment before it takes connections.
    const std::string pronto = PastaPostgres() + "/pg_isready";
    for (int i = 0; i < 500 && Rodar({pronto, "-h", Servidor, "-p", std::to_string(Porta)}).Codigo != 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
}

void TPostgres::Parar() { Processo.reset(); }

std::string TPostgres::NovoBanco()
{
    const std::string nome = "nfse" + std::to_string(++Bancos);
    const TSaidaPrograma saida = Rodar({"/usr/bin/env", "PGPASSWORD=" + Senha, PastaPostgres() + "/createdb", "-h",
                                        Servidor, "-p", std::to_string(Porta), "-U", Usuario, nome});
    if (saida.Codigo != 0)
        throw std::runtime_error("createdb: " + saida.Texto);
    return nome;
}

// ---- Apache ----

TApacheDav::TApacheDav()
{
    const std::string programa = Exigir("/usr/sbin/apache2", "apache2-bin");
    const std::string raiz = Pasta.Caminho(), porta = std::to_string(PortaLivre());
    PastaArquivos = raiz + "/site/arquivos";
    PastaPublica = raiz + "/site/publico";
    fs::create_directories(PastaArquivos);
    fs::create_directories(PastaPublica);

    unsigned char resumo[EVP_MAX_MD_SIZE];
    unsigned tamanho = 0;
    EVP_Digest(Senha.data(), Senha.size(), resumo, &tamanho, EVP_sha1(), nullptr);
    unsigned char base64[64];
    EVP_EncodeBlock(base64, resumo, int(tamanho));
    Pasta.Gravar("usuarios", Usuario + ":{SHA}" + reinterpret_cast<char *>(base64) + "\n");

    std::string modulos;
    for (const char *modulo :
         {"mpm_event", "authn_core", "authn_file", "authz_core", "authz_user", "auth_basic", "dav", "dav_fs"})
        modulos += std::string("LoadModule ") + modulo + "_module /usr/lib/apache2/modules/mod_" + modulo + ".so\n";
    const std::string conf = Pasta.Gravar(
        "apache.conf", modulos + "ServerRoot " + raiz + "\nServerName 127.0.0.1\n" + "Listen 127.0.0.1:" + porta +
                           "\nPidFile " + raiz + "/pid\nErrorLog " + raiz + "/erros\nDocumentRoot " + raiz +
                           "/site\nDavLockDB " + raiz + "/trava\n" + "<Directory " + PastaArquivos + ">\n  Dav On\n" +
                           "  AuthType Basic\n  AuthName arquivos\n  AuthUserFile " + raiz +
                           "/usuarios\n  Require valid-user\n</Directory>\n");
    EntregarPasta(raiz);
    Processo = std::make_unique<TProcessoServidor>(std::vector<std::string>{programa, "-f", conf, "-D", "FOREGROUND"},
                                                   raiz + "/registro", SIGTERM);
    Processo->EsperarPorta(std::stoi(porta));
    Endereco = "http://127.0.0.1:" + porta + "/arquivos";
    EnderecoPublico = "http://127.0.0.1:" + porta + "/publico";
}

// ---- Exim ----

TExim::TExim()
{
    const std::string programa = Exigir("/usr/sbin/exim4", "exim4-daemon-heavy");
    const std::string raiz = Pasta.Caminho();
    Porta = PortaLivre();
    do
        PortaTLS = PortaLivre();
    while (PortaTLS == Porta);

    TDadosCertificado dados;
    dados.Nome = "Autoridade de teste";
    dados.Autoridade = true;
    const TCertificadoTeste autoridade(dados);
    dados = {};
    dados.Nome = dados.Servidor = "127.0.0.1";
    const TCertificadoTeste certificado(dados, &autoridade);
    Autoridade = autoridade.Certificado();
    Pasta.Gravar("certificado.pem", certificado.Certificado() + certificado.Chave());

    const passwd *usuario = UsuarioDosServidores();
    const std::string quem = std::to_string(usuario ? usuario->pw_uid : getuid());
    const std::string grupo = std::to_string(usuario ? usuario->pw_gid : getgid());
    const std::string conf = Pasta.Gravar(
        "exim.conf",
        "primary_hostname = correio.teste\nspool_directory = " + raiz + "/fila\nlog_file_path = " + raiz +
            "/registro-%s\npid_file_path = " + raiz + "/pid\nexim_user = " + quem + "\nexim_group = " + grupo +
            "\nkeep_environment =\nlocal_interfaces = 127.0.0.1\ndaemon_smtp_ports = " + std::to_string(Porta) + " : " +
            std::to_string(PortaTLS) + "\ntls_on_connect_ports = " + std::to_string(PortaTLS) +
            "\ntls_advertise_hosts = *\ntls_certificate = " + raiz +
            "/certificado.pem\nqueue_only\nhost_lookup =\nrfc1413_hosts =\nrfc1413_query_timeout = 0s\n"
            "smtputf8_advertise_hosts =\nacl_smtp_rcpt = destinos\nacl_smtp_data = tudo\n"
            "begin acl\ndestinos:\n  accept authenticated = *\n           encrypted = *\n"
            "  deny message = login obrigatorio\ntudo:\n  accept\n"
            "begin routers\ntodos:\n  driver = accept\n  transport = nenhum\n"
            "begin transports\nnenhum:\n  driver = appendfile\n  file = /dev/null\n"
            "begin authenticators\nsimples:\n  driver = plaintext\n  public_name = PLAIN\n"
            "  server_advertise_condition = ${if def:tls_in_cipher}\n  server_prompts = :\n"
            "  server_condition = ${if and{{eq{$auth2}{" +
            Usuario + "}}{eq{$auth3}{" + Senha + "}}}}\n  server_set_id = $auth2\n");
    fs::create_directories(raiz + "/fila");
    EntregarPasta(raiz);
    Processo = std::make_unique<TProcessoServidor>(std::vector<std::string>{programa, "-C", conf, "-bdf"},
                                                   raiz + "/registro", SIGTERM);
    Processo->EsperarPorta(Porta);
    Processo->EsperarPorta(PortaTLS);
}

std::vector<std::string> TExim::Mensagens() const
{
    std::vector<std::string> mensagens;
    std::error_code erro; // the first message makes the folder
    for (const auto &item : fs::recursive_directory_iterator(Pasta.Caminho() + "/fila/input", erro)) {
        std::string nome = item.path().string();
        if (!nome.ends_with("-H"))
            continue;
        std::string mensagem = LerTudo(nome);
        nome.back() = 'D';
        mensagens.push_back(mensagem + LerTudo(nome));
    }
    return mensagens;
}

#include "tests/apoio/provedores/ServicoDeTeste.h"

#include "dfe/DFeTexto.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstdlib>
#include <netinet/in.h>
#include <optional>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

const std::string Raiz = "/servico";

bool Receber(int conexao, std::string &bytes)
{
    char bloco[16384];
    const ssize_t n = recv(conexao, bloco, sizeof bloco, 0);
    if (n > 0)
        bytes.append(bloco, std::size_t(n));
    return n > 0;
}

void Enviar(int conexao, std::string_view bytes)
{
    for (ssize_t n; !bytes.empty() && (n = send(conexao, bytes.data(), bytes.size(), MSG_NOSIGNAL)) > 0;)
        bytes.remove_prefix(std::size_t(n));
}

std::optional<TPedidoRecebido> LerPedido(int conexao)
{
    std::string bytes;
    while (bytes.find("\r\n\r\n") == std::string::npos)
        if (!Receber(conexao, bytes))
            return {};
    const std::size_t fim = bytes.find("\r\n\r\n");
    const std::vector<std::string> linhas = Dividir(bytes.substr(0, fim), '\n'), partes = Dividir(linhas[0], ' ');
    if (partes.size() < 2)
        return {};
    TPedidoRecebido pedido{partes[0], partes[1], {}, bytes.substr(fim + 4)};
    if (pedido.Caminho.starts_with(Raiz))
        pedido.Caminho.erase(0, Raiz.size());
    for (std::size_t i = 1; i < linhas.size(); ++i) {
        const std::size_t doisPontos = linhas[i].find(':');
        pedido.Cabecalhos[Minusculas(linhas[i].substr(0, doisPontos))] = Aparar(linhas[i].substr(doisPontos + 1));
    }
    if (pedido.Cabecalhos.contains("expect"))
        Enviar(conexao, "HTTP/1.1 100 Continue\r\n\r\n");
    while (std::ssize(pedido.Corpo) < TextoParaInteiro(pedido.Cabecalho("content-length")))
        if (!Receber(conexao, pedido.Corpo))
            return {};
    return pedido;
}

} // namespace

std::string TPedidoRecebido::Cabecalho(const std::string &nome) const
{
    const auto achado = Cabecalhos.find(Minusculas(nome));
    return achado == Cabecalhos.end() ? "" : achado->second;
}

std::string TPedidoRecebido::Texto() const
{
    return DeBytes(Corpo, Trocar(TextoEntre(Minusculas(Cabecalho("content-type")) + ";", "charset=", ";"), "\"", ""));
}

TServicoDeTeste::TServicoDeTeste() : FEscuta(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in endereco{};
    endereco.sin_family = AF_INET;
    endereco.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t tamanho = sizeof endereco;
    auto *geral = reinterpret_cast<sockaddr *>(&endereco);
    if (bind(FEscuta, geral, tamanho) != 0 || listen(FEscuta, 16) != 0 || getsockname(FEscuta, geral, &tamanho) != 0)
        throw std::runtime_error("no free port");
    FPorta = ntohs(endereco.sin_port);

    for (const char *nome : {"http_proxy", "https_proxy"})
        setenv(nome, ("http://127.0.0.1:" + std::to_string(FPorta)).c_str(), 1);
    for (const char *nome : {"no_proxy", "NO_PROXY"})
        unsetenv(nome);

    FAtendente = std::thread([this] {
        for (int conexao; (conexao = accept4(FEscuta, nullptr, nullptr, SOCK_CLOEXEC)) >= 0 || errno != EINVAL;)
            if (conexao >= 0) {
                Atender(conexao);
                close(conexao);
            }
    });
}

TServicoDeTeste::~TServicoDeTeste()
{
    shutdown(FEscuta, SHUT_RDWR); // accept now fails with EINVAL
    FAtendente.join();
    close(FEscuta);
}

std::string TServicoDeTeste::Endereco() const { return "http://127.0.0.1:" + std::to_string(FPorta) + Raiz; }

void TServicoDeTeste::Responder(std::vector<TRespostaDeTeste> respostas)
{
    const std::lock_guard trava(FTrava);
    FRespostas = std::move(respostas);
    FPedidos.clear();
}

std::vector<TPedidoRecebido> TServicoDeTeste::Pedidos() const
{
    const std::lock_guard trava(FTrava);
    return FPedidos;
}

TRespostaDeTeste TServicoDeTeste::Registrar(TPedidoRecebido pedido)
{
    const std::lock_guard trava(FTrava);
    FPedidos.push_back(std::move(pedido));
    if (FRespostas.empty() || FPedidos.back().Metodo == "CONNECT")
        return {.Derrubar = true};
    return FRespostas[std::min(FPedidos.size(), FRespostas.size()) - 1];
}

void TServicoDeTeste::Atender(int conexao)
{
    const std::optional<TPedidoRecebido> pedido = LerPedido(conexao);
    if (!pedido)
        return;
    const TRespostaDeTeste r = Registrar(*pedido);
    if (!r.Derrubar)
        Enviar(conexao, "HTTP/1.1 " + std::to_string(r.Status) + " Status\r\nConnection: close\r\nContent-Type: " +
                            r.Tipo + "\r\nContent-Length: " + std::to_string(r.Corpo.size()) + "\r\n\r\n" + r.Corpo);
}

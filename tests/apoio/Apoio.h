#pragma once

#include <memory>
#include <string>
#include <sys/resource.h>
#include <sys/types.h>
#include <vector>

// What several test programs need: folders of their own, other programs, servers, certificates.

// A new folder, removed with all it holds.
class TPastaTemporaria {
public:
    TPastaTemporaria();
    ~TPastaTemporaria();
    TPastaTemporaria(const TPastaTemporaria &) = delete;
    TPastaTemporaria &operator=(const TPastaTemporaria &) = delete;

    const std::string &Caminho() const { return FCaminho; }
    // Writes a file there, in a new subfolder when the name has one, and returns its full name.
    std::string Gravar(const std::string &nome, const std::string &conteudo) const;

private:
    std::string FCaminho;
};

std::string LerTudo(const std::string &caminho);

// While it lives the system lets no file of this process grow beyond so many bytes, as on a full disk.
class TDiscoCheio {
public:
    explicit TDiscoCheio(std::size_t bytes = 0);
    ~TDiscoCheio();
    TDiscoCheio(const TDiscoCheio &) = delete;
    TDiscoCheio &operator=(const TDiscoCheio &) = delete;

private:
    rlimit FAntes{};
};

struct TSaidaPrograma {
    int Codigo = -1;   // exit code
    std::string Texto; // both outputs
};

// Runs a program found on the path and waits for it.
TSaidaPrograma Rodar(const std::vector<std::string> &comando);

int PortaLivre();

// From here on this process has the locale of a machine that writes 1.234,56, or even "1'234;56".
void UsarNumerosEstranhos();

// A server process, ended with this object. It is ready when it writes its first line, which is its port.
class TServidor {
public:
    explicit TServidor(const std::vector<std::string> &comando);
    ~TServidor();
    TServidor(const TServidor &) = delete;
    TServidor &operator=(const TServidor &) = delete;

    int Porta() const { return FPorta; }

private:
    pid_t FProcesso = -1;
    int FSaida = -1;
    int FVida = -1;
    int FPorta = 0;
};

struct TDadosCertificado {
    std::string Nome = {};                // common name
    std::string Servidor = {};            // host name or address of a server certificate
    std::string CNPJ = {};                // in the alternative name of company certificates
    std::string NumeroSerie = "1A2B3C4D"; // hexadecimal
    int DiasAteVencer = 30;               // negative: expired
    bool Autoridade = false;
};

// A certificate with its RSA-2048 key, both PEM, signed by another one or by itself.
class TCertificadoTeste {
public:
    explicit TCertificadoTeste(const TDadosCertificado &dados, const TCertificadoTeste *emissor = nullptr);
    ~TCertificadoTeste();
    TCertificadoTeste(const TCertificadoTeste &) = delete;
    TCertificadoTeste &operator=(const TCertificadoTeste &) = delete;

    std::string Certificado() const;
    std::string Chave() const;
    std::string PFX(const std::string &senha, bool comChave = true) const; // with the issuer, when there is one

private:
    struct TDados;
    std::unique_ptr<TDados> FDados;
};

// The HTTP or HTTPS server of servidor.py.
struct TOpcoesServidor {
    const TCertificadoTeste *Certificado = nullptr;           // without it plain HTTP
    const TCertificadoTeste *AutoridadeDosClientes = nullptr; // demands a client certificate of this authority
    std::string VersaoTLS = {};                               // such as "1.2", the only one spoken
};
// Another server of this folder, such as "sefaz.py".
std::unique_ptr<TServidor> IniciarPrograma(const std::string &programa, const std::vector<std::string> &argumentos);
std::unique_ptr<TServidor> IniciarServidor(const TPastaTemporaria &pasta, const TOpcoesServidor &opcoes = {});

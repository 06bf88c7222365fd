#pragma once

#include "tests/apoio/Apoio.h"

#include <memory>
#include <string>
#include <vector>

// Real servers from the system's packages, each on a free loopback port with a folder of its own, ended with its
// object. A missing package raises an exception that says what to install.

// Runs a server program, as an unprivileged user when the test is root.
class TProcessoServidor {
public:
    TProcessoServidor(const std::vector<std::string> &comando, const std::string &registro, int sinal);
    ~TProcessoServidor();
    TProcessoServidor(const TProcessoServidor &) = delete;
    TProcessoServidor &operator=(const TProcessoServidor &) = delete;
    // Waits until something listens on the port; raises with the server's messages when it ended instead.
    void EsperarPorta(int porta);

private:
    pid_t Processo = -1;
    std::string Registro;
    int Sinal;
};

// A PostgreSQL cluster with an empty database and a user with a password.
class TPostgres {
public:
    TPostgres();
    ~TPostgres();

    std::string Servidor = "127.0.0.1";
    int Porta = 0;
    std::string Banco = "nfse", Usuario = "nfse", Senha = "segredo do banco";

    void Parar();
    void Iniciar();
    std::string NovoBanco(); // another empty database; returns its name

private:
    TPastaTemporaria Pasta;
    std::unique_ptr<TProcessoServidor> Processo;
    int Bancos = 0;
};

// Apache with WebDAV under /arquivos, for one user, and plain files for everyone under /publico.
class TApacheDav {
public:
    TApacheDav();
    std::string Endereco; // http://127.0.0.1:port/arquivos
    std::string Usuario = "estacao", Senha = "segredo dos arquivos";
    std::string PastaArquivos; // what the server stores
    std::string EnderecoPublico, PastaPublica;

private:
    TPastaTemporaria Pasta;
    std::unique_ptr<TProcessoServidor> Processo;
};

// Exim with STARTTLS and login; it keeps what it takes in its queue.
class TExim {
public:
    TExim();
    int Porta = 0;    // STARTTLS
    int PortaTLS = 0; // TLS from the start
    std::string Usuario = "empresa", Senha = "segredo do correio";
    std::string Autoridade;                     // certificate (PEM) to trust
    std::vector<std::string> Mensagens() const; // envelope, headers and body of each

private:
    TPastaTemporaria Pasta;
    std::unique_ptr<TProcessoServidor> Processo;
};

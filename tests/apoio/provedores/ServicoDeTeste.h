#pragma once

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct TRespostaDeTeste {
    std::string Corpo = {}; // bytes
    int Status = 200;
    std::string Tipo = "application/octet-stream";
    bool Derrubar = false; // the connection is dropped instead
};

struct TPedidoRecebido {
    std::string Metodo;
    std::string Caminho;                           // what follows the service's address; of another host, the whole
    std::map<std::string, std::string> Cabecalhos; // names in small letters
    std::string Corpo;                             // bytes

    std::string Cabecalho(const std::string &nome) const;
    std::string Texto() const; // the body, decoded by its charset
};

// An HTTP server on loopback that gives prepared answers in turn and keeps the requests. It is also the proxy of this
// process, so that nothing reaches another host.
class TServicoDeTeste {
public:
    TServicoDeTeste();
    ~TServicoDeTeste();

    std::string Endereco() const;
    // Forgets earlier requests. The last answer is repeated; without any the connection is dropped.
    void Responder(std::vector<TRespostaDeTeste> respostas);
    std::vector<TPedidoRecebido> Pedidos() const;

private:
    void Atender(int conexao);
    TRespostaDeTeste Registrar(TPedidoRecebido pedido);

    int FEscuta = -1;
    int FPorta = 0;
    mutable std::mutex FTrava;
    std::vector<TRespostaDeTeste> FRespostas;
    std::vector<TPedidoRecebido> FPedidos;
    std::thread FAtendente;
};

#pragma once

#include "nfse/core/NFSeX.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/provedores/Casos.h"
#include "tests/apoio/provedores/ServicoDeTeste.h"

// What all cases of a test program share: a folder, the company's certificate and the service.
struct TBancada {
    TBancada();
    TPastaTemporaria Pasta; // "ac.pem" is the certificate
    TServicoDeTeste Servico;
};
TBancada &Bancada();

// A component set up for a case: its city, issuer and invoices. One at a time may talk to the service.
class TEnsaio {
public:
    explicit TEnsaio(TCaso caso); // raises when there is no provider for that system and version

    TNFSeX Componente;

    // Runs what the case wants done before, then its operation against these answers. Exceptions pass.
    const TNFSeWebserviceResponse &Executar(std::vector<TRespostaDeTeste> respostas);
    std::vector<TPedidoRecebido> Pedidos() const; // of that operation

private:
    void Configurar();
    void IncluirNotas();
    void ExecutarAntes(const TCaso &caso);

    TCaso FCaso;
};

#pragma once

#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "nfse/print/NFSeXDANFSeRL.h"
#include "tests/apoio/Apoio.h"

#include <memory>
#include <string>
#include <vector>

class TPostgres;

// The stand-in of the national service, with a company's certificate. While it lives, components speak with it.
class TServicoNacional {
public:
    explicit TServicoNacional(const std::string &cnpj = "11222333000181");

    std::string Endereco() const { return "https://127.0.0.1:" + std::to_string(Porta); }
    // Nothing answers any more; the next start goes on with the same address and invoices.
    void Parar() { Servidor.reset(); }
    void Iniciar();
    // Components use the addresses of this service from now on.
    void Ligar() const;
    // What the stand-in shall do, as JSON (scripts/servico_simulado --help); returns its state.
    std::string Controlar(const std::string &json) const;
    int Notas() const; // how many invoices it has issued
    // The next sending gets no answer, and the service knows nothing of it until Soltar lets it issue the invoice.
    void Reter() const { Controlar(R"({"ordens": [{"acao": "reter", "operacao": "emissao"}]})"); }
    void Soltar() const { Controlar(R"({"soltar": true})"); }

    TPastaTemporaria Pasta;
    std::string Pfx, Autoridade; // certificate without password, authority to trust

private:
    std::string CNPJ;
    int Porta = 0;
    std::unique_ptr<TServidor> Servidor;
};

constexpr int ClienteTeste = 2;
// Opens the database and enters a company of São Paulo that can issue, in the test environment, with a customer.
void PrepararEmpresa(Tdm &dm, const TServicoNacional &servico);
// Before the database is opened: it is that of the server, with the documents in a common folder.
void UsarPostgres(Tdm &dm, const TPostgres &postgres, const QString &pasta_comum);
int NovoRascunho(Tdm &dm, double valor = 1500); // for that customer; its key

void AlterarRascunho(Tdm &dm, int numero, const std::function<void(TRascunho &, TRascunho_linha &)> &mudar);

// Counts what would go to the printer or the preview; PDF files are real.
class TImpressorTeste : public TNFSeXDANFSeRL {
public:
    void ImprimirDANFSe(TNotaFiscal &nota) override;
    std::vector<std::string> Impressas; // numbers of the invoices
    bool Falhar = false;
};

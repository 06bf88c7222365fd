#pragma once

#include "app/Dm.h"
#include "app/Dmnfse.h"
#include "nfse/print/NFSeXDANFSeRL.h"
#include "tests/apoio/Apoio.h"

#include <memory>
#include <string>
#include <vector>

// The stand-in of the national service, with a company's certificate. While it lives, components speak with it.
class TServicoNacional {
public:
    explicit TServicoNacional(const std::string &cnpj = "11222333000181");

    std::string Endereco() const { return "https://127.0.0.1:" + std::to_string(Servidor->Porta()); }
    // What the stand-in shall do, as JSON (scripts/servico_simulado --help); returns its state.
    std::string Controlar(const std::string &json) const;
    int Notas() const; // how many invoices it has issued
    // Components use the addresses of this service from now on.
    void Ligar() const;

    TPastaTemporaria Pasta;
    std::string Pfx, Autoridade; // certificate without password, authority to trust

private:
    std::unique_ptr<TServidor> Servidor;
};

// Opens the database and enters a company of São Paulo that can issue, in the test environment, with a customer.
void PrepararEmpresa(Tdm &dm, const TServicoNacional &servico);
int NovoRascunho(Tdm &dm, double valor = 1500); // for that customer; its key

// Counts what would go to the printer or the preview; PDF files are real.
class TImpressorTeste : public TNFSeXDANFSeRL {
public:
    void ImprimirDANFSe(TNotaFiscal &nota) override;
    std::vector<std::string> Impressas; // numbers of the invoices
    bool Falhar = false;
};

#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"

#include <stdexcept>
#include <string>

class Tdm;
class Tdmnfse;
class TNotaFiscal;

// The service has issued the invoice, but the archive does not know it yet.
class ENaoArquivada : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Brings issued invoices into the archive. Until its file and row are stored, an invoice is a pending document.
class TPendencias {
public:
    TPendencias(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    // Stores the document, marks the row as issued and removes the draft (0: none).
    TNota_arquivada concluir(TNotaFiscal &nota, TNota_arquivada linha, int rascunho);

    // Issued invoices whose documents were not stored yet, by a crash or a server that did not answer.
    void concluir_pendencias();

private:
    void guardar_pendente(const std::string &chave, const std::string &xml, const TNota_arquivada &linha);
    void concluir_pendente(const QString &arquivo);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};

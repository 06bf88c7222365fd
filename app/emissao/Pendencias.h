#pragma once

#include "app/emissao/Reconhecimento.h"
#include "app/geral/Operador.h"

#include <optional>
#include <stdexcept>

class Tdmnfse;

// The service has issued the invoice, but the archive does not know it yet.
class ENaoArquivada : public std::runtime_error {
public:
    ENaoArquivada(const std::string &causa, int rascunho, bool tentara_de_novo)
        : std::runtime_error(causa), Rascunho(rascunho), TentaraDeNovo(tentara_de_novo)
    {
    }
    int Rascunho;
    bool TentaraDeNovo; // a pending document or an unanswered sending leads back to it
};

// An issued invoice that has just reached the archive.
struct TEmitida {
    TNota_arquivada linha;
    std::string xml;       // empty when the service gave its key only
    int rascunho = 0;      // the draft that ended with it; 0: none
    bool alterada = false; // that draft differed from the invoice
};

// Brings issued invoices into the archive. Until its file and row are stored, an invoice is a pending document.
class TPendencias {
public:
    TPendencias(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    // Stores the document (without one it is fetched later) and marks the row as issued. With the sending that it came
    // of, row and lines become what was issued, and the draft of that sending ends.
    TEmitida concluir(TNota_arquivada linha, const std::string &chave, const std::optional<TDocumento> &documento,
                      const std::optional<TOrigem> &origem);

    // Issued invoices that a crash, a full disk or a lost server kept from the archive. The operator is told of each,
    // but for that of the given draft: it is returned, or raises ENaoArquivada. Without a draft he is also told of
    // those that the database does not know.
    std::optional<TEmitida> concluir_pendencias(int rascunho = 0);

    // The invoices that concluir_pendencias has told of.
    const std::vector<TEmitida> &achadas() const { return FAchadas; }

private:
    QString arquivo_pendente(const std::string &chave) const;
    std::optional<TEmitida> concluir_pendente(const std::string &chave, QStringList &desconhecidas);
    std::optional<TDocumento> ler_pendente(const std::string &chave);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
    std::vector<TEmitida> FAchadas;
};

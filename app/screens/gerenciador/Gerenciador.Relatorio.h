#pragma once

#include "app/dados/Registros.h"
#include "nfse/print/Impressao.h"

#include <QImage>
#include <vector>

class TBanco;

// The list of invoices on paper, A4 landscape.
struct Tqrnf {
    TSistema empresa;
    QImage logo;
    QString titulo;
    QString servicos, icms, ressalva; // sums as the window shows them, and its remark on them
    bool teste = false;               // invoices of the test environment
};
// Reads the invoices of those keys, in their order. Painting the pages needs no database.
TImpressao montar_listagem(Tqrnf listagem, TBanco &banco, const std::vector<int> &chaves);

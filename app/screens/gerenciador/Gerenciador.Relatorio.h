#pragma once

#include "app/Registros.h"
#include "nfse/print/Impressao.h"

#include <QImage>
#include <functional>
#include <vector>

// The list of invoices on paper, A4 landscape.
struct TListagem {
    TSistema empresa;
    QImage logo;
    QString periodo;         // "De 01/02/2026 a 31/03/2026"
    QString servicos, icms;  // sums as the window shows them
    std::vector<int> chaves; // in the order of the print
    // Rows are read page by page.
    std::function<std::vector<TNota_arquivada>(const std::vector<int> &)> ler;
};
TImpressao montar_listagem(TListagem listagem);

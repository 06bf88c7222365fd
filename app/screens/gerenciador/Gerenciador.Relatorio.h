#pragma once

#include "app/dados/Registros.h"
#include "nfse/print/Impressao.h"

#include <QImage>
#include <functional>
#include <vector>

// The list of invoices on paper, A4 landscape.
struct Tqrnf {
    TSistema empresa;
    QImage logo;
    QString titulo;
    QString servicos, icms;  // sums as the window shows them
    std::vector<int> chaves; // in the order of the print
    // Rows are read page by page.
    std::function<std::vector<TNota_arquivada>(const std::vector<int> &)> ler;
};
TImpressao montar_listagem(Tqrnf listagem);

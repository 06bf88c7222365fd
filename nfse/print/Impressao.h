#pragma once

#include <QString>
#include <QTransform>

#include <functional>

class QMarginsF;
class QPainter;
class QPrinter;

// A list of pages that can go to a printer, a PDF or the screen. The painter comes with 1 unit = 0.01 mm and its
// origin at the page's top left corner.
struct TImpressao {
    QString Titulo;
    QString NomeArquivo;                // proposed when saving, without folder
    double Largura = 210, Altura = 297; // mm
    int Paginas = 1;
    std::function<void(QPainter &, int pagina)> Pintar;
    double Borda = 1.5; // mm around the page that hold nothing
};

// All of them throw EDFeException when the pages could not be written.
void ImprimirEm(QPrinter &impressora, const TImpressao &impressao);
// An empty name means the system's default printer.
void ImprimirNaImpressora(const QString &nome, const TImpressao &impressao);
// Creates the folder; an existing file is replaced only when the new one is complete.
void SalvarPdf(const QString &arquivo, const TImpressao &impressao);

// Shrinks the page evenly when the printer cannot reach its border (both in mm).
QTransform AjusteParaImpressora(const TImpressao &impressao, const QMarginsF &inalcancavel);

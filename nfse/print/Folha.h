#pragma once

#include <QColor>
#include <QImage>
#include <QRectF>
#include <QString>
#include <QStringList>

#include <vector>

class QPainter;

// A printed page as data, so that a layout can be tested without a printer. Measures are in mm from the page's
// top left corner, font sizes in points. The vertical place of a text is its baseline.

constexpr double MmPorPonto = 25.4 / 72;
constexpr double UnidadesPorMm = 100; // of the painters that pages are drawn with

enum class TLetra { lePadrao, leNegrito, leMarca };
using enum TLetra;

struct TTextoFolha {
    double X = 0, Y = 0;
    QString Texto;
    TLetra Letra = lePadrao;
    double Corpo = 7;
    QColor Cor = Qt::black;
};

struct TAreaFolha {
    QRectF Lugar;
    QColor Cor;
};

// A box when it has height and width, else a line.
struct TTracoFolha {
    QRectF Lugar;
    double Pontos = 0.5;
};

struct TImagemFolha {
    QRectF Lugar;
    QImage Imagem;
};

// Text through the page's centre, rising to the right.
struct TMarcaDagua {
    QString Texto;
    double Corpo = 72;
    QColor Cor{166, 166, 166};
    double Descida = 8.6; // from the centre to the baseline
};

struct TFolha {
    double Largura = 210, Altura = 297;
    std::vector<TAreaFolha> Areas;
    TMarcaDagua MarcaDagua;
    std::vector<TTracoFolha> Tracos;
    std::vector<TImagemFolha> Imagens;
    std::vector<QRectF> Quadrados; // black modules of a code, painted as one shape
    std::vector<TTextoFolha> Textos;
};

// In mm, the same on every output device.
double LarguraTexto(const QString &texto, TLetra letra, double corpo);
// Breaks at blanks and "\n"; a word wider than the line breaks anywhere. Never empty.
QStringList QuebrarTexto(const QString &texto, double largura, TLetra letra, double corpo);
// The beginning of the text that fits together with "...".
QString EncurtarTexto(QString texto, double largura, TLetra letra, double corpo);

// Painters come with 1 unit = 0.01 mm (see Impressao.h).
void PintarFolha(QPainter &pintor, const TFolha &folha);

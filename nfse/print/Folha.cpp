#include "nfse/print/Folha.h"

#include "dfe/DFeBase.h"

#include <QFont>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int CorpoMedida = 1000;

QString EscolherFamilia(const QStringList &preferidas)
{
    for (const QString &familia : preferidas)
        if (QFontDatabase::hasFamily(familia))
            return familia;
    return QFontDatabase::systemFont(QFontDatabase::GeneralFont).family();
}

// Without any font Qt draws no text at all and calls it done.
bool TemFontes()
{
    static const bool tem = [] {
        const QStringList familias = QFontDatabase::families();
        // Names that fontconfig offers even when nothing stands behind them.
        return std::any_of(familias.begin(), familias.end(), [](const QString &familia) {
            return familia != "Monospace" && familia != "Sans Serif" && familia != "Serif";
        });
    }();
    return tem;
}

QFont Fonte(TLetra letra, int pixels)
{
    // Asked once: the list of installed fonts does not change while the program runs.
    static const std::array<QString, 2> familias{
        EscolherFamilia({"Microsoft Sans Serif", "Liberation Sans", "Arial", "Arimo", "DejaVu Sans", "Noto Sans"}),
        EscolherFamilia({"Arial", "Liberation Sans", "Arimo", "DejaVu Sans", "Noto Sans"}),
    };
    QFont fonte(familias[letra == lePadrao ? 0 : 1]);
    fonte.setStyleHint(QFont::SansSerif);
    fonte.setBold(letra == leNegrito);
    fonte.setPixelSize(pixels);
    fonte.setHintingPreference(QFont::PreferNoHinting);
    // Shaping would join "fi" into one sign, and a search for "fiscal" would no longer find it in the PDF.
    fonte.setStyleStrategy(QFont::PreferNoShaping);
    fonte.setKerning(false);
    return fonte;
}

const QFontMetricsF &Medidas(TLetra letra)
{
    if (!qGuiApp)
        throw EDFeException("A impressão precisa do programa com janelas em execução (QGuiApplication).");
    if (!TemFontes())
        throw EDFeException("Nenhuma fonte de texto está instalada neste computador; não é possível imprimir.");
    static const std::array<QFontMetricsF, 3> medidas{
        QFontMetricsF(Fonte(lePadrao, CorpoMedida)),
        QFontMetricsF(Fonte(leNegrito, CorpoMedida)),
        QFontMetricsF(Fonte(leMarca, CorpoMedida)),
    };
    return medidas[static_cast<std::size_t>(letra)];
}

// Number of characters from the start that fit, at least one; never half of a surrogate pair.
qsizetype Cabem(const QString &texto, double largura, TLetra letra, double corpo)
{
    qsizetype cabem = 0;
    double usada = 0;
    while (cabem < texto.size()) {
        const qsizetype passo = texto[cabem].isHighSurrogate() && cabem + 1 < texto.size() ? 2 : 1;
        usada += LarguraTexto(texto.mid(cabem, passo), letra, corpo);
        if (usada > largura && cabem > 0)
            break;
        cabem += passo;
    }
    return cabem;
}

} // namespace

double LarguraTexto(const QString &texto, TLetra letra, double corpo)
{
    return Medidas(letra).horizontalAdvance(texto) / CorpoMedida * corpo * MmPorPonto;
}

QStringList QuebrarTexto(const QString &texto, double largura, TLetra letra, double corpo)
{
    const double branco = LarguraTexto(" ", letra, corpo);
    QStringList linhas;
    for (const QString &paragrafo : texto.split('\n')) {
        QString linha;
        double usada = 0;
        for (QString palavra : paragrafo.split(' ', Qt::SkipEmptyParts)) {
            double ocupa = LarguraTexto(palavra, letra, corpo);
            if (!linha.isEmpty() && usada + branco + ocupa <= largura) {
                linha += ' ' + palavra;
                usada += branco + ocupa;
                continue;
            }
            if (!linha.isEmpty())
                linhas += linha;
            while (ocupa > largura) {
                const qsizetype cabem = Cabem(palavra, largura, letra, corpo);
                if (cabem >= palavra.size())
                    break;
                linhas += palavra.left(cabem);
                palavra.remove(0, cabem);
                ocupa = LarguraTexto(palavra, letra, corpo);
            }
            linha = palavra;
            usada = ocupa;
        }
        linhas += linha;
    }
    return linhas;
}

QString EncurtarTexto(QString texto, double largura, TLetra letra, double corpo)
{
    const QString fim = "...";
    if (texto.endsWith(fim))
        texto.chop(fim.size());
    const double resta = largura - LarguraTexto(fim, letra, corpo);
    if (LarguraTexto(texto, letra, corpo) > resta)
        texto.truncate(Cabem(texto, resta, letra, corpo));
    return texto.trimmed() + fim;
}

void PintarFolha(QPainter &pintor, const TFolha &folha)
{
    const auto mm = [](double valor) { return valor * UnidadesPorMm; };
    const auto lugar = [&](const QRectF &r) { return QRectF(mm(r.x()), mm(r.y()), mm(r.width()), mm(r.height())); };
    const auto corpo = [&](double pontos) { return static_cast<int>(std::lround(mm(pontos * MmPorPonto))); };

    pintor.save();
    for (const TAreaFolha &area : folha.Areas)
        pintor.fillRect(lugar(area.Lugar), area.Cor);
    if (const TMarcaDagua &marca = folha.MarcaDagua; !marca.Texto.isEmpty()) {
        pintor.save();
        pintor.translate(mm(folha.Largura / 2), mm(folha.Altura / 2));
        pintor.rotate(-45);
        pintor.setFont(Fonte(leMarca, corpo(marca.Corpo)));
        pintor.setPen(marca.Cor);
        pintor.drawText(QPointF(-mm(LarguraTexto(marca.Texto, leMarca, marca.Corpo)) / 2, mm(marca.Descida)),
                        marca.Texto);
        pintor.restore();
    }
    for (const TImagemFolha &imagem : folha.Imagens) {
        pintor.setRenderHint(QPainter::SmoothPixmapTransform);
        pintor.drawImage(lugar(imagem.Lugar), imagem.Imagem);
    }
    pintor.setBrush(Qt::NoBrush);
    for (const TTracoFolha &traco : folha.Tracos) {
        pintor.setPen(QPen(Qt::black, mm(traco.Pontos * MmPorPonto), Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        const QRectF r = lugar(traco.Lugar);
        if (r.width() > 0 && r.height() > 0)
            pintor.drawRect(r);
        else
            pintor.drawLine(r.topLeft(), r.bottomRight());
    }
    if (!folha.Quadrados.empty()) {
        QPainterPath forma;
        forma.setFillRule(Qt::WindingFill);
        for (const QRectF &quadrado : folha.Quadrados)
            forma.addRect(lugar(quadrado));
        pintor.fillPath(forma, Qt::black);
    }
    for (const TTextoFolha &texto : folha.Textos) {
        pintor.setFont(Fonte(texto.Letra, corpo(texto.Corpo)));
        pintor.setPen(texto.Cor);
        pintor.drawText(QPointF(mm(texto.X), mm(texto.Y)), texto.Texto);
    }
    pintor.restore();
}

#include "nfse/print/Impressao.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QPainter>
#include <QPdfWriter>
#include <QPrinter>
#include <QPrinterInfo>

#include <algorithm>

namespace {

constexpr double UnidadesPorPolegada = 2540;

[[noreturn]] void Falhar(const QString &mensagem) { throw EDFeException(mensagem.toStdString()); }

QPageSize Papel(const TImpressao &impressao)
{
    return QPageSize(
        QSizeF(std::min(impressao.Largura, impressao.Altura), std::max(impressao.Largura, impressao.Altura)),
        QPageSize::Millimeter, QString(), QPageSize::FuzzyMatch);
}

QPageLayout::Orientation Orientacao(const TImpressao &impressao)
{
    return impressao.Largura > impressao.Altura ? QPageLayout::Landscape : QPageLayout::Portrait;
}

void PintarPagina(QPainter &pintor, const TImpressao &impressao, int pagina, double resolucao, const QTransform &ajuste)
{
    pintor.save();
    pintor.scale(resolucao / UnidadesPorPolegada, resolucao / UnidadesPorPolegada);
    pintor.setTransform(ajuste, true);
    impressao.Pintar(pintor, pagina);
    pintor.restore();
}

} // namespace

QTransform AjusteParaImpressora(const TImpressao &impressao, const QMarginsF &inalcancavel)
{
    const double borda = impressao.Borda;
    const QMarginsF falta(std::max(0.0, inalcancavel.left() - borda), std::max(0.0, inalcancavel.top() - borda),
                          std::max(0.0, inalcancavel.right() - borda), std::max(0.0, inalcancavel.bottom() - borda));
    if (falta.isNull())
        return {};
    const double larguraUtil = impressao.Largura - 2 * borda, alturaUtil = impressao.Altura - 2 * borda;
    const double escala = std::min((larguraUtil - falta.left() - falta.right()) / larguraUtil,
                                   (alturaUtil - falta.top() - falta.bottom()) / alturaUtil);
    // The used area is centred in what the printer reaches.
    const double x = borda + falta.left() + (larguraUtil - falta.left() - falta.right() - larguraUtil * escala) / 2;
    const double y = borda + falta.top() + (alturaUtil - falta.top() - falta.bottom() - alturaUtil * escala) / 2;
    QTransform ajuste;
    ajuste.translate((x - borda * escala) * 100, (y - borda * escala) * 100);
    ajuste.scale(escala, escala);
    return ajuste;
}

void ImprimirEm(QPrinter &impressora, const TImpressao &impressao)
{
    impressora.setDocName(impressao.Titulo);
    impressora.setPageSize(Papel(impressao));
    impressora.setPageOrientation(Orientacao(impressao));
    QPageLayout pagina = impressora.pageLayout();
    pagina.setUnits(QPageLayout::Millimeter);
    const QMarginsF inalcancavel = pagina.minimumMargins();
    impressora.setFullPage(true);

    QPainter pintor;
    if (!pintor.begin(&impressora)) {
        Falhar("Não foi possível imprimir \"" + impressao.Titulo + "\" na impressora \"" + impressora.printerName() +
               "\".");
    }
    const QTransform ajuste = AjusteParaImpressora(impressao, inalcancavel);
    for (int i = 0; i < impressao.Paginas; ++i) {
        if (i > 0 && !impressora.newPage()) {
            Falhar("A impressora \"" + impressora.printerName() + "\" não aceitou a página " + QString::number(i + 1) +
                   " de \"" + impressao.Titulo + "\".");
        }
        PintarPagina(pintor, impressao, i, impressora.resolution(), ajuste);
    }
    if (!pintor.end() || impressora.printerState() == QPrinter::Error)
        Falhar("A impressora \"" + impressora.printerName() + "\" não aceitou \"" + impressao.Titulo + "\".");
}

void ImprimirNaImpressora(const QString &nome, const TImpressao &impressao)
{
    // Without a printer Qt would quietly write a file into the current folder.
    const QPrinterInfo info = nome.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(nome);
    if (info.isNull()) {
        Falhar(nome.isEmpty() ? QString("Nenhuma impressora padrão foi encontrada neste computador.")
                              : "A impressora \"" + nome + "\" não foi encontrada neste computador.");
    }
    QPrinter impressora(info, QPrinter::HighResolution);
    ImprimirEm(impressora, impressao);
}

void SalvarPdf(const QString &arquivo, const TImpressao &impressao)
{
    QBuffer saida;
    saida.open(QIODevice::WriteOnly);
    {
        QPdfWriter pdf(&saida);
        pdf.setTitle(impressao.Titulo);
        pdf.setCreator(QGuiApplication::applicationName());
        pdf.setResolution(1200);
        pdf.setPageSize(Papel(impressao));
        pdf.setPageOrientation(Orientacao(impressao));
        pdf.setPageMargins({});
        QPainter pintor;
        bool inteiro = pintor.begin(&pdf);
        for (int i = 0; inteiro && i < impressao.Paginas; ++i) {
            inteiro = i == 0 || pdf.newPage();
            if (inteiro)
                PintarPagina(pintor, impressao, i, pdf.resolution(), {});
        }
        if (!inteiro || !pintor.end())
            Falhar("Não foi possível montar o PDF \"" + arquivo + "\".");
    }
    GravarArquivo(arquivo.toStdString(), saida.data().toStdString());
}

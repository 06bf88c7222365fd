#include "nfse/print/Visualizador.h"

#include "nfse/print/Folha.h"

#include <QDir>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QMessageBox>
#include <QPaintEvent>
#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>
#include <QStandardPaths>
#include <QStyle>
#include <QVBoxLayout>
#include <QWheelEvent>

#include <algorithm>

namespace {

constexpr int Margem = 12; // pixels around a page
constexpr double MenorZoom = 0.25, MaiorZoom = 8, Passo = 1.25;

class TPaginas : public QWidget {
public:
    explicit TPaginas(const TImpressao &impressao) : Impressao(impressao) {}

    double PixelsPorMm(double zoom) const { return logicalDpiX() / 25.4 * zoom; }

    void SetZoom(double zoom)
    {
        Escala = PixelsPorMm(zoom);
        resize(qRound(Impressao.Largura * Escala) + 2 * Margem, Impressao.Paginas * AlturaComMargem() + Margem);
        update();
    }

protected:
    void paintEvent(QPaintEvent *evento) override
    {
        QPainter pintor(this);
        pintor.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
        for (int i = 0; i < Impressao.Paginas; ++i) {
            const QRect pagina(Margem, Margem + i * AlturaComMargem(), qRound(Impressao.Largura * Escala),
                               qRound(Impressao.Altura * Escala));
            if (!pagina.intersects(evento->rect()))
                continue;
            pintor.save();
            pintor.fillRect(pagina, Qt::white);
            pintor.setClipRect(pagina);
            pintor.translate(pagina.topLeft());
            pintor.scale(Escala / UnidadesPorMm, Escala / UnidadesPorMm);
            Impressao.Pintar(pintor, i);
            pintor.restore();
        }
    }

private:
    int AlturaComMargem() const { return qRound(Impressao.Altura * Escala) + Margem; }

    const TImpressao &Impressao;
    double Escala = 1; // pixels per mm
};

} // namespace

TVisualizador::TVisualizador(TImpressao impressao, QWidget *pai)
    : QDialog(pai), FImpressao(std::move(impressao)), FRolagem(new QScrollArea), FPaginas(new TPaginas(FImpressao))
{
    setWindowTitle("Visualizar impressão - " + FImpressao.Titulo);
    setWindowFlags(windowFlags() | Qt::WindowMaximizeButtonHint);

    FRolagem->setObjectName("paginas");
    FRolagem->setBackgroundRole(QPalette::Dark);
    FRolagem->setAlignment(Qt::AlignHCenter);
    FRolagem->setWidget(FPaginas);
    FRolagem->viewport()->installEventFilter(this);

    auto *botoes = new QHBoxLayout;
    const auto botao = [&](const char *nome, const QString &texto, const QList<QKeySequence> &teclas, auto acao) {
        auto *novo = new QPushButton(texto);
        novo->setObjectName(nome);
        novo->setAutoDefault(false);
        novo->setFocusPolicy(Qt::TabFocus);
        connect(novo, &QPushButton::clicked, this, acao);
        for (const QKeySequence &tecla : teclas)
            connect(new QShortcut(tecla, this), &QShortcut::activated, novo, [novo] { novo->click(); });
        botoes->addWidget(novo);
    };
    botao("btimprimir", "Ctrl+P - Imprimir", {QKeySequence("Ctrl+P")}, [this] { Tentar(&TVisualizador::Imprimir); });
    botao("btsalvar", "Ctrl+S - Salvar em PDF", {QKeySequence("Ctrl+S")},
          [this] { Tentar(&TVisualizador::SalvarComo); });
    botoes->addStretch();
    botao("btmenor", "Ctrl - Diminuir", {QKeySequence("Ctrl+-")}, [this] { SetZoom(FZoom / Passo); });
    botao("btmaior", "Ctrl + Aumentar", {QKeySequence("Ctrl++"), QKeySequence("Ctrl+=")},
          [this] { SetZoom(FZoom * Passo); });
    botao("btlargura", "Ctrl+0 - Largura da página", {QKeySequence("Ctrl+0")}, [this] { AjustarALargura(); });
    botoes->addStretch();
    botao("btfechar", "ESC - Fechar", {}, [this] { reject(); });

    auto *tudo = new QVBoxLayout(this);
    tudo->addLayout(botoes);
    tudo->addWidget(FRolagem);
    FRolagem->setFocus(); // arrows and page keys scroll
    QScrollBar *barra = FRolagem->verticalScrollBar();
    connect(new QShortcut(Qt::Key_Home, this), &QShortcut::activated, barra, [barra] { barra->setValue(0); });
    connect(new QShortcut(Qt::Key_End, this), &QShortcut::activated, barra,
            [barra] { barra->setValue(barra->maximum()); });

    const QSize tela = (pai ? pai->screen() : screen())->availableSize();
    resize(std::min(1000, tela.width() * 9 / 10), tela.height() * 9 / 10);
}

void TVisualizador::SetZoom(double zoom)
{
    // The middle of what is seen stays in the middle.
    QScrollBar *barra = FRolagem->verticalScrollBar();
    const double meio = (barra->value() + barra->pageStep() / 2.0) / std::max(1, FPaginas->height());
    FLarguraInteira = false;
    FZoom = std::clamp(zoom, MenorZoom, MaiorZoom);
    static_cast<TPaginas *>(FPaginas)->SetZoom(FZoom);
    barra->setValue(qRound(meio * FPaginas->height() - barra->pageStep() / 2.0));
}

void TVisualizador::AjustarALargura()
{
    const int barra = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    const int largura = FRolagem->width() - 2 * FRolagem->frameWidth() - barra - 2 * Margem;
    SetZoom(largura / (FImpressao.Largura * static_cast<TPaginas *>(FPaginas)->PixelsPorMm(1)));
    FLarguraInteira = true;
}

void TVisualizador::resizeEvent(QResizeEvent *evento)
{
    QDialog::resizeEvent(evento);
    if (FLarguraInteira)
        AjustarALargura();
}

bool TVisualizador::eventFilter(QObject *objeto, QEvent *evento)
{
    if (evento->type() == QEvent::Wheel) {
        const auto *roda = static_cast<QWheelEvent *>(evento);
        if (roda->modifiers() & Qt::ControlModifier) {
            SetZoom(roda->angleDelta().y() > 0 ? FZoom * Passo : FZoom / Passo);
            return true;
        }
    }
    return QDialog::eventFilter(objeto, evento);
}

void TVisualizador::Imprimir()
{
    const QPrinterInfo preferida = QPrinterInfo::printerInfo(Impressora);
    QPrinter impressora(preferida.isNull() ? QPrinterInfo::defaultPrinter() : preferida, QPrinter::HighResolution);
    QPrintDialog escolha(&impressora, this);
    escolha.setWindowTitle("Imprimir");
    escolha.setOptions(QAbstractPrintDialog::PrintToFile);
    if (escolha.exec() == QDialog::Accepted)
        ImprimirEm(impressora, FImpressao);
}

void TVisualizador::SalvarComo()
{
    const QDir pasta(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    QString arquivo = QFileDialog::getSaveFileName(this, "Salvar em PDF", pasta.filePath(FImpressao.NomeArquivo),
                                                   "Documento PDF (*.pdf)");
    if (arquivo.isEmpty())
        return;
    if (!arquivo.endsWith(".pdf", Qt::CaseInsensitive))
        arquivo += ".pdf";
    SalvarPdf(arquivo, FImpressao);
}

void TVisualizador::Tentar(void (TVisualizador::*acao)())
{
    try {
        (this->*acao)();
    } catch (const std::exception &erro) {
        QMessageBox::warning(this, windowTitle(), QString::fromUtf8(erro.what()));
    }
}

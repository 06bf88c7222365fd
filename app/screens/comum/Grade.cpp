#include "app/screens/comum/Grade.h"

#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "app/screens/comum/Campos.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"

#include <QApplication>
#include <QFile>
#include <QHeaderView>
#include <QTableView>
#include <QTimer>
#include <stdexcept>

namespace {

// How much larger than usual the text is: so are the columns.
double tamanho_do_texto(const QWidget &grade) { return grade.font().pointSizeF() * grade.logicalDpiX() / (10 * 96); }

int largura_padrao(const QTableView &grade, int coluna)
{
    constexpr int Margens = 10;
    const int largura = grade.model()->headerData(coluna, Qt::Horizontal, Qt::UserRole).toInt() + Margens;
    return qRound(largura * tamanho_do_texto(grade));
}

QByteArray titulo_da_coluna(const QTableView &grade, int coluna)
{
    return grade.model()->headerData(coluna, Qt::Horizontal).toString().toUtf8();
}

// The widest column takes up what the window is wider or narrower than the others, while it stays readable.
class TGrade : public QTableView {
public:
    using QTableView::QTableView;

protected:
    // Whole rows are selected: HOME and END go to the first and the last one, not along the row.
    QModelIndex moveCursor(CursorAction acao, Qt::KeyboardModifiers modificadores) override
    {
        if ((acao != MoveHome && acao != MoveEnd) || model()->rowCount() == 0)
            return QTableView::moveCursor(acao, modificadores);
        return model()->index(acao == MoveHome ? 0 : model()->rowCount() - 1, std::max(0, currentIndex().column()));
    }

    void resizeEvent(QResizeEvent *evento) override
    {
        QHeaderView *titulos = horizontalHeader();
        int elastica = 0;
        int livre = viewport()->width();
        for (int i = 0; i < titulos->count(); ++i) {
            livre -= titulos->sectionSize(i);
            if (largura_padrao(*this, i) > largura_padrao(*this, elastica))
                elastica = i;
        }
        livre += titulos->sectionSize(elastica);
        const int padrao = largura_padrao(*this, elastica);
        const bool cabe = livre >= padrao / 2;
        titulos->setSectionResizeMode(elastica, cabe ? QHeaderView::Stretch : QHeaderView::Interactive);
        if (!cabe)
            titulos->resizeSection(elastica, std::clamp(titulos->sectionSize(elastica), padrao / 2, padrao));
        QTableView::resizeEvent(evento);
    }
};

} // namespace

QTableView *nova_grade(const QString &nome, QAbstractTableModel *modelo, QWidget *pai)
{
    auto *grade = new TGrade(pai);
    grade->setObjectName(nome);
    grade->setModel(modelo);
    grade->setSelectionBehavior(QAbstractItemView::SelectRows);
    grade->setSelectionMode(QAbstractItemView::SingleSelection);
    grade->setEditTriggers(QAbstractItemView::NoEditTriggers);
    grade->setAlternatingRowColors(true);
    grade->setShowGrid(false);
    grade->setWordWrap(false);
    grade->setTabKeyNavigation(false);
    grade->verticalHeader()->hide();
    grade->verticalHeader()->setDefaultSectionSize(grade->fontMetrics().height() + 8);
    QHeaderView *titulos = grade->horizontalHeader();
    titulos->setHighlightSections(false);
    titulos->setSectionsMovable(true);
    titulos->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    for (int i = 0; i < modelo->columnCount(); ++i)
        grade->setColumnWidth(i, largura_padrao(*grade, i));
    return grade;
}

int linha_atual(const QTableView *grade)
{
    const QModelIndex indice = grade->currentIndex();
    return indice.isValid() ? indice.row() : -1;
}

void selecionar_linha(QTableView *grade, int linha)
{
    const int linhas = grade->model()->rowCount();
    if (linhas == 0)
        return;
    const QModelIndex indice = grade->model()->index(std::clamp(linha, 0, linhas - 1), 0);
    grade->setCurrentIndex(indice);
    grade->scrollTo(indice);
}

void avisar_linhas_ilegiveis(const QString &motivo)
{
    QTimer::singleShot(0, qApp, [motivo] { proteger([&] { throw std::runtime_error(motivo.toStdString()); }); });
}

QVariant mostrar_na_grade(const QVariant &valor, int decimais)
{
    switch (valor.typeId()) {
    case QMetaType::Double:
        return formatar_numero(valor.toDouble(), 2, decimais);
    case QMetaType::QDate:
        return data_para_texto(valor.toDate());
    case QMetaType::Bool:
        return valor.toBool() ? QString("Sim") : QString();
    default:
        return valor;
    }
}

QVariant alinhar_na_grade(const QVariant &valor)
{
    const int tipo = valor.typeId();
    const bool numero = tipo == QMetaType::Double || tipo == QMetaType::Int || tipo == QMetaType::LongLong;
    return QVariant((numero ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
}

// ---- Grid layouts: a line "width title" for each column, in their order on the screen ----

void carregar_grade(const Tdm &dm, const QString &nome, QTableView &grade)
{
    QFile arquivo(dm.caminho("grades/" + nome));
    if (!arquivo.open(QIODevice::ReadOnly))
        return;
    QHeaderView *cabecalho = grade.horizontalHeader();
    int lugar = 0;
    for (const QByteArray &linha : arquivo.readAll().split('\n')) {
        const auto espaco = linha.indexOf(' ');
        for (int coluna = 0; coluna < cabecalho->count(); ++coluna) {
            if (espaco < 0 || linha.mid(espaco + 1) != titulo_da_coluna(grade, coluna))
                continue;
            cabecalho->moveSection(cabecalho->visualIndex(coluna), lugar++);
            const int largura = qRound(linha.left(espaco).toInt() * tamanho_do_texto(grade));
            cabecalho->resizeSection(coluna, qBound(20, largura, 2000));
        }
    }
}

void salvar_grade(const Tdm &dm, const QString &nome, const QTableView &grade)
{
    const QHeaderView *cabecalho = grade.horizontalHeader();
    QByteArray texto;
    for (int lugar = 0; lugar < cabecalho->count(); ++lugar) {
        const int coluna = cabecalho->logicalIndex(lugar);
        texto += QByteArray::number(qRound(cabecalho->sectionSize(coluna) / tamanho_do_texto(grade))) + " " +
                 titulo_da_coluna(grade, coluna) + "\n";
    }
    try {
        GravarArquivo(dm.caminho("grades/" + nome).toStdString(), texto.toStdString());
    } catch (const EDFeException &) {
        // A lost column width is no reason to disturb anyone.
    }
}

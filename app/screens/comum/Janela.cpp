#include "app/screens/comum/Janela.h"

#include "app/dados/Dm.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Grade.h"

#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLibraryInfo>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QShortcut>
#include <QStyle>
#include <QStyleFactory>
#include <QTimer>
#include <QTranslator>

namespace {

// What a hand does without meaning it, in every window.
class TSem_querer : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject *objeto, QEvent *evento) override
    {
        switch (evento->type()) {
        case QEvent::Wheel: // scrolls the page, and must not choose from a closed list on the way
            if (!qobject_cast<QComboBox *>(objeto))
                return false;
            evento->ignore();
            return true;
        case QEvent::ShortcutOverride:
        case QEvent::KeyPress: { // Alt+S held down saves, and then belongs to the window behind
            const auto *tecla = static_cast<QKeyEvent *>(evento);
            if (!tecla->isAutoRepeat() || tecla->modifiers() != Qt::AltModifier)
                return false;
            evento->accept();
            return true;
        }
        default:
            return false;
        }
    }
};

} // namespace

void aplicar_aparencia()
{
    // The windows and menus that Qt brings along: files, printing, "copy" and "paste".
    auto *idioma = new QTranslator(qApp);
    if (idioma->load("qtbase_pt_BR", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(idioma);
    qApp->installEventFilter(new TSem_querer(qApp));
    QApplication::setStyle(QStyleFactory::create("Fusion"));
    QFont fonte = QApplication::font();
    fonte.setPointSizeF(10);
    QApplication::setFont(fonte);
    const QColor tinta(0x1f, 0x29, 0x37);
    QPalette p;
    p.setColor(QPalette::Window, QColor(0xf3, 0xf5, 0xf8));
    p.setColor(QPalette::WindowText, tinta);
    p.setColor(QPalette::Base, Qt::white);
    p.setColor(QPalette::AlternateBase, QColor(0xf7, 0xf9, 0xfc));
    p.setColor(QPalette::Text, tinta);
    p.setColor(QPalette::Button, QColor(0xe6, 0xea, 0xf0));
    p.setColor(QPalette::ButtonText, tinta);
    p.setColor(QPalette::Highlight, QColor(0x1d, 0x5f, 0xa8));
    p.setColor(QPalette::HighlightedText, Qt::white);
    p.setColor(QPalette::PlaceholderText, QColor(0x6b, 0x72, 0x80));
    QApplication::setPalette(p);
    qApp->setStyleSheet("QPushButton { padding: 5px 12px; border: 1px solid #b6bec9; border-radius: 4px; "
                        "background: #e6eaf0; }"
                        "QPushButton:hover { background: #dbe2ec; }"
                        "QPushButton:focus { border: 1px solid #1d5fa8; }"
                        "QPushButton:disabled { color: #9aa3af; }"
                        "QHeaderView::section { padding: 4px; border: 0; border-right: 1px solid #d3d9e2; "
                        "border-bottom: 1px solid #b6bec9; background: #e6eaf0; }");
}

TJanela::TJanela(const QString &titulo, QWidget *pai) : QDialog(pai)
{
    setWindowTitle(titulo);
    setModal(true);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
}

TJanela::~TJanela()
{
    for (const auto &[grade, arquivo] : Grades)
        salvar_grade(dm(), arquivo, *grade);
}

void TJanela::tecla(const QKeySequence &sequencia, const std::function<void()> &acao)
{
    auto *atalho = new QShortcut(sequencia, this);
    connect(atalho, &QShortcut::activated, this, [acao] { proteger(acao); });
}

QPushButton *TJanela::botao(const QString &nome, const QString &texto, const QKeySequence &sequencia,
                            const std::function<void()> &acao)
{
    auto *novo = new QPushButton(texto, this);
    novo->setObjectName(nome);
    novo->setAutoDefault(false);
    ao_clicar(novo, acao);
    if (!sequencia.isEmpty()) {
        // The key of a disabled or hidden button does nothing either.
        auto *atalho = new QShortcut(sequencia, this);
        atalho->setAutoRepeat(false); // a key held down acts once
        connect(atalho, &QShortcut::activated, novo, [novo] {
            if (novo->isEnabled() && novo->isVisible())
                novo->click();
        });
    }
    return novo;
}

void TJanela::guardar_grade(QTableView *grade, const QString &arquivo)
{
    carregar_grade(dm(), arquivo, *grade);
    Grades.emplace_back(grade, arquivo);
}

void TJanela::keyPressEvent(QKeyEvent *evento)
{
    QWidget *foco = focusWidget();
    if (evento->key() != Qt::Key_Return && evento->key() != Qt::Key_Enter)
        QDialog::keyPressEvent(evento);
    else if (auto *b = qobject_cast<QPushButton *>(foco))
        b->click();
    else if (qobject_cast<QAbstractButton *>(foco) || qobject_cast<QComboBox *>(foco))
        focusNextChild(); // ENTER leads on from a choice, as from a field
}

void TJanela::showEvent(QShowEvent *evento)
{
    QDialog::showEvent(evento);
    if (!Aberta) {
        Aberta = true;
        // With larger text, or on a small screen.
        const QSize titulo(0, style()->pixelMetric(QStyle::PM_TitleBarHeight));
        resize(size().boundedTo(screen()->availableSize() - titulo));
        // What could not be read must not look like an empty form to fill in.
        if (!proteger([this] { ao_abrir(); }))
            QTimer::singleShot(0, this, [this] { done(Rejected); });
    }
}

namespace {

// Asks for the whole form; Qt's own asks for 24 lines at most, and scrolls where there is room.
class TRolagem : public QScrollArea {
public:
    QSize sizeHint() const override { return widget() ? widget()->sizeHint() : QScrollArea::sizeHint(); }
};

} // namespace

QWidget *rolar(QWidget *formulario)
{
    auto *rolagem = new TRolagem;
    rolagem->setWidgetResizable(true);
    rolagem->setFrameShape(QFrame::NoFrame);
    rolagem->setFocusPolicy(Qt::NoFocus);
    rolagem->setWidget(formulario);
    QObject::connect(qApp, &QApplication::focusChanged, rolagem, [rolagem](QWidget *, QWidget *foco) {
        if (foco && rolagem->isAncestorOf(foco))
            rolagem->ensureWidgetVisible(foco);
    });
    return rolagem;
}

QLabel *novo_titulo(const QString &texto, QWidget *pai)
{
    auto *titulo = new QLabel(texto, pai);
    titulo->setObjectName("titulo");
    QFont fonte = titulo->font();
    fonte.setPointSizeF(fonte.pointSizeF() * 1.3);
    fonte.setBold(true);
    titulo->setFont(fonte);
    return titulo;
}

void rotular(QGridLayout *grade, int linha, int coluna, const QString &rotulo, QWidget *campo, int colunas)
{
    auto *texto = new QLabel(rotulo);
    texto->setBuddy(campo);
    grade->addWidget(texto, linha * 2, coluna, 1, colunas, Qt::AlignBottom);
    grade->addWidget(campo, linha * 2 + 1, coluna, 1, colunas);
}

TEdit *mostrar_campo(QGridLayout *grade, int linha, int coluna, const QString &rotulo, const QString &nome, int colunas)
{
    auto *campo = new TEdit(nome, TLetras::Livres);
    campo->setReadOnly(true);
    campo->setFocusPolicy(Qt::NoFocus);
    // The beginning of a long text, not its end.
    QObject::connect(campo, &QLineEdit::textChanged, campo, [campo] { campo->setCursorPosition(0); });
    rotular(grade, linha, coluna, rotulo, campo, colunas);
    return campo;
}

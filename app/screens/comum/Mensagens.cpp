#include "app/screens/comum/Mensagens.h"

#include "app/dados/Dm.h"
#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QSaveFile>
#include <QStandardPaths>
#include <QTableView>
#include <QVBoxLayout>

namespace {

QLabel *novo_rotulo(const QString &nome, const QString &texto, bool destaque)
{
    auto *rotulo = new QLabel(texto);
    rotulo->setObjectName(nome);
    rotulo->setAlignment(Qt::AlignCenter);
    rotulo->setWordWrap(true);
    // What services and files say is shown as it is, never as markup.
    rotulo->setTextFormat(Qt::PlainText);
    if (destaque) {
        QFont fonte = rotulo->font();
        fonte.setBold(true);
        fonte.setPointSizeF(fonte.pointSizeF() * 1.2);
        rotulo->setFont(fonte);
    }
    return rotulo;
}

QPushButton *novo_botao(const QString &nome, const QString &texto)
{
    auto *botao = new QPushButton(texto);
    botao->setObjectName(nome);
    botao->setAutoDefault(false); // ENTER is the window's
    botao->setMinimumWidth(130);
    return botao;
}

// True for a key that chose one of the two buttons.
bool tecla_escolheu(const QKeyEvent *evento, int tipo, const QPushButton *ok, const QPushButton *volta, bool *confirma)
{
    const bool enter = evento->key() == Qt::Key_Return || evento->key() == Qt::Key_Enter;
    *confirma = enter && tipo == 1 && ok->isVisible() && !volta->hasFocus();
    return enter || evento->key() == Qt::Key_Escape;
}

void mostrar_tipo(int tipo, QPushButton *ok, QPushButton *volta)
{
    ok->setVisible(tipo == 1);
    (tipo == 1 ? ok : volta)->setFocus();
}

// "Arquivos XML|*.xml|Todos|*.*" as Qt writes it.
QString filtro_qt(const QString &filtro)
{
    const QStringList partes = filtro.split('|', Qt::SkipEmptyParts);
    QStringList filtros;
    for (int i = 0; i + 1 < partes.size(); i += 2)
        filtros << partes[i].section(" (", 0, 0) + " (" + QString(partes[i + 1]).replace(';', ' ') + ")";
    return filtros.join(";;");
}

QString caminho_inicial(const QString &nome)
{
    if (QFileInfo(nome).isAbsolute())
        return nome;
    QString mesa = QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    if (!QFileInfo::exists(mesa)) // not every system has one
        mesa = QDir::homePath();
    return nome.isEmpty() ? mesa : mesa + "/" + nome;
}

} // namespace

// ---- Message windows ----

Tfrmalerta::Tfrmalerta(QWidget *pai) : QDialog(pai)
{
    setObjectName("frmalerta");
    setWindowTitle("Atenção");
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(24, 20, 24, 16);
    caixa->setSpacing(14);
    caixa->addWidget(alerta1 = novo_rotulo("alerta1", {}, true));
    caixa->addWidget(alerta2 = novo_rotulo("alerta2", "* * *", false));
    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(btok = novo_botao("btok", "ENTER - OK"));
    botoes->addWidget(btvolta = novo_botao("btvolta", "ESC - Voltar"));
    botoes->addStretch();
    caixa->addLayout(botoes);
    setMinimumWidth(460);
    connect(btok, &QPushButton::clicked, this, [this] {
        escolha = 1;
        accept();
    });
    connect(btvolta, &QPushButton::clicked, this, &QDialog::reject);
}

void Tfrmalerta::showEvent(QShowEvent *evento)
{
    escolha = 0;
    mostrar_tipo(tipo, btok, btvolta);
    QDialog::showEvent(evento);
}

void Tfrmalerta::keyPressEvent(QKeyEvent *evento)
{
    bool confirma = false;
    if (tecla_escolheu(evento, tipo, btok, btvolta, &confirma))
        (confirma ? btok : btvolta)->click();
    else
        QDialog::keyPressEvent(evento);
}

Tfrmalerta2::Tfrmalerta2(QWidget *pai) : QDialog(pai)
{
    setObjectName("frmalerta2");
    setWindowTitle("Atenção");
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(24, 20, 24, 16);
    caixa->setSpacing(12);
    caixa->addWidget(alerta1 = novo_rotulo("alerta1", {}, true));
    caixa->addWidget(alerta2 = novo_rotulo("alerta2", "* * *", false));
    caixa->addWidget(obs = new QPlainTextEdit, 1);
    obs->setObjectName("obs");
    obs->setReadOnly(true);
    obs->setTabChangesFocus(true);
    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(btok = novo_botao("btok", "Enter - Ok"));
    botoes->addWidget(btvolta = novo_botao("btvolta", "ESC - Voltar"));
    botoes->addStretch();
    caixa->addLayout(botoes);
    resize(640, 380);
    connect(btok, &QPushButton::clicked, this, [this] {
        confirmar = true;
        accept();
    });
    connect(btvolta, &QPushButton::clicked, this, &QDialog::reject);
}

void Tfrmalerta2::showEvent(QShowEvent *evento)
{
    confirmar = false;
    mostrar_tipo(tipo, btok, btvolta);
    QDialog::showEvent(evento);
}

void Tfrmalerta2::keyPressEvent(QKeyEvent *evento)
{
    bool confirma = false;
    if (tecla_escolheu(evento, tipo, btok, btvolta, &confirma))
        (confirma ? btok : btvolta)->click();
    else
        QDialog::keyPressEvent(evento);
}

Tfrmaviso::Tfrmaviso(QWidget *pai, const QString &aviso, const QString &texto) : QDialog(pai)
{
    setObjectName("frmaviso");
    setWindowTitle("A  T  E  N  Ç  Ã  O");
    setWindowFlag(Qt::WindowCloseButtonHint, false);
    setWindowModality(Qt::ApplicationModal); // the windows behind take no input
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(32, 24, 32, 24);
    caixa->setSpacing(12);
    caixa->addWidget(Aviso = novo_rotulo("Aviso", aviso, true));
    caixa->addWidget(avisar = novo_rotulo("avisar", texto, false));
    setMinimumWidth(420);
}

void Tfrmaviso::Mostrar()
{
    show();
    // The work that follows keeps the thread: paint now.
    repaint();
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 50);
}

bool alerta(const QString &texto, int tipo)
{
    Tfrmalerta janela(QApplication::activeWindow());
    janela.alerta1->setText(texto);
    janela.tipo = tipo;
    janela.exec();
    return janela.escolha == 1;
}

bool alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas, int tipo)
{
    if (linhas.isEmpty()) {
        Tfrmalerta janela(QApplication::activeWindow());
        janela.alerta1->setText(texto);
        janela.alerta2->setText(segundo);
        janela.tipo = tipo;
        janela.exec();
        return janela.escolha == 1;
    }
    Tfrmalerta2 janela(QApplication::activeWindow());
    janela.alerta1->setText(texto);
    janela.alerta2->setText(segundo);
    janela.obs->setPlainText(linhas.join("\n"));
    janela.tipo = tipo;
    janela.exec();
    return janela.confirmar;
}

void bip() { QApplication::beep(); }

bool TOperador_tela::alerta(const QString &texto, int tipo) { return ::alerta(texto, tipo); }
bool TOperador_tela::alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas, int tipo)
{
    return ::alerta_detalhe(texto, segundo, linhas, tipo);
}
void TOperador_tela::bip() { ::bip(); }

std::shared_ptr<void> TOperador_tela::aviso(const QString &texto, const QString &segundo)
{
    struct TAberto {
        QPointer<Tfrmaviso> Janela; // its parent may go first
        ~TAberto() { delete Janela; }
    };
    auto aberto = std::make_shared<TAberto>();
    aberto->Janela = new Tfrmaviso(QApplication::activeWindow(), texto, segundo);
    aberto->Janela->Mostrar();
    return aberto;
}

TOperador &operador_tela()
{
    static TOperador_tela operador;
    return operador;
}

// ---- Files ----

QString escolher_pasta(const QString &inicial)
{
    return QFileDialog::getExistingDirectory(QApplication::activeWindow(), "Escolher pasta", caminho_inicial(inicial));
}

QString escolher_arquivo_abrir(const QString &)
{
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), "Abrir arquivo...", caminho_inicial({}));
}

QString escolher_arquivo_salvar(const QString &inicial, const QString &filtro)
{
    return QFileDialog::getSaveFileName(QApplication::activeWindow(), "Salvar arquivo...", caminho_inicial(inicial),
                                        filtro_qt(filtro));
}

QString escolher_imagem(const QString &inicial, const QString &filtro)
{
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), "Abrir imagem...", caminho_inicial(inicial),
                                        filtro_qt(filtro));
}

// ---- Grid layouts: a line "place width" for each column ----

void carregar_grade(const Tdm &dm, const QString &nome, QTableView &grade)
{
    QFile arquivo(dm.caminho("grades/" + nome));
    if (!arquivo.open(QIODevice::ReadOnly))
        return;
    QHeaderView *cabecalho = grade.horizontalHeader();
    const QList<QByteArray> linhas = arquivo.readAll().split('\n');
    if (linhas.size() != cabecalho->count() + 1) // of an older version, with other columns
        return;
    for (int lugar = 0; lugar < cabecalho->count(); ++lugar) {
        for (int coluna = 0; coluna < cabecalho->count(); ++coluna) {
            const QList<QByteArray> campos = linhas[coluna].split(' ');
            if (campos.size() != 2 || campos[0].toInt() != lugar)
                continue;
            cabecalho->moveSection(cabecalho->visualIndex(coluna), lugar);
            cabecalho->resizeSection(coluna, qBound(20, campos[1].toInt(), 2000));
        }
    }
}

void salvar_grade(const Tdm &dm, const QString &nome, const QTableView &grade)
{
    const QHeaderView *cabecalho = grade.horizontalHeader();
    QByteArray texto;
    for (int coluna = 0; coluna < cabecalho->count(); ++coluna)
        texto += QByteArray::number(cabecalho->visualIndex(coluna)) + " " +
                 QByteArray::number(cabecalho->sectionSize(coluna)) + "\n";
    QSaveFile arquivo(dm.caminho("grades/" + nome));
    if (arquivo.open(QIODevice::WriteOnly)) {
        arquivo.write(texto);
        arquivo.commit(); // a lost column width is no reason to disturb anyone
    }
}

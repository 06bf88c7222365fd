#include "app/screens/comum/Mensagens.h"

#include "app/screens/comum/Espera.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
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

} // namespace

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
    botoes->addWidget(btoutra = novo_botao("btoutra", {}));
    btoutra->hide();
    botoes->addWidget(btvolta = novo_botao("btvolta", "ESC - Voltar"));
    botoes->addStretch();
    caixa->addLayout(botoes);
    setMinimumWidth(460);
    connect(btok, &QPushButton::clicked, this, [this] {
        escolha = 1;
        accept();
    });
    connect(btoutra, &QPushButton::clicked, this, [this] {
        escolha = 2;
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
    if (evento->key() == Qt::Key_F2 && btoutra->isVisible())
        btoutra->click();
    else if (tecla_escolheu(evento, tipo, btok, btvolta, &confirma))
        (!confirma ? btvolta : btoutra->hasFocus() ? btoutra : btok)->click();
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
    repintar_sem_entrada();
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

TEscolha TOperador_tela::escolher(const QString &texto, const QString &primeira, const QString &segunda)
{
    Tfrmalerta janela(QApplication::activeWindow());
    janela.alerta1->setText(texto);
    janela.tipo = 1;
    janela.btok->setText("ENTER - " + primeira);
    janela.btoutra->setText("F2 - " + segunda);
    janela.btoutra->show();
    for (QPushButton *botao : {janela.btok, janela.btoutra})
        botao->setMinimumWidth(botao->sizeHint().width());
    janela.exec();
    return janela.escolha == 1 ? TEscolha::Primeira : janela.escolha == 2 ? TEscolha::Segunda : TEscolha::Voltar;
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

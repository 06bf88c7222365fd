#include "app/screens/comum/Campos.h"

#include "app/screens/comum/Mensagens.h"
#include <QButtonGroup>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QRadioButton>

bool proteger(const std::function<void()> &acao)
{
    try {
        acao();
        return true;
    } catch (const std::exception &erro) {
        bip();
        alerta_detalhe("Não foi possível concluir a operação.", "* * *", QString::fromUtf8(erro.what()).split('\n'));
    }
    return false;
}

void ao_clicar(QAbstractButton *botao, std::function<void()> acao)
{
    QObject::connect(botao, &QAbstractButton::clicked, botao, [acao = std::move(acao)] { proteger(acao); });
}

void folgar_rotulos(QWidget &janela)
{
    for (QLabel *rotulo : janela.findChildren<QLabel *>()) {
        if (!rotulo->wordWrap())
            rotulo->setMinimumWidth(rotulo->sizeHint().width() + 6);
    }
}

TEdit::TEdit(const QString &nome, TLetras letras, int tamanho, QWidget *pai) : QLineEdit(pai), Letras(letras)
{
    setObjectName(nome);
    if (tamanho > 0)
        setMaxLength(tamanho);
    if (letras == TLetras::Valor)
        setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    if (letras == TLetras::Data) {
        setMaxLength(10);
        setPlaceholderText("dd/mm/aaaa");
    }
    connect(this, &QLineEdit::textEdited, this, &TEdit::ajustar);
    pintar(false);
}

void TEdit::ajustar(const QString &digitado)
{
    QString certo;
    int cursor = cursorPosition();
    const auto manter = [&](auto aceito) {
        for (int i = 0; i < digitado.size(); ++i) {
            if (aceito(digitado[i]))
                certo += digitado[i];
            else if (i < cursorPosition())
                --cursor;
        }
    };
    const auto algarismo = [](QChar c) { return c >= '0' && c <= '9'; };
    switch (Letras) {
    case TLetras::Livres:
        return;
    case TLetras::Maiusculas:
        certo = digitado.toUpper();
        break;
    case TLetras::Minusculas:
        certo = digitado.toLower();
        break;
    case TLetras::Algarismos:
        manter(algarismo);
        break;
    case TLetras::Valor:
        manter([&](QChar c) { return algarismo(c) || c == ',' || c == '.'; });
        break;
    case TLetras::Data: {
        const bool no_fim = cursorPosition() == digitado.size();
        manter(algarismo);
        if (!no_fim) { // corrected in the middle: the bars stay where they were
            certo = digitado;
            break;
        }
        if (certo.size() > 4)
            certo.insert(4, '/');
        if (certo.size() > 2)
            certo.insert(2, '/');
        cursor = int(certo.size());
        break;
    }
    }
    if (certo == digitado)
        return;
    setText(certo);
    setCursorPosition(cursor);
}

void TEdit::pintar(bool foco)
{
    QPalette cores = palette();
    const QPalette padrao = QPalette();
    cores.setColor(QPalette::Base, foco ? padrao.color(QPalette::Base) : padrao.color(QPalette::AlternateBase));
    setPalette(cores);
}

void TEdit::keyPressEvent(QKeyEvent *evento)
{
    switch (evento->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (AoEntrar) {
            proteger(AoEntrar);
            return;
        }
        [[fallthrough]];
    case Qt::Key_Down:
        focusNextChild();
        return;
    case Qt::Key_Up:
        focusPreviousChild();
        return;
    case Qt::Key_Period:
        if (Letras == TLetras::Valor && !isReadOnly()) {
            insert(",");
            return;
        }
        break;
    default:
        break;
    }
    QLineEdit::keyPressEvent(evento);
}

void TEdit::focusInEvent(QFocusEvent *evento)
{
    pintar(true);
    QLineEdit::focusInEvent(evento);
}

void TEdit::focusOutEvent(QFocusEvent *evento)
{
    pintar(false);
    QLineEdit::focusOutEvent(evento);
    // A message window or another program is no reason to check a half-typed field.
    if (evento->reason() == Qt::ActiveWindowFocusReason || evento->reason() == Qt::PopupFocusReason)
        return;
    setCursorPosition(0); // the beginning of a long text, not its end
    if (AoSair)
        proteger(AoSair);
}

TOpcoes::TOpcoes(const QString &nome, const QString &titulo, const QStringList &opcoes, int colunas, QWidget *pai)
    : QGroupBox(titulo, pai), Botoes(new QButtonGroup(this))
{
    setObjectName(nome);
    auto *grade = new QGridLayout(this);
    grade->setContentsMargins(10, 4, 10, 6);
    grade->setVerticalSpacing(2);
    for (int i = 0; i < opcoes.size(); ++i) {
        auto *botao = new QRadioButton(opcoes[i], this);
        Botoes->addButton(botao, i);
        grade->addWidget(botao, i / colunas, i % colunas);
    }
    definir(0);
    connect(Botoes, &QButtonGroup::idToggled, this, [this](int, bool ligado) {
        if (ligado && AoMudar)
            proteger(AoMudar);
    });
}

int TOpcoes::indice() const { return Botoes->checkedId(); }

void TOpcoes::definir(int indice)
{
    const QSignalBlocker calado(Botoes);
    if (QAbstractButton *botao = Botoes->button(indice))
        botao->setChecked(true);
}

void TOpcoes::keyPressEvent(QKeyEvent *evento)
{
    if (evento->key() == Qt::Key_Return || evento->key() == Qt::Key_Enter)
        focusNextChild();
    else
        QGroupBox::keyPressEvent(evento);
}

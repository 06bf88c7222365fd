#include "app/screens/comum/Campos.h"

#include "app/geral/Textos.h"
#include "app/screens/comum/Mensagens.h"
#include <QButtonGroup>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QRadioButton>
#include <QRegularExpression>
#include <QTimer>

namespace {

constexpr int TamanhoData = 10;

bool algarismo(QChar c) { return c >= '0' && c <= '9'; }

} // namespace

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
        setMaxLength(TamanhoData);
        setPlaceholderText("dd/mm/aaaa");
    }
    Tamanho = maxLength();
    connect(this, &QLineEdit::textEdited, this, &TEdit::ajustar);
    pintar(false);
}

void TEdit::mostrar(const QString &texto)
{
    setMaxLength(std::max(Tamanho, int(texto.size())));
    setText(texto);
    setCursorPosition(0);
}

void TEdit::concluir_digitacao(const QWidget &janela)
{
    if (auto *atual = dynamic_cast<TEdit *>(janela.focusWidget()); atual && atual->AoSair)
        atual->AoSair();
}

void TEdit::ajustar(const QString &digitado)
{
    const auto ajustado = [this](QString texto) {
        static const QRegularExpression quebra(R"(\R)");
        switch (Letras) {
        case TLetras::Maiusculas:
            return texto.toUpper();
        case TLetras::Minusculas:
            return texto.toLower();
        case TLetras::Linhas:
            return texto.replace(quebra, ";").toUpper();
        case TLetras::Algarismos:
            return so_numeros(texto);
        case TLetras::Data:
            if (cursorPosition() < text().size()) // corrected in the middle: the bars stay where they were
                break;
            texto = so_numeros(texto);
            for (const int barra : {4, 2}) {
                if (texto.size() > barra)
                    texto.insert(barra, '/');
            }
            break;
        case TLetras::Livres:
        case TLetras::Valor:
            break;
        }
        return texto;
    };
    const QString certo = ajustado(digitado);
    if (certo == digitado)
        return;
    const auto cursor = ajustado(digitado.left(cursorPosition())).size();
    setText(certo);
    setCursorPosition(int(cursor));
}

// A whole date has no room for another numeral: it takes the place of the one at the cursor.
bool TEdit::sobrescrever_data(QChar digitado)
{
    const bool primeiro = !std::exchange(Digitou, true);
    if (text().size() < TamanhoData || hasSelectedText())
        return false;
    // A click behind the date leaves the cursor where nothing can be typed.
    int lugar = primeiro && cursorPosition() == TamanhoData ? 0 : cursorPosition();
    if (lugar < TamanhoData && text().at(lugar) == '/')
        setCursorPosition(++lugar);
    if (lugar < TamanhoData && algarismo(digitado)) {
        setSelection(lugar, 1);
        insert(digitado);
    }
    return true;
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
    default:
        break;
    }
    const QString digitado = evento->text();
    if (digitado.size() == 1 && digitado[0].isPrint() && !isReadOnly() && evento->modifiers() != Qt::ControlModifier) {
        const QChar c = digitado[0];
        if (Letras == TLetras::Valor && !algarismo(c) && c != ',' && c != '.')
            return;
        if (Letras == TLetras::Data && sobrescrever_data(c))
            return;
    }
    QLineEdit::keyPressEvent(evento);
}

void TEdit::focusInEvent(QFocusEvent *evento)
{
    Digitou = false;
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
    sair();
}

void TEdit::sair()
{
    if (AoSair)
        proteger(AoSair);
}

// Without a greatest length: a pasted number that is cut is another number.
TEditValor::TEditValor(const QString &nome, TOperador &operador, int decimais, int decimais_maximos, QWidget *pai)
    : TEdit(nome, TLetras::Valor, 0, pai), Operador(operador), Decimais(decimais), DecimaisMaximos(decimais_maximos)
{
}

QString TEditValor::formatado() const { return formatar_numero(Valor, Decimais, DecimaisMaximos); }

void TEditValor::definir(double valor)
{
    Valor = valor;
    setText(formatado());
}

bool TEditValor::conferir()
{
    if (text() == formatado())
        return true;
    if (const std::optional<double> lido = ler_valor_digitado(text())) {
        definir(arredondar(*lido, -DecimaisMaximos));
        return true;
    }
    setFocus();
    Operador.bip();
    Operador.alerta("Não foi possível entender \"" + text().simplified().left(40) +
                    "\".\n\nEscreva o número sem letras nem sinal, com vírgula antes dos decimais: 1.500,00 ou 1500 "
                    "para mil e quinhentos, 1,5 para um e meio.");
    selectAll();
    return false;
}

bool TEditValor::focusNextPrevChild(bool proximo) { return !conferir() || TEdit::focusNextPrevChild(proximo); }

// Left by the mouse or by the key of a label.
void TEditValor::sair()
{
    if (text() == formatado() || (ler_valor_digitado(text()) && conferir()))
        return TEdit::sair();
    // The focus is on its way and can only be called back when it has arrived. A form that was given up needs no word.
    QTimer::singleShot(0, this, [this] {
        if (isVisible() && window()->focusWidget() != this)
            conferir();
    });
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

#pragma once

#include <QGroupBox>
#include <QLineEdit>
#include <QMap>
#include <QPlainTextEdit>
#include <functional>

class QAbstractButton;
class QButtonGroup;
class TOperador;

// Runs an action of a window and shows what it raises: no exception may leave a slot. False when it raised.
bool proteger(const std::function<void()> &acao);
// The only way buttons are connected.
void ao_clicar(QAbstractButton *botao, std::function<void()> acao);

// What a form showed when it was opened or saved, to tell whether something was typed since.
class TAlteracoes {
public:
    // Without the fields of a part that is a form of its own.
    void guardar(const QWidget &formulario, const QWidget *menos = nullptr);
    // Whether the form may be left: what was typed is thrown away only when the operator says so.
    bool abandonar(TOperador &operador) const;
    // Runs what shows another part of the record in the same fields: that they were changed before still counts.
    void trocar(const std::function<void()> &mostrar);

private:
    QMap<QString, QString> ler() const; // by the fields' names
    const QWidget *Formulario = nullptr, *Menos = nullptr;
    QMap<QString, QString> Guardado;
    bool Mudou = false;
};

// Some fonts are drawn wider than they are measured: gives the labels of a form room, so that no letter is cut.
void folgar_rotulos(QWidget &janela);

// What an edit takes, typed or pasted.
enum class TLetras {
    Livres,
    Maiusculas,
    Minusculas,
    Linhas, // capitals; a line break becomes ";", which is one again in the invoice
    Algarismos,
    Valor, // numerals, "," and "." can be typed; what is pasted stays whole, for TEditValor to read
    Data,  // "dd/mm/yyyy", the bars come by themselves; a whole date is typed over
};

// An edit field as all windows have it: ENTER and Down go to the next field, Up to the previous one, and the field with
// the focus stands out. ESC is left to the window.
class TEdit : public QLineEdit {
public:
    explicit TEdit(const QString &nome, TLetras letras = TLetras::Maiusculas, int tamanho = 0, QWidget *pai = nullptr);

    // Shows a stored text from its beginning and whole, also one that is longer than what can be typed.
    void mostrar(const QString &texto);
    // Does now what leaving the field does: Alt+S saves with the focus still in it.
    static void concluir_digitacao(const QWidget &janela);

    std::function<void()> AoEntrar; // ENTER does this instead of going on
    std::function<void()> AoSair;   // when the focus leaves for another field

protected:
    void keyPressEvent(QKeyEvent *evento) override;
    void focusInEvent(QFocusEvent *evento) override;
    void focusOutEvent(QFocusEvent *evento) override;
    virtual void sair();

private:
    void ajustar(const QString &texto);
    bool sobrescrever_data(QChar digitado);
    TLetras Letras;
    int Tamanho;
    bool Digitou = false; // since it got the focus
};

// The field of every amount, quantity and percentage. Its text is read when it is left or saved; one that cannot be
// read keeps the focus, and the operator is told how to write it. Until something is typed it is selected whole, so
// that no figure gets into the amount that stands there.
class TEditValor : public TEdit {
public:
    // Shows as many decimals as the value has, between the two limits.
    TEditValor(const QString &nome, TOperador &operador, int decimais, int decimais_maximos, QWidget *pai = nullptr);

    void definir(double valor);
    // Reads what was typed. False when it was refused.
    bool conferir();
    // The last one defined or read: a value that nobody touched keeps the decimals that are not shown.
    double valor() const { return Valor; }

protected:
    bool event(QEvent *evento) override;
    bool focusNextPrevChild(bool proximo) override;
    void sair() override;

private:
    QString formatado() const;
    TOperador &Operador;
    int Decimais, DecimaisMaximos;
    double Valor = 0;
};

// A long text, with the keys of an edit: ENTER goes to the next field, and so do the arrows where the text ends. It
// takes capitals; a line break becomes ";", which is one again in the invoice.
class TTexto : public QPlainTextEdit {
public:
    TTexto(const QString &nome, int tamanho, QWidget *pai = nullptr);

    // Shows a stored text whole, also one that is longer than what can be typed.
    void mostrar(const QString &texto);
    void selectAll();               // its beginning stays in sight
    QString text() const;           // as it was stored, until something is typed
    std::function<void()> AoEncher; // not all of what was typed or pasted had room

protected:
    void keyPressEvent(QKeyEvent *evento) override;
    void focusInEvent(QFocusEvent *evento) override;
    void focusOutEvent(QFocusEvent *evento) override;

private:
    void ajustar();
    const int Tamanho;
    QString Guardado, Mostrado;
};

// One choice out of a few. The arrows choose, ENTER goes to the next field.
class TOpcoes : public QGroupBox {
public:
    TOpcoes(const QString &nome, const QString &titulo, const QStringList &opcoes, int colunas = 1,
            QWidget *pai = nullptr);

    int indice() const;
    void definir(int indice);
    std::function<void()> AoMudar; // the operator chose another one

protected:
    void keyPressEvent(QKeyEvent *evento) override;

private:
    QButtonGroup *Botoes;
};

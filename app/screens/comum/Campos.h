#pragma once

#include <QGroupBox>
#include <QLineEdit>
#include <functional>

class QAbstractButton;
class QButtonGroup;

// Runs an action of a window and shows what it raises: no exception may leave a slot. False when it raised.
bool proteger(const std::function<void()> &acao);
// The only way buttons are connected.
void ao_clicar(QAbstractButton *botao, std::function<void()> acao);

// Some fonts are drawn wider than they are measured: gives the labels of a form room, so that no letter is cut.
void folgar_rotulos(QWidget &janela);

// What an edit takes, typed or pasted.
enum class TLetras {
    Livres,
    Maiusculas,
    Minusculas,
    Algarismos,
    Valor, // numerals and ","; a typed "." becomes ","
    Data,  // "dd/mm/yyyy", the bars come by themselves
};

// An edit field as all windows have it: ENTER and Down go to the next field, Up to the previous one, and the field with
// the focus stands out. ESC is left to the window.
class TEdit : public QLineEdit {
public:
    explicit TEdit(const QString &nome, TLetras letras = TLetras::Maiusculas, int tamanho = 0, QWidget *pai = nullptr);

    std::function<void()> AoEntrar; // ENTER does this instead of going on
    std::function<void()> AoSair;   // when the focus leaves for another field

protected:
    void keyPressEvent(QKeyEvent *evento) override;
    void focusInEvent(QFocusEvent *evento) override;
    void focusOutEvent(QFocusEvent *evento) override;

private:
    void ajustar(const QString &texto);
    void pintar(bool foco);
    TLetras Letras;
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

#pragma once

#include <QDialog>
#include <QKeySequence>
#include <functional>
#include <vector>

class QGridLayout;
class QLabel;
class QPushButton;
class QTableView;
class TEdit;

// Fonts, colours and focus marks of the whole program.
void aplicar_aparencia();

// Modal window, made by its opener and gone when closed. Esc cancels, Enter presses the button that has the focus
// and leads on from a choice.
class TJanela : public QDialog {
public:
    explicit TJanela(const QString &titulo, QWidget *pai = nullptr);
    ~TJanela() override;

    // A button whose key works wherever the focus is.
    QPushButton *botao(const QString &nome, const QString &texto, const QKeySequence &tecla,
                       const std::function<void()> &acao);
    void tecla(const QKeySequence &tecla, const std::function<void()> &acao);

    // Column widths and order of the grid are kept between sessions under that name ("nfsegridclientes.cnf").
    void guardar_grade(QTableView *grade, const QString &arquivo);

protected:
    void keyPressEvent(QKeyEvent *evento) override;
    void showEvent(QShowEvent *evento) override;
    // Runs once, when the window is on the screen. The window closes when it fails.
    virtual void ao_abrir() {}

private:
    std::vector<std::pair<QTableView *, QString>> Grades;
    bool Aberta = false;
};

// Around a form that a small screen, or one with large text, may not hold: it scrolls to the field with the focus.
QWidget *rolar(QWidget *formulario);

QLabel *novo_titulo(const QString &texto, QWidget *pai = nullptr); // heading of a window

// A label above its field. Rows and columns count label and field as one.
void rotular(QGridLayout *grade, int linha, int coluna, const QString &rotulo, QWidget *campo, int colunas = 1);
// A field that only shows; keys pass over it.
TEdit *mostrar_campo(QGridLayout *grade, int linha, int coluna, const QString &rotulo, const QString &nome,
                     int colunas = 1);

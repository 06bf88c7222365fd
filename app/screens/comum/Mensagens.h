#pragma once

#include "app/geral/Operador.h"
#include <QDialog>

class QLabel;
class QPlainTextEdit;
class QPushButton;

// Message window. Kind 0 is a notice, kind 1 a question.
class Tfrmalerta : public QDialog {
public:
    explicit Tfrmalerta(QWidget *pai = nullptr);
    QLabel *alerta1, *alerta2;
    QPushButton *btok, *btvolta;
    QPushButton *btoutra; // a second way to go on, on F2; hidden unless the opener shows it
    int tipo = 0;
    int escolha = 0; // 1 when OK closed it, 2 when the second way did

protected:
    void showEvent(QShowEvent *evento) override;
    void keyPressEvent(QKeyEvent *evento) override;
};

// Message window with detail lines.
class Tfrmalerta2 : public QDialog {
public:
    explicit Tfrmalerta2(QWidget *pai = nullptr);
    QLabel *alerta1, *alerta2;
    QPlainTextEdit *obs;
    QPushButton *btok, *btvolta;
    int tipo = 0;
    bool confirmar = false;

protected:
    void showEvent(QShowEvent *evento) override;
    void keyPressEvent(QKeyEvent *evento) override;
};

// Notice during a long operation: shown without waiting, painted at once, gone when the object ends.
class Tfrmaviso : public QDialog {
public:
    Tfrmaviso(QWidget *pai, const QString &aviso, const QString &avisar);
    QLabel *Aviso, *avisar;
    void Mostrar();
    void reject() override {}
};

// True only when the operator chose OK.
bool alerta(const QString &texto, int tipo = 0);
bool alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas, int tipo = 0);
void bip();

// The operator in front of the screen.
class TOperador_tela : public TOperador {
public:
    bool alerta(const QString &texto, int tipo = 0) override;
    bool alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas, int tipo = 0) override;
    TEscolha escolher(const QString &texto, const QString &primeira, const QString &segunda) override;
    void bip() override;
    std::shared_ptr<void> aviso(const QString &texto, const QString &segundo) override;
};
TOperador &operador_tela(); // whom windows ask when their opener names no one else

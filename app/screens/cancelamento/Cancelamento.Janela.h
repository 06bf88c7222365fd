#pragma once

#include "app/screens/comum/Janela.h"

class TEdit;
class TOperador;

// Cancels an issued invoice of the archive. Accepted when it is cancelled.
class Tfrmcancelanfe : public TJanela {
public:
    Tfrmcancelanfe(TOperador &operador, int numero, QWidget *pai = nullptr);

    TEdit *edtmotivo;
    QPushButton *btok, *btvolta;

private:
    void btokClick();

    TOperador &Operador;
    int Numero;
};

// Invalidates a number of a product invoice. Accepted when it is done.
class Tfrmanular : public TJanela {
public:
    explicit Tfrmanular(TOperador &operador, QWidget *pai = nullptr);

    TEdit *edtmotivo, *edtano, *edtmodelo, *edtserie, *edtnumero;
    QPushButton *btok, *btvolta;

private:
    void btokClick();

    TOperador &Operador;
};

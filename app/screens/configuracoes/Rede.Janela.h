#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Janela.h"

class TEdit;
class Tdm;

// Where the shared data are, when they cannot be reached at the start: the settings themselves lie there, so this
// window needs none of them.
class Tfrmrede : public TJanela {
public:
    Tfrmrede(Tdm &dm, const QString &motivo, QWidget *pai = nullptr);

private:
    void salvar();

    Tdm &Dm;
    TPath Path;
    QString Porta;
    std::vector<std::pair<TEdit *, QString *>> Campos;
    std::vector<std::pair<TEdit *, const char *>> Senhas;
};

// False when the operator gives up; else the settings were saved and the start can be tried again.
bool corrigir_rede(Tdm &dm, const QString &motivo, QWidget *pai = nullptr);

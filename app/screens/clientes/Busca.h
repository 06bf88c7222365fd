#pragma once

#include <QString>
#include <functional>

class QWidget;

// The operator picks a customer: its code, 0 when cancelled. A text given is searched for at once.
int buscar_cliente(QWidget *pai, const QString &inicio = {});

// Opens the register of customers for a new one (code 0) or for the one given. Returns the code of what was saved, 0
// when nothing was. While it is not set, the search has no buttons for it.
extern std::function<int(QWidget *pai, int codigo)> abrir_cadastro_cliente;

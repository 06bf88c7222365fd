#pragma once

#include <QString>

class QWidget;

// The operator picks a customer: its code, 0 when cancelled. The list opens on the customer given, and its title says
// what one is searched for.
int buscar_cliente(QWidget *pai, int codigo = 0, const QString &para = {});

#pragma once

#include <QString>

class QWidget;

// The operator picks a customer: its code, 0 when cancelled. A text given is searched for at once.
int buscar_cliente(QWidget *pai, const QString &inicio = {});

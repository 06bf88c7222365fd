#pragma once

class QWidget;

// The operator picks a customer: its code, 0 when cancelled. The list opens on the customer given.
int buscar_cliente(QWidget *pai, int codigo = 0);

#pragma once

class QWidget;

// Opens the register for a new customer (code 0) or for the one given. Returns the code of the customer that was saved,
// 0 when none was.
int cadastrar_cliente(QWidget *pai, int codigo);

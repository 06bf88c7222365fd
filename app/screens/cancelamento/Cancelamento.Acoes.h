#pragma once

#include <QString>

class TOperador;
class Tdm;
class Tdmnfse;

// Both tell the operator how it went. True when it is done.

// Cancels an issued invoice of the archive.
bool cancelar_nota(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador, int numero, const QString &motivo);

// Invalidates a number of a product invoice that was never used.
struct TPedido_inutilizacao {
    QString motivo, ano, modelo, serie, numero; // as typed
};
bool inutilizar_numero(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador, const TPedido_inutilizacao &pedido);

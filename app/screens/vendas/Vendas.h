#pragma once

class QWidget;
class TOperador;

// The operator picks a sale, which becomes the services of the draft or, without one (0), of a new draft. Returns the
// key of the draft that got them, 0 when none did.
int carregar_receita(TOperador &operador, QWidget *pai, int rascunho);

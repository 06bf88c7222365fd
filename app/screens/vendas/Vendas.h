#pragma once

class QWidget;
class TOperador;

// The operator picks a sale, which becomes new drafts or the services of the draft given (0: none). Returns the key of
// the first draft that got them, 0 when none did.
int carregar_receita(TOperador &operador, QWidget *pai, int rascunho);

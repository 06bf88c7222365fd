#pragma once

class QWidget;
class TOperador;

// Opens the editor on a draft, or on a new one (0). Returns the key of the draft that was saved, 0 when none was.
int editar_nfse(TOperador &operador, QWidget *pai, int rascunho = 0);

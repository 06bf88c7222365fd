#pragma once

class TBanco;
class TOperador;

// Makes drafts of a sale: one when the settings join its lines, else one for each kind of service, since an invoice has
// only one. The first goes into the draft given (0: none) when that is empty or the operator has its services replaced.
// Returns the key of the first; 0 when nothing changed.
int carregar_venda(TBanco &banco, TOperador &operador, int venda, int rascunho);

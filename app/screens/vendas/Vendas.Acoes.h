#pragma once

#include "app/dados/Registros.h"
#include <QStringList>
#include <vector>

class TBanco;
class TOperador;

// The lines of a draft that a sale becomes, joined or one for each as the settings say.
struct TServicos_da_venda {
    std::vector<TRascunho_linha> linhas;
    QStringList sem_cadastro; // what the register of services does not know: the draft must be completed
};
TServicos_da_venda converter_venda(TBanco &banco, const TVenda &venda, const std::vector<TVenda_linha> &vendidos);

// Loads a sale into a draft, or into a new one (0). A draft that has services is asked about first. Returns the key of
// the draft that got it; 0 when nothing changed.
int carregar_venda(TBanco &banco, TOperador &operador, int venda, int rascunho);

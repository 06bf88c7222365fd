#pragma once

#include "app/dados/Banco.h"
#include "app/dados/Registros.h"
#include <vector>

class TOperador;
class Tdm;
class Tdmnfse;

// A draft while it is edited: kept for this workstation, with one DPS number that stays until the operator resets it.
class TEdicao {
public:
    TEdicao(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    void novo();
    // False when another workstation has the draft, sent or removed it: the operator was told.
    bool abrir(int numero);

    // The number may have been sent: the service is asked first, and the operator while a doubt remains.
    enum class TNumero { Mantido, Reiniciado, Emitida }; // Emitida: the draft is issued and gone
    TNumero reiniciar_numero();

    void usar_servico(TRascunho_linha &linha, const TServico_cadastro &servico);
    void salvar();

    TRascunho rascunho;
    std::vector<TRascunho_linha> linhas; // at least one

private:
    void conferir_bloqueio();

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
    TBloqueio Bloqueio;
    TRascunho Lido;
    std::vector<TRascunho_linha> LinhasLidas;
};

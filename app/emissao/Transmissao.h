#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"

#include <functional>

class Tdm;
class Tdmnfse;

// Sends a draft, then prints and mails the invoice. Whatever is lost on the way, the service is asked before anything
// is sent again.
class TTransmissao {
public:
    TTransmissao(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    // Key of the archive row when the invoice is issued, else 0. Every outcome is told to the operator.
    int transmitir(int rascunho);

    // Called as each step begins, for the window's title.
    std::function<void(const QString &etapa)> AoAvancar;
    // Opens the e-mail window for an invoice that is not mailed by itself.
    std::function<void(const TNota_arquivada &)> AoAbrirEmail;

private:
    struct TEnvio;
    bool enviar(TEnvio &envio);
    void numerar(TRascunho &rascunho);
    void arquivar_antes_de_enviar(TEnvio &envio);
    void depois_de_emitida(TNota_arquivada &linha);
    void mostrar_erros(const QString &documento_numero);
    void avancar(const QString &etapa)
    {
        if (AoAvancar)
            AoAvancar(etapa);
    }

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};

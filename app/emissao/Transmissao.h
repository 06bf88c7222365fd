#pragma once

#include "app/emissao/Conferencia.h"

#include <QDateTime>
#include <functional>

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
    struct TTentativa;
    std::optional<TEmitida> conferir_e_enviar(TTentativa &tentativa);
    bool enviar_apesar_das_outras(const TTentativa &tentativa, const TConferencia::TSituacao &situacao,
                                  const TConferencia &conferencia);
    std::optional<TEmitida> enviar(TTentativa &tentativa);
    void numerar(TRascunho &rascunho);
    QDateTime preparar(TTentativa &tentativa);
    TEnvio arquivar_antes_de_enviar(TTentativa &tentativa, const QDateTime &agora);
    std::optional<TEmitida> concluir_resposta(const TTentativa &tentativa, const TEnvio &envio);
    std::optional<TEmitida> perguntar_pelo_envio(TTentativa &tentativa);
    void depois_de_emitida(const TEmitida &emitida);
    void mostrar_falha(const TTentativa &tentativa, const std::exception &erro);
    void mostrar_erros(const TTentativa &tentativa);
    void avancar(const QString &etapa)
    {
        if (AoAvancar)
            AoAvancar(etapa);
    }

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};

#pragma once

#include "app/geral/Operador.h"

// Answers questions and keeps what was shown.
class TOperadorTeste : public TOperador {
public:
    bool alerta(const QString &texto, int tipo = 0) override { return Guardar(texto, tipo); }
    bool alerta_detalhe(const QString &texto, const QString &segundo, const QStringList &linhas, int tipo = 0) override
    {
        return Guardar(QStringList{texto, segundo, linhas.join("\n")}.join("\n"), tipo);
    }
    TEscolha escolher(const QString &texto, const QString &, const QString &) override
    {
        Mensagens << texto;
        return Escolha;
    }
    void bip() override { ++Bips; }
    std::shared_ptr<void> aviso(const QString &texto, const QString &) override
    {
        Avisos << texto;
        return {};
    }

    QStringList Mensagens, Avisos;
    int Bips = 0;
    bool Resposta = true; // to every question
    TEscolha Escolha = TEscolha::Primeira;

private:
    bool Guardar(const QString &texto, int tipo)
    {
        Mensagens << texto;
        return tipo == 1 && Resposta;
    }
};

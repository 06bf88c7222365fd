#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"

class Tdm;
class Tdmnfse;
class TNotaFiscal;

// An invoice as people get to see it: the preview of a draft, the archived document for printing, the e-mail.
class TApresentacao {
public:
    TApresentacao(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador) : FDm(dm), FDmnfse(dmnfse), FOperador(operador) {}

    // Prints the draft as a preview: nothing is numbered, stored or sent.
    void visualizar(int rascunho);

    // The archived document becomes the only invoice of the component's list, and the printer is set for it: the issued
    // one, else the one that was sent. nullptr when there is none; `motivo` may say why.
    TNotaFiscal *carregar_nota(const TNota_arquivada &nota, QString *motivo = nullptr);

    // Sends PDF and XML of an issued invoice to its taker. Empty when sent, else what failed.
    QString enviar_email_nfse(const TNota_arquivada &nota);
    // Writes both files for an e-mail; their full names.
    QStringList anexos_do_email(const TNota_arquivada &nota);

private:
    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
};

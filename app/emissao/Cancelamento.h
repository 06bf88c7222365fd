#pragma once

#include "app/dados/Registros.h"

#include <QStringList>
#include <string>

class Tdm;
class Tdmnfse;

// Cancels issued invoices. An invoice is cancelled when the service shows the event, whatever it answered to the
// request: an answer can get lost, and a refused repetition may stem from a request that still waits for analysis.
class TCancelamento {
public:
    TCancelamento(Tdm &dm, Tdmnfse &dmnfse) : FDm(dm), FDmnfse(dmnfse) {}

    struct TResultado {
        bool cancelada = false;
        QString situacao, idEvento;
        QStringList mensagens; // what the service said instead, or what failed after the cancellation
    };
    // Both archive the event and mark the row when the invoice is cancelled.
    TResultado cancelar(TNota_arquivada &linha, const QString &motivo);
    // Also finds cancellations by a substitution, an analysis or the tax office. Raises when the service cannot tell.
    TResultado conferir(TNota_arquivada &linha);

private:
    struct TEvento {
        std::string xml, id;
        bool duvida = false; // no clear answer
    };
    TEvento consultar(const TNota_arquivada &linha, int tipo);
    TResultado concluir(TNota_arquivada &linha, const std::string &xml, const std::string &idEvento);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
};

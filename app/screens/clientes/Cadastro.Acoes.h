#pragma once

#include "app/dados/Registros.h"

class TOperador;
class Tdm;

// The notes on a customer, a text file beside the stored documents.
struct TObservacoes {
    QString texto;
    QString motivo; // why they could not be read: then they are not written either
};
TObservacoes ler_observacoes(Tdm &dm, const TCliente &cliente);
// Returns why they could not be written.
QString gravar_observacoes(Tdm &dm, int codigo, const QString &texto);

// Asks before values that another workstation saved meanwhile are lost. False: they stay. In both records `obs` holds
// the notes.
bool confirmar_alteracoes(Tdm &dm, TOperador &operador, const TCliente &novo, const TCliente &lido);

// Shares the customer with the central service, when there is one.
void compartilhar_cliente(Tdm &dm, const TCliente &cliente);

// Moves a photo into the documents and enters it. Raises, and keeps the photo, when it does not arrive.
TCliente_imagem guardar_foto(Tdm &dm, int codigo, const QString &foto);

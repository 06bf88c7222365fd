#pragma once

#include <QString>
#include <QStringList>

class Tdm;

// Sends an HTML message through the mail server of the settings, with a copy to their copy address. False when it
// could not be sent; `motivo` then holds a text for the operator.
bool enviar_email(Tdm &dm, const QString &assunto, const QString &destinatario, const QStringList &anexos,
                  const QStringList &linhas, QString *motivo = nullptr);

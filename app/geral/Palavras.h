#pragma once

#include <QStringList>

// Words of a text for searches: capitals without accents, punctuation parts them.
QStringList separar_palavras(const QString &texto);
// Whether each of the words begins a word of the text, which must be normalised already (sem_acentos).
bool contem_palavras(const QString &texto_normalizado, const QStringList &palavras);
// The first text after all those that begin with this one, compared byte by byte.
QString fim_do_prefixo(const QString &prefixo);

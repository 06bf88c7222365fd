#include "app/geral/Palavras.h"

#include "app/geral/Textos.h"
#include <algorithm>

QStringList separar_palavras(const QString &texto)
{
    QStringList palavras;
    QString palavra;
    for (const QChar c : sem_acentos(texto) + ' ') {
        if (c.isLetterOrNumber())
            palavra += c;
        else if (!palavra.isEmpty())
            palavras << std::exchange(palavra, {});
    }
    return palavras;
}

bool contem_palavras(const QString &texto_normalizado, const QStringList &palavras)
{
    return std::all_of(palavras.begin(), palavras.end(), [&](const QString &palavra) {
        for (auto i = texto_normalizado.indexOf(palavra); i >= 0; i = texto_normalizado.indexOf(palavra, i + 1)) {
            if (i == 0 || !texto_normalizado[i - 1].isLetterOrNumber())
                return true;
        }
        return false;
    });
}

QString fim_do_prefixo(const QString &prefixo)
{
    static const char32_t ultimo = 0x10FFFF;
    return prefixo + QString::fromUcs4(&ultimo, 1);
}

#pragma once

#include <QString>

// File dialogs; empty when cancelled. The current folder never changes.
QString escolher_pasta(const QString &inicial);
QString escolher_arquivo_abrir(const QString &inicial = {}, const QString &filtro = {});
QString escolher_imagem(const QString &inicial, const QString &filtro);
// A name typed without an extension gets that of the initial one.
QString escolher_arquivo_salvar(const QString &inicial, const QString &filtro = {});

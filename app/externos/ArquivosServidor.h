#pragma once

#include <QString>
#include <QStringList>
#include <string>

class Tdm;

// Stored documents (XML, notes, pictures). They lie in the data folder, or on a web server with WebDAV when the
// workstation's settings name one. Folders may be written with "/" or "\".

// The data folder; callers append "/xml/nfe", "/documentos" or "/imagens".
QString pasta_dados(Tdm &dm);
// In it, the folder of the invoices, their DPS and their events.
QString pasta_nfse(Tdm &dm);

enum class TLeitura { Lido, Ausente, Falhou };

// Empty when missing or unreadable; `leitura` and `motivo` tell which and why. The bytes come as they were stored.
std::string ler_texto_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, TLeitura *leitura = nullptr,
                               QString *motivo = nullptr);
// Writes beside the old file and moves over it: the old one stays whole until the new one is.
bool gravar_texto_servidor(Tdm &dm, const std::string &texto, const QString &pasta, const QString &arquivo,
                           QString *motivo = nullptr);
bool enviar_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, const QString &caminho_local,
                             QString *motivo = nullptr);
// Puts a copy into the data folder's "temp"; false, and no file left, when missing or empty.
bool baixar_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, QString *motivo = nullptr);
bool excluir_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, QString *motivo = nullptr);
// Asks the server for the data folder; false with a text for the operator.
bool servidor_disponivel(Tdm &dm, QString *motivo = nullptr);
// Makes "xml/nfse" in a data folder on disk. On a file server, or when this fails, the first document does it.
void criar_pasta_das_notas(Tdm &dm);

// Ordinary local files.
bool gravar_arquivo_texto(const std::string &texto, const QString &caminho, QString *motivo = nullptr);
QStringList listar_arquivos(const QString &mascara); // "/folder/*.xml" -> bare names

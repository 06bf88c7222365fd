#pragma once

#include <QString>

// Passwords, in a file that only its owner can read. They are never shown or logged.
class TSegredos {
public:
    explicit TSegredos(QString arquivo = {});
    QString ler(const QString &nome) const;
    void gravar(const QString &nome, const QString &valor); // an empty value removes it

    static constexpr const char *Banco = "banco";
    static constexpr const char *Arquivos = "arquivos";
    static constexpr const char *Email = "email";
    static constexpr const char *Certificado = "certificado";

private:
    QString Arquivo;
};

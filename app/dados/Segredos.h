#pragma once

#include <QString>

// Passwords of servers, in a file that only its owner can read. They are never shown or logged. That of the certificate
// is not among them: it signs for the company.
class TSegredos {
public:
    explicit TSegredos(QString arquivo = {});
    QString ler(const QString &nome) const;
    void gravar(const QString &nome, const QString &valor); // an empty value removes it

    static constexpr const char *Banco = "banco";
    static constexpr const char *Arquivos = "arquivos";
    static constexpr const char *Email = "email";

private:
    QString Arquivo;
};

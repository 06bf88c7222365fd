#pragma once

#include <QString>

// Check figures and punctuation of Brazilian documents. A CNPJ may hold letters (form of 2026).

bool cpf_valido(const QString &texto);
bool cnpj_valido(const QString &texto);
// Valid CPF or CNPJ, or no document at all.
bool documento_valido(const QString &texto);
// Whether the text is a valid registration of the state; where its rules are uncertain, what is typed is accepted.
bool ie_valida(const QString &ie, const QString &uf);
bool cep_valido(const QString &cep);

// Figures (and the letters of a CNPJ) without punctuation.
QString so_documento(const QString &texto);
// With punctuation; empty when not valid.
QString formatar_cnpj(const QString &texto);
QString formatar_cpf(const QString &texto);
QString formatar_ie(const QString &ie, const QString &uf);
// As CPF or CNPJ by its length; anything else as it is.
QString formatar_documento(const QString &texto);
QString formatar_cep(const QString &cep); // 99999-999

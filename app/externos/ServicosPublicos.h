#pragma once

#include "app/dados/Registros.h"
#include <QStringList>
#include <functional>

class Tdm;

// Look-ups over public services whose addresses are settings. A service that cannot be reached gives an empty record.

void consultar_cep(Tdm &dm, const QString &cep, const QString &uf, TEndereco_cep &endereco);
// Leaves the record as it was when the company is not found.
void consultar_participante(Tdm &dm, const QString &documento, TCadastro_cliente &cadastro);
QString cadastrar_participante(Tdm &dm, const TCadastro_cliente &cadastro); // "99999" when not shared

// All that the public company look-up tells.
struct TEmpresa {
    bool encontrada = false;
    QString motivo; // when not found: why, in one line; others are technical
    TCadastro_cliente cadastro;
    QString tipo, porte, abertura, situacao;
    QString cnae1; // "62.01-5-01 - Desenvolvimento ..."
    QStringList cnae2;
};
TEmpresa consultar_empresa(Tdm &dm, const QString &cnpj);
// Touches no database: for threads of their own.
TEmpresa consultar_empresa(const QString &servico, const QString &pasta_certificados, const QString &cnpj,
                           const std::function<void()> &ao_esperar = {});

#pragma once

#include "app/screens/comum/Mensagens.h"

struct TCadastro_cliente;

// Windows that look a company up by its CNPJ. The record's consultou tells whether the operator confirmed a company;
// without it the record stays as it was.

// In the federal register of companies.
void consultar_cnpj_receita(const QString &cnpj, TCadastro_cliente &cadastro, QWidget *pai = nullptr,
                            TOperador &operador = operador_tela());
// In a state's register of taxpayers, with the company's certificate.
void consultar_cnpj_sefaz(const QString &cnpj, const QString &uf, TCadastro_cliente &cadastro, QWidget *pai = nullptr,
                          TOperador &operador = operador_tela());

#pragma once

#include "app/dados/Registros.h"
#include <optional>

class QWidget;

// Look-up windows: each opens and returns the record that the operator picked, or nothing.

// With a name: only the cities of that name, in any state.
std::optional<TCidade> buscar_cidade(QWidget *pai, const QString &nome = {});
std::optional<TServico_cadastro> buscar_servico(QWidget *pai);
std::optional<TFuncionario> buscar_funcionario(QWidget *pai);
// NBS codes and national service codes; the search begins with the text.
std::optional<TCodigo_descricao> buscar_nbs(QWidget *pai, const QString &inicio = {});
std::optional<TCodigo_descricao> buscar_classemo(QWidget *pai, const QString &inicio = {});

#pragma once

#include "app/dados/Registros.h"
#include <optional>
#include <vector>

class TBanco;

// Registers and code tables. A search text finds the rows that have all its words as word beginnings, without regard
// to case and accents; an empty one finds all.

std::vector<TCidade> listar_cidades(TBanco &banco, const QString &busca = {});
std::vector<TCidade> cidades_de_nome(TBanco &banco, const QString &nome); // exactly this name, any state
bool cidade_repetida(TBanco &banco, const QString &nome);
int id_cidade_por_nome(TBanco &banco, const QString &nome, const QString &uf); // -1 when not found
QString cidade_uf_por_id(TBanco &banco, const QString &id);                    // "CURITIBAPR"; empty when not found
std::optional<TCidade> ler_cidade(TBanco &banco, const QString &id);

enum class TOrdem_servico_cadastro { Codigo, Descricao, Grupo };
std::vector<TServico_cadastro> listar_servicos(TBanco &banco, const QString &busca = {},
                                               TOrdem_servico_cadastro ordem = TOrdem_servico_cadastro::Descricao);
bool ha_servicos(TBanco &banco);
std::optional<TServico_cadastro> ler_servico(TBanco &banco, int codigo);
// Without a code: a new one. With what was read, only the fields that differ are written.
void gravar_servico(TBanco &banco, TServico_cadastro &servico, const TServico_cadastro *lido = nullptr);
void excluir_servico(TBanco &banco, int codigo);

std::vector<TFuncionario> listar_funcionarios(TBanco &banco);
std::optional<TFuncionario> ler_funcionario(TBanco &banco, int codigo);
bool funcionario_existe(TBanco &banco, const QString &codigo);

// NBS codes and national service codes ("classes").
enum class TOrdem_codigo { Codigo, Descricao };
std::vector<TCodigo_descricao> listar_nbs(TBanco &banco, const QString &busca = {},
                                          TOrdem_codigo ordem = TOrdem_codigo::Descricao);
std::optional<TCodigo_descricao> ler_nbs(TBanco &banco, const QString &codigo);
std::vector<TCodigo_descricao> listar_classemo(TBanco &banco, const QString &busca = {},
                                               TOrdem_codigo ordem = TOrdem_codigo::Descricao);
std::optional<TCodigo_descricao> ler_classemo(TBanco &banco, const QString &codigo);

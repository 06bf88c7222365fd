#pragma once

#include "app/dados/Registros.h"
#include <optional>
#include <vector>

class TBanco;

// Sales recorded by the sales system.
struct TFiltro_venda {
    QDate inicio, fim; // invalid: no limit
    int codigo = 0, atendente = 0, vendedor = 0;
};

// There are many sales: a window takes the keys, by number, and reads only the rows it shows.
std::vector<int> listar_chaves_vendas(TBanco &banco, const TFiltro_venda &filtro);
std::vector<TVenda> listar_vendas(TBanco &banco, const std::vector<int> &chaves); // in the order of the keys
std::optional<TVenda> ler_venda(TBanco &banco, int numero);
std::vector<TVenda_linha> listar_linhas_venda(TBanco &banco, int numero);
void marcar_venda(TBanco &banco, int numero, bool marca);
void desmarcar_vendas(TBanco &banco);
std::optional<TOrdem_servico> ler_ordem_servico(TBanco &banco, int numero);

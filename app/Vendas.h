#pragma once

#include "app/Registros.h"
#include <optional>
#include <vector>

class TBanco;

// Sales recorded by the sales system.
struct TFiltro_venda {
    QDate inicio, fim; // invalid: no limit
    int codigo = 0, atendente = 0, vendedor = 0;
};

std::vector<TVenda> listar_vendas(TBanco &banco, const TFiltro_venda &filtro);
std::optional<TVenda> ler_venda(TBanco &banco, int numero);
std::vector<TVenda_linha> listar_linhas_venda(TBanco &banco, int numero);
void marcar_venda(TBanco &banco, int numero, bool marca);
void desmarcar_vendas(TBanco &banco);
std::optional<TOrdem_servico> ler_ordem_servico(TBanco &banco, int numero);

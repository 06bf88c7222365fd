#pragma once

// Service items as the text of a description, and back.

#include "nfse/model/NFSeXClass.h"

#include <string>

std::string ItensTabulados(const TItemServicoCollection &itens); // {[[Descricao=...][Quantidade=...]]...}
std::string ItensEmJson(const TItemServicoCollection &itens);    // [{"Descricao":"...",...},...]

// Empty when the text holds no items.
TItemServicoCollection LerItens(const std::string &texto);

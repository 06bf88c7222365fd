#pragma once

// Tables that writers and readers share.

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

class TIni;
struct TConfigGeral;

// Municipalities: one section per IBGE code with the keys "Nome" and "UF". Loaded once for the whole program.
const TIni &TabelaMunicipios();
void DefinirTabelaMunicipios(std::string textoIni);

// Name and state of a municipality, both "" when the table does not have it.
std::string ObterNomeMunicipioUF(const TIni *municipios, std::string_view codigoIBGE, std::string &uf);

// Figures of an item of the service list, those of "1" and "1.07" completed to "01" and "0107".
std::string CodigoDoItem(std::string_view codigo);

// By the figures of the code, from the file beside the program when the provider asks for it, else from the national
// list of services. "" when unlisted.
std::string ItemListaServicoDescricao(const TConfigGeral &configuracao, std::string_view codigo);

// Each "%Name%" of a link template becomes its value, encoded for an address.
std::string ExpandirLink(std::string_view modelo,
                         std::initializer_list<std::pair<std::string_view, std::string_view>> valores);

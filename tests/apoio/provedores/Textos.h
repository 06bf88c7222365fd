#pragma once

#include "tests/apoio/provedores/Casos.h"

#include <map>
#include <optional>

// The values of keys: what stands in braces, and how an expected text is compared with the real one.

using TVariaveis = std::map<std::string, std::string>;

// The value with variables, files and filters worked out. "{...}" and "{?name}" become gaps for the functions below.
// prontas: variables beside those of the case.
std::string Expandir(const TCaso &caso, const TCaso::TChave &chave, const TVariaveis &prontas = {});
std::string Lacuna(const std::string &nome);

// Each gives what differs, or nothing when the text is as expected. Named gaps are noted in achados.
using TDiferenca = std::optional<std::string>;
TDiferenca Comparar(const std::string &esperado, const std::string &texto, TVariaveis *achados = nullptr);
// Seeks from that position on, and moves it behind what was found.
TDiferenca Procurar(const std::string &esperado, const std::string &texto, std::size_t &desde,
                    TVariaveis *achados = nullptr);

// The text of each element of that name that is not inside another one, with its tags. The prefix may be left out.
std::vector<std::string> ElementosDoTexto(const std::string &texto, const std::string &nome);
std::string SemElementos(std::string texto, const std::vector<std::string> &nomes);
std::string NomeDaRaiz(const std::string &texto); // without prefix; empty when the text is no XML

// A failure of the running test, at the line of that key.
void Falhar(const TCaso &caso, const TCaso::TChave &chave, const std::string &mensagem);
void FalharSe(const TCaso &caso, const TCaso::TChave &chave, const TDiferenca &diferenca); // when there is one
// The last key of that name; one with this value when the case has none.
TCaso::TChave ChaveOu(const TCaso &caso, const std::string &nome, const std::string &padrao = {});

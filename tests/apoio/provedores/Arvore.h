#pragma once

// Any document as a tree, the short form in which tests write it, and the difference between two of them.
// docs/provedores.md describes the form.

#include <string>
#include <string_view>
#include <vector>

struct TNo;
using TArvore = std::vector<TNo>;

struct TNo {
    std::string Nome;
    std::string Valor = {}; // as it is written, with its quotes
    bool Grupo = false;
    TArvore Filhos = {};
    int Marca = 0; // identifies the node while changes are applied
};

// A text as a value: in quotes when it needs them. And back.
std::string Citar(std::string_view texto, bool sempre = false);
std::string SemAspas(std::string_view valor);
// In the expected value "*" stands for any text.
bool ValorConfere(std::string_view esperado, std::string_view valor);

// The short form: name=value, group{…}. A name that stands alone has the value SoONome.
inline constexpr std::string_view SoONome = "\n";
TArvore LerArvore(std::string_view texto);
std::string EscreverArvore(const TArvore &arvore);

enum class TFormato { Xml, Json, Texto, Ini };
TFormato FormatoDe(std::string_view documento); // never Ini
TArvore ArvoreDoDocumento(const std::string &documento, TFormato formato);
std::string DocumentoDaArvore(const TArvore &arvore, TFormato formato);

// Lines that begin with "-", "~", "+" or ">". Their paths all name nodes of the given tree.
bool EhMudanca(std::string_view linha);
TArvore AplicarMudancas(TArvore arvore, const std::vector<std::string> &mudancas);
// The lines that make the second tree of the first; empty when it is the same.
std::string Mudancas(TArvore de, const TArvore &para);

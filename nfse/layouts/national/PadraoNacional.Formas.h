#pragma once

#include "nfse/core/NFSeXResponses.h"

#include <string>
#include <string_view>

class TConfiguracoesNFSe;

// The national service takes a DPS in one of two forms, by environment and day; no document is valid in both. Writer
// and reader know the old one. This module turns a document from one into the other.
enum class TFormaDPS { Antiga, Nova };

struct TDadosDaForma {
    TFormaDPS Forma;
    std::string_view Versao; // attribute "versao" of the DPS
    std::string_view Schema; // the program's own schema of this form
};

const TDadosDaForma &DadosDaForma(TFormaDPS forma);
TFormaDPS FormaDaDPS(const std::string &xml);

// A DPS in the other form; unchanged when it has that form already. What the form has no place for, or demands and the
// invoice does not have, raises EDFeException, which names it.
std::string ConverterDPS(const std::string &xml, TFormaDPS forma);

// For reading: an issued invoice or a DPS in the old form, whatever form it came in.
std::string ParaFormaAntiga(const std::string &documento);

// Whether the service refused the document for its form alone. Such a refusal creates no invoice.
bool RecusadaPelaForma(const TNFSeEventoCollection &erros);

// The form in use in the configured environment; cidade: the one whose own system is meant, 0 the national service.
TFormaDPS FormaEmUso(const TConfiguracoesNFSe &configuracoes, int cidade);
void LembrarForma(const TConfiguracoesNFSe &configuracoes, int cidade, TFormaDPS forma);

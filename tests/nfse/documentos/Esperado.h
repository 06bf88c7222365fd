#pragma once

// What tests/data/provedores/<system>/<version>.documentos says; docs/provedores.md describes these files.

#include "tests/apoio/provedores/CamposDaNota.h"
#include "tests/apoio/provedores/Casos.h"

struct TSecao {
    std::string Nome;                        // "Completa", "Completa: tomador no exterior"
    std::vector<TCaso::TChave> Ajustes = {}; // its "Key: value" lines
    std::vector<std::string> Linhas = {};    // all others, each with its indented continuations
};

// A section with all that it builds on.
struct TEsperado {
    std::string Nome;
    std::string Tipo;                               // the name up to the colon
    TCaso Ajustes;                                  // those of the bases first
    std::vector<std::vector<std::string>> Herdadas; // lines of the bases, the farthest first
    std::vector<std::string> Linhas;
};

std::vector<std::string> ArquivosDeDocumentos(); // such as "Betha/1.00.documentos", sorted
// The sections that every system has, written in the file or not, then its variants.
std::vector<TEsperado> LerEsperados(const std::string &arquivo);

// Each "Nota:" of the settings: fields with their values, and names of .nota files.
void PreencherNota(TNFSe &nota, const TCaso &ajustes);
TCampos CamposDoArquivo(const std::filesystem::path &pasta, const std::string &nome);

// Empty when what came is what the section says; else the difference, and how the section would have to read.
std::string CompararDocumento(const TEsperado &esperado, TArvore base, TArvore documento);
std::string CompararCampos(const TEsperado &esperado, TCampos base, const TCampos &campos);

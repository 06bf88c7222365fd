#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// The cases of the municipal systems, tests/data/provedores/<system>/<name>.casos; docs/provedores.md has their keys.

// A case with all that it inherits. Keys keep their order and may stand several times.
struct TCaso {
    struct TChave {
        std::string Nome, Valor;
        std::filesystem::path Pasta = {}; // of the file that says it: names of files count from there
        std::string Origem = {};          // "Betha/1.00.casos:12"
    };

    std::string Sistema;  // as the city table names it
    std::string Nome;     // "Emitir: recusada"
    std::string Operacao; // "EmitirSincrono": "Emitir" is the system's own mode
    std::vector<TChave> Chaves;
    std::vector<TCaso> Antes;            // operations that run first
    std::vector<TCaso> Primeiro, Depois; // requests that the operation makes around its own

    bool Tem(std::string_view chave) const;
    std::string Valor(std::string_view chave) const; // the last one
    std::vector<std::string> Valores(std::string_view chave) const;
    std::vector<TChave> Todas(std::string_view chave) const;
    // Of the keys "field=value" the last for each field, with the field as its name.
    std::vector<TChave> Campos(std::string_view chave) const;
    // Such as ("Emitente", "WSSenha=x"); of two values for one field the later holds.
    TCaso &Acrescentar(std::string chave, std::string valor);
};

struct TArquivoDeCasos {
    TCaso Comum; // what the file says for all cases: enough to set the component up
    std::vector<TCaso> Casos;
};

std::filesystem::path PastaDosCasos();
std::vector<std::string> ArquivosDeCasos(); // such as "Betha/1.00.casos", sorted
// With the cases of its model, for the operations that the provider offers. Raises for what it cannot understand.
TArquivoDeCasos LerCasos(const std::string &arquivo);
std::string NomeDeTeste(const std::string &arquivo); // "Betha_1_00"

#pragma once

#include "dfe/DFeDataHora.h"

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

// An INI text. Section and key names ignore case, both keep their order. Dates are dd/mm/yyyy, with time
// dd/mm/yyyy hh:nn:ss, decimals have a ","; on reading "." counts too.
class TIni {
public:
    using TChave = std::pair<std::string_view, std::string_view>;

    TIni() = default;
    explicit TIni(std::string texto) { Carregar(std::move(texto)); }
    TIni(TIni &&) = default;
    TIni &operator=(TIni &&) = default;

    void Carregar(std::string texto); // replaces the content
    std::string Texto() const;

    bool SecaoExiste(std::string_view secao) const;
    bool ChaveExiste(std::string_view secao, std::string_view chave) const;
    std::vector<std::string> Secoes() const;
    const std::vector<TChave> &Chaves(std::string_view secao) const; // valid until the next change

    std::string LerTexto(std::string_view secao, std::string_view chave, std::string_view padrao = {}) const;
    std::int64_t LerInteiro(std::string_view secao, std::string_view chave, std::int64_t padrao = 0) const;
    double LerDecimal(std::string_view secao, std::string_view chave, double padrao = 0) const;
    TDataHora LerDataHora(std::string_view secao, std::string_view chave, TDataHora padrao = {}) const;

    // What stands for a line break inside a value.
    std::string QuebradeLinha = ";";
    void GravarTexto(std::string_view secao, std::string_view chave, std::string_view valor);
    void GravarInteiro(std::string_view secao, std::string_view chave, std::int64_t valor);
    void GravarDataHora(std::string_view secao, std::string_view chave, TDataHora valor); // the time when there is one

private:
    struct TSecao {
        std::string_view Nome;
        std::vector<TChave> Chaves;
    };
    const TSecao *Procurar(std::string_view secao) const;
    TSecao &ProcurarOuCriar(std::string_view secao);
    std::string_view Guardar(std::string_view texto);

    std::deque<std::string> FTextos; // names and values point into these
    std::vector<TSecao> FSecoes;
    std::unordered_map<std::string, std::size_t> FIndice; // by name in small letters
};

// An INI text, or the name of a file that holds one.
void CarregarIniTextoOuArquivo(const std::string &textoOuArquivo, TIni &ini);

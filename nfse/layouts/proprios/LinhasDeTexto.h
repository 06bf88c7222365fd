#pragma once

#include "dfe/DFeTexto.h"

#include <string>
#include <string_view>
#include <vector>

// For texts that go out in several elements: pieces of at most n characters, none of which begins or ends with a blank,
// since it would be taken away there. Only a word of n characters and more may be cut.
inline std::vector<std::string> DividirEmLinhas(std::string_view texto, std::size_t n)
{
    std::vector<std::string> linhas;
    texto = SemEspacosAoRedor(texto);
    do {
        const auto branco = [&](std::size_t i) { return std::string_view(" \t\r\n").find(texto[i]) != texto.npos; };
        const auto dentroDoCaractere = [&](std::size_t i) { return (texto[i] & 0xC0) == 0x80; };
        const std::size_t maximo = CortarCaracteres(texto, n).size();
        std::size_t fim = maximo;
        while (fim > 0 && fim < texto.size() && (branco(fim - 1) || branco(fim) || dentroDoCaractere(fim)))
            --fim;
        linhas.emplace_back(texto.substr(0, fim == 0 ? maximo : fim));
        texto.remove_prefix(linhas.back().size());
    } while (!texto.empty());
    return linhas;
}

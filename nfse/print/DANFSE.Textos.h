#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// How values stand on the printed invoice. Texts that are not of the expected form are printed as they are.

// Amounts in cents, so that sums are exact and no locale has a say.
std::optional<std::int64_t> Centavos(std::string_view decimal);
std::string FormatarDinheiro(std::int64_t centavos);     // "R$ 1.234,56"
std::string FormatarPercentual(std::int64_t centesimos); // "5,00%"

std::string FormatarDocumento(std::string_view cpfCnpj);
std::string FormatarCep(std::string_view cep);
std::string FormatarTributacaoNacional(std::string_view codigo); // "01.05.01"
std::string FormatarNbs(std::string_view codigo);                // "1.1501.10.00"
std::string FormatarData(std::string_view data);
std::string FormatarDataHora(std::string_view dataHora);

// More than n characters become the first n and "...".
std::string CortarTexto(std::string_view texto, std::size_t n);
// Empty texts are "-".
std::string OuTraco(std::string texto);

// Printed description of a code, the code itself when unknown, "" when empty.
std::string DescricaoImpressa(std::string_view elemento, std::string_view codigo);

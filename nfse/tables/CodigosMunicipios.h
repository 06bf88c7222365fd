#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Cities are known by their IBGE code; a few services use the TOM code of the federal municipality table.

// Four digits, leading zeros included. Unknown: a code from 1 to 9999 comes back as it is, any other gives "".
std::string CodIBGEToCodTOM(std::int32_t codigo);
std::string CodIBGEToCodTOM(std::string_view codigo); // as the invoice holds it

// "-1" when no city has the code or the text is no whole number.
std::string CodTOMToCodIBGE(std::string_view codigo);

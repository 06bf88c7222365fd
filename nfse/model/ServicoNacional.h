#pragma once

#include "dfe/DFeDataHora.h"

#include <string_view>

// What a document says of the program that wrote it, where the caller says nothing.
inline constexpr char VersaoDoAplicativo[] = "NFSeX-1.00";

// The national service refuses a time that lies after its own clock. Two minutes cover a fast one here; the day in the
// company's state stays.
TDataHora HoraParaOServico(TDataHora hora, std::string_view uf);
// A time of this very minute is taken for the present and treated so, any other is what the caller wants.
TDataHora PresenteParaOServico(TDataHora hora, std::string_view uf);

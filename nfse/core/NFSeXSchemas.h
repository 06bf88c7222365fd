#pragma once

#include <string_view>

// A schema that the program carries, by its name below data/schemas such as "PadraoNacional/1.01/DPS_v1.01.xsd"; empty
// when it has none. A file of the same name in the user's schema folder goes first.
std::string_view SchemaDoPrograma(std::string_view nome);

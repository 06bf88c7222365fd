#include "nfse/core/NFSeXSchemas.h"

std::string_view SchemaDoPrograma(std::string_view) { return {}; }

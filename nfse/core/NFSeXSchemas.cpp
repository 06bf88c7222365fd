#include "nfse/core/NFSeXSchemas.h"

#include <span>
#include <utility>

extern const std::span<const std::pair<std::string_view, std::string_view>> SchemasEmbutidos;

std::string_view SchemaDoPrograma(std::string_view nome)
{
    for (const auto &[arquivo, conteudo] : SchemasEmbutidos)
        if (arquivo == nome)
            return conteudo;
    return {};
}

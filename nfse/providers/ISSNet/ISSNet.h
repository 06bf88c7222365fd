#pragma once

#include "dfe/DFeTexto.h"

// The reader of either ABRASF, for documents that come with prefixes and the line breaks of a web page.
template <class TBase> class TComLimpezaISSNet : public TBase {
public:
    using TBase::TBase;

    std::string NormatizarXml(const std::string &texto) const override
    {
        return LimparQuebrasDeLinha(RetirarPrefixos(TBase::NormatizarXml(texto)));
    }
};

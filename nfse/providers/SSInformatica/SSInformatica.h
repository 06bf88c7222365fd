#pragma once

#include <string>

namespace SSInformatica {

// The WS-Security header of a request: a user name token with its password as text. complemento: further elements.
std::string GerarCabecalhoSeguranca(const std::string &id, const std::string &usuario, const std::string &senha,
                                    const std::string &complemento = {});

} // namespace SSInformatica

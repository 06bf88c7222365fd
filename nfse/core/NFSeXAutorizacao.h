#pragma once

// How a request says who sends it, in the forms that several systems want.

#include "nfse/core/NFSeXWebserviceBase.h"

#include <string>
#include <string_view>

// An attribute whose value is one of the names that WS-Security publishes.
std::string AtributoWss(std::string_view atributo, std::string_view nome);
// The WS-Security header of a request: a user name token with its password as text. complemento: further elements.
std::string GerarCabecalhoSeguranca(const std::string &id, const std::string &usuario, const std::string &senha,
                                    const std::string &complemento = {});

// Where a token comes as bare text, this tells it from a sentence, a page or a JSON document.
bool PodeSerToken(std::string_view texto);
void AutorizarComToken(THeaderReq &cabecalhos, const std::string &token);

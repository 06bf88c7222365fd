#pragma once

#include "tests/apoio/provedores/Textos.h"

// The keys "Assinado", judged by xmlsec1. outros: texts other than the message that a key may name, such as "XmlRps".
void ConferirAssinaturas(const TCaso &caso, const std::vector<std::string> &mensagens,
                         const std::map<std::string, std::vector<std::string>> &outros);
// The keys "Campo", judged by openssl.
void ConferirCamposAssinados(const TCaso &caso, const std::string &texto, const TVariaveis &variaveis);

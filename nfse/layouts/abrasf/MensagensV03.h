#pragma once

#include <string>

class TNFSeXProvider;

inline constexpr char NS_GINFES[] = "http://www.ginfes.com.br/";

// Version 3 of the messages of ABRASF 1.00, as Ginfes and others speak it: its header, a namespace and schema per
// message below that stem, batch and queries signed.
void UsarMensagensV03(TNFSeXProvider &provedor, const std::string &raiz);

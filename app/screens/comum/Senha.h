#pragma once

#include <string>

// Asks for the password of a certificate file. Empty when the operator turns back: like a wrong one, and unlike none,
// that is not remembered, so the next use of the certificate asks again.
std::string pedir_senha_certificado(const std::string &arquivo);

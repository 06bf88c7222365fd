#pragma once

#include <optional>
#include <string>

// Asks for the password of a certificate file; none when the operator turns back.
std::optional<std::string> pedir_senha_certificado(const std::string &arquivo);

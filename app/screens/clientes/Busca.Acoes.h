#pragma once

#include <string>

class TBanco;
class TOperador;

// Registers the issuer of a purchase invoice (NF-e) as a supplier, unless the document is registered already. Returns
// the code of the one or the other. Raises when the text is no NF-e.
int importar_emitente_nfe(TBanco &banco, TOperador &operador, const std::string &xml);

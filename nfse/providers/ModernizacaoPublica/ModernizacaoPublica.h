#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

namespace ModernizacaoPublica {

// Sudoeste has them too. The repairs of the answers are each client's own.
TOperacoesWS Operacoes();

} // namespace ModernizacaoPublica

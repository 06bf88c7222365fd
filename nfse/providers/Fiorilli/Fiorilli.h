#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

namespace Fiorilli {

// The operations of ABRASF 2.x, their names beginning with a small letter. Fisco has them too.
TOperacoesWS OperacoesComInicialMinuscula();

} // namespace Fiorilli

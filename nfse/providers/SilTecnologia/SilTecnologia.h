#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

namespace SilTecnologia {

// ABRASF 2.x with the message alone, in operations that begin with a small letter. SmarAPD has them too.
TOperacoesWS OperacoesSemCabecalho();

} // namespace SilTecnologia

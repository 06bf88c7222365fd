#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

inline constexpr char NS_ABACO[] = "http://www.e-nfs.com.br";

namespace Abaco {

// The operations of either ABRASF as this system publishes them: "Execute" of a program whose name has that prefix.
TOperacoesWS ComoProgramas(TOperacoesWS o, const std::string &prefixo);

} // namespace Abaco

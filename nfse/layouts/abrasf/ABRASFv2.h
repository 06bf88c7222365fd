#pragma once

// All that the provider's source of a system on ABRASF 2.0x starts from.

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"
#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.Provider.h"

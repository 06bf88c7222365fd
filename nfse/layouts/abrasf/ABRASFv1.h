#pragma once

// All that the provider's source of a system on ABRASF 1.00 starts from.

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"
#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"

#pragma once

#include "dfe/DFeConfiguracoes.h"
#include "nfse/core/NFSeXWebserviceBase.h"

// The service that carries the national layout and ABRASF 1.00 alike. Its namespace follows the host of its address.
TOperacoesWS OperacoesDBSeller(const std::string &servidor, TTipoAmbiente ambiente);

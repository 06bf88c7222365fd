#pragma once

#include "nfse/core/NFSeX.h"

#include <map>

// What a response says, in one line: errors, alerts, invoices, protocol, situation.
std::string Entendido(const TNFSeWebserviceResponse &r);
// Its fields by name, and what the component's list holds.
std::map<std::string, std::string> CamposLidos(TNFSeX &componente, const TNFSeWebserviceResponse &r);

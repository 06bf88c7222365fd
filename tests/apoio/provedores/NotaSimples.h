#pragma once

#include "nfse/model/NFSeXClass.h"

// RPS 12, series 1: one service of 1,500.50 for a company of another city, nothing withheld.
void PreencherNotaSimples(TNFSe &n);
// IBS and CBS, a recipient and a property, both of them here or abroad.
void PreencherReforma(TIBSCBSDPS &d, bool exterior);

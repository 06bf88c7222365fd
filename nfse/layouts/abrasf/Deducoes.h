#pragma once

#include "nfse/model/NFSeXGravarXml.h"

// The groups of a "Deducao" in ABRASF 2.04, which tell the document that lowers the amount and who issued it.

TXmlNode GerarIdentificacaoDocumentoDeducao(TNFSeWClass &escritor, const TDocDeducaoCollectionItem &documento);
// The country of a foreign supplier is filled with zeros to casasDoPais figures.
TXmlNode GerarDadosFornecedor(TNFSeWClass &escritor, const TInfoPessoa &fornecedor, int casasDoPais);

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"

// ABRASF 2.04 with deduction documents and single elements of the national layout.
class TNFSeW_DBSeller204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarIntermediarioServico() override;
    TXmlNode GerarAtividadeEvento() override;
    TXmlNode GerarEnderecoExterior() override;
};

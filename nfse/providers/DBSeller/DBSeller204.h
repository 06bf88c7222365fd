#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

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

class TNFSeR_DBSeller204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    int LerCodigoPaisTomador(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void LerIntermediarioServico(TXmlNode no) override;
};

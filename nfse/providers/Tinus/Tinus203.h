#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/national/PadraoNacional.ABRASF.h"

// ABRASF 2.03 with what the national layout needs besides: the city makes a national invoice of the RPS.
class TNFSeW_Tinus203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    bool GerarXml() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarValores() override;
};

class TNFSeR_Tinus203 : public TNFSeR_NacionalOuABRASF {
public:
    using TNFSeR_NacionalOuABRASF::TNFSeR_NacionalOuABRASF;
    bool LerIni() override;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
};

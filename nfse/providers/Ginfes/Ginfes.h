#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"
#include "nfse/layouts/abrasf/TributosNacionais.h"

// ABRASF 1.00 with groups of the national layout: foreign trade, approximate taxes, IBS and CBS.
class TNFSeW_Ginfes : public TComTributosNacionais<TNFSeW_ABRASFv1> {
public:
    using TComTributosNacionais::TComTributosNacionais;
    void Configuracao() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarEnderecoTomador() override;
    TXmlNode GerarXMLTributacaoFederal() override;
    bool DetalharPisCofins(const TtribFed &t) const override;
};

class TNFSeR_Ginfes : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerServico(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void LerTomadorServico(TXmlNode no) override;
};

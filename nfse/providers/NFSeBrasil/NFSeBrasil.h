#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 without namespace, with remarks in the service and the taker's contact outside a group.
class TNFSeW_NFSeBrasil : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    bool GerarXml() override;
    void DefinirIDRps() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarTomador() override;
    TXmlNode GerarIdentificacaoTomador() override;
    std::vector<TXmlNode> GerarMunicipioUFPaisTomador() override;
    TXmlNode GerarContatoTomador() override { return {}; }
};

// An issued invoice has names of its own, and dates and amounts as they are printed.
class TNFSeR_NFSeBrasil : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
    void LerInfNfse(TXmlNode no) override;
    TDataHora LerCompetencia(TXmlNode no) override;
    void LerServico(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    std::string LerCpfCnpj(TXmlNode no) override;
    void LerContato(TXmlNode no, TContato &contato) override;
    void DerivarValores() override;
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

class TNFSeW_fintelISS200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

// One "Servico" for each item, and the invoice's totals at the end.
class TNFSeW_fintelISS202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    void DefinirIDRps() override;

protected:
    TXmlNode GerarServico() override { return {}; }
    TXmlNode GerarListaServicos() override;
    TXmlNode GerarValoresItem(const TItemServicoCollectionItem &item) override;
    TXmlNode GerarValoresServico() override;
};

class TNFSeR_fintelISS202 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerListaServicos(TXmlNode no) override;
};

class TNFSeW_fintelISS204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

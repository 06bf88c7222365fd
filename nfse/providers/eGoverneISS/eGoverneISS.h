#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// A data contract: its members stand in alphabetical order, and it is the envelope that declares their prefixes.
class TNFSeW_eGoverneISS : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarTomador();
    TXmlNode GerarEndereco();
};

// Reads an RPS. Of an issued invoice the service returns number, code and link, but no document.
class TNFSeR_eGoverneISS : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerTomador(TXmlNode no);
};

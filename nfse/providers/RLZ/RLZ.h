#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// One small document, "nota", with the issuer's key in it; the city answers in the same shape.
class TNFSeW_RLZ : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarServicos();
    TXmlNode GerarTomador();
};

class TNFSeR_RLZ : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerServicos(TXmlNode no);
    void LerPessoa(TXmlNode no, std::string &nome, TIdentificacao &identificacao, TEndereco &endereco);
};

#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_SoftPlan : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarItensServico(int soNaNova);
};

class TNFSeR_SoftPlan : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;

private:
    bool LerXmlNfse(TXmlNode raiz);
    bool LerXmlRps(TXmlNode raiz);
    void LerDadosComuns(TXmlNode raiz);
    void LerPrestador(TXmlNode raiz);
    void LerTomador(TXmlNode raiz);
    void LerItensServico(TXmlNode raiz);
};

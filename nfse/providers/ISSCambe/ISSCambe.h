#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_ISSCambe : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarRPS();
    TXmlNode GerarPrestador();
    TXmlNode GerarTomador();
    TXmlNode GerarDemaisDados();
};

// Reads the mirror of an issued invoice, as an answer carries it, or an RPS.
class TNFSeR_ISSCambe : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerIdentificacao(TXmlNode no);
    void LerSubstituicao(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerEndereco(TXmlNode no, const std::string &prefixo, TEndereco &endereco);
    void LerDemaisDados(TXmlNode no);
};

#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// RPS, issued invoice and cancellation are all a "Nota"; the system calls an RPS "PAS".
class TNFSeW_ISSLencois : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

    static constexpr std::string_view VersaoDoLayout = "1.1";

private:
    TXmlNode GerarPASNF();
    TXmlNode GerarTomador();
    TXmlNode GerarEndereco();
    TXmlNode GerarRecolhimentoFora();
};

class TNFSeR_ISSLencois : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerValores(TXmlNode no);
    void LerRua(TXmlNode no, TEndereco &endereco);

    // Of an RPS
    void LerPASNF(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerEnderecoTomador(TXmlNode no);
    void LerRecolhimentoFora(TXmlNode no);

    // Of an issued invoice
    void LerEndereco(TXmlNode no, TEndereco &endereco);
    void LerPrestador(TXmlNode no);
    void LerPAS(TXmlNode no);
    void LerTomadorDaNfse(TXmlNode no);
    void LerRetencoes(TXmlNode no);
    void LerInformacoes(TXmlNode no);
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

class TNFSeW_Saatri201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    void DefinirIDRps() override;
    void DefinirIDDeclaracao() override;
};

// With PIS and COFINS, and with IBS and CBS in a group of the system's own.
class TNFSeW_Saatri203 : public TNFSeW_Saatri201 {
public:
    using TNFSeW_Saatri201::TNFSeW_Saatri201;
    void Configuracao() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;

private:
    TXmlNode GerarIbsCbs();
    TXmlNode GerarTributo(std::string_view nome, double aliquota, double reducao, double efetiva, double valor);
};

class TNFSeR_Saatri203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerInfDeclaracaoPrestacaoServico(TXmlNode no) override;
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

// ABRASF 2.02 with PIS and COFINS in detail, instalments, works and property.
class TNFSeW_Centi202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarPrestador() override;

private:
    TXmlNode GerarCondicaoPagamento();
    TXmlNode GerarDadosObra();
    TXmlNode GerarDadosImovel();
};

// An issued invoice tells beside its declaration much of what ABRASF has inside.
class TNFSeR_Centi202 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerInfNfse(TXmlNode no) override;
    void LerValoresNfse(TXmlNode no) override;
    void LerInfDeclaracaoPrestacaoServico(TXmlNode no) override;
    void LerServico(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void DerivarValores() override;

private:
    // Each takes the group itself.
    void LerDadosObra(TXmlNode no);
    void LerCondicaoPagamento(TXmlNode no);

    bool FLeuServico = false;
};

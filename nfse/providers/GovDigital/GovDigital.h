#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

// ABRASF 2.00 with the place of the service and its codes of the tax reform.
class TNFSeW_GovDigital200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
};

// The same with foreign trade, works, event and property.
class TNFSeW_GovDigital201 : public TNFSeW_GovDigital200 {
public:
    using TNFSeW_GovDigital200::TNFSeW_GovDigital200;

    TXmlNode GerarXMLImovel(const TDadosimovel &imovel) override;
    TXmlNode GerarXMLEnderecoImovel(const TenderImovel &ender) override;
    TXmlNode GerarXMLEnderecoExteriorImovel(const TendExt &endExt) override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarConstrucaoCivil() override;
    TXmlNode GerarAtividadeEvento() override;
    TXmlNode GerarEnderecoEvento(const TEndereco &e) override;
    TXmlNode GerarEnderecoExteriorEvento(const TEndereco &e) override;

private:
    TXmlNode GerarComercioExterior();
    TXmlNode GerarEnderecoObra(const TEndereco &e);
};

class TNFSeR_GovDigital201 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

    void LerXMLImovel(TXmlNode no, TDadosimovel &imovel) override;

protected:
    void LerServico(TXmlNode no) override;
    void LerConstrucaoCivil(TXmlNode no) override;
    void LerAtividadeEvento(TXmlNode no) override;
    void LerINISecaoComercioExterior(const TIni &ini) override;
    void LerINISecaoEvento(const TIni &ini) override;
};

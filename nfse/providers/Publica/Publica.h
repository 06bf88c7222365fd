#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 with instalments, works of its own form, and groups of the tax reform: property, foreign trade, federal
// taxes, immunity.
class TNFSeW_Publica : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarEnderecoTomador() override;
    TXmlNode GerarImovel() override;
    TXmlNode GerarCondicaoPagamento() override;
    std::vector<TXmlNode> GerarParcelas() override;
    TXmlNode GerarConstrucaoCivil() override;
    TXmlNode GerarComercioExterior() override;

private:
    TXmlNode GerarTributosFederais();
    TXmlNode GerarPisCofins();
    TXmlNode GerarTributacaoMunicipal();
    TXmlNode GerarEnderecoImovel();
    TXmlNode GerarEnderecoObra();
};

class TNFSeR_Publica : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerInfNfse(TXmlNode no) override;
    void LerServico(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void LerCondicaoPagamento(TXmlNode no) override;
    void LerConstrucaoCivil(TXmlNode no) override;
    void LerINISecaoParcelas(const TIni &ini) override;

private:
    void LerImovel(TXmlNode no);
};

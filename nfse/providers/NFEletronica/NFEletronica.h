#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 with shorter groups, and the terms of payment in the taker.
class TNFSeW_NFEletronica : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    void DefinirIDRps() override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarTomador() override;
    TXmlNode GerarIdentificacaoTomador() override;
    TXmlNode GerarEnderecoTomador() override;
};

// An issued invoice has a layout of the service's own.
class TNFSeR_NFEletronica : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;
    bool LerXml() override;
    bool EhNFSe(const std::string &texto) const override;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
    // Of the RPS.
    void LerValores(TXmlNode no) override;
    void LerEndereco(TXmlNode no, TEndereco &endereco) override;
    void LerCondicaoPagamento(TXmlNode no) override;
    void LerINISecaoCondicaoPagamento(const TIni &ini) override;

private:
    // Each takes the root.
    void LerTotais(TXmlNode raiz);
    void LerPrestador(TXmlNode raiz);
    void LerTomador(TXmlNode raiz);
    void LerItens(TXmlNode raiz);
};

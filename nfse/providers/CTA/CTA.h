#pragma once

#include "nfse/layouts/proprios/CTAConsult.h"
#include "nfse/model/NFSeXGravarXml.h"

class TNFSeW_CTA200 : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

    static constexpr std::size_t MaximoDeItens = 5; // each has an element of its own

private:
    TXmlNode GerarIdentificacaoRps();
    TXmlNode GerarServico(std::size_t indice);
    TXmlNode GerarValores();
    TXmlNode GerarInformacoes();
    TXmlNode GerarValoresRetencoes();
    TXmlNode GerarTomador();
    TXmlNode GerarEndereco();

    double FpValorTotalDosServicos = 0;
};

class TNFSeR_CTA200 : public ctaconsult::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    bool Emitida(TXmlNode raiz) const override { return raiz.LocalName() != "Rps"; }
    void LerRps(TXmlNode raiz) override;
    void LerNfse(TXmlNode nfse) override;

private:
    void LerServicos(TXmlNode raiz);
    void LerValores(TXmlNode raiz);
    void LerTomador(TXmlNode raiz);
};

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/TributosNacionais.h"

// ABRASF 2.04 with deduction documents, groups of the national layout and countries by their ISO number.
class TNFSeW_Giss204 : public TComTributosNacionais<TNFSeW_ABRASFv2> {
public:
    using TComTributosNacionais::TComTributosNacionais;
    void Configuracao() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarXMLTributacaoFederal() override;
    TXmlNode GerarXMLTotalTributos() override;
    TXmlNode GerarAtividadeEvento() override;
    TXmlNode GerarEnderecoExterior() override;
    TXmlNode GerarCodigoPaisServico() override;
    TXmlNode GerarCodigoPaisEnderecoExterior() override;

private:
    TXmlNode GerarDeducao(const TDocDeducaoCollectionItem &documento);
    TXmlNode GerarCodigoPais(std::string_view id, int codigoPais);
};

class TNFSeR_Giss204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    int LerCodigoPaisServico(TXmlNode no) override;
    int LerCodigoPaisTomador(TXmlNode no) override;
    void LerInfNfse(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void LerXMLTributacaoFederal(TXmlNode no) override;
    void DerivarValores() override;
    void LerINISecaototTrib(const TIni &ini) override;
};

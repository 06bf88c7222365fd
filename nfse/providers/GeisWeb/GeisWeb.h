#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// Version 1.01 adds the foreign taker and the fields of the tax reform.
class TNFSeW_GeisWeb : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;

    TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS) override;
    TXmlNode GerarXMLgIBSCBS(const TgIBSCBS &gIBSCBS) override;
    TXmlNode GerarXMLgTribRegular(const TgTribRegular &gTribRegular) override;

private:
    TXmlNode GerarIdentificacaoRps();
    TXmlNode GerarServico();
    TXmlNode GerarPrestadorServico();
    TXmlNode GerarTomadorServico();
    TXmlNode GerarEnderecoTomador();
    TXmlNode GerarOrgaoGerador();
    TXmlNode GerarOutrosImpostos();
};

class TNFSeR_GeisWeb : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode no);
    bool LerXmlRps(TXmlNode no);
    void LerXMLgIBSCBS(TXmlNode no, TgIBSCBS &gIBSCBS) override;

private:
    void LerServico(TXmlNode no);
    void LerValores(TXmlNode no);
    void LerPrestadorServico(TXmlNode no);
    void LerTomadorServico(TXmlNode no);
    void LerEndereco(TXmlNode no, TEndereco &endereco);
};

namespace geisweb {

// The group "OutrosImpostos", for writer and reader.
inline constexpr std::pair<std::string_view, double TValores::*> OutrosImpostos[] = {{"Pis", &TValores::ValorPis},
                                                                                     {"Cofins", &TValores::ValorCofins},
                                                                                     {"Csll", &TValores::ValorCsll},
                                                                                     {"Irrf", &TValores::ValorIr},
                                                                                     {"Inss", &TValores::ValorInss}};

inline std::string NumeroDaNota(TXmlNode nfse)
{
    return TextoDoFilho(Filho(nfse, "IdentificacaoNfse"), {"Numero", "NumeroNfse"});
}

} // namespace geisweb

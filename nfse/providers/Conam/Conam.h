#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TElementoXml;

// One RPS as a record of the batch. It leaves the counts of its sub-records in the invoice, for the batch's totals.
class TNFSeW_Conam : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    void GerarTomador(TElementoXml &rps);
    TXmlNode GerarReg30();
    TXmlNode GerarReg40();
    TXmlNode GerarReg50();
    TXmlNode GerarDestinatario();
    TXmlNode GerarObra();
    TXmlNode GerarBensImov();
    TXmlNode GerarEndereco(const Tender &ender);
    TXmlNode GerarReg60();
};

class TNFSeR_Conam : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);
    bool LerIni() override;

protected:
    void LerINISecaoIdentificacaoRps(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaoValores(const TIni &ini) override;
    void LerINISecaoPrestador(const TIni &ini) override;
    void LerINISecaoValoresNFSe(const TIni &ini) override;

private:
    void LerComum(TXmlNode no);
    void LerLocalPrestacao(TXmlNode no);
    void LerReg40(TXmlNode reg40);
    void LerReg50(TXmlNode reg50);
    void LerEndereco(TXmlNode no, Tender &ender) const;
    void LerReg60(TXmlNode reg60);
    void DefinirID();
    void DefinirRetencao();
};

namespace conam {

// A federal tax, which travels as a "Reg30Item".
struct TTributo {
    std::string_view Sigla;
    double TValores::*Aliquota;
    double TValores::*Valor;
    double TtribFed::*Base;
};

inline constexpr TTributo Tributos[] = {
    {"PIS", &TValores::AliquotaPis, &TValores::ValorPis, &TtribFed::vBCPisCofins},
    {"COFINS", &TValores::AliquotaCofins, &TValores::ValorCofins, &TtribFed::vBCPisCofins},
    {"CSLL", &TValores::AliquotaCsll, &TValores::ValorCsll, &TtribFed::vBCCSLL},
    {"INSS", &TValores::AliquotaInss, &TValores::ValorInss, &TtribFed::vBCPCP},
    {"IR", &TValores::AliquotaIr, &TValores::ValorIr, &TtribFed::vBCPIRRF},
};

// The address of the place of service, in the order of the RPS.
struct TCampoDoLocal {
    std::string_view Nome;
    int Minimo, Maximo;
    std::string TEndereco::*Campo;
};

inline constexpr TCampoDoLocal LocalPrestacao[] = {
    {"TipoLogLocPre", 1, 10, &TEndereco::TipoLogradouro},
    {"LogLocPre", 1, 60, &TEndereco::Endereco},
    {"NumEndLocPre", 1, 10, &TEndereco::Numero},
    {"ComplEndLocPre", 1, 60, &TEndereco::Complemento},
    {"BairroLocPre", 1, 60, &TEndereco::Bairro},
    {"MunLocPre", 1, 60, &TEndereco::xMunicipio},
    {"SiglaUFLocpre", 2, 2, &TEndereco::UF},
    {"CepLocPre", 1, 8, &TEndereco::CEP},
};

} // namespace conam

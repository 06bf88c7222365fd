#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

class TNFSeW_SimplISS : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    std::vector<TXmlNode> GerarItensServico() override;
};

class TNFSeR_SimplISS : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    void LerINISecaoItens(const TIni &ini) override;
};

class TNFSeW_SimplISS203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

class TNFSeR_SimplISS203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerServico(TXmlNode no) override;
};

namespace SimplISS {

// Of both versions. From 7 on the numbers are the system's own.
inline constexpr TCodigo<TnfseRegimeEspecialTributacao> Regimes[] = {
    {retNenhum, ""},
    {retMicroempresaMunicipal, "1", "1 - Microempresa municipal"},
    {retEstimativa, "2", "2 - Estimativa"},
    {retSociedadeProfissionais, "3", "3 - Sociedade de profissionais"},
    {retCooperativa, "4", "4 - Cooperativa"},
    {retMicroempresarioIndividual, "5", "5 - Microempresário Individual (MEI)"},
    {retMicroempresarioEmpresaPP, "6", "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"},
    {retTribFaturamentoVariavel, "7", "7 - Tributação por Faturamento (Variável)"},
    {retFixo, "8", "8 - Fixo"},
    {retIsencao, "9", "9 - Isenção"},
    {retImune, "10", "10 - Imune"},
    {retExigibSuspensaJudicial, "11", "11 - Exigibilidade suspensa por decisão judicial"},
    {retExigibSuspensaAdm, "12", "12 - Exigibilidade suspensa por procedimento administrativo"},
};

} // namespace SimplISS

#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

class TNFSeW_SigCorp203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
};

class TNFSeW_SigCorp204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;

protected:
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarConstrucaoCivil() override;
};

class TNFSeR_SigCorp203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    TDataHora LerDataEmissaoRps(TXmlNode no) override;
};

class TNFSeR_SigCorp204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerServico(TXmlNode no) override;
    void LerConstrucaoCivil(TXmlNode no) override;
};

namespace SigCorp {

// How a city on 2.03 writes the dates of "NFSe", "Rps" or "Canc": its parameter FormatoData may hold that name followed
// by "DDMMAAAA" or "MMDDAAAA". Else the year comes first.
TTipoCampo FormatoDeData(const TNFSeXConfigParams &params, const std::string &documento);

} // namespace SigCorp

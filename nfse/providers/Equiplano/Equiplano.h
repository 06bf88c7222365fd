#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_Equiplano : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarTomador();
    TXmlNode GerarListaServicos();
    TXmlNode GerarServico(const TItemServicoCollectionItem &item);
    TXmlNode GerarRetencoes();
    TXmlNode GerarIbsCbs();
};

class TNFSeR_Equiplano : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerTomador(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerPessoa(TXmlNode no, TXmlNode documento, TIdentificacao &identificacao, TEndereco &endereco);
    void LerServicos(TXmlNode no);
    void LerIbsCbs(TXmlNode no);
};

namespace equiplano {

struct TRetencao {
    std::string_view Nome;
    int Maximo;
    double TValores::*Campo;
    double TValores::*Tributo; // the amount of the federal tax that it belongs to
};

// The group "retencoes", in its order.
inline constexpr TRetencao Retencoes[] = {
    {"vlCofins", 15, &TValores::ValorCofins, &TValores::ValorCofins},
    {"vlCsll", 15, &TValores::ValorCsll, &TValores::ValorCsll},
    {"vlInss", 15, &TValores::ValorInss, &TValores::ValorInss},
    {"vlIrrf", 15, &TValores::ValorIr, &TValores::ValorIr},
    {"vlPis", 15, &TValores::ValorPis, &TValores::ValorPis},
    {"vlIss", 15, &TValores::ValorIssRetido, nullptr},
    {"vlAliquotaCofins", 5, &TValores::AliquotaCofins, &TValores::ValorCofins},
    {"vlAliquotaCsll", 5, &TValores::AliquotaCsll, &TValores::ValorCsll},
    {"vlAliquotaInss", 5, &TValores::AliquotaInss, &TValores::ValorInss},
    {"vlAliquotaIrrf", 5, &TValores::AliquotaIr, &TValores::ValorIr},
    {"vlAliquotaPis", 5, &TValores::AliquotaPis, &TValores::ValorPis},
};

// The data of an invoice stand in an "nfse" of their own, beside its cancellation, or in the element itself.
TXmlNode DadosDaNota(TXmlNode no);
TXmlNode CancelamentoDaNota(TXmlNode no);
TXmlNode ServicosDaNota(TXmlNode dados);

} // namespace equiplano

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
};

namespace equiplano {

struct TRetencao {
    std::string_view Nome;
    int Maximo;
    double TValores::*Campo;
};

// The group "retencoes", in its order.
inline constexpr TRetencao Retencoes[] = {
    {"vlCofins", 15, &TValores::ValorCofins},
    {"vlCsll", 15, &TValores::ValorCsll},
    {"vlInss", 15, &TValores::ValorInss},
    {"vlIrrf", 15, &TValores::ValorIr},
    {"vlPis", 15, &TValores::ValorPis},
    {"vlIss", 15, &TValores::ValorIssRetido},
    {"vlAliquotaCofins", 2, &TValores::AliquotaCofins},
    {"vlAliquotaCsll", 2, &TValores::AliquotaCsll},
    {"vlAliquotaInss", 2, &TValores::AliquotaInss},
    {"vlAliquotaIrrf", 2, &TValores::AliquotaIr},
    {"vlAliquotaPis", 2, &TValores::AliquotaPis},
};

// The data of an invoice stand in an "nfse" of their own, beside its cancellation, or in the element itself.
TXmlNode DadosDaNota(TXmlNode no);
TXmlNode CancelamentoDaNota(TXmlNode no);
TXmlNode ServicosDaNota(TXmlNode dados);

} // namespace equiplano

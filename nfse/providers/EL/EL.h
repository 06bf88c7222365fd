#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_EL : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;

private:
    TXmlNode GerarIdentificacaoRps();
    TXmlNode GerarDadosPrestador();
    TXmlNode GerarDadosTomador();
    TXmlNode GerarIntermediarioServico();
    TXmlNode GerarIdentificacao(std::string_view nome, const TIdentificacao &identificacao);
    TXmlNode GerarEndereco(const TEndereco &endereco);
    TXmlNode GerarContato(const TContato &contato);
    TXmlNode GerarServicos();
    TXmlNode GerarValores();
    TXmlNode GerarRpsSubstituido();
};

class TNFSeR_EL : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerComum(TXmlNode no);
    void LerIdentificacaoRps(TXmlNode no, std::string_view tagNumero);
    void LerDadosPrestador(TXmlNode no);
    template <class TPessoa> void LerPessoa(TXmlNode no, TPessoa &pessoa);
    void LerIdentificacao(TXmlNode no, TIdentificacao &identificacao);
    void LerServicos(TXmlNode no);
    void LerValores(TXmlNode no);
};

namespace el {

// The group "Valores", in its order.
inline constexpr std::pair<std::string_view, double TValores::*> Valores[] = {
    {"ValorServicos", &TValores::ValorServicos},
    {"ValorDeducoes", &TValores::ValorDeducoes},
    {"ValorPis", &TValores::ValorPis},
    {"ValorCofins", &TValores::ValorCofins},
    {"ValorInss", &TValores::ValorInss},
    {"ValorIr", &TValores::ValorIr},
    {"ValorCsll", &TValores::ValorCsll},
    {"ValorIss", &TValores::ValorIss},
    {"ValorOutrasRetencoes", &TValores::OutrasRetencoes},
    {"ValorLiquidoNfse", &TValores::ValorLiquidoNfse},
    {"ValorIssRetido", &TValores::ValorIssRetido},
    {"OutrosDescontos", &TValores::OutrosDescontos},
};

} // namespace el

#pragma once

#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// What Aspec, Bauhaus, XTRTecnologia and eISS share: JSON over REST, and one layout for the invoices that they keep.
namespace Aspec {

// The amounts of "Valores" that go out and come back, in the order of the document.
inline constexpr std::pair<std::string_view, double TValores::*> ValoresDoLayout[] = {
    {"ValorServicos", &TValores::ValorServicos},
    {"ValorDeducoes", &TValores::ValorDeducoes},
    {"ValorPis", &TValores::ValorPis},
    {"ValorCofins", &TValores::ValorCofins},
    {"ValorInss", &TValores::ValorInss},
    {"ValorIr", &TValores::ValorIr},
    {"ValorCsll", &TValores::ValorCsll},
    {"OutrasRetencoes", &TValores::OutrasRetencoes},
    {"DescontoIncondicionado", &TValores::DescontoIncondicionado},
    {"DescontoCondicionado", &TValores::DescontoCondicionado},
    {"BaseCalculo", &TValores::BaseCalculo},
    {"Aliquota", &TValores::Aliquota},
    {"ValorIss", &TValores::ValorIss},
};

// Reads an RPS ("DadosNota") or an issued invoice ("DadosNfse").
class TNFSeR_Json : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;

protected:
    virtual void LerAtividade(const TJsonValor &atividade);
    virtual void LerRps(const TJsonValor &rps);

    // The reduced INI form, in which the two systems that have it differ by a few keys.
    enum class TFormaIni { deAspec, deBauhaus };
    bool LerIniReduzido(TFormaIni forma);

private:
    bool LerJsonNfse(const TJsonValor &dados);
    bool LerJsonRps(const TJsonValor &dados);
    void LerDadosComuns(const TJsonValor &dados);
    void LerSituacao(const TJsonValor &dados);
    void LerValores(const TJsonValor &dados);
    void LerPrestador(const TJsonValor &prestador);
    void LerTomador(const TJsonValor &tomador);
    void LerEndereco(const TJsonValor &json, TEndereco &endereco) const;
    void LerServicos(const TJsonValor &servicos);
};

class TNFSeProviderJson : public TNFSeProviderProprio {
public:
    using TNFSeProviderProprio::TNFSeProviderProprio;
    void Configuracao() override;

protected:
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;

    virtual void LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response);
    // The frame of an answer step: an answer that holds an error is not read.
    void LerResposta(TNFSeWebserviceResponse &Response, const std::function<void(const TJsonValor &json)> &leitura);
    // A company that the city has not released yet gets numbers of invoices that do not count.
    static void RecusarSeTeste(TNFSeWebserviceResponse &Response, const std::string &mensagem);
};

// Some answers begin with an XML declaration, or close their last object inside quotes.
std::string RepararJson(std::string_view resposta);

} // namespace Aspec

class TNFSeW_Aspec : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
    std::string GerarIni() override;

private:
    void GerarTomador(TJsonValor &json) const;
    void GerarClassificacao(TJsonValor &json) const;
    void GerarValores(TJsonValor &json) const;
    std::string EnderecoBase() const;
    // The id under which a catalogue of the service lists a code.
    int ConsultarId(const std::string &url, std::string_view chave, const std::string &codigo) const;
};

class TNFSeR_Aspec : public Aspec::TNFSeR_Json {
public:
    using TNFSeR_Json::TNFSeR_Json;
    bool LerIni() override { return LerIniReduzido(TFormaIni::deAspec); }
};

#pragma once

#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/model/NFSeXLerXml.h"

#include <functional>
#include <string>
#include <string_view>
#include <utility>

// What Aspec, Bauhaus, XTRTecnologia and eISS share: JSON over REST, and one layout for the invoices that they keep.
namespace dadosnota {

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

// Reads an issued invoice ("DadosNfse") or an RPS ("DadosNota").
class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerIni() override;

protected:
    virtual void LerAtividade(const TJsonValor &atividade);
    virtual void LerRps(const TJsonValor &rps);
    virtual bool LerJsonRps(const TJsonValor &json); // the whole text, since some systems send a form of their own

    std::string TextoLivre(const TJsonValor &json) const; // an RPS has line breaks as the company wrote them
    static void LerContato(const TJsonValor &json, TContato &contato);
    void LerEndereco(const TJsonValor &json, TEndereco &endereco) const;
    void LerServicos(const TJsonValor &servicos);

private:
    bool LerJsonNfse(const TJsonValor &dados);
    void LerDadosComuns(const TJsonValor &dados);
    void LerSituacao(const TJsonValor &dados);
    void LerValores(const TJsonValor &dados);
    void LerPrestador(const TJsonValor &prestador);
    void LerTomador(const TJsonValor &tomador);
};

// JSON over REST, whatever the layout that is sent.
class TProvedorJson : public TNFSeProviderProprio {
public:
    using TNFSeProviderProprio::TNFSeProviderProprio;
    void Configuracao() override;

protected:
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override;

    virtual void LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response);
    // The frame of an answer step: an answer that holds an error is not read.
    void LerRespostaJson(TNFSeWebserviceResponse &Response, const std::function<void(const TJsonValor &json)> &leitura);
    // A company that the city has not released yet gets numbers of invoices that do not count.
    static void RecusarSeTeste(TNFSeWebserviceResponse &Response, const std::string &mensagem);
};

// Emission, the two queries and the cancellation of the systems that write this layout too.
class TProvedor : public TProvedorJson {
public:
    using TProvedorJson::TProvedorJson;
    void Configuracao() override;

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;

    // With the number of another invoice it asks for a substitution.
    std::string PedidoDeCancelamento(const TInfCancelamento &pedido, const std::string &substituta = {}) const;
    // What else a query's answer brings of the invoice that was just stored.
    virtual void LerAnexos(const TJsonValor &, const TNFSe &, TNFSeWebserviceResponse &) {}

private:
    void PrepararConsulta(TNFSeWebserviceResponse &Response, const std::string &chave, const std::string &numero);
    void TratarRetornoConsulta(TNFSeWebserviceResponse &Response);
};

class TCliente : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override;
};

// Some answers begin with an XML declaration, or close their last object inside quotes.
std::string RepararJson(std::string_view resposta);

} // namespace dadosnota

#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/layouts/proprios/DadosNota.h"

class TNFSeW_Bauhaus : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

class TNFSeXWebserviceBauhaus : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override;
};

namespace Bauhaus {

// "F" for a person, "E" for a company abroad, else "J". Prescon has the same letters.
const char *LetraDoTipoDePessoa(TTipoPessoa tipo);

// Emission, the two queries and the cancellation, which XTRTecnologia has too.
class TNFSeProviderDadosNota : public Aspec::TNFSeProviderJson {
public:
    using TNFSeProviderJson::TNFSeProviderJson;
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

} // namespace Bauhaus

#pragma once

#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

#include <string>
#include <string_view>
#include <utility>

// The layout in capitals, one NOTA per invoice: Smart4 and AssessorPublico speak it, and the files of ISSMap are in it.
namespace smart4 {

inline constexpr std::pair<const char *, double TValores::*> TributosFederais[] = {{"PIS", &TValores::ValorPis},
                                                                                   {"COFINS", &TValores::ValorCofins},
                                                                                   {"INSS", &TValores::ValorInss},
                                                                                   {"IR", &TValores::ValorIr},
                                                                                   {"CSLL", &TValores::ValorCsll}};

struct TCampoDoEndereco {
    const char *Nome;
    int Maximo;
    std::string TEndereco::*Valor;
};
inline constexpr TCampoDoEndereco EnderecoDoTomador[] = {
    {"MUNICIPIO", 7, &TEndereco::CodigoMunicipio},
    {"BAIRRO", 60, &TEndereco::Bairro},
    {"CEP", 10, &TEndereco::CEP},
    {"PREFIXO", 10, &TEndereco::TipoLogradouro},
    {"LOGRADOURO", 60, &TEndereco::Endereco},
    {"COMPLEMENTO", 60, &TEndereco::Complemento},
    {"NUMERO", 10, &TEndereco::Numero},
};

class TEscritor : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

protected:
    virtual void GerarNota(TElementoXml &nota) = 0;
    virtual void GerarServico(TElementoXml &servico, const TItemServicoCollectionItem &item) = 0;
    virtual bool ForaDoMunicipio() const;

    void GerarDadosDaPrestacao(TElementoXml &nota);
    void GerarEnderecoDoTomador(TElementoXml &no);
    TXmlNode GerarServicos();
};

class TLeitor : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode nota);
    virtual bool LerXmlRps(TXmlNode nota);

protected:
    virtual std::string InscricaoDoPrestador(TXmlNode nota) const;
    virtual TDataHora DataDoCancelamento(TXmlNode nota) const;

    void LerTributosFederais(TXmlNode no);
    void DefinirCancelamento(); // any of date, reason and justification marks the invoice as cancelled
    void Totalizar();

private:
    TDataHora DataEHora(TXmlNode nota, std::string_view data, std::string_view hora, TDataHora padrao = {}) const;
    void LerCancelamento(TXmlNode nota);
    void LerValores(TXmlNode nota);
    void LerEndereco(TXmlNode nota, const std::string &prefixo, TEndereco &endereco) const;
    void LerServicosDaNfse(TXmlNode servicos);
    void LerLocal(TXmlNode nota);
    void LerTomadorDoRps(TXmlNode no);
    void LerServicosDoRps(TXmlNode servicos);
};

class TCliente : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    // The service has one operation, that element; the Op of a row is the number that says what is asked of it.
    TOperacoesWS OperacaoUnica(const std::string &elemento) const;
};

class TProvedor : public TNFSeProviderProprio {
public:
    using TNFSeProviderProprio::TNFSeProviderProprio;
    void Configuracao() override;

protected:
    virtual std::string Inscricao() const;
    std::string PedidoDoLote(const std::string &lote, const std::string &outrosCampos = {}) const;
    void LerNotas(TNFSeWebserviceResponse &Response);

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override;
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override { LerNotas(Response); }
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;

private:
    void GuardarNotas(TXmlNode raiz, TNFSeWebserviceResponse &Response);
    void LerInconsistencias(TXmlNode no, TNFSeWebserviceResponse &Response) const;
};

} // namespace smart4

#pragma once

#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// An invoice goes out as the call "EnvNfe": a flat list of parameters, each present even when empty.
class TNFSeW_WebFisco : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

    static constexpr std::size_t MaxItens = 3, MaxParcelas = 6;
};

// One service and no instalments.
class TNFSeW_WebFisco101 : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

// Of both layouts.
class TNFSeR_WebFisco : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode no);
    bool LerXmlRps(TXmlNode no);

private:
    void LerParcelas(TXmlNode no, const std::array<std::string_view, 3> &nomes, TTipoCampo data);
    void LerLocalDoServico(const std::string &cidade);
    void LerTomador(TXmlNode no);
    void LerObraEEvento(TXmlNode no);
    void LerComercioExterior(TXmlNode no);
    void LerValores(TXmlNode no);
};

namespace webfisco {

class TCliente : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override;
    // The published stem of the actions, for the cities that give none. Some systems publish none either.
    virtual std::optional<std::string> ObterBaseSoapAction() const { return {}; }
};

class TProvedor : public TProviderCom<TNFSeProviderProprio, TNFSeW_WebFisco, TNFSeR_WebFisco, TCliente> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;

    // Why the layout cannot carry the invoice whole; empty when it can.
    virtual std::string Excesso(const TNFSe &nota) const;

private:
    void MontarPedido(TNFSeWebserviceResponse &Response, const std::string &raiz, const std::string &parametros);
    bool LerSituacao(TXmlNode raiz, TNFSeWebserviceResponse &Response) const;
    void LerRecusa(TXmlNode raiz, TNFSeWebserviceResponse &Response) const;
    void LerConsulta(TNFSeWebserviceResponse &Response);
};

class TProvedor101 : public TProviderCom<TProvedor, TNFSeW_WebFisco101, TNFSeR_WebFisco, TCliente> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    std::string Excesso(const TNFSe &nota) const override;
};

// The systems of the family differ in their client only.
template <class T> using TMembro = TProviderCom<TProvedor, TNFSeW_WebFisco, TNFSeR_WebFisco, T>;
template <class T> using TMembro101 = TProviderCom<TProvedor101, TNFSeW_WebFisco101, TNFSeR_WebFisco, T>;

// Runs of text parameters that are written and read alike.
struct TParametro {
    std::string_view Nome;
    int Maximo;
    std::string &Valor;
    bool SoNumeros = false;
};
using TParametros = std::vector<TParametro>;

inline TParametros Logradouro(TEndereco &e)
{
    return {{"lgr", 60, e.Endereco}, {"num", 6, e.Numero}, {"cpl", 20, e.Complemento}, {"bai", 40, e.Bairro}};
}

inline TParametros EnderecoDaObra(TEndereco &e)
{
    return {{"infobrascep", 8, e.CEP, true},        {"infobrasmunicipio", 4, e.CodigoMunicipio},
            {"infobrasufproviciaregiao", 60, e.UF}, {"infobraslogradouro", 60, e.Endereco},
            {"infobrasnumero", 6, e.Numero},        {"infobrascomplemento", 20, e.Complemento},
            {"infobrasbairro", 40, e.Bairro}};
}

inline TParametros DadosDoEvento(TEvento &evento)
{
    TEndereco &e = evento.Endereco;
    return {
        {"infoatividadeeventodescricao", 255, evento.xNome}, {"infoatividadeeventoidentificacao", 30, evento.idAtvEvt},
        {"infoatividadeeventocep", 8, e.CEP, true},          {"infoatividadeeventomunicipio", 4, e.CodigoMunicipio},
        {"infoatividadeeventoufregiaoestado", 60, e.UF},     {"infoatividadeeventologradouro", 60, e.Endereco},
        {"infoatividadeeventonumero", 6, e.Numero},          {"infoatividadeeventocomplemento", 20, e.Complemento},
        {"infoatividadeeventobairro", 40, e.Bairro}};
}

// When the invoice of an answer was issued.
inline TDataHora DataDaNota(TXmlNode nota)
{
    return TextoParaData(TextoDoFilho(nota, "nfedata") + " " + TextoDoFilho(nota, "nfehora"), "yyyy-mm-dd");
}

} // namespace webfisco

#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TElementoXml;

// What both the writer and the reader walk.
namespace sigissweb {

struct TCampo {
    std::string_view Nome;
    int Minimo, Maximo;
    std::string &Valor;
    int Ocorrencias = 1;
};
using TCampos = std::vector<TCampo>;

TCampos CamposDoTomador(TDadosTomador &tomador);                   // from the registrations on
TCampos CamposDoIntermediario(TDadosIntermediario &intermediario); // likewise
TCampos CamposDaObra(TDadosConstrucaoCivil &obra);

// Each has the elements "bc_", "aliq_" and "valor_" followed by its name.
inline constexpr struct TTributo {
    const char *Nome;
    double TValores::*Aliquota, TValores::*Valor;
} Tributos[] = {{"pis", &TValores::AliquotaPis, &TValores::ValorPis},
                {"cofins", &TValores::AliquotaCofins, &TValores::ValorCofins},
                {"csll", &TValores::AliquotaCsll, &TValores::ValorCsll},
                {"irrf", &TValores::AliquotaIr, &TValores::ValorIr},
                {"inss", &TValores::AliquotaInss, &TValores::ValorInss}};

inline constexpr TCodigo<TnfseSituacaoTributaria> CodigosIssRetido[] = {
    {stNormal, "N"},   {stSubstituicao, "N"},        {stNenhum, "N"},
    {stRetencao, "S"}, {stRetidoForaMunicipio, "F"}, {stDevidoForaMunicipioNaoRetido, "D"}};

} // namespace sigissweb

// One flat document; the issued invoice is the same with more elements.
class TNFSeW_SigISSWeb : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    void GerarTomador(TElementoXml &no);
    void GerarServico(TElementoXml &no);
    void GerarConstrucaoCivil(TElementoXml &no);
    void GerarIntermediario(TElementoXml &no);
    void GerarIBSCBS(TElementoXml &no);
    void GerarDestinatario(TElementoXml &no);
};

class TNFSeR_SigISSWeb : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlRps(TXmlNode ANode);
    bool LerXmlNfse(TXmlNode ANode);

private:
    void LerDadosComuns(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerValores(TXmlNode no);
    void LerIBSCBS(TXmlNode no);
    void LerDestinatario(TXmlNode no);
    void LerCampos(TXmlNode no, const sigissweb::TCampos &campos) const;
    double Quantia(TXmlNode no, std::string_view nome) const;
};

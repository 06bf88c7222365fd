#pragma once

#include "dfe/DFeConversao.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

#include <string>
#include <string_view>

// A flat RPS with lists of deductions and items, cities by their TOM code. ISSDSF, Siat and ISSCampinas speak it.
class TNFSeW_ISSDSF : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

protected:
    virtual std::string TipoDeducaoToStr(TTipoDeducao tipo) const { return FpAOwner->TipoDeducaoToStr(tipo); }

private:
    std::string Assinatura() const;
    TXmlNode GerarDeducoes();
    TXmlNode GerarItens();
};

class TNFSeR_ISSDSF : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode);

private:
    void LerIdentificacaoRps(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerServico(TXmlNode no);
    void LerDeducoes(TXmlNode no);
    void LerItens(TXmlNode no);
    void LerSePreenchido(std::string &campo, TXmlNode no, std::string_view nome) const;
    void DerivarRegime(TXmlNode no);
    void DerivarNatureza();
    void DerivarValores();
};

class TNFSeXWebserviceISSDSF : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override;
};

class TNFSeProviderISSDSF
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSDSF, TNFSeR_ISSDSF, TNFSeXWebserviceISSDSF> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override;

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override;
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void PrepararConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response) override;

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override;
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override;
    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override;
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override;
    void TratarRetornoConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response) override;
    TXmlNode RaizDaResposta(TXmlNode raiz) const override;
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override;

    // Whether one refused RPS refuses the whole batch.
    virtual bool Transacao() const;
    // Parts of the signature that is kept in the invoice.
    virtual std::string TributacaoAssinada(const TNFSe &nota) const;
    virtual std::string TomadorAssinado(const std::string &cpfCnpj) const;

private:
    void GerarAssinaturaRps(TNFSe &nota) const;
    std::string Pedido(const TDocElement &D, const std::string &cabecalho, const std::string &lote = {});
    std::string Remetente() const;
    std::string InscricaoDoPrestador() const;
    void LerNotas(TNFSeWebserviceResponse &Response, std::string_view lista);
};

namespace issdsf {

// The withheld federal taxes: "Valor" and "Aliquota" stand before the name.
struct TTributoFederal {
    const char *Nome;
    double TValores::*Valor, TValores::*Aliquota;
};
inline constexpr TTributoFederal TributosFederais[] = {{"PIS", &TValores::ValorPis, &TValores::AliquotaPis},
                                                       {"COFINS", &TValores::ValorCofins, &TValores::AliquotaCofins},
                                                       {"INSS", &TValores::ValorInss, &TValores::AliquotaInss},
                                                       {"IR", &TValores::ValorIr, &TValores::AliquotaIr},
                                                       {"CSLL", &TValores::ValorCsll, &TValores::AliquotaCsll}};

inline constexpr TCodigo<TStatusRPS> CodigosSituacao[] = {{srNormal, "N"}, {srCancelado, "C"}};
inline constexpr TCodigo<TnfseSituacaoTributaria> CodigosRecolhimento[] = {{stNormal, "A"}, {stRetencao, "R"}};
inline constexpr TCodigo<TnfseSimNao> CodigosTributavel[] = {{snNao, "N"}, {snSim, "S"}};
// The kinds that are read, and that Campinas writes.
inline constexpr TCodigo<TTipoDeducao> DeducoesUsuais[] = {{tdNenhum, ""},
                                                           {tdMateriais, "Despesas com Materiais"},
                                                           {tdSubEmpreitada, "Despesas com Sub-empreitada"},
                                                           {tdSubEmpreitada, "Despesas com Subempreitada"},
                                                           {tdValor, "Deducao de Valor"},
                                                           {tdVeiculacao, "Servicos de Veiculacao e Divulgacao"}};

// What the RPS's hash and the stored signature take differently from an invoice.
struct TCamposAssinados {
    std::string Serie;
    TDataHora Data;
    std::string Tributacao, Situacao;
    double Valor;
    std::string Atividade, Tomador;
};
// The eleven key fields in their fixed widths, as the bytes of a digest.
std::string CamposAssinados(const TNFSe &nota, const TCamposAssinados &campos);

} // namespace issdsf

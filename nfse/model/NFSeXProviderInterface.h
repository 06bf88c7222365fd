#pragma once

// What writers and readers know of the provider they work for.

#include "nfse/model/CodigosDoProvedor.h"
#include "nfse/model/NFSeXParametros.h"

#include "dfe/XmlDocument.h"

class INFSeXProvider {
public:
    virtual ~INFSeXProvider() = default;

    TConfigGeral ConfigGeral;
    TConfigMsgDados ConfigMsgDados;
    TConfigAssinar ConfigAssinar;
    TConfigSchemas ConfigSchemas;
    TConfigWebServices ConfigWebServices;
    TCodigosDoProvedor Codigos;
    TTipoCampo FpFormatoDataEmissao = tcDatHor;
    TTipoCampo FpFormatoDataHora = tcDatHor;

    // Some documents hold identifiers that the city's service gives out while the document is written.
    virtual std::string HTTPGet(const std::string &url) = 0;

    // Codes of this city, both directions. A value without code gives "", an unlisted text the first value and
    // ok = false. Case is ignored. A table of its own is given to Codigos; only what is no table is overridden.
    virtual std::string SimNaoToStr(TnfseSimNao valor) const;
    virtual TnfseSimNao StrToSimNao(bool &ok, std::string_view texto) const;
    virtual std::string SimNaoOpcToStr(TnfseSimNaoOpc valor) const;
    virtual TnfseSimNaoOpc StrToSimNaoOpc(bool &ok, std::string_view texto) const;
    virtual std::string StatusRPSToStr(TStatusRPS valor) const;
    virtual TStatusRPS StrToStatusRPS(bool &ok, std::string_view texto) const;
    virtual std::string TipoRPSToStr(TTipoRPS valor) const;
    virtual TTipoRPS StrToTipoRPS(bool &ok, std::string_view texto) const;
    virtual std::string SituacaoTributariaToStr(TnfseSituacaoTributaria valor) const;
    virtual TnfseSituacaoTributaria StrToSituacaoTributaria(bool &ok, std::string_view texto) const;
    virtual std::string ExigibilidadeISSToStr(TnfseExigibilidadeISS valor) const;
    virtual TnfseExigibilidadeISS StrToExigibilidadeISS(bool &ok, std::string_view texto) const;
    virtual std::string ResponsavelRetencaoToStr(TnfseResponsavelRetencao valor) const;
    virtual TnfseResponsavelRetencao StrToResponsavelRetencao(bool &ok, std::string_view texto) const;
    virtual std::string RegimeEspecialTributacaoToStr(TnfseRegimeEspecialTributacao valor) const;
    virtual TnfseRegimeEspecialTributacao StrToRegimeEspecialTributacao(bool &ok, std::string_view texto) const;
    virtual std::string CondicaoPagToStr(TnfseCondicaoPagamento valor) const;
    virtual TnfseCondicaoPagamento StrToCondicaoPag(bool &ok, std::string_view texto) const;
    virtual std::string TipoPessoaToStr(TTipoPessoa valor) const;
    virtual TTipoPessoa StrToTipoPessoa(bool &ok, std::string_view texto) const;
    virtual std::string SituacaoTribToStr(TSituacaoTrib valor) const;
    virtual TSituacaoTrib StrToSituacaoTrib(bool &ok, std::string_view texto) const;
    virtual std::string TributacaoToStr(TTributacao valor) const;
    virtual TTributacao StrToTributacao(bool &ok, std::string_view texto) const;
    virtual std::string TipoTributacaoRPSToStr(TTipoTributacaoRPS valor) const;
    virtual TTipoTributacaoRPS StrToTipoTributacaoRPS(bool &ok, std::string_view texto) const;
    virtual std::string TipoDeducaoToStr(TTipoDeducao valor) const;
    virtual TTipoDeducao StrToTipoDeducao(bool &ok, std::string_view texto) const;
    virtual std::string DeducaoPorToStr(TDeducaoPor valor) const;
    virtual TDeducaoPor StrToDeducaoPor(bool &ok, std::string_view texto) const;
    virtual std::string tpDedRedToStr(TtpDedRed valor) const;
    virtual TtpDedRed StrTotpDedRed(bool &ok, std::string_view texto) const;
    virtual std::string SituacaoLoteRpsToStr(TSituacaoLoteRps valor) const;
    virtual TSituacaoLoteRps StrToSituacaoLoteRps(bool &ok, std::string_view texto) const;

    // As printed, and what the operator reads.
    virtual std::string SimNaoDescricao(TnfseSimNao valor) const;
    virtual std::string SituacaoTributariaDescricao(TnfseSituacaoTributaria valor) const;
    virtual std::string ResponsavelRetencaoDescricao(TnfseResponsavelRetencao valor) const;
    virtual std::string NaturezaOperacaoDescricao(TnfseNaturezaOperacao valor) const;
    virtual std::string RegimeEspecialTributacaoDescricao(TnfseRegimeEspecialTributacao valor) const;
    virtual std::string TributacaoDescricao(TTributacao valor) const;
    virtual std::string SituacaoLoteRpsToDescr(TSituacaoLoteRps valor) const;
};

#pragma once

#include "dfe/DFeDataHora.h"
#include "dfe/DFeJson.h"
#include "nfse/core/NFSeXErros.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/NFSeXConversao.h"

#include <cstdint>
#include <string>
#include <vector>

// ---------------------------------------------------------------- records of questions and answers

// A message of the engine or of a city's service.
struct TNFSeEventoCollectionItem {
    std::string Codigo;
    std::string Descricao;
    std::string Correcao;
    std::string NumeroRps = {}; // when the message says which RPS of a batch it is about
};

class TNFSeEventoCollection : public TColecao<TNFSeEventoCollectionItem> {
public:
    using TColecao::New;
    TNFSeEventoCollectionItem &New(std::string_view codigo, std::string_view descricao, std::string_view correcao = {});
    // complemento is appended to the text, for the messages that name their cause.
    TNFSeEventoCollectionItem &New(const TErroDoMotor &erro, std::string_view complemento = {});
};

// One invoice or document that an answer speaks of.
struct TNFSeResumoCollectionItem {
    std::string NumeroNota, SerieNota, CodigoVerificacao, NumeroRps, SerieRps, Situacao, DescSituacao, Link,
        LinkVerificacao, Protocolo;
    TDataHora Data;
    std::int64_t NSU = 0;
    std::string ChaveDFe, TipoDoc, TipoEvento, idNota, idRps, idEvento;
    TtpEvento tpEvento = TtpEvento::teNenhum;
    int nSeqEvento = 0;
    std::string NomeArq, XmlRetorno;
};

using TNFSeResumoCollection = TColecao<TNFSeResumoCollectionItem>;

struct TInfConsultaNFSe {
    TtpConsulta tpConsulta = TtpConsulta::tcPorNumero;
    TtpPeriodo tpPeriodo = TtpPeriodo::tpEmissao;
    TtpRetorno tpRetorno = TtpRetorno::trXml;
    std::string NumeroIniNFSe, NumeroFinNFSe, SerieNFSe, NumeroLote;
    TDataHora DataInicial, DataFinal;
    std::string CNPJPrestador, IMPrestador, CNPJTomador, IMTomador, CNPJInter, IMInter, RazaoInter, CadEconomico,
        CodServ, CodVerificacao, ChaveNFSe;
    int Pagina = 0;
    std::string NumeroRps;
    TDataHora DataRecibo;
};

struct TInfConsultaLinkNFSe {
    TDataHora Competencia, DtEmissao;
    std::string NumeroNFSe, SerieNFSe;
    std::int64_t NumeroRps = 0;
    std::string SerieRps, TipoRps;
    int Pagina = 0;
    std::string CnpjCpfToma;
};

struct TInfCancelamento {
    std::string NumeroNFSe, SerieNFSe, ChaveNFSe;
    TDataHora DataEmissaoNFSe;
    std::string CodCancelamento, MotCancelamento, NumeroLote;
    std::int64_t NumeroRps = 0;
    std::string SerieRps;
    double ValorNFSe = 0;
    std::string CodVerificacao, CodServ, email, NumeroNFSeSubst, SerieNFSeSubst;
    int CodMunicipio = 0;
    std::string CNPJCPFTomador;
};

struct TNotaCancelada {
    std::string NumeroNota, CodigoVerficacao, InscricaoMunicipalPrestador;
};

struct TRetCancelamento {
    std::string NumeroLote, Situacao;
    TDataHora DataHora;
    std::string MsgCanc, Sucesso, Link, NumeroNota;
    TPedidoCancelamento Pedido;
    TColecao<TNotaCancelada> NotasCanceladas;
};

struct TpedRegEvento {
    std::string ID;
    int tpAmb = 0;
    std::string verAplic;
    TDataHora dhEvento;
    std::string chNFSe;
    int nPedRegEvento = 0;
    TtpEvento tpEvento = TtpEvento::teNenhum;
    int cMotivo = 0;
    std::string xMotivo, chSubstituta;
};

struct TInfEvento {
    TpedRegEvento pedRegEvento;
};

// What a cancelled invoice says of its cancellation in a query by RPS.
struct TCancelamentoConsultado {
    TDataHora DataHora;
    std::string Motivo;
    bool Cancelada() const { return !DataHora.Vazia() && !Motivo.empty(); }
};

// ---------------------------------------------------------------- responses

// Services fill a number, code or protocol that they do not have with zeros, "-1", "false" or the reason why not.
bool NumeroInformado(std::string_view numero);

// For answers in prose, where a refusal uses the words of a success: "não foi cancelada com sucesso".
bool DizRecusa(std::string_view texto);
bool NegaOuAdia(std::string_view texto); // also what is still to be done: "será emitida"
bool DizQueCancelou(std::string_view texto);
// What an answer of no known form says against the request, at any depth; empty when nothing.
std::string RecusaEmJson(const TJsonValor &json);
// An answer that ought to be JSON: what is none, or a bare message, becomes the error list of a JSON answer.
std::string JsonOuErro(std::string_view resposta);
// The words of an answer in any form, without markup, names, figures and flags.
std::string TextoCorrido(std::string_view resposta);

// What the provider base notes while an answer is read, to judge it afterwards.
struct TLeituraDaResposta {
    int NotasAntes = 0; // in the component's list
    std::string LotePedido = {}, RpsPedido = {}, SeriePedida = {};
    int NotasRecebidas = 0;
    bool Confirmada = false, Recusada = false, NadaConsta = false;
};

class TNFSeWebserviceResponse {
public:
    virtual ~TNFSeWebserviceResponse() = default;
    virtual void Clear() { Limpar(*this); }

    bool Sucesso = false;
    bool SucessoCanc = false;
    std::string Situacao, DescSituacao, NumeroLote, NumeroNota, SerieNota, idNota, idRps, Link, LinkVerificacao,
        Protocolo, NumeroRps, SerieRps, CodigoVerificacao, idEvento, NumNotaSubstituidora, PathNome;
    TDataHora Data, DataCanc;
    int Status = 0;
    int nSeqEvento = 0;
    TtpEvento tpEvento = TtpEvento::teNenhum;

    TNFSeEventoCollection Erros, Alertas;
    TNFSeResumoCollection Resumos;
    TLeituraDaResposta Leitura;

    std::string ArquivoEnvio, ArquivoRetorno, EnvelopeEnvio, EnvelopeRetorno, HtmlRetorno;

    // The HTTP exchange as it went over the wire, secrets hidden.
    std::string ReqUrl, ReqMethod, ReqHeaders, ReqContentType, ReqContent, RespHeaders, RespContent;
    std::int64_t ReqContentLength = 0, RespContentLength = 0;
    int RespStatusCode = 0;
    int RespTime = 0;
    int InternalErrorCode = 0; // of the HTTP library, when no answer came

protected:
    // Every field gets the value that a new object has.
    template <class T> static void Limpar(T &resposta) { resposta = T(); }
};

class TNFSeEmiteResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TmodoEnvio ModoEnvio = TmodoEnvio::meLoteAssincrono;
    int MaxRps = 0;
    int MinRps = 0;
    std::string ChaveNotaNacional, NomeArq;
};

class TNFSeConsultaSituacaoResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
};

class TNFSeConsultaLoteRpsResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
};

class TNFSeConsultaNFSeporRpsResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string TipoRps, CNPJCPFTomador;
    TInfConsultaNFSe InfConsultaNFSe;
    TCancelamentoConsultado Cancelamento;
};

class TNFSeConsultaNFSeResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TMetodo Metodo = TMetodo::tmConsultarNFSe;
    TInfConsultaNFSe InfConsultaNFSe;
};

class TNFSeConsultaLinkNFSeResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TMetodo Metodo = TMetodo::tmConsultarLinkNFSe;
    TInfConsultaLinkNFSe InfConsultaLinkNFSe;
};

class TNFSeCancelaNFSeResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TInfCancelamento InfCancelamento;
    TRetCancelamento RetCancelamento;
};

class TNFSeSubstituiNFSeResponse : public TNFSeCancelaNFSeResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string TipoRps, PedCanc, NumNotaSubstituida;
};

// Kept between operations: only the next token request clears it.
class TNFSeGerarTokenResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string Token;
    TDataHora DataExpiracao;
};

class TNFSeAbreSessaoResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string HashIdent;
};

class TNFSeFechaSessaoResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string HashIdent;
};

class TNFSeEnviarEventoResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TInfEvento InfEvento;
};

class TNFSeConsultarEventoResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string ChaveNFSe;
};

class TNFSeConsultarDFeResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::int64_t NSU = 0;
    std::string ChaveNFSe, Cnpj;
};

class TNFSeConsultarParamResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    TParamMunic tpParamMunic = TParamMunic::pmAliquota;
    int CodigoMunicipio = 0;
    std::string CodigoServico;
    TDataHora Competencia;
    std::string NumeroBeneficio;
    std::vector<std::string> Parametros;
};

class TNFSeConsultarSeqRpsResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string CodCid, IMPrestador, CPFCNPJRemetente;
    std::int64_t NroUltimoRps = 0;
};

class TNFSeObterDANFSEResponse : public TNFSeWebserviceResponse {
public:
    void Clear() override { Limpar(*this); }
    std::string ChaveNFSe;
    TMetodo Metodo = TMetodo::tmObterDANFSE;
};

// One response per operation of the component.
struct TWebServiceRespostas {
    TNFSeEmiteResponse Emite;
    TNFSeConsultaSituacaoResponse ConsultaSituacao;
    TNFSeConsultaLoteRpsResponse ConsultaLoteRps;
    TNFSeConsultaNFSeporRpsResponse ConsultaNFSeporRps;
    TNFSeConsultaNFSeResponse ConsultaNFSe;
    TNFSeConsultaLinkNFSeResponse ConsultaLinkNFSe;
    TNFSeCancelaNFSeResponse CancelaNFSe;
    TNFSeSubstituiNFSeResponse SubstituiNFSe;
    TNFSeGerarTokenResponse GerarToken;
    TNFSeAbreSessaoResponse AbreSessao;
    TNFSeFechaSessaoResponse FechaSessao;
    TNFSeEnviarEventoResponse EnviarEvento;
    TNFSeConsultarEventoResponse ConsultarEvento;
    TNFSeConsultarDFeResponse ConsultarDFe;
    TNFSeConsultarParamResponse ConsultarParam;
    TNFSeConsultarSeqRpsResponse ConsultarSeqRps;
    TNFSeObterDANFSEResponse ObterDANFSE;
};

// ---------------------------------------------------------------- from a preparation to its message builder

struct TNFSeParamsResponse {
    std::string Xml;                                   // inner content
    std::string TagEnvio;                              // name of the root
    std::string Prefixo, Prefixo2;                     // with colon, or empty
    std::string NameSpace, NameSpace2, IdAttr, Versao; // attribute texts with a leading blank, or empty
    std::string Serie, Motivo, CodigoVerificacao;      // whole elements, or empty
    void Clear() { *this = TNFSeParamsResponse(); }
};

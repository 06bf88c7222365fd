#pragma once

#include "dfe/DFeSSL.h"
#include "nfse/model/NFSeXConversao.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class TNFSeX;
class TNFSeXProvider;

// Reply tags and namespace declarations are both lists of texts: two types, so that a swap does not compile.
struct TTagsRetorno : std::vector<std::string> {
    using vector::vector;
};
struct TDeclaracoesNS : std::vector<std::string> {
    using vector::vector;
};

// The prefixes "xsi" and "xsd", for services that take typed parameters.
TDeclaracoesNS DeclaracoesXsiXsd();

// An operation that a client offers. A field left out is taken from the table; "none" is an explicit empty value.
struct TLinhaWS {
    TMetodo Metodo;
    std::string Op = {}; // none where the address alone says what is asked
    std::string Resposta = {};
    std::string Op2 = {};
    std::optional<std::string> Corpo = {};
    std::optional<std::string> Acao = {};
    std::optional<TTagsRetorno> Retorno = {};
    std::optional<TDeclaracoesNS> Declaracoes = {};
};

// A step that makes an answer readable: a function of DFeTexto.h, or a lambda for what only one service does.
using TReparo = std::string (*)(std::string_view);

// What a client puts around a message, as data. The texts may hold {op}, {OP} (in capitals), {op2}, {resposta}, {ns}
// and {acao}; Corpo also {cab} and {msg}, with ":texto" (escaped) or ":cdata", and {usuario}, {senha}, {frase},
// {chave}, {autorizacao}.
struct TOperacoesWS {
    // {ns} and {acao} are the NameSpace and the SoapAction of the city table, else these published values. With neither
    // the operation fails and names the key.
    std::optional<std::string> NameSpace = {};
    std::optional<std::string> SoapAction = {}; // may hold {ns}
    std::string Corpo = "{msg}";
    std::string Acao = {};
    TTagsRetorno Retorno = {};
    TDeclaracoesNS Declaracoes = {};
    std::vector<TLinhaWS> Linhas = {};
    std::vector<TReparo> Reparos = {}; // of the content of the answer's SOAP body, in this order

    // The first row of that method; nullptr when the operation is not offered.
    const TLinhaWS *Linha(TMetodo metodo) const;
    TLinhaWS *Linha(TMetodo metodo) { return const_cast<TLinhaWS *>(std::as_const(*this).Linha(metodo)); }

    // This table with only those operations, or without them.
    [[nodiscard]] TOperacoesWS Somente(std::initializer_list<TMetodo> metodos) const;
    [[nodiscard]] TOperacoesWS Sem(std::initializer_list<TMetodo> metodos) const;
};

// Rows of the national service: the message alone, no action, no reply tags.
TOperacoesWS OperacoesNacionais();

using THeaderReq = TDFeSSLHttpClass::THeaderReq;

// One client per call: puts the message into its envelope, sends it and unwraps the answer.
class TNFSeXWebservice {
public:
    TNFSeXWebservice(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp, std::string mimeType);
    virtual ~TNFSeXWebservice();
    TNFSeXWebservice(const TNFSeXWebservice &) = delete;
    TNFSeXWebservice &operator=(const TNFSeXWebservice &) = delete;

    // Runs the named operation of a method.
    std::string Chamar(TMetodo metodo, const std::string &cabecalho, const std::string &msg);

    virtual std::string Recepcionar(const std::string &cabecalho, const std::string &msg);
    virtual std::string RecepcionarSincrono(const std::string &cabecalho, const std::string &msg);
    virtual std::string GerarNFSe(const std::string &cabecalho, const std::string &msg);
    virtual std::string TesteEnvio(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarSituacao(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarLote(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSePorRps(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSe(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSePorChave(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSePorFaixa(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSeServicoPrestado(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarNFSeServicoTomado(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarLinkNFSe(const std::string &cabecalho, const std::string &msg);
    virtual std::string Cancelar(const std::string &cabecalho, const std::string &msg);
    virtual std::string SubstituirNFSe(const std::string &cabecalho, const std::string &msg);
    virtual std::string GerarToken(const std::string &cabecalho, const std::string &msg);
    virtual std::string EnviarEvento(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarEvento(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarDFe(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarParam(const std::string &cabecalho, const std::string &msg);
    virtual std::string ConsultarSeqRps(const std::string &cabecalho, const std::string &msg);
    virtual std::string ObterDANFSE(const std::string &cabecalho, const std::string &msg);
    virtual std::string AbrirSessao(const std::string &cabecalho, const std::string &msg);
    virtual std::string FecharSessao(const std::string &cabecalho, const std::string &msg);

    // What a trace shows of an answer: nothing of a login that was granted, whose token may stand anywhere or alone.
    std::string RetornoVisivel(const std::string &resposta) const;

    std::string Prefixo;     // of the saved files' names
    std::string HtmlRetorno; // content of "codigo_html" in the answer
    bool UseOuterXml = true; // the result keeps the tags of its element
    TMetodo Metodo;

    std::string FPURL, FPMethod, FPMimeType;
    std::string FPMsgOrig; // the message before the envelope
    std::string FPEnvio;   // last request body
    std::string FPRetorno; // last raw answer

    // The exchange as it went over the wire, secrets hidden.
    std::string ReqHeaders, RespHeaders;
    int RespStatusCode = 0;
    int RespTime = 0;
    int InternalErrorCode = 0; // of the HTTP library, when no answer came

protected:
    // Asked at each call: texts may depend on environment, city parameters or number of invoices.
    virtual TOperacoesWS Operacoes() const;
    virtual std::string Enviar(const TLinhaWS &linha, const std::string &cabecalho, const std::string &msg);
    virtual std::string AjustarDados(TMetodo metodo, const std::string &msg) const;
    virtual std::string CabecalhoSoap(const std::string &cabecalho) const;

    std::string Executar(const std::string &soapAction, const std::string &mensagem, const TTagsRetorno &retorno = {},
                         const TDeclaracoesNS &declaracoes = {});
    std::string Executar(const std::string &soapAction, const std::string &mensagem, const std::string &cabecalhoSoap,
                         const TTagsRetorno &retorno, const TDeclaracoesNS &declaracoes);

    virtual void FazerLog(const std::string &mensagem) const;
    [[noreturn]] virtual void GerarException(const std::string &mensagem) const;
    virtual std::string ExtrairCorpo(const std::string &resposta) const;
    virtual std::string PrefixoDoArquivo() const;
    virtual void SalvarEnvio() const;
    virtual void SalvarRetornoWebService() const;
    virtual void SalvarRetornoDadosMsg(const std::string &resultado) const;
    virtual void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const;
    virtual std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                        const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) = 0;
    virtual std::string ExtrairRetorno(const std::string &resposta, const TTagsRetorno &retorno) const;
    virtual std::string TratarXmlRetornado(const std::string &resposta) const;
    // True in the families whose answers carry a SOAP envelope: a fault or an HTML page is raised.
    virtual bool TemEnvelopeSoap() const { return false; }
    virtual void VerificarCertificado() const;
    virtual std::string Transmitir(const std::string &soapAction);
    virtual void LevantarExcecaoHttp(const std::string &resposta, int status) const;
    // The request body in its encoding: the one that its XML declaration names, else UTF-8.
    virtual std::string CorpoEmBytes() const;

    // The "SOAPAction" header of the request; nothing: none is sent.
    virtual std::optional<std::string> CabecalhoSoapAction(const std::string &soapAction) const;

    std::string BaseURL() const; // the address up to the first "/" after the host
    std::string ConverterParaXml(const std::string &texto, bool escaparEComercial, bool utf8 = true) const;
    TNFSeXProvider &Provedor() const;
    // Name of the file that carries the message in form uploads and on disk: prefix, "-", request part, ".xml".
    std::string NomeDoArquivo() const;

    TNFSeX &FPDFeOwner;

private:
    std::string Operacao(TMetodo metodo, const std::string &cabecalho, const std::string &msg);
    void Salvar(const std::string &parte, const std::string &texto, TFormatoArq formato) const;
    std::string TextoDoErroHttp(int erroInterno, int status) const;
};

// ---------------------------------------------------------------- client families

class TNFSeXWebserviceSoap11 : public TNFSeXWebservice {
public:
    using TNFSeXWebservice::TNFSeXWebservice;

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::string ExtrairCorpo(const std::string &resposta) const override;
    bool TemEnvelopeSoap() const override { return true; }
    std::optional<std::string> CabecalhoSoapAction(const std::string &soapAction) const override;
};

class TNFSeXWebserviceSoap12 : public TNFSeXWebservice {
public:
    using TNFSeXWebservice::TNFSeXWebservice;

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::string ExtrairCorpo(const std::string &resposta) const override;
    bool TemEnvelopeSoap() const override { return true; }
};

class TNFSeXWebserviceNoSoap : public TNFSeXWebservice {
public:
    using TNFSeXWebservice::TNFSeXWebservice;

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::optional<std::string> CabecalhoSoapAction(const std::string &soapAction) const override;
};

class TNFSeXWebserviceRest : public TNFSeXWebserviceNoSoap {
public:
    using TNFSeXWebserviceNoSoap::TNFSeXWebserviceNoSoap;

protected:
    std::optional<std::string> CabecalhoSoapAction(const std::string &soapAction) const override;
};

// The message and the credentials as members of one JSON object.
class TNFSeXWebserviceRest2 : public TNFSeXWebserviceRest {
public:
    TNFSeXWebserviceRest2(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                          std::string mimeType);

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
};

// Form upload with login, password and the message as a file.
class TNFSeXWebserviceMulti1 : public TNFSeXWebserviceNoSoap {
public:
    TNFSeXWebserviceMulti1(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                           std::string mimeType);

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::string FPBound;
    std::string NomeDaParte = "f1";
    std::string TipoDaParte = "text/xml";
};

// Form upload with the message as its only part.
class TNFSeXWebserviceMulti2 : public TNFSeXWebserviceNoSoap {
public:
    TNFSeXWebserviceMulti2(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                           std::string mimeType);

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::string CorpoEmBytes() const override;
    std::string FPBound;
};

// SOAP 1.1, but a bare message when created with "application/json".
class TNFSeXWebserviceMisto1 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override;
    std::string ExtrairCorpo(const std::string &resposta) const override;
    bool TemEnvelopeSoap() const override;
    std::optional<std::string> CabecalhoSoapAction(const std::string &soapAction) const override;
};

// A form upload, but a bare message when created with "application/json".
template <class TFormulario> class TNFSeXWebserviceMisto : public TFormulario {
public:
    TNFSeXWebserviceMisto(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                          std::string mimeType)
        : TFormulario(componente, metodo, std::move(url), std::move(metodoHttp), {}),
          FSemFormulario(mimeType == "application/json")
    {
        if (FSemFormulario)
            this->FPMimeType = std::move(mimeType);
    }

protected:
    std::string DefinirMsgEnvio(const std::string &mensagem, const std::string &soapAction,
                                const std::string &cabecalhoSoap, const TDeclaracoesNS &declaracoes) override
    {
        return FSemFormulario ? mensagem
                              : TFormulario::DefinirMsgEnvio(mensagem, soapAction, cabecalhoSoap, declaracoes);
    }
    std::string CorpoEmBytes() const override
    {
        return FSemFormulario ? TNFSeXWebservice::CorpoEmBytes() : TFormulario::CorpoEmBytes();
    }

private:
    bool FSemFormulario;
};

using TNFSeXWebserviceMisto3 = TNFSeXWebserviceMisto<TNFSeXWebserviceMulti1>;
using TNFSeXWebserviceMisto4 = TNFSeXWebserviceMisto<TNFSeXWebserviceMulti2>;

#pragma once

#include "dfe/DFeCertificado.h"
#include "dfe/DFeConfiguracoes.h"
#include "dfe/DFeHttp.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

inline constexpr char NS_XMLDSIG[] = "http://www.w3.org/2000/09/xmldsig#";

enum class TSSLDgst { dgstMD5, dgstSHA1, dgstSHA256, dgstSHA512 };
using enum TSSLDgst;

enum class TSSLHashOutput { outBinary, outHexa, outBase64 };
using enum TSSLHashOutput;

enum class TSSLC14NMode { cmC14N_INCLUSIVE, cmC14N_EXCLUSIVE };
using enum TSSLC14NMode;

// What became of the schema in a validation.
enum class TSituacaoSchema { ssUsado, ssAusente, ssInvalido };
using enum TSituacaoSchema;

// Content of a schema that the program carries, by "<folder>/<name>"; empty when it has none.
using TLerSchema = std::string_view (*)(std::string_view nome);

class TDFeSSL;

constexpr int ErroTimeOut = 28; // InternalErrorCode of a request that ran out of time

// One HTTP request of a web-service client, sent with the settings of the facade.
class TDFeSSLHttpClass {
public:
    struct THeaderReq {
        TCabecalhosHttp Linhas;

        // Replaces a header of the same name.
        void AddHeader(const std::string &nome, const std::string &valor);
    };

    explicit TDFeSSLHttpClass(TDFeSSL &ssl) : FSSL(ssl) {}

    void Clear();
    // Sends. The answer, whatever its status, is then in DataResp, HeaderResp and HTTPResultCode.
    // Raises EDFeExceptionTimeOut or EHttpFalha when there is none; InternalErrorCode tells the cause.
    void Execute();

    std::string URL;
    std::string Method = "POST";
    std::string MimeType;
    std::string SoapAction; // becomes the header "SOAPAction" when set
    bool UseCertificate = true;
    THeaderReq HeaderReq;
    std::string DataReq; // goes out with "POST" only

    std::string DataResp; // bytes
    TCabecalhosHttp HeaderResp;
    int HTTPResultCode = 0;
    int InternalErrorCode = 0;
    int RespTime = 0; // ms

private:
    TDFeSSL &FSSL;
};

// Certificate, signatures, digests, schema validation and HTTP for one component.
class TDFeSSL {
public:
    explicit TDFeSSL(const TConfiguracoes &configuracoes);
    ~TDFeSSL();
    TDFeSSL(const TDFeSSL &) = delete;
    TDFeSSL &operator=(const TDFeSSL &) = delete;

    TSSLType SSLType = LT_all;
    TSSLCryptLib SSLCryptLib = cryOpenSSL;
    TSSLHttpLib SSLHttpLib = httpOpenSSL;
    TSSLXmlSignLib SSLXmlSignLib = xsLibXml2;

    // Used by the signatures made while they are set.
    TSSLDgst DigestAssinatura = dgstSHA1;
    TSSLC14NMode SSLC14NMode = cmC14N_INCLUSIVE;

    // May change the text; it is then returned unsigned.
    std::function<void(std::string &xml, const std::string &docElement, const std::string &infElement)> AntesDeAssinar;
    TPedirSenha AoPedirSenha;
    std::function<void()> AoEsperar; // runs every 50 ms while a request is under way

    // Text with the enveloped signature of infElement before the end tag of docElement, everything else byte for byte.
    // Elements are found by local name, prefixes are ignored; IdAttr is compared exactly. IdSignatureValue is the ready
    // attribute text of the Signature element. The three arguments between are accepted for the callers' sake.
    std::string Assinar(const std::string &xml, const std::string &docElement, const std::string &infElement,
                        const std::string &SignatureNode = {}, const std::string &SelectionNamespaces = {},
                        const std::string &IdSignature = {}, const std::string &IdAttr = {},
                        const std::string &IdSignatureValue = {});

    // Digest of the bytes; with assinar its RSA signature with the certificate.
    std::string CalcHash(std::string_view bytes, TSSLDgst digest, TSSLHashOutput saida, bool assinar = false) const;
    // The digest alone, for those that have no component at hand, such as writers.
    static std::string Resumo(std::string_view bytes, TSSLDgst digest, TSSLHashOutput saida);

    // AES-128, -192 or -256 by the key's length, block by block (ECB). Key and bytes are filled up with zeros.
    static std::string CifrarAES(std::string_view bytes, std::string_view chave);
    static std::string DecifrarAES(std::string_view bytes, std::string_view chave); // with the zeros

    // False with the validator's complaints, also when the schema is missing or does not compile: situacao tells.
    // With ler the schema and what it includes come from there instead of files.
    bool Validar(const std::string &xml, const std::string &arquivoSchema, std::string &mensagem,
                 TSituacaoSchema *situacao = nullptr, TLerSchema ler = nullptr) const;

    std::string HTTPGet(const std::string &url);

    // The configured certificate, loaded once and kept until its settings change. Raises when there is none.
    std::shared_ptr<const TDFeCertificado> Certificado() const;
    bool TemCertificado() const; // whether the settings name one
    // Raises when the certificate has expired and the settings refuse that.
    void VerificarValidade() const;

    // Sends with the facade's settings, one request at a time in the whole program.
    THttpResposta Enviar(THttpPedido pedido, bool comCertificado);

private:
    const TConfiguracoes &FConfiguracoes;
    mutable TCertificadosConf FConfCarregada;
    mutable std::shared_ptr<const TDFeCertificado> FCertificado;
};

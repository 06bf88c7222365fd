#include "dfe/DFeSSL.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeErrosXml.h"

#include <algorithm>
#include <vector>

#include <libxml/SAX2.h>
#include <libxml/c14n.h>
#include <libxml/parser.h>
#include <libxml/xmlIO.h>
#include <openssl/err.h>
#include <openssl/evp.h>

namespace {

struct TAlgoritmo {
    const char *Digest;
    const char *Assinatura;
};

TAlgoritmo Algoritmo(TSSLDgst digest)
{
    switch (digest) {
    case dgstSHA1:
        return {"http://www.w3.org/2000/09/xmldsig#sha1", "http://www.w3.org/2000/09/xmldsig#rsa-sha1"};
    case dgstSHA256:
        return {"http://www.w3.org/2001/04/xmlenc#sha256", "http://www.w3.org/2001/04/xmldsig-more#rsa-sha256"};
    case dgstSHA512:
        return {"http://www.w3.org/2001/04/xmlenc#sha512", "http://www.w3.org/2001/04/xmldsig-more#rsa-sha512"};
    default:
        throw EDFeException("Documentos são assinados com SHA-1, SHA-256 ou SHA-512.");
    }
}

const EVP_MD *Digest(TSSLDgst digest)
{
    switch (digest) {
    case dgstMD5:
        return EVP_md5();
    case dgstSHA256:
        return EVP_sha256();
    case dgstSHA512:
        return EVP_sha512();
    default:
        return EVP_sha1();
    }
}

std::string_view Texto(const xmlChar *texto)
{
    return texto ? std::string_view(reinterpret_cast<const char *>(texto)) : std::string_view();
}

// Without a prefix, which the parser leaves in the name when it is not declared.
std::string_view NomeLocal(std::string_view nome) { return nome.substr(nome.find(':') + 1); }

std::string Hash(std::string_view bytes, TSSLDgst digest)
{
    unsigned char saida[EVP_MAX_MD_SIZE];
    unsigned n = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), saida, &n, Digest(digest), nullptr) != 1) {
        throw EDFeException("O resumo criptográfico não pôde ser calculado.");
    }
    return std::string(reinterpret_cast<char *>(saida), n);
}

std::string AssinarRSA(std::string_view bytes, TSSLDgst digest, const TDFeCertificado &certificado)
{
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX *)> ctx(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    const auto *dados = reinterpret_cast<const unsigned char *>(bytes.data());
    size_t n = size_t(EVP_PKEY_get_size(certificado.Chave()));
    std::string retorno(n, '\0');
    if (EVP_PKEY_get_base_id(certificado.Chave()) != EVP_PKEY_RSA ||
        EVP_DigestSignInit(ctx.get(), nullptr, Digest(digest), nullptr, certificado.Chave()) != 1 ||
        EVP_DigestSign(ctx.get(), reinterpret_cast<unsigned char *>(retorno.data()), &n, dados, bytes.size()) != 1) {
        ERR_clear_error();
        throw EDFeException("A chave privada do certificado de número de série " + certificado.NumeroSerie() +
                            " não pôde assinar. É preciso uma chave RSA.");
    }
    retorno.resize(n);
    return retorno;
}

// The parsed document, and where the element that gets the signature ends in the text.
class TDocumento {
public:
    TDocumento(const std::string &xml, std::string_view docElement);
    ~TDocumento()
    {
        xmlFreeDoc(Doc);
        xmlFreeParserCtxt(FCtxt);
    }
    TDocumento(const TDocumento &) = delete;
    TDocumento &operator=(const TDocumento &) = delete;

    xmlDoc *Doc = nullptr;
    xmlNode *Elemento = nullptr;
    long Fim = -1; // behind its end tag

private:
    static void AoAbrir(void *ctx, const xmlChar *nome, const xmlChar *prefixo, const xmlChar *uri, int nNs,
                        const xmlChar **ns, int nAtributos, int nPadrao, const xmlChar **atributos);
    static void AoFechar(void *ctx, const xmlChar *nome, const xmlChar *prefixo, const xmlChar *uri);

    std::string_view FNome;
    xmlParserCtxt *FCtxt;
};

TDocumento::TDocumento(const std::string &xml, std::string_view docElement)
    : FNome(NomeLocal(docElement)), FCtxt(xmlNewParserCtxt())
{
    FCtxt->_private = this;
    FCtxt->sax->startElementNs = &TDocumento::AoAbrir;
    FCtxt->sax->endElementNs = &TDocumento::AoFechar;
    // Texts are UTF-8 in memory, whatever their declaration says.
    Doc = xmlCtxtReadMemory(FCtxt, xml.data(), int(xml.size()), nullptr, nullptr,
                            XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_IGNORE_ENC |
                                XML_PARSE_COMPACT);
    if (!Doc) {
        std::string causa = FCtxt->lastError.message ? FCtxt->lastError.message : "documento vazio";
        while (!causa.empty() && causa.back() == '\n') {
            causa.pop_back();
        }
        const std::string linha = std::to_string(FCtxt->lastError.line);
        xmlFreeParserCtxt(FCtxt);
        throw EDFeException("O documento a assinar não é um XML válido (linha " + linha + ": " + causa + ").");
    }
}

void TDocumento::AoAbrir(void *ctx, const xmlChar *nome, const xmlChar *prefixo, const xmlChar *uri, int nNs,
                         const xmlChar **ns, int nAtributos, int nPadrao, const xmlChar **atributos)
{
    xmlSAX2StartElementNs(ctx, nome, prefixo, uri, nNs, ns, nAtributos, nPadrao, atributos);
    auto *parser = static_cast<xmlParserCtxt *>(ctx);
    auto *documento = static_cast<TDocumento *>(parser->_private);
    if (!documento->Elemento && (documento->FNome.empty() || NomeLocal(Texto(nome)) == documento->FNome)) {
        documento->Elemento = parser->node;
    }
}

void TDocumento::AoFechar(void *ctx, const xmlChar *nome, const xmlChar *prefixo, const xmlChar *uri)
{
    auto *parser = static_cast<xmlParserCtxt *>(ctx);
    auto *documento = static_cast<TDocumento *>(parser->_private);
    if (documento->Elemento && documento->Elemento == parser->node) {
        documento->Fim = xmlByteConsumed(parser);
    }
    xmlSAX2EndElementNs(ctx, nome, prefixo, uri);
}

xmlNode *ProcurarAbaixo(xmlNode *pai, std::string_view nome)
{
    for (xmlNode *no = pai->children; no; no = no->next) {
        if (no->type != XML_ELEMENT_NODE) {
            continue;
        }
        if (NomeLocal(Texto(no->name)) == nome) {
            return no;
        }
        if (xmlNode *achado = ProcurarAbaixo(no, nome)) {
            return achado;
        }
    }
    return nullptr;
}

// Escaped as canonical XML writes an attribute.
std::string ValorDeAtributo(std::string_view texto)
{
    std::string retorno;
    for (const char c : texto) {
        switch (c) {
        case '&':
            retorno += "&amp;";
            break;
        case '<':
            retorno += "&lt;";
            break;
        case '"':
            retorno += "&quot;";
            break;
        case '\t':
            retorno += "&#x9;";
            break;
        case '\n':
            retorno += "&#xA;";
            break;
        case '\r':
            retorno += "&#xD;";
            break;
        default:
            retorno += c;
        }
    }
    return retorno;
}

std::string LerAtributo(const xmlNode *no, std::string_view nome)
{
    for (xmlAttr *a = no->properties; a; a = a->next) {
        if (!a->ns && Texto(a->name) == nome) {
            xmlChar *valor = xmlNodeListGetString(no->doc, a->children, 1);
            std::string retorno(Texto(valor));
            xmlFree(valor);
            return retorno;
        }
    }
    return {};
}

// What inclusive canonicalisation adds to SignedInfo from the elements around it: their namespaces and "xml:"
// attributes, each sorted.
std::string HerancaDoContexto(const xmlNode *elemento)
{
    std::vector<std::pair<std::string_view, std::string>> espacos, atributos;
    const auto guardar = [](auto &lista, std::string_view nome, std::string valor) {
        if (std::none_of(lista.begin(), lista.end(), [&](const auto &i) { return i.first == nome; })) {
            lista.emplace_back(nome, std::move(valor));
        }
    };
    for (const xmlNode *no = elemento; no && no->type == XML_ELEMENT_NODE; no = no->parent) {
        for (const xmlNs *ns = no->nsDef; ns; ns = ns->next) {
            if (ns->prefix) {
                guardar(espacos, Texto(ns->prefix), std::string(Texto(ns->href)));
            }
        }
        for (const xmlAttr *a = no->properties; a; a = a->next) {
            if (a->ns && Texto(a->ns->prefix) == "xml") {
                xmlChar *valor = xmlNodeListGetString(no->doc, a->children, 1);
                guardar(atributos, Texto(a->name), std::string(Texto(valor)));
                xmlFree(valor);
            }
        }
    }
    std::sort(espacos.begin(), espacos.end());
    std::sort(atributos.begin(), atributos.end());
    std::string retorno;
    for (const auto &[prefixo, uri] : espacos) {
        retorno.append(" xmlns:").append(prefixo).append("=\"").append(ValorDeAtributo(uri)).append("\"");
    }
    for (const auto &[nome, valor] : atributos) {
        retorno.append(" xml:").append(nome).append("=\"").append(ValorDeAtributo(valor)).append("\"");
    }
    return retorno;
}

struct TVisivel {
    const xmlNode *Topo;
    const xmlNode *UltimoPai = nullptr;
    bool Resultado = false;
};

// Chooses the signed element and all below it. Namespaces and attributes come with the element that carries them.
int EstaNoTopo(void *dados, xmlNode *no, xmlNode *pai)
{
    auto *visivel = static_cast<TVisivel *>(dados);
    if (no == visivel->Topo) {
        return 1;
    }
    if (pai != visivel->UltimoPai) {
        const xmlNode *acima = pai;
        while (acima && acima != visivel->Topo) {
            acima = acima->parent;
        }
        visivel->UltimoPai = pai;
        visivel->Resultado = acima != nullptr;
    }
    return visivel->Resultado;
}

// Digest of the canonical form of an element, or of the whole document without one.
std::string HashCanonico(xmlDoc *doc, const xmlNode *elemento, bool exclusiva, TSSLDgst digest)
{
    const std::unique_ptr<xmlOutputBuffer, int (*)(xmlOutputBuffer *)> saida(xmlAllocOutputBuffer(nullptr),
                                                                             xmlOutputBufferClose);
    TVisivel visivel{elemento};
    const TErrosXml erros;
    if (xmlC14NExecute(doc, elemento ? &EstaNoTopo : nullptr, &visivel,
                       exclusiva ? XML_C14N_EXCLUSIVE_1_0 : XML_C14N_1_0, nullptr, 0, saida.get()) < 0) {
        throw EDFeException("O documento a assinar não pôde ser posto na forma canônica (" + erros.Primeiro() + ").");
    }
    return Hash(
        {reinterpret_cast<const char *>(xmlOutputBufferGetContent(saida.get())), xmlOutputBufferGetSize(saida.get())},
        digest);
}

std::string InserirNoFim(const std::string &xml, size_t fim, const std::string &parte)
{
    std::string retorno;
    retorno.reserve(xml.size() + parte.size() + 64);
    if (fim < 2 || fim > xml.size() || xml[fim - 1] != '>') {
        throw EDFeException("O fim do elemento a assinar não foi encontrado.");
    }
    if (xml[fim - 2] != '/') {
        const size_t marca = xml.rfind("</", fim - 1);
        retorno.append(xml, 0, marca).append(parte).append(xml, marca);
        return retorno;
    }
    const size_t nome = xml.rfind('<', fim - 1) + 1; // an element without content: <doc/>
    retorno.append(xml, 0, fim - 2).append(">").append(parte).append("</");
    retorno.append(xml, nome, xml.find_first_of(" \t\r\n/>", nome) - nome).append(">").append(xml, fim);
    return retorno;
}

} // namespace

std::string TDFeSSL::Assinar(const std::string &xml, const std::string &docElement, const std::string &infElement,
                             const std::string &, const std::string &, const std::string &, const std::string &IdAttr,
                             const std::string &IdSignatureValue)
{
    if (AntesDeAssinar) {
        std::string alterado = xml;
        AntesDeAssinar(alterado, docElement, infElement);
        if (alterado != xml) {
            return alterado;
        }
    }
    const std::shared_ptr<const TDFeCertificado> certificado = Certificado();
    VerificarValidade();

    const TDocumento documento(xml, docElement);
    if (!documento.Elemento) {
        throw EDFeException("O elemento \"" + docElement + "\" não existe no documento a assinar.");
    }
    const std::string_view nomeInf = NomeLocal(infElement);
    xmlNode *assinado = nomeInf.empty() ? nullptr : ProcurarAbaixo(documento.Elemento, nomeInf);
    if (!assinado) {
        assinado = documento.Elemento;
    }
    const std::string id = IdAttr.empty() ? std::string() : LerAtributo(assinado, IdAttr);

    const bool exclusiva = SSLC14NMode == cmC14N_EXCLUSIVE;
    const char *canonica =
        exclusiva ? "http://www.w3.org/2001/10/xml-exc-c14n#" : "http://www.w3.org/TR/2001/REC-xml-c14n-20010315";
    const auto [algoritmoDigest, algoritmoAssinatura] = Algoritmo(DigestAssinatura);
    const std::string digest =
        CodificarBase64(HashCanonico(documento.Doc, id.empty() ? nullptr : assinado, exclusiva, DigestAssinatura));

    // Written in canonical form at once, so that the same text is signed and sent.
    std::string info;
    info.reserve(1024);
    info.append("><CanonicalizationMethod Algorithm=\"").append(canonica);
    info.append("\"></CanonicalizationMethod><SignatureMethod Algorithm=\"").append(algoritmoAssinatura);
    info.append("\"></SignatureMethod><Reference URI=\"").append(id.empty() ? "" : "#").append(ValorDeAtributo(id));
    info.append("\"><Transforms><Transform Algorithm=\"").append(NS_XMLDSIG);
    info.append("enveloped-signature\"></Transform><Transform Algorithm=\"").append(canonica);
    info.append("\"></Transform></Transforms><DigestMethod Algorithm=\"").append(algoritmoDigest);
    info.append("\"></DigestMethod><DigestValue>").append(digest);
    info.append("</DigestValue></Reference></SignedInfo>");

    std::string aAssinar = std::string("<SignedInfo xmlns=\"") + NS_XMLDSIG + "\"";
    if (!exclusiva) {
        aAssinar += HerancaDoContexto(documento.Elemento);
    }
    aAssinar += info;

    std::string assinatura = std::string("<Signature xmlns=\"") + NS_XMLDSIG + "\"";
    if (!IdSignatureValue.empty()) {
        assinatura.append(IdSignatureValue.front() == ' ' ? "" : " ").append(IdSignatureValue);
    }
    assinatura.append("><SignedInfo").append(info);
    assinatura.append("<SignatureValue>").append(CodificarBase64(AssinarRSA(aAssinar, DigestAssinatura, *certificado)));
    assinatura.append("</SignatureValue><KeyInfo><X509Data><X509Certificate>").append(certificado->Base64());
    assinatura.append("</X509Certificate></X509Data></KeyInfo></Signature>");
    return InserirNoFim(xml, size_t(documento.Fim), assinatura);
}

namespace {

std::string NaForma(const std::string &bytes, TSSLHashOutput saida)
{
    if (saida == outBase64) {
        return CodificarBase64(bytes);
    }
    if (saida == outHexa) {
        std::string hexa;
        for (const char c : bytes) {
            hexa += "0123456789abcdef"[static_cast<unsigned char>(c) >> 4];
            hexa += "0123456789abcdef"[c & 15];
        }
        return hexa;
    }
    return bytes;
}

} // namespace

std::string TDFeSSL::Resumo(std::string_view bytes, TSSLDgst digest, TSSLHashOutput saida)
{
    return NaForma(Hash(bytes, digest), saida);
}

std::string TDFeSSL::CalcHash(std::string_view bytes, TSSLDgst digest, TSSLHashOutput saida, bool assinar) const
{
    if (!assinar) {
        return Resumo(bytes, digest, saida);
    }
    const std::shared_ptr<const TDFeCertificado> certificado = Certificado();
    VerificarValidade();
    return NaForma(AssinarRSA(bytes, digest, *certificado), saida);
}

static std::string AplicarAES(std::string_view bytes, std::string_view chave, bool cifrar)
{
    constexpr size_t Bloco = 16;
    std::string chaveInteira(chave.substr(0, 32));
    chaveInteira.resize(chave.size() <= 16 ? 16 : chave.size() <= 24 ? 24 : 32);
    const EVP_CIPHER *cifra = chaveInteira.size() == 16   ? EVP_aes_128_ecb()
                              : chaveInteira.size() == 24 ? EVP_aes_192_ecb()
                                                          : EVP_aes_256_ecb();
    std::string entrada(bytes);
    entrada.resize((entrada.size() + Bloco - 1) / Bloco * Bloco);
    std::string saida(entrada.size() + Bloco, '\0');

    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> ctx(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int n = 0;
    const bool certo =
        EVP_CipherInit_ex(ctx.get(), cifra, nullptr, reinterpret_cast<const unsigned char *>(chaveInteira.data()),
                          nullptr, cifrar) == 1 &&
        EVP_CIPHER_CTX_set_padding(ctx.get(), 0) == 1 &&
        EVP_CipherUpdate(ctx.get(), reinterpret_cast<unsigned char *>(saida.data()), &n,
                         reinterpret_cast<const unsigned char *>(entrada.data()), int(entrada.size())) == 1;
    OPENSSL_cleanse(chaveInteira.data(), chaveInteira.size());
    if (!certo) {
        throw EDFeException(cifrar ? "O texto não pôde ser cifrado." : "O texto não pôde ser decifrado.");
    }
    saida.resize(size_t(n));
    return saida;
}

std::string TDFeSSL::CifrarAES(std::string_view bytes, std::string_view chave)
{
    return AplicarAES(bytes, chave, true);
}

std::string TDFeSSL::DecifrarAES(std::string_view bytes, std::string_view chave)
{
    return AplicarAES(bytes, chave, false);
}

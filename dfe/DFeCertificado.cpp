#include "dfe/DFeCertificado.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeConfiguracoes.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>

#include <openssl/bio.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509v3.h>

namespace {

template <auto Liberar> struct TLiberar {
    template <class T> void operator()(T *p) const { Liberar(p); }
};
template <class T, auto Liberar> using TPonteiro = std::unique_ptr<T, TLiberar<Liberar>>;
using TBio = TPonteiro<BIO, BIO_free_all>;

void LiberarPilha(STACK_OF(X509) * pilha) { sk_X509_pop_free(pilha, X509_free); }

// Windows exported PFX files with RC2-40 for years, which only the legacy provider reads. It stays out of the rest of
// the program.
OSSL_LIB_CTX *ContextoPFX()
{
    static OSSL_LIB_CTX *const contexto = [] {
        OSSL_LIB_CTX *c = OSSL_LIB_CTX_new();
        OSSL_PROVIDER_load(c, "default");
        OSSL_PROVIDER_load(c, "legacy");
        return c;
    }();
    return contexto;
}

TBio LerMemoria(std::string_view bytes) { return TBio(BIO_new_mem_buf(bytes.data(), int(bytes.size()))); }

std::string DER(const X509 *certificado)
{
    unsigned char *bytes = nullptr;
    const int n = i2d_X509(certificado, &bytes);
    if (n < 0) {
        return {};
    }
    std::string retorno(reinterpret_cast<char *>(bytes), size_t(n));
    OPENSSL_free(bytes);
    return retorno;
}

X509 *DeDER(std::string_view der)
{
    const auto *bytes = reinterpret_cast<const unsigned char *>(der.data());
    return d2i_X509(nullptr, &bytes, long(der.size()));
}

// The same key for the program's own OpenSSL context.
EVP_PKEY *TransferirChave(EVP_PKEY *chave)
{
    unsigned char *der = nullptr;
    const int n = i2d_PrivateKey(chave, &der);
    if (n <= 0) {
        return nullptr;
    }
    const unsigned char *bytes = der;
    EVP_PKEY *retorno = d2i_AutoPrivateKey(nullptr, &bytes, n);
    OPENSSL_clear_free(der, size_t(n));
    return retorno;
}

std::string NomeComum(const X509_NAME *nome)
{
    std::string retorno;
    const int i = X509_NAME_get_index_by_NID(nome, NID_commonName, -1);
    unsigned char *utf8 = nullptr;
    if (i >= 0) {
        const int n = ASN1_STRING_to_UTF8(&utf8, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(nome, i)));
        if (n > 0) {
            retorno.assign(reinterpret_cast<char *>(utf8), size_t(n));
        }
        OPENSSL_free(utf8);
    }
    return retorno;
}

// Company certificates carry the CNPJ in an alternative name of its own.
std::string CNPJDoNomeAlternativo(const X509 *certificado)
{
    std::string retorno;
    auto *nomes = static_cast<GENERAL_NAMES *>(X509_get_ext_d2i(certificado, NID_subject_alt_name, nullptr, nullptr));
    for (int i = 0; i < sk_GENERAL_NAME_num(nomes); ++i) {
        const GENERAL_NAME *nome = sk_GENERAL_NAME_value(nomes, i);
        if (nome->type != GEN_OTHERNAME) {
            continue;
        }
        char oid[64];
        OBJ_obj2txt(oid, sizeof oid, nome->d.otherName->type_id, 1);
        const ASN1_TYPE *valor = nome->d.otherName->value;
        const bool texto = valor->type == V_ASN1_OCTET_STRING || valor->type == V_ASN1_PRINTABLESTRING ||
                           valor->type == V_ASN1_UTF8STRING || valor->type == V_ASN1_IA5STRING;
        if (texto && std::string_view(oid) == "2.16.76.1.3.3") {
            const ASN1_STRING *s = valor->value.asn1_string;
            retorno.assign(reinterpret_cast<const char *>(ASN1_STRING_get0_data(s)), size_t(ASN1_STRING_length(s)));
        }
    }
    GENERAL_NAMES_free(nomes);
    return retorno;
}

std::filesystem::path Caminho(const std::string &utf8)
{
    return std::filesystem::path(std::u8string(utf8.begin(), utf8.end()));
}

std::string Utf8(const std::filesystem::path &caminho)
{
    const std::u8string texto = caminho.u8string();
    return std::string(texto.begin(), texto.end());
}

// Files with one of the endings, in the order of their names.
std::vector<std::string> ArquivosDaPasta(const std::string &pasta, std::string_view final1, std::string_view final2)
{
    std::vector<std::string> retorno;
    std::error_code erro;
    for (std::filesystem::directory_iterator i(Caminho(pasta), erro), fim; !erro && i != fim; i.increment(erro)) {
        std::string extensao = Utf8(i->path().extension());
        std::transform(extensao.begin(), extensao.end(), extensao.begin(),
                       [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
        if ((extensao == final1 || extensao == final2) && !i->is_directory(erro)) {
            retorno.push_back(Utf8(i->path()));
        }
    }
    std::sort(retorno.begin(), retorno.end());
    return retorno;
}

std::string NomeDoArquivo(const std::string &caminho) { return Utf8(Caminho(caminho).filename()); }

// Passwords that the operator has typed in this run, by file; none where he gave up.
struct TSenhasDigitadas {
    std::mutex Trava;
    std::map<std::string, std::optional<std::string>> Senhas;
};

TSenhasDigitadas &SenhasDigitadas()
{
    static TSenhasDigitadas senhas;
    return senhas;
}

// Empty when no password at hand opens the file.
std::shared_ptr<const TDFeCertificado> AbrirArquivo(const std::string &caminho, const std::string &senha,
                                                    const TPedirSenha &aoPedirSenha)
{
    const std::string nome = NomeDoArquivo(caminho);
    const std::string conteudo = LerArquivo(caminho);
    if (auto certificado = TDFeCertificado::AbrirPFX(conteudo, senha, nome)) {
        return certificado;
    }
    if (!senha.empty()) {
        if (auto certificado = TDFeCertificado::AbrirPFX(conteudo, {}, nome)) {
            return certificado;
        }
    }
    TSenhasDigitadas &digitadas = SenhasDigitadas();
    {
        const std::lock_guard trava(digitadas.Trava);
        const auto i = digitadas.Senhas.find(caminho);
        if (i != digitadas.Senhas.end()) {
            if (!i->second) {
                return nullptr;
            }
            if (auto certificado = TDFeCertificado::AbrirPFX(conteudo, *i->second, nome)) {
                return certificado;
            }
        }
    }
    if (!aoPedirSenha) {
        return nullptr;
    }
    const std::optional<std::string> digitada = aoPedirSenha(nome);
    auto certificado = digitada ? TDFeCertificado::AbrirPFX(conteudo, *digitada, nome) : nullptr;
    if (certificado || !digitada) { // a mistyped one may be typed again
        const std::lock_guard trava(digitadas.Trava);
        digitadas.Senhas[caminho] = digitada;
    }
    return certificado;
}

std::shared_ptr<const TDFeCertificado> ProcurarNaPasta(const TCertificadosConf &conf, const TPedirSenha &aoPedirSenha)
{
    const std::string numero = NormalizarNumeroSerie(conf.NumeroSerie);
    std::vector<std::string> arquivos = ArquivosDaPasta(conf.PastaCertificados, ".pfx", ".p12");
    std::stable_partition(arquivos.begin(), arquivos.end(), [&](const std::string &arquivo) {
        return NormalizarNumeroSerie(Utf8(Caminho(arquivo).stem())) == numero;
    });
    std::string fechados;
    for (const std::string &arquivo : arquivos) {
        std::string motivo = "senha não informada ou incorreta";
        try {
            if (auto certificado = AbrirArquivo(arquivo, conf.Senha, aoPedirSenha)) {
                if (certificado->NumeroSerie() == numero) {
                    return certificado;
                }
                continue;
            }
        } catch (const EDFeException &e) {
            motivo = e.what(); // another file may still be the right one
        }
        fechados += "\n" + NomeDoArquivo(arquivo) + ": " + motivo;
    }
    std::string texto = "O certificado de número de série " + conf.NumeroSerie + " não foi encontrado na pasta " +
                        conf.PastaCertificados + ".";
    if (!fechados.empty()) {
        texto += " Arquivos que não puderam ser abertos:" + fechados;
    }
    throw EDFeException(texto);
}

} // namespace

std::shared_ptr<const TDFeCertificado> TDFeCertificado::AbrirPFX(const std::string &conteudo, const std::string &senha,
                                                                 const std::string &nomeArquivo)
{
    ERR_clear_error();
    PKCS12 *lido = PKCS12_init_ex(NID_pkcs7_data, ContextoPFX(), nullptr);
    const TBio bio = LerMemoria(conteudo);
    if (!d2i_PKCS12_bio(bio.get(), &lido)) {
        PKCS12_free(lido);
        ERR_clear_error();
        throw EDFeException("O arquivo " + nomeArquivo + " não é um certificado PFX válido.");
    }
    const TPonteiro<PKCS12, PKCS12_free> pfx(lido);
    const bool temMac = PKCS12_mac_present(pfx.get());
    const char *usada = senha.c_str();
    if (temMac && PKCS12_verify_mac(pfx.get(), usada, -1) != 1) {
        // Some programs write "no password" in another way than "empty password".
        usada = nullptr;
        if (!senha.empty() || PKCS12_verify_mac(pfx.get(), nullptr, 0) != 1) {
            ERR_clear_error();
            return nullptr;
        }
    }
    EVP_PKEY *chave = nullptr;
    X509 *certificado = nullptr;
    STACK_OF(X509) *outros = nullptr;
    const bool aberto = PKCS12_parse(pfx.get(), usada, &chave, &certificado, &outros) == 1;
    const TPonteiro<EVP_PKEY, EVP_PKEY_free> guardaChave(chave);
    const TPonteiro<X509, X509_free> guardaCertificado(certificado);
    const TPonteiro<STACK_OF(X509), LiberarPilha> guardaOutros(outros);
    if (!aberto) {
        ERR_clear_error();
        if (!temMac) {
            return nullptr;
        }
        throw EDFeException("O certificado " + nomeArquivo + " usa uma criptografia que este computador não oferece.");
    }

    std::vector<std::string> cadeia;
    for (int i = 0; i < sk_X509_num(outros); ++i) {
        cadeia.push_back(DER(sk_X509_value(outros, i)));
    }
    std::shared_ptr<TDFeCertificado> retorno(new TDFeCertificado);
    for (const std::string &der : cadeia) {
        if (X509 *c = DeDER(der)) {
            retorno->FCadeia.push_back(c);
        }
    }
    if (certificado) {
        retorno->FCertificado = DeDER(DER(certificado));
        retorno->FChave = TransferirChave(chave);
    } else {
        // Without a private key all certificates are listed alike: the holder's is the one that is no authority.
        auto &lista = retorno->FCadeia;
        const auto i = std::find_if(lista.begin(), lista.end(), [](X509 *c) { return X509_check_ca(c) == 0; });
        if (i != lista.end()) {
            retorno->FCertificado = *i;
            lista.erase(i);
        }
    }
    ERR_clear_error();
    if (!retorno->FCertificado) {
        throw EDFeException("O arquivo " + nomeArquivo + " não contém um certificado.");
    }
    retorno->LerDados();
    return retorno;
}

TDFeCertificado::~TDFeCertificado()
{
    X509_free(FCertificado);
    EVP_PKEY_free(FChave);
    for (X509 *c : FCadeia) {
        X509_free(c);
    }
}

void TDFeCertificado::LerDados()
{
    const TPonteiro<BIGNUM, BN_free> numero(ASN1_INTEGER_to_BN(X509_get0_serialNumber(FCertificado), nullptr));
    char *hexa = BN_bn2hex(numero.get());
    FNumeroSerie = NormalizarNumeroSerie(hexa);
    OPENSSL_free(hexa);

    // "COMPANY NAME:12345678000199"
    FRazaoSocial = NomeComum(X509_get_subject_name(FCertificado));
    FCNPJ = CNPJDoNomeAlternativo(FCertificado);
    const size_t separador = FRazaoSocial.rfind(':');
    if (separador != std::string::npos) {
        if (FCNPJ.empty() && FRazaoSocial.size() - separador == 15) {
            FCNPJ = FRazaoSocial.substr(separador + 1);
        }
        FRazaoSocial.erase(separador);
    }
    FBase64 = CodificarBase64(DER(FCertificado));

    const TPonteiro<ASN1_TIME, ASN1_TIME_free> epoca(ASN1_TIME_set(nullptr, 0));
    int dias = 0, segundos = 0;
    ASN1_TIME_diff(&dias, &segundos, epoca.get(), X509_get0_notAfter(FCertificado));
    FVencimento = std::time_t(dias) * 86400 + segundos;

    // Servers want the chain in order; the root they know.
    std::vector<X509 *> ordenada;
    for (X509 *ultimo = FCertificado;;) {
        const auto i = std::find_if(FCadeia.begin(), FCadeia.end(), [&](X509 *c) {
            return X509_NAME_cmp(X509_get_subject_name(c), X509_get_issuer_name(ultimo)) == 0;
        });
        if (i == FCadeia.end()) {
            break;
        }
        ultimo = *i;
        FCadeia.erase(i);
        if (X509_NAME_cmp(X509_get_subject_name(ultimo), X509_get_issuer_name(ultimo)) == 0) {
            X509_free(ultimo);
            break;
        }
        ordenada.push_back(ultimo);
    }
    for (X509 *c : FCadeia) {
        X509_free(c);
    }
    FCadeia = std::move(ordenada);
}

TDataHora TDFeCertificado::DataVencimento() const
{
    constexpr int Brasilia = -3 * 3600;
    return TDataHora::De(1970, 1, 1).SomarSegundos(FVencimento + Brasilia);
}

bool TDFeCertificado::Vencido() const { return std::time(nullptr) > FVencimento; }

std::shared_ptr<const TDFeCertificado> CarregarCertificado(const TCertificadosConf &conf,
                                                           const TPedirSenha &aoPedirSenha)
{
    std::shared_ptr<const TDFeCertificado> certificado;
    if (!conf.ArquivoPFX.empty()) {
        certificado = AbrirArquivo(conf.ArquivoPFX, conf.Senha, conf.Senha.empty() ? aoPedirSenha : TPedirSenha());
        if (!certificado) {
            throw EDFeException("A senha do certificado " + NomeDoArquivo(conf.ArquivoPFX) +
                                " está incorreta ou não foi informada.");
        }
    } else if (!NormalizarNumeroSerie(conf.NumeroSerie).empty()) {
        certificado = ProcurarNaPasta(conf, aoPedirSenha);
    } else {
        throw EDFeException("Nenhum certificado digital foi escolhido nas configurações.");
    }
    if (!certificado->Chave()) {
        throw EDFeExceptionNoPrivateKey("O certificado de número de série " + certificado->NumeroSerie() +
                                        " não tem chave privada. Exporte-o de novo com a chave privada.");
    }
    return certificado;
}

std::string NormalizarNumeroSerie(std::string_view numero)
{
    std::string retorno;
    for (char c : numero) {
        if (c >= 'a' && c <= 'f') {
            c = char(c - 32);
        }
        const bool hexa = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F');
        if (hexa && !(retorno.empty() && c == '0')) {
            retorno += c;
        }
    }
    return retorno;
}

std::vector<X509 *> LerCertificados(const std::string &arquivo)
{
    std::vector<X509 *> retorno;
    const auto guardar = [&](X509 *c) {
        if (c) {
            retorno.push_back(c);
        }
        return c != nullptr;
    };
    try {
        const std::string conteudo = LerArquivo(arquivo);
        if (conteudo.find("-----BEGIN") == conteudo.npos) {
            guardar(DeDER(conteudo));
        } else {
            const TBio bio = LerMemoria(conteudo);
            while (guardar(PEM_read_bio_X509_AUX(bio.get(), nullptr, nullptr, nullptr))) {
            }
        }
    } catch (const EDFeException &) {
        return retorno; // a file that cannot be read holds none
    }
    ERR_clear_error();
    return retorno;
}

void ConfiarNaPasta(X509_STORE *raizes, const std::string &pasta, std::vector<std::string> &ilegiveis)
{
    if (pasta.empty()) {
        return;
    }
    for (const std::string &arquivo : ArquivosDaPasta(pasta, ".pem", ".crt")) {
        const std::vector<X509 *> lidos = LerCertificados(arquivo);
        for (X509 *c : lidos) {
            X509_STORE_add_cert(raizes, c);
            X509_free(c);
        }
        if (lidos.empty()) {
            ilegiveis.push_back(NomeDoArquivo(arquivo));
        }
    }
}

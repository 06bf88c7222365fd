#pragma once

#include "dfe/DFeDataHora.h"

#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class TCertificadosConf;
typedef struct x509_st X509;
typedef struct x509_store_st X509_STORE;
typedef struct evp_pkey_st EVP_PKEY;

// A certificate with its private key and the chain that came with it.
class TDFeCertificado {
public:
    // Opens the content of a PFX file; empty when the password is wrong. Raises EDFeException, which names the file,
    // when the content is no certificate.
    static std::shared_ptr<const TDFeCertificado> AbrirPFX(const std::string &conteudo, const std::string &senha,
                                                           const std::string &nomeArquivo);

    ~TDFeCertificado();
    TDFeCertificado(const TDFeCertificado &) = delete;
    TDFeCertificado &operator=(const TDFeCertificado &) = delete;

    const std::string &NumeroSerie() const { return FNumeroSerie; } // as NormalizarNumeroSerie gives it
    const std::string &RazaoSocial() const { return FRazaoSocial; }
    const std::string &CNPJ() const { return FCNPJ; } // empty for a person's certificate
    TDataHora DataVencimento() const;                 // Brasilia time
    bool Vencido() const;
    const std::string &Base64() const { return FBase64; } // the certificate alone, DER

    X509 *Certificado() const { return FCertificado; }
    EVP_PKEY *Chave() const { return FChave; }                    // null when the file had none
    const std::vector<X509 *> &Cadeia() const { return FCadeia; } // issuers upwards, without the root

private:
    TDFeCertificado() = default;
    void LerDados();

    X509 *FCertificado = nullptr;
    EVP_PKEY *FChave = nullptr;
    std::vector<X509 *> FCadeia;
    std::string FNumeroSerie, FRazaoSocial, FCNPJ, FBase64;
    std::time_t FVencimento = 0;
};

// Asks the operator for the password of a PFX file, given by its name; nothing when he gives up.
using TPedirSenha = std::function<std::optional<std::string>(const std::string &arquivo)>;

// Finds and opens the configured certificate; it has a private key. Raises what the operator has to mend.
// A password is asked for only when the configured and the empty one fail, and then kept in memory until the program
// ends.
std::shared_ptr<const TDFeCertificado> CarregarCertificado(const TCertificadosConf &conf,
                                                           const TPedirSenha &aoPedirSenha);

// Capital hexadecimal figures without separators and leading zeros.
std::string NormalizarNumeroSerie(std::string_view numero);

// All certificates of a PEM or DER file, for the caller to free; empty when there are none.
std::vector<X509 *> LerCertificados(const std::string &arquivo);

// Adds every certificate in the .pem and .crt files of the folder, and names the files that hold none.
void ConfiarNaPasta(X509_STORE *raizes, const std::string &pasta, std::vector<std::string> &ilegiveis);

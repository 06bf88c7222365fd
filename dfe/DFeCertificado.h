#pragma once

#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class TCertificadosConf;
typedef struct x509_st X509;
typedef struct evp_pkey_st EVP_PKEY;

// A certificate with its private key and the chain that came with it.
class TDFeCertificado {
public:
    // Opens the content of a PFX file; empty when the password is wrong. Raises EDFeExceptionNoPrivateKey or
    // EDFeException, which name the file.
    static std::shared_ptr<const TDFeCertificado> AbrirPFX(const std::string &conteudo, const std::string &senha,
                                                           const std::string &nomeArquivo);

    ~TDFeCertificado();
    TDFeCertificado(const TDFeCertificado &) = delete;
    TDFeCertificado &operator=(const TDFeCertificado &) = delete;

    const std::string &NumeroSerie() const { return FNumeroSerie; } // capital hexadecimal figures
    const std::string &SubjectName() const { return FSubjectName; }
    const std::string &RazaoSocial() const { return FRazaoSocial; }
    const std::string &CNPJ() const { return FCNPJ; } // empty for a person's certificate
    const std::string &Emissor() const { return FEmissor; }
    std::time_t DataVencimento() const { return FDataVencimento; }
    std::string DataVencimentoTexto() const; // dd/mm/yyyy, Brasilia time
    bool Vencido() const;
    const std::string &Base64() const { return FBase64; } // the certificate alone, DER

    X509 *Certificado() const { return FCertificado; }
    EVP_PKEY *Chave() const { return FChave; }
    const std::vector<X509 *> &Cadeia() const { return FCadeia; }

private:
    TDFeCertificado() = default;
    void LerDados();

    X509 *FCertificado = nullptr;
    EVP_PKEY *FChave = nullptr;
    std::vector<X509 *> FCadeia;
    std::string FNumeroSerie, FSubjectName, FRazaoSocial, FCNPJ, FEmissor, FBase64;
    std::time_t FDataVencimento = 0;
};

// Asks the operator for the password of a PFX file, given by its name; nothing when he gives up.
using TPedirSenha = std::function<std::optional<std::string>(const std::string &arquivo)>;

// Finds and opens the configured certificate.
std::shared_ptr<const TDFeCertificado> CarregarCertificado(const TCertificadosConf &conf,
                                                           const TPedirSenha &aoPedirSenha);

// Capital hexadecimal figures without separators and leading zeros.
std::string NormalizarNumeroSerie(std::string_view numero);

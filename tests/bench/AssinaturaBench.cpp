// What signing a document costs beside the RSA signature in it, which nobody can avoid.

#include "dfe/DFeSSL.h"
#include "tests/apoio/Apoio.h"

#include <benchmark/benchmark.h>
#include <openssl/evp.h>

namespace {

struct TAmbiente {
    TPastaTemporaria Pasta;
    TConfiguracoes Configuracoes;
    TDFeSSL SSL{Configuracoes};
    std::string Xml;

    TAmbiente()
    {
        const TCertificadoTeste certificado({.Nome = "EMPRESA DE TESTE:12345678000195"});
        Configuracoes.Certificados.ArquivoPFX = Pasta.Gravar("a.pfx", certificado.PFX(""));
        Xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><DPS xmlns=\"http://www.sped.fazenda.gov.br/nfse\" "
              "versao=\"1.01\"><infDPS Id=\"DPS355030821234567800019500001000000000000001\"><serv>";
        while (Xml.size() < 3000) {
            Xml +=
                "<cServ><cTribNac>010101</cTribNac><xDescServ>Manutenção de sistemas &amp; suporte</xDescServ></cServ>";
        }
        Xml += "</serv></infDPS></DPS>";
    }
};

TAmbiente &Ambiente()
{
    static TAmbiente ambiente;
    return ambiente;
}

// The signature alone, straight from OpenSSL.
void RSA(benchmark::State &estado)
{
    const std::string info(900, 'x'); // about the size of what is signed in a document
    EVP_PKEY *chave = Ambiente().SSL.Certificado()->Chave();
    unsigned char assinatura[512];
    for (auto _ : estado) {
        EVP_MD_CTX *ctx = EVP_MD_CTX_new();
        size_t n = sizeof assinatura;
        EVP_DigestSignInit(ctx, nullptr, EVP_sha1(), nullptr, chave);
        EVP_DigestSign(ctx, assinatura, &n, reinterpret_cast<const unsigned char *>(info.data()), info.size());
        EVP_MD_CTX_free(ctx);
        benchmark::DoNotOptimize(assinatura);
    }
}

void DocumentoDe3KB(benchmark::State &estado)
{
    TAmbiente &a = Ambiente();
    a.SSL.Certificado();
    for (auto _ : estado) {
        benchmark::DoNotOptimize(a.SSL.Assinar(a.Xml, "DPS", "infDPS", "", "", "", "Id"));
    }
}

BENCHMARK(RSA)->Unit(benchmark::kMicrosecond);
BENCHMARK(DocumentoDe3KB)->Unit(benchmark::kMicrosecond);

} // namespace

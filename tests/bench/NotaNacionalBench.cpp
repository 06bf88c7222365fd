// What a DPS costs on its way out beside the RSA signature in it, and an issued invoice beside the bare parse.

#include "dfe/DFeArquivos.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Formas.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"
#include "tests/apoio/Apoio.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <openssl/evp.h>

namespace {

struct TAmbiente {
    TPastaTemporaria Pasta;
    TNFSeX Componente;
    std::unique_ptr<TNFSeXProvider> Provedor;
    std::string Emitida = LerArquivo(PASTA_PROJETO "/tests/data/danfse/completa.xml");
    TNFSe Nota;

    TAmbiente()
    {
        TConfiguracoesNFSe &c = Componente.Configuracoes;
        const TCertificadoTeste certificado({.Nome = "EMPRESA DE TESTE:12345678000195"});
        c.Certificados.ArquivoPFX = Pasta.Gravar("a.pfx", certificado.PFX(""));
        c.Geral.Emitente.CNPJ = "12345678000195";
        c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
        c.Geral.SetCodigoMunicipio(3550308);
        Provedor = Criar<TNFSeProviderPadraoNacional>(Componente);
        Ler(Nota);
    }

    std::string Escrever()
    {
        std::string xml;
        std::vector<std::string> alertas;
        Provedor->GerarXml(Nota, xml, alertas);
        return xml;
    }
    void Ler(TNFSe &nota)
    {
        TtpXML tipo{};
        std::string texto;
        Provedor->LerXML(Emitida, nota, tipo, texto);
    }
};

TAmbiente &Ambiente()
{
    static TAmbiente ambiente;
    return ambiente;
}

void AssinaturaRSA(benchmark::State &estado)
{
    EVP_PKEY *chave = Ambiente().Componente.SSL.Certificado()->Chave();
    const unsigned char info[900] = {};
    unsigned char assinatura[512];
    for (auto _ : estado) {
        EVP_MD_CTX *ctx = EVP_MD_CTX_new();
        std::size_t n = sizeof assinatura;
        EVP_DigestSignInit(ctx, nullptr, EVP_sha1(), nullptr, chave);
        EVP_DigestSign(ctx, assinatura, &n, info, sizeof info);
        EVP_MD_CTX_free(ctx);
        benchmark::DoNotOptimize(assinatura);
    }
}

void EscreverDPS(benchmark::State &estado)
{
    for (auto _ : estado)
        benchmark::DoNotOptimize(Ambiente().Escrever());
}

void PrepararDPS(benchmark::State &estado, TFormaDPS forma)
{
    TAmbiente &a = Ambiente();
    const std::string esquema =
        PASTA_PROJETO "/data/schemas/PadraoNacional/1.01/" + std::string(DadosDaForma(forma).Schema);
    std::string queixa;
    for (auto _ : estado) {
        const std::string dps = ConverterDPS(a.Escrever(), forma);
        const std::string xml = a.Componente.SSL.Assinar(dps, "DPS", "infDPS", "", "", "", "Id");
        if (!a.Componente.SSL.Validar(xml, esquema, queixa))
            return estado.SkipWithError(queixa.c_str());
        benchmark::DoNotOptimize(Empacotar("dpsXmlGZipB64", xml));
    }
}

void AnalisarXml(benchmark::State &estado)
{
    const std::string &xml = Ambiente().Emitida;
    for (auto _ : estado)
        xmlFreeDoc(xmlReadMemory(xml.data(), static_cast<int>(xml.size()), nullptr, nullptr, 0));
}

void LerNFSe(benchmark::State &estado)
{
    for (auto _ : estado) {
        TNFSe nota;
        Ambiente().Ler(nota);
        benchmark::DoNotOptimize(nota);
    }
}

BENCHMARK(AssinaturaRSA)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PrepararDPS, FormaAntiga, TFormaDPS::Antiga)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PrepararDPS, FormaNova, TFormaDPS::Nova)->Unit(benchmark::kMicrosecond);
BENCHMARK(EscreverDPS)->Unit(benchmark::kMicrosecond);
BENCHMARK(AnalisarXml)->Unit(benchmark::kMicrosecond);
BENCHMARK(LerNFSe)->Unit(benchmark::kMicrosecond);

} // namespace

// What a batch costs beside the work that nobody can avoid: sending it beside its RSA signatures, reading its answer
// beside the bare parse. "vezes" is that ratio in processor time, "limite" what it may be.

#include "tests/apoio/Apoio.h"
#include "tests/nfse/ABRASFApoio.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <openssl/evp.h>

#include <algorithm>
#include <cmath>
#include <ctime>

namespace {

// The best time of each: other programs, and the heap that one leaves to the other, only ever add to it.
template <class F, class G> void Comparar(benchmark::State &estado, double limite, F trabalho, G inevitavel)
{
    const auto medir = [](double &melhor, auto passo) {
        const std::clock_t inicio = std::clock();
        passo();
        melhor = std::min(melhor, static_cast<double>(std::clock() - inicio) * 1000 / CLOCKS_PER_SEC);
    };
    double gasto = HUGE_VAL, minimo = HUGE_VAL;
    for (int i = 0; i < 20; ++i)
        medir(minimo, inevitavel);
    bool feito = true;
    for (auto _ : estado)
        medir(gasto, [&] { feito &= trabalho(); });
    if (!feito)
        return estado.SkipWithError("the operation failed");
    estado.counters["inevitavel_ms"] = minimo;
    estado.counters["vezes"] = gasto / minimo;
    estado.counters["limite"] = limite;
}

std::string Envelope(const std::string &documento)
{
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body><r>" +
           Elemento("outputXML", documento) + "</r></s:Body></s:Envelope>";
}

void LoteDe50Rps(benchmark::State &estado)
{
    constexpr int Quantos = 50;
    const TPastaTemporaria pasta;
    TNFSeX componente;
    const TCertificadoTeste certificado({.Nome = "EMPRESA DE TESTE:12345678000195"});
    componente.Configuracoes.Certificados.ArquivoPFX = pasta.Gravar("a.pfx", certificado.PFX(""));
    abrasf::Usar(componente, "2.02", {.Assinar = true});
    componente.Configuracoes.Geral.ConsultaLoteAposEnvio = false;
    componente.AoTransmitir = [](const std::string &, const std::string &) {
        return Envelope("<EnviarLoteRpsResposta><Protocolo>7</Protocolo></EnviarLoteRpsResposta>");
    };
    for (int i = 1; i <= Quantos; ++i)
        abrasf::Preencher(componente.NotasFiscais.New().NFSe, std::to_string(i));

    const auto emitir = [&] {
        componente.Emitir("5", meLoteAssincrono);
        return componente.WebService.Emite.Sucesso;
    };
    Comparar(estado, 1.5, emitir, [&] {
        const unsigned char info[900] = {}; // about the size of what is signed in a document
        unsigned char assinatura[512];
        for (int i = 0; i < Quantos + 1; ++i) {
            EVP_MD_CTX *ctx = EVP_MD_CTX_new();
            std::size_t n = sizeof assinatura;
            EVP_DigestSignInit(ctx, nullptr, EVP_sha1(), nullptr, componente.SSL.Certificado()->Chave());
            EVP_DigestSign(ctx, assinatura, &n, info, sizeof info);
            EVP_MD_CTX_free(ctx);
        }
    });
}

void RespostaComNotas(benchmark::State &estado)
{
    const int quantas = static_cast<int>(estado.range(0));
    TNFSeX componente;
    componente.Configuracoes.Geral.Emitente.WSSenha = "senha de teste";
    abrasf::Usar(componente, "2.02");
    std::string notas;
    for (int i = 1; i <= quantas; ++i) {
        TNotaFiscal rps(componente);
        abrasf::Preencher(rps.NFSe, std::to_string(i));
        notas += "<CompNfse><Nfse><InfNfse>" + Elemento("Numero", std::to_string(70000 + i)) +
                 "<CodigoVerificacao>AB-9</CodigoVerificacao><DataEmissao>2026-11-05T15:00:00</DataEmissao>" +
                 GrupoXml("DeclaracaoPrestacaoServico", ConteudoDaRaiz(rps.GerarXML())) +
                 "</InfNfse></Nfse></CompNfse>";
    }
    const std::string documento =
        GrupoXml("ConsultarLoteRpsResposta", "<Situacao>4</Situacao>" + GrupoXml("ListaNfse", notas),
                 " xmlns=\"http://www.abrasf.org.br/nfse.xsd\"");
    componente.AoTransmitir = [resposta = Envelope(documento)](const std::string &, const std::string &) {
        return resposta;
    };

    const auto consultar = [&] {
        componente.NotasFiscais.Clear();
        componente.ConsultarLoteRps("7");
        return componente.WebService.ConsultaLoteRps.Sucesso && componente.NotasFiscais.Count() == quantas;
    };
    Comparar(estado, 20, consultar, [&] {
        xmlFreeDoc(xmlReadMemory(documento.data(), static_cast<int>(documento.size()), nullptr, nullptr, 0));
    });
}

BENCHMARK(LoteDe50Rps)->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK(RespostaComNotas)->Arg(50)->Arg(2000)->Unit(benchmark::kMillisecond)->MinTime(2);

} // namespace

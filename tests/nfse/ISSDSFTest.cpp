// The signature that ISSDSF and ISSCampinas keep in an invoice: no request shows it.

#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/Ensaio.h"

#include <gtest/gtest.h>

TEST(ISSDSF, GuardaNaNotaAAssinaturaDosCampos)
{
    TNFSeXProviderManager::Registrar(Provedores());
    const std::string inicio = "00000456789NF   00000000001220261105";
    const std::string valores = "000000000150050"
                                "000000000010000"
                                "0004120400";
    const struct {
        std::string Sistema, Dado, Campos;
    } casos[] = {
        {"ISSDSF", "", "T NN" + valores + "11222333000181"},
        {"ISSDSF", "SituacaoNfse=snSubstituido Servico.Valores.IssRetido=stRetencao",
         "T CS" + valores + "11222333000181"},
        {"ISSCampinas", "TipoTributacaoRPS=ttTribforaMun", "F NN" + valores + "211222333000181"},
        {"ISSCampinas", "TipoTributacaoRPS=ttSimplesNacional Tomador.IdentificacaoTomador.CpfCnpj=52998224725",
         "  NN" + valores + "100052998224725"},
    };
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.Sistema + " " + caso.Dado);
        TEnsaio ensaio(
            LerCasos(caso.Sistema + "/1.00.casos")
                .Casos.front()
                .Acrescentar("Dado", "DataEmissaoRps=2026-11-01 Servico.Valores.ValorDeducoes=100 " + caso.Dado));
        TNFSeX &componente = ensaio.Componente;
        ensaio.Executar({});
        EXPECT_EQ(componente.NotasFiscais.Items(0).NFSe.Assinatura,
                  componente.SSL.CalcHash(inicio + caso.Campos, dgstSHA1, outBase64, true));
    }
}

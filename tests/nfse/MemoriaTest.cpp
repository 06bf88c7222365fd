// A day's invoices in one process must not make it grow.

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Formas.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"
#include "tests/apoio/Apoio.h"

#include <gtest/gtest.h>

#ifdef __GLIBC__
#include <malloc.h>

TEST(Memoria, MilDocumentosNaoFazemOProcessoCrescer)
{
    const TPastaTemporaria pasta;
    TNFSeX componente;
    TConfiguracoesNFSe &c = componente.Configuracoes;
    c.Certificados.ArquivoPFX = pasta.Gravar("a.pfx", TCertificadoTeste({.Nome = "EMPRESA"}).PFX(""));
    c.Geral.Emitente.CNPJ = "11222333000181";
    c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
    c.Geral.SetCodigoMunicipio(3550308);
    const auto provedor = Criar<TNFSeProviderPadraoNacional>(componente);

    const auto preparar = [&] {
        TNFSe nota;
        nota.verAplic = "NFSe-1.00";
        nota.IdentificacaoRps = {"1", "1", trRPS};
        nota.DataEmissao = nota.Competencia = TDataHora::De(2026, 11, 15, 10);
        nota.Prestador.IdentificacaoPrestador.CpfCnpj = "11222333000181";
        nota.Prestador.Endereco.CodigoMunicipio = "3550308";
        nota.Servico.ItemListaServico = "170101";
        nota.Servico.Discriminacao = "Consultoria";
        nota.Servico.CodigoMunicipio = "3550308";
        nota.Servico.Valores.ValorServicos = 100;
        std::string xml, queixa;
        std::vector<std::string> alertas;
        provedor->GerarXml(nota, xml, alertas);
        xml = componente.SSL.Assinar(ConverterDPS(xml, TFormaDPS::Nova), "DPS", "infDPS", "", "", "", "Id");
        EXPECT_TRUE(componente.SSL.Validar(xml, PASTA_PROJETO "/data/schemas/PadraoNacional/1.01/DPS_v1.01-2026-11.xsd",
                                           queixa))
            << queixa;
        TNFSe lida;
        TtpXML tipo{};
        std::string texto;
        provedor->LerXML(xml, lida, tipo, texto);
        return Empacotar("dpsXmlGZipB64", xml).size();
    };
    // The first ones fill the caches: schemas, certificate, dictionaries.
    for (int i = 0; i < 50; ++i)
        preparar();
    const std::size_t antes = mallinfo2().uordblks;
    for (int i = 0; i < 1000; ++i)
        preparar();
    EXPECT_LT(mallinfo2().uordblks, antes + 64 * 1024);
}
#endif

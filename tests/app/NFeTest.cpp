#include "app/externos/NFe.h"
#include "dfe/DFeSSL.h"
#include "tests/apoio/Sefaz.h"

#include <gmock/gmock.h>

using ::testing::HasSubstr;

// One program, one service: the numbers of the stand-in tell what it does.
TEST(NFe, InutilizaNumerosEConsultaContribuintes)
{
    const TPastaTemporaria pasta;
    const TCertificadoTeste autoridade({.Nome = "AC Teste", .Autoridade = true});
    const TCertificadoTeste empresa({.Nome = "PADARIA:11222333000181", .CNPJ = "11222333000181"}, &autoridade);
    const TSefazTeste sefaz("PR", pasta.Gravar("ac.pem", autoridade.Certificado()));
    TConfiguracoes configuracoes;
    configuracoes.Certificados.ArquivoPFX = pasta.Gravar("empresa.pfx", empresa.PFX("abc"));
    configuracoes.Certificados.Senha = "abc";
    configuracoes.WebServices.UF = "PR";
    TDFeSSL ssl(configuracoes);
    TNFe nfe(ssl, configuracoes);

    const auto inutilizar = [&](int numero) {
        nfe.Inutiliza("11222333000181", " ERRO & FALTA DE PAPEL ", 2026, 55, 1, numero, numero);
    };
    inutilizar(57);
    EXPECT_EQ(nfe.Inutilizacao.xMotivo, "Inutilizacao de numero homologado");
    EXPECT_TRUE(nfe.Inutilizacao.Homologada());
    EXPECT_EQ(nfe.Inutilizacao.nProt, "141260000000001");
    if (sefaz.ComSchemas()) {
        std::string mensagem;
        EXPECT_TRUE(ssl.Validar(nfe.Inutilizacao.XML_ProcInutNFe, sefaz.Schemas + "procInutNFe_v4.00.xsd", mensagem))
            << mensagem;
    }
    inutilizar(57);
    EXPECT_FALSE(nfe.Inutilizacao.Homologada());
    EXPECT_THAT(nfe.Inutilizacao.xMotivo, HasSubstr("Ja existe pedido"));

    const auto falha = [&](const auto &acao) -> std::string {
        try {
            acao();
        } catch (const EDFeException &e) {
            return e.what();
        }
        return "";
    };
    EXPECT_THAT(falha([&] { inutilizar(998); }), HasSubstr("Servico paralisado"));
    EXPECT_NE(falha([&] { inutilizar(999); }), "");
    EXPECT_EQ(nfe.Inutilizacao.cStat, 0); // nothing left of the request before

    const TNFe::TConsultaCadastro consulta = nfe.ConsultaCadastro("PR", "11222333000181");
    ASSERT_EQ(consulta.InfCad.size(), 2u) << consulta.xMotivo;
    EXPECT_EQ(consulta.InfCad[0].xNome, "Padaria São José & Filhos");
    EXPECT_EQ(consulta.InfCad[0].IEAtual, "1234567850");
    EXPECT_EQ(consulta.InfCad[0].CEP, "80010000");
    EXPECT_THAT(nfe.ConsultaCadastro("PR", "11444777000161").xMotivo, HasSubstr("nao cadastrado"));
    EXPECT_THAT(falha([&] { nfe.ConsultaCadastro("PR", "00000000000191"); }), HasSubstr("Servico paralisado"));
    EXPECT_FALSE(nfe.ConsultaCadastroOferecida("RJ"));

    configuracoes.WebServices.UF = "";
    EXPECT_THAT(falha([&] { inutilizar(58); }), HasSubstr("UF não informada"));
    if (!sefaz.ComSchemas())
        GTEST_SKIP() << "published schemas not found: " << sefaz.Schemas;
}

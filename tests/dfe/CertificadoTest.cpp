#include "dfe/DFeSSL.h"
#include "tests/apoio/Apoio.h"

#include <filesystem>

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class Certificado : public testing::Test {
protected:
    std::string Falha()
    {
        try {
            SSL.Certificado();
        } catch (const EDFeExceptionNoPrivateKey &e) {
            return std::string("sem chave: ") + e.what();
        } catch (const EDFeException &e) {
            return e.what();
        }
        return {};
    }

    TPastaTemporaria Pasta;
    TConfiguracoes Configuracoes;
    TCertificadosConf &Conf = Configuracoes.Certificados;
    TDFeSSL SSL{Configuracoes};
    static inline const TCertificadoTeste Autoridade{{.Nome = "AC Teste", .Autoridade = true}};
    static inline const TCertificadoTeste Empresa{
        {.Nome = "PADARIA SÃO JOSÉ LTDA:12345678000195", .CNPJ = "12345678000195", .NumeroSerie = "0A1B2C3D4E"},
        &Autoridade};
};

TEST_F(Certificado, DadosDoTitular)
{
    Conf.ArquivoPFX = Pasta.Gravar("a.pfx", Empresa.PFX("abc"));
    Conf.Senha = "abc";
    const auto certificado = SSL.Certificado();
    EXPECT_EQ(certificado->NumeroSerie(), "A1B2C3D4E");
    EXPECT_EQ(certificado->CNPJ(), "12345678000195");
    EXPECT_EQ(certificado->RazaoSocial(), "PADARIA SÃO JOSÉ LTDA");
    EXPECT_FALSE(certificado->Vencido());
    EXPECT_GE(certificado->DataVencimento(), TDataHora::Hoje().SomarDias(29));
    EXPECT_LE(certificado->DataVencimento(), TDataHora::Hoje().SomarDias(32));

    std::filesystem::remove(Conf.ArquivoPFX);
    EXPECT_EQ(SSL.Certificado(), certificado) << "kept until the settings change";
    Conf.Senha = "outra";
    EXPECT_NE(Falha(), "");
}

TEST_F(Certificado, AchaPeloNumeroDeSerieEmQualquerForma)
{
    Conf.PastaCertificados = Pasta.Caminho();
    Pasta.Gravar("0a 1b 2c 3d 4e.PFX", Empresa.PFX(""));
    Pasta.Gravar("aaa.pfx", "lixo");
    Pasta.Gravar("leia.txt", "");
    for (const char *numero : {"0A1B2C3D4E", "a1b2c3d4e", "00:0a:1b:2c:3d:4e", "\u200e0a 1b 2c 3d 4e"}) {
        SCOPED_TRACE(numero);
        Conf.NumeroSerie = numero;
        EXPECT_EQ(Falha(), "");
    }
    Conf.NumeroSerie = "FF01";
    EXPECT_THAT(Falha(), testing::AllOf(HasSubstr("FF01 não foi encontrado"), HasSubstr("aaa.pfx")));
}

TEST_F(Certificado, SenhaPerguntadaUmaVezPorArquivo)
{
    Conf.PastaCertificados = Pasta.Caminho();
    Conf.NumeroSerie = "A1B2C3D4E";
    Pasta.Gravar("empresa.pfx", Empresa.PFX("ção"));
    EXPECT_THAT(Falha(), HasSubstr("empresa.pfx: senha não informada"));

    std::vector<std::string> perguntas;
    std::optional<std::string> resposta = "errada";
    SSL.AoPedirSenha = [&](const std::string &arquivo) {
        perguntas.push_back(arquivo);
        return resposta;
    };
    EXPECT_THAT(Falha(), HasSubstr("empresa.pfx: senha não informada ou incorreta"));
    resposta = "ção";
    EXPECT_EQ(Falha(), "");
    EXPECT_THAT(perguntas, testing::ElementsAre("empresa.pfx", "empresa.pfx"));

    TDFeSSL outra(Configuracoes);
    outra.AoPedirSenha = SSL.AoPedirSenha;
    EXPECT_NE(outra.Certificado(), nullptr);
    EXPECT_EQ(perguntas.size(), 2u) << "the right password is remembered";
}

TEST_F(Certificado, QuemDesisteDaSenhaNaoEPerguntadoDeNovo)
{
    Conf.ArquivoPFX = Pasta.Gravar("b.pfx", Empresa.PFX("x"));
    int perguntas = 0;
    SSL.AoPedirSenha = [&](const std::string &) {
        ++perguntas;
        return std::nullopt;
    };
    EXPECT_THAT(Falha(), HasSubstr("b.pfx"));
    EXPECT_THAT(Falha(), HasSubstr("b.pfx"));
    EXPECT_EQ(perguntas, 1);
}

TEST_F(Certificado, AbreArquivosAntigosDoWindows)
{
    const std::string pem = Pasta.Gravar("a.pem", Empresa.Chave() + Empresa.Certificado());
    for (const char *cifra : {"PBE-SHA1-RC2-40", "PBE-SHA1-3DES"}) {
        SCOPED_TRACE(cifra);
        Conf.ArquivoPFX = Pasta.Caminho() + "/" + cifra + ".pfx";
        Conf.Senha = "123";
        const TSaidaPrograma saida =
            Rodar({"openssl", "pkcs12", "-export", "-legacy", "-certpbe", cifra, "-keypbe", "PBE-SHA1-3DES", "-in", pem,
                   "-out", Conf.ArquivoPFX, "-passout", "pass:123"});
        ASSERT_EQ(saida.Codigo, 0) << saida.Texto;
        EXPECT_EQ(Falha(), "");
        EXPECT_THAT(SSL.Assinar("<a/>", "a", ""), HasSubstr("<SignatureValue>"));
    }
}

TEST_F(Certificado, RecusasDizemOQueFazer)
{
    EXPECT_THAT(Falha(), HasSubstr("Nenhum certificado digital foi escolhido"));

    Conf.ArquivoPFX = Pasta.Gravar("a.pfx", Empresa.PFX("certa"));
    Conf.Senha = "errada";
    EXPECT_THAT(Falha(), HasSubstr("senha do certificado a.pfx está incorreta"));

    Conf.ArquivoPFX = Pasta.Gravar("publico.pfx", Empresa.PFX("certa", false));
    Conf.Senha = "certa";
    EXPECT_THAT(Falha(), HasSubstr("sem chave: O certificado de número de série A1B2C3D4E não tem chave privada"));

    Conf.ArquivoPFX = Pasta.Gravar("lixo.pfx", "lixo");
    EXPECT_THAT(Falha(), HasSubstr("lixo.pfx não é um certificado PFX válido"));

    Conf.ArquivoPFX = Pasta.Caminho() + "/falta.pfx";
    EXPECT_THAT(Falha(), HasSubstr("falta.pfx"));
}

TEST_F(Certificado, VencidoNaoAssina)
{
    const TCertificadoTeste vencido({.Nome = "VENCIDA", .NumeroSerie = "77", .DiasAteVencer = -3});
    Conf.ArquivoPFX = Pasta.Gravar("v.pfx", vencido.PFX(""));
    try {
        SSL.Assinar("<a/>", "a", "");
        ADD_FAILURE() << "signed";
    } catch (const EDFeException &e) {
        EXPECT_THAT(e.what(), testing::StartsWith("Data de Validade do Certificado já expirou: "));
        EXPECT_THAT(e.what(), HasSubstr("77"));
    }
    Configuracoes.WebServices.VerificarValidade = false;
    EXPECT_NE(SSL.Assinar("<a/>", "a", ""), "");
}

} // namespace

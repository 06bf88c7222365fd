// The program of the README, run as its reader would: the real city table, but the city's address on loopback.

#include "dfe/DFeArquivos.h"
#include "tests/apoio/provedores/Assinaturas.h"
#include "tests/apoio/provedores/Chegada.h"
#include "tests/apoio/provedores/Conferencia.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Respostas.h"

#include <gmock/gmock.h>

#include <algorithm>

using testing::HasSubstr;

namespace {

class Leiame : public testing::Test {
protected:
    // The service answers as in that case of Vilhena's system.
    TSaidaPrograma Emitir(const std::string &nomeDoCaso)
    {
        const std::vector<TCaso> casos = LerCasos("WebISS/2.02.casos").Casos;
        const auto caso = std::ranges::find(casos, nomeDoCaso, &TCaso::Nome);
        if (caso == casos.end())
            throw std::runtime_error("there is no case " + nomeDoCaso);
        Caso = *caso;
        Bancada().Servico.Responder(RespostasDoCaso(Caso));
        Pasta.Gravar("NFSeXServicos.ini", "[1100304]\nHomRecepcionar=" + Bancada().Servico.Endereco() + "\n");
        const std::string pfx = Bancada().Pasta.Caminho() + "/pfx/1A2B3C4D.pfx";
        const std::string comSenha = R"(openssl pkcs12 -in "$2" -passin pass: -nodes -out chave.pem &&
                                        openssl pkcs12 -export -in chave.pem -passout pass:segredo -out empresa.pfx)";
        return Rodar({"sh", "-c", R"(cd "$1" && )" + comSenha + R"( && echo segredo | "$3")", "sh", Pasta.Caminho(),
                      pfx, PROGRAMA_DO_LEIAME});
    }

    TPastaTemporaria Pasta;
    TCaso Caso;
};

TEST_F(Leiame, EmiteUmaNotaAssinada)
{
    const TSaidaPrograma saida = Emitir("EmitirSincrono");
    EXPECT_EQ(saida.Codigo, 0);
    EXPECT_EQ(saida.Texto, "NFS-e 77\n");
    EXPECT_THAT(LerTudo(Pasta.Caminho() + "/nfse.xml"), HasSubstr("<CodigoVerificacao>ABC123<"));

    const std::vector<TPedidoRecebido> pedidos = Bancada().Servico.Pedidos();
    ASSERT_EQ(pedidos.size(), 1U);
    const std::string lote = Desembrulhar(Caso, pedidos[0], 0).Mensagem;
    EXPECT_THAT(lote, HasSubstr("<ValorServicos>1500.50<"));
    EXPECT_THAT(lote, HasSubstr("<IssRetido>2<"));
    ConferirAssinaturas(Caso, {lote}, {});

    if (!HaSchemasPublicados())
        GTEST_SKIP() << "published schemas not found in " PASTA_REFERENCIA "; everything else holds";
    std::string erros;
    EXPECT_TRUE(TNFSeX().SSL.Validar(lote, PASTA_REFERENCIA "/schemas/abrasf/2.02/nfse_v2_02.xsd", erros))
        << erros << lote;
}

TEST_F(Leiame, MostraARecusa)
{
    const TSaidaPrograma saida = Emitir("EmitirSincrono: recusado");
    EXPECT_EQ(saida.Codigo, 1);
    EXPECT_THAT(saida.Texto, HasSubstr("E10 RPS já informado"));
    EXPECT_FALSE(ArquivoExiste(Pasta.Caminho() + "/nfse.xml"));
}

} // namespace

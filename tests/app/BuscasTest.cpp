#include "app/screens/buscas/Buscas.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Dm.h"
#include "app/screens/buscas/Buscas.Janela.h"
#include "app/screens/comum/Janela.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/Teclado.h"

#include <QTableView>
#include <gtest/gtest.h>

namespace {

class Buscas : public ::testing::Test {
protected:
    Buscas() : dm(QString::fromStdString(Pasta.Caminho()))
    {
        definir_dm(&dm);
        dm.AbrirBanco();
        aplicar_aparencia();
    }

    // Keys for the window that opens next, which is photographed before the last one.
    void Responder(const QString &nome, const QString &texto, std::initializer_list<int> teclas)
    {
        NaProximaJanela([=, this, lista = std::vector<int>(teclas)] {
            QWidget *janela = QApplication::activeModalWidget();
            Digitar(texto);
            Linhas = janela->findChild<QTableView *>("grade")->model()->rowCount();
            Fotografar(*janela, nome);
            for (const int t : lista)
                Tecla(t);
        });
    }

    TPastaTemporaria Pasta;
    Tdm dm;
    int Linhas = 0;
};

void NovoServico(TBanco &banco, const QString &descricao, const QString &grupo)
{
    TServico_cadastro s;
    s.descricao = descricao;
    s.grupo = grupo;
    s.valor = 150;
    gravar_servico(banco, s);
}

} // namespace

TEST_F(Buscas, CidadeMovePeloInicioDoNome)
{
    Responder("cidades", "sao jose dos pin", {Qt::Key_Return});
    const auto cidade = buscar_cidade(nullptr);
    ASSERT_TRUE(cidade);
    EXPECT_EQ(cidade->id, "4125506");
    EXPECT_GT(Linhas, 5000) << "moves, does not filter";
}

TEST_F(Buscas, CidadeDeNomeRepetidoMostraSoAsDesteNome)
{
    Responder("cidades-repetidas", "", {Qt::Key_Down, Qt::Key_Return});
    const auto cidade = buscar_cidade(nullptr, "BOM JESUS");
    ASSERT_TRUE(cidade);
    EXPECT_EQ(Linhas, int(cidades_de_nome(dm.banco(), "BOM JESUS").size()));
    EXPECT_EQ(cidade->id, cidades_de_nome(dm.banco(), "BOM JESUS")[1].id);

    Responder("", "cur", {Qt::Key_Return});
    EXPECT_GT(buscar_cidade(nullptr, "BOM JESUS")->cidade, "CUR") << "typing searches all cities";
}

TEST_F(Buscas, ServicoPorPalavrasEOrdens)
{
    for (const auto &[descricao, grupo] : {std::pair{"SUPORTE DE SISTEMAS", "INFORMATICA"},
                                           {"ASSISTENCIA TECNICA", "SERVICOS"},
                                           {"ALUGUEL", "SERVICOS TECNICOS"}})
        NovoServico(dm.banco(), descricao, grupo);

    Responder("servicos", "SERV TEC", {Qt::Key_Return});
    EXPECT_EQ(buscar_servico(nullptr)->descricao, "ALUGUEL");
    EXPECT_EQ(Linhas, 1);

    Responder("", "SERV TEC", {Qt::Key_F12, Qt::Key_F7, Qt::Key_Home, Qt::Key_Up, Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(buscar_servico(nullptr)->codigo, 1) << "F12 shows all again, F7 orders by code";
}

TEST_F(Buscas, CodigosNacionais)
{
    Responder("nbs", "", {Qt::Key_Return});
    EXPECT_EQ(buscar_nbs(nullptr, "115021000")->codigo, "115021000");

    Responder("classes", "programacao", {Qt::Key_Return});
    const auto classe = buscar_classemo(nullptr);
    ASSERT_TRUE(classe);
    EXPECT_TRUE(classe->descricao.contains("rograma")) << classe->descricao.toStdString();
}

TEST_F(Buscas, BackspaceApagaAteOTextoVazioEAlem)
{
    Responder("", "z", {Qt::Key_Backspace, Qt::Key_Backspace, Qt::Key_Return});
    EXPECT_TRUE(buscar_cidade(nullptr));
    NovoServico(dm.banco(), "ALUGUEL", "");
    Responder("", "z", {Qt::Key_Backspace, Qt::Key_Backspace, Qt::Key_Return});
    EXPECT_TRUE(buscar_servico(nullptr)) << "the list is whole again";
}

TEST_F(Buscas, SairSemConfirmarNaoEscolhe)
{
    dm.banco().Executar("insert into funcion (codigo, nome) values (3, 'ANA'), (1, 'RUI')");
    Responder("funcionarios", "R", {Qt::Key_Return});
    EXPECT_EQ(buscar_funcionario(nullptr)->codigo, 1);

    Responder("", "", {Qt::Key_Escape});
    EXPECT_FALSE(buscar_funcionario(nullptr));
    NaProximaJanela([] { QApplication::activeModalWidget()->close(); }); // by the title bar
    EXPECT_FALSE(buscar_cidade(nullptr));
    Responder("servicos-vazio", "", {Qt::Key_Return});
    EXPECT_FALSE(buscar_servico(nullptr)) << "nothing in the list";
}

int main(int argc, char **argv)
{
    ::testing::InitGoogleTest(&argc, argv);
    QApplication programa(argc, argv);
    return RUN_ALL_TESTS();
}

#include "app/Cadastros.h"
#include "app/Notas.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/principal/Principal.Janela.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Teclado.h"

#include <QLabel>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::HasSubstr;

namespace {

class Principal : public ::testing::Test {
protected:
    Principal() : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TImpressorTeste>())
    {
        definir_dm(&dm);
        definir_dmnfse(&dmnfse);
        PrepararEmpresa(dm, Servico);
        // The e-mail window opens after each issue: the operator turns back.
        QObject::connect(&Relogio, &QTimer::timeout, &Relogio, [this] {
            if (auto *email = dynamic_cast<Tfrmemailnfce *>(QApplication::activeModalWidget())) {
                ++JanelasDeEmail;
                email->reject();
            }
        });
        Relogio.start(20);
    }

    TPastaTemporaria Pasta;
    TServicoNacional Servico;
    Tdm dm;
    Tdmnfse dmnfse;
    TImpressorTeste &Impressor = static_cast<TImpressorTeste &>(*dmnfse.danfse);
    TOperadorTeste Operador;
    QTimer Relogio;
    int JanelasDeEmail = 0;
};

} // namespace

TEST_F(Principal, F6EmiteANota)
{
    NovoRascunho(dm);
    NovoRascunho(dm, 200);
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    QTest::qWait(50);
    Fotografar(janela, "principal");
    Tecla(Qt::Key_F6);
    EXPECT_EQ(Operador.Mensagens.join("\n").toStdString(), "");
    EXPECT_EQ(Servico.Notas(), 1);
    EXPECT_EQ(janela.titulo->text(), "Notas a transmitir");
    EXPECT_EQ(listar_nfse(dm.banco()).size(), 1u);
    EXPECT_EQ(JanelasDeEmail, 1);
    EXPECT_EQ(Impressor.Impressas, std::vector<std::string>{"1"});
    Fotografar(janela, "principal-depois");
}

TEST_F(Principal, F9TrazUmaVendaEF6EmiteTodosOsServicosDela)
{
    NovoRascunho(dm);
    for (const char *descricao : {"CONSULTORIA", "TREINAMENTO"}) {
        TServico_cadastro servico;
        servico.descricao = descricao;
        servico.codigo_servico = "170101";
        servico.codigo_nbs = "114011100";
        servico.aliquota = 6;
        gravar_servico(dm.banco(), servico);
    }
    dm.banco().Executar("insert into cupom (numero,data,codigo,servicos,desconto,total) values (8,?,1,300,10,290)",
                        {QDate::currentDate()});
    dm.banco().Executar("insert into cupom3 (numero,codigo,descricao,valor,desconto,vlliquido,qtde) values "
                        "(8,'1','CONSULTORIA',100,0,100,1),(8,'2','TREINAMENTO',100,5,95,2)");
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    QTest::qWait(50);
    Operador.Resposta = false; // not into the draft that is there
    NaProximaJanela([] { Tecla(Qt::Key_Return); });
    Tecla(Qt::Key_F9);
    ASSERT_EQ(listar_nfse(dm.banco()).size(), 2u);
    Fotografar(janela, "principal-receita");
    Operador.Mensagens.clear();
    Tecla(Qt::Key_F6);
    EXPECT_EQ(Operador.Mensagens.join("\n").toStdString(), "");
    ASSERT_EQ(Servico.Notas(), 1);
    const auto arquivo = listar_anfse(dm.banco(), listar_chaves_anfse(dm.banco(), {}, TOrdem_anfse::Natural));
    ASSERT_EQ(arquivo.size(), 1u);
    EXPECT_DOUBLE_EQ(arquivo[0].valorservicos, 300);
    EXPECT_DOUBLE_EQ(arquivo[0].ValorLiquidoNfse, 290);
    EXPECT_EQ(listar_anfse1(dm.banco(), arquivo[0].numero).size(), 2u);
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

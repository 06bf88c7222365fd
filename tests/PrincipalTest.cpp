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

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

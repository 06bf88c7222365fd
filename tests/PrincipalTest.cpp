#include "app/screens/Principal/Principal.Janela.h"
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
    Principal() : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(NovoDmnfse())
    {
        definir_dm(&dm);
        definir_dmnfse(dmnfse.get());
        PrepararEmpresa(dm, Servico);
    }

    TPastaTemporaria Pasta;
    TServicoNacional Servico;
    Tdm dm;
    std::unique_ptr<Tdmnfse> dmnfse;
    TOperadorTeste Operador;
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
    Fotografar(janela, "principal-depois");
}

#include "app/Clientes.h"
#include "app/Dm.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/clientes/Filtro.Janela.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Teclado.h"

#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::HasSubstr;

namespace {

class BuscaClientes : public ::testing::Test {
protected:
    BuscaClientes() : modulo(QString::fromStdString(Pasta.Caminho()))
    {
        definir_dm(&modulo);
        modulo.AbrirBanco();
    }

    int Inserir(const QString &nome, const QString &cnpj = {}, const QString &cidade = "CURITIBA")
    {
        TCliente cliente;
        cliente.nome = nome;
        cliente.cnpj = cnpj;
        cliente.cidade = cidade;
        cliente.uf = "PR";
        cliente.cep = "80010000";
        cliente.endereco = "RUA DAS LARANJEIRAS";
        cliente.numero = "120";
        cliente.bairro = "CENTRO";
        cliente.fone = "(41) 3333-4444";
        cliente.fantasia = nome.section(' ', 0, 1);
        cliente.cliente = true;
        return inserir_cliente(modulo.banco(), cliente);
    }

    void InserirAlguns()
    {
        Padaria = Inserir("PADARIA SÃO JOSÉ LTDA", "11.222.333/0001-81");
        Jose = Inserir("JOSÉ SANT'ANA", "529.982.247-25", "SÃO PAULO");
        Oficina = Inserir("OFICINA MECÂNICA DO ZÉ", "12.345.678/0001-95");
        Mercado = Inserir("MERCADO CENTRAL DE ALIMENTOS E BEBIDAS DO SUL LTDA", "", "PORTO ALEGRE");
    }

    TPastaTemporaria Pasta;
    Tdm modulo;
    TOperadorTeste Operador;
    int Padaria = 0, Jose = 0, Oficina = 0, Mercado = 0;
};

// What the operator types into a search that another window opened, and what that window gets.
int Buscar(const QString &digitado, int tecla, const QString &inicio = {})
{
    NaProximaJanela([=] {
        Digitar(digitado);
        Fotografar(*QApplication::activeModalWidget(), "clientes-busca-" + digitado.left(3));
        Tecla(tecla);
        if (QApplication::activeModalWidget()) // there was nothing to pick
            Tecla(Qt::Key_Escape);
    });
    return buscar_cliente(nullptr, inicio);
}

} // namespace

TEST_F(BuscaClientes, ComOTecladoSeEscolheUmClienteOuNenhum)
{
    InserirAlguns();
    struct TCaso {
        std::string nome;
        QString digitado;
        int tecla;
        int codigo;
    };
    for (const TCaso &c : {
             TCaso{"primeiro da lista", "", Qt::Key_Return, Jose},
             TCaso{"começo do nome", "pad", Qt::Key_Return, Padaria},
             TCaso{"sem acento", "jose s", Qt::Key_Return, Jose},
             TCaso{"palavra do meio", "mecanica", Qt::Key_Return, Oficina},
             TCaso{"palavra do meio com acento", "mecâ", Qt::Key_Return, Oficina},
             TCaso{"asterisco: em qualquer parte", "*jose ltda", Qt::Key_Return, Padaria},
             TCaso{"apóstrofo", "sant'ana", Qt::Key_Return, Jose},
             TCaso{"cidade", "porto", Qt::Key_Return, Mercado},
             TCaso{"nenhum", "xyz", Qt::Key_Return, 0},
             TCaso{"ESC", "pad", Qt::Key_Escape, 0},
         }) {
        SCOPED_TRACE(c.nome);
        EXPECT_EQ(Buscar(c.digitado, c.tecla), c.codigo);
    }
    EXPECT_EQ(Buscar("", Qt::Key_Return, "mecânica"), Oficina);
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

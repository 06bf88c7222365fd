#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/screens/clientes/Busca.Acoes.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/clientes/Filtro.Janela.h"
#include "app/screens/comum/Janela.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Teclado.h"

#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::ElementsAre;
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
int Buscar(const QString &digitado, int tecla, int inicio = 0)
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
    EXPECT_EQ(Buscar("", Qt::Key_Return, Oficina), Oficina);
    modulo.banco().Executar(
        "insert into cliente (codigo,nome) values (900,'Vidraçaria Boa Luz')"); // by another program
    EXPECT_EQ(Buscar("*luz", Qt::Key_Return), 900);
    modulo.banco().Executar("update cliente set nome='Espelhos Aurora' where codigo=900");
    EXPECT_EQ(Buscar("*aurora", Qt::Key_Return), 900);
}

TEST_F(BuscaClientes, FechadaPelaBarraDeTituloNaoEscolhe)
{
    InserirAlguns();
    NaProximaJanela([] { QApplication::activeModalWidget()->close(); });
    EXPECT_EQ(buscar_cliente(nullptr), 0);
}

TEST_F(BuscaClientes, OrdemFiltroEBuscaMudamALista)
{
    InserirAlguns();
    Tfrmbuscacli janela(nullptr, &Operador);
    janela.consulta = true;
    janela.codigo = Oficina;
    Abrir(janela);
    const auto lista = [&] {
        std::vector<int> codigos;
        for (int linha = 0; linha < janela.dbgridforn->model()->rowCount(); ++linha)
            codigos.push_back(janela.dbgridforn->model()->index(linha, 0).data().toInt());
        return codigos;
    };
    const auto atual = [&] { return janela.dbgridforn->currentIndex().siblingAtColumn(0).data().toInt(); };
    EXPECT_EQ(atual(), Oficina);
    Tecla(Qt::Key_F7);
    EXPECT_THAT(lista(), ElementsAre(Padaria, Jose, Oficina, Mercado));
    EXPECT_EQ(atual(), Oficina);
    Tecla(Qt::Key_F9);
    EXPECT_THAT(lista(), ElementsAre(Mercado, Padaria, Oficina, Jose));
    Tecla(Qt::Key_F8);

    NaProximaJanela([] {
        Tecla(Qt::Key_Down);
        Tecla(Qt::Key_Down);
        Digitar("Cent\ncuri\n");
        Tecla(Qt::Key_F2);
        Fotografar(*QApplication::activeModalWidget(), "clientes-filtro");
        Tecla(Qt::Key_A, Qt::AltModifier);
    });
    Tecla(Qt::Key_F10);
    EXPECT_THAT(lista(), ElementsAre(Oficina, Padaria));
    Digitar("p"); // begins a name of the list: only selected
    EXPECT_THAT(lista(), ElementsAre(Oficina, Padaria));
    EXPECT_EQ(atual(), Padaria);
    Tecla(Qt::Key_Backspace);
    EXPECT_EQ(lista().size(), 4u); // nothing typed any more: all
    NaProximaJanela([] {
        Tecla(Qt::Key_F6);
        Digitar("\n\n\n\n\n\n\n\n\n\n\n\n\n\n"); // ENTER alone leads through all fields and applies
    });
    Tecla(Qt::Key_F10);
    EXPECT_THAT(lista(), ElementsAre());
    Digitar("central"); // none of the list: the search replaces the filter
    EXPECT_THAT(lista(), ElementsAre(Mercado));
    const int novo = Inserir("MERCADINHO DA VILA"); // by another workstation
    Tecla(Qt::Key_F12);
    Digitar("*vila");
    EXPECT_THAT(lista(), ElementsAre(novo));
    Tecla(Qt::Key_F11);
    EXPECT_EQ(lista().size(), 5u);
    const int outro = Inserir("ZEBRA TECIDOS");
    Digitar("ze");
    EXPECT_EQ(atual(), outro);
    Tecla(Qt::Key_F12);

    NaProximaJanela([] { Tecla(Qt::Key_Escape); });
    Tecla(Qt::Key_F10);
    EXPECT_EQ(lista().size(), 6u);
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(janela.escolhido(), 0);
}

TEST_F(BuscaClientes, ListaSobreviveAoQueMudaNoBanco)
{
    for (int i = 0; i < 200; ++i)
        Inserir("CLIENTE " + QString::number(1000 + i));
    Tfrmbuscacli janela(nullptr, &Operador);
    Abrir(janela);
    const QAbstractItemModel &lista = *janela.dbgridforn->model();
    // Another program removes a customer: the rows behind it keep their own names.
    modulo.banco().Executar("delete from cliente where nome='CLIENTE 1070'");
    EXPECT_EQ(lista.index(70, 2).data().toString(), "");
    EXPECT_EQ(lista.index(71, 2).data().toString(), "CLIENTE 1071");

    // The database goes away while the list is painted.
    modulo.banco().Executar("alter table cliente rename to fora");
    int avisos = 0;
    NaProximaJanela([&] {
        ++avisos;
        Tecla(Qt::Key_Return);
    });
    Tecla(Qt::Key_End);
    QTest::qWait(50);
    EXPECT_EQ(avisos, 1);
    NaProximaJanela([&] {
        ++avisos;
        Tecla(Qt::Key_Return);
    });
    Tecla(Qt::Key_Home);
    Tecla(Qt::Key_Return); // no empty form of a customer that cannot be read
    QTest::qWait(50);
    EXPECT_EQ(avisos, 2);
    EXPECT_EQ(QApplication::activeModalWidget(), &janela);
    modulo.banco().Executar("alter table fora rename to cliente");
    Tecla(Qt::Key_F12);
    Tecla(Qt::Key_End);
    EXPECT_EQ(lista.index(lista.rowCount() - 1, 2).data().toString(), "CLIENTE 1199");
}

TEST_F(BuscaClientes, AbreOCadastroEMostraOQueFoiGravado)
{
    Tfrmbuscacli janela(nullptr, &Operador);
    Abrir(janela);
    Fotografar(janela, "clientes-vazio");
    Tecla(Qt::Key_Return); // nothing to change yet
    const auto atual = [&](int coluna) {
        return janela.dbgridforn->currentIndex().siblingAtColumn(coluna).data().toString().toStdString();
    };
    QString aberto;
    const auto gravar = [&](const QString &digitado) {
        return [&, digitado] {
            QWidget *cadastro = QApplication::activeModalWidget();
            aberto = cadastro->findChild<QLineEdit *>("edtnome")->text();
            cadastro->findChild<QLineEdit *>("edtnome")->setFocus();
            Digitar(digitado);
            Tecla(Qt::Key_S, Qt::AltModifier);
            if (cadastro == QApplication::activeModalWidget())
                Tecla(Qt::Key_Escape);
        };
    };
    NaProximaJanela(gravar("Cliente novo"));
    Tecla(Qt::Key_Insert);
    EXPECT_EQ(atual(2), "CLIENTE NOVO");
    NaProximaJanela(gravar("Outro nome"));
    Tecla(Qt::Key_Return);
    EXPECT_EQ(aberto, "CLIENTE NOVO");
    EXPECT_EQ(atual(0), "2"); // code 1 is the unnamed customer
    EXPECT_TRUE(janela.isVisible());
}

TEST_F(BuscaClientes, ImportaOEmitenteDeUmaNFeUmaVezSo)
{
    const std::string nfe = R"(<?xml version="1.0" encoding="UTF-8"?>
<nfeProc xmlns="http://www.portalfiscal.inf.br/nfe" versao="4.00"><NFe><infNFe versao="4.00"><emit>
<CNPJ>12345678000195</CNPJ><xNome>Papel &amp; Cia Ltda</xNome><xFant>Papelão</xFant><enderEmit><xLgr>Rua Direita</xLgr>
<nro>10</nro><xBairro>Sé</xBairro><cMun>3550308</cMun><xMun>São Paulo</xMun><UF>SP</UF><CEP>1001000</CEP>
<fone>1133334444</fone></enderEmit><IE>111222333444</IE></emit></infNFe></NFe></nfeProc>)";
    const auto importar = [&](Tfrmbuscacli &janela, const std::string &arquivo) {
        NaProximaJanela([&] {
            Digitar(QString::fromStdString(arquivo));
            Tecla(Qt::Key_Return);
        });
        janela.btimportar->setFocus();
        Tecla(Qt::Key_Return);
    };
    Tfrmbuscacli janela(nullptr, &Operador);
    janela.consulta = true;
    Abrir(janela);
    const std::string certo = Pasta.Gravar("compra.xml", nfe);
    importar(janela, certo);
    EXPECT_TRUE(Operador.Mensagens.empty());
    importar(janela, certo);
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "O emitente desta NF-e já está no cadastro.");
    ASSERT_EQ(janela.dbgridforn->model()->rowCount(), 1);

    const auto cliente = ler_cliente(modulo.banco(), 2);
    ASSERT_TRUE(cliente);
    EXPECT_EQ(cliente->nome.toStdString(), "Papel & Cia Ltda");
    EXPECT_EQ(cliente->cnpj, "12.345.678/0001-95");
    EXPECT_EQ(cliente->cep, "01001000");
    EXPECT_TRUE(cliente->fornecedor && !cliente->cliente);
    EXPECT_FALSE(cliente->id.isEmpty());

    for (const std::string texto : {"isto não é XML", "<NFe><infNFe/></NFe>"}) {
        SCOPED_TRACE(texto);
        try {
            importar_emitente_nfe(modulo.banco(), Operador, texto);
            ADD_FAILURE();
        } catch (const std::exception &erro) {
            EXPECT_THAT(erro.what(), HasSubstr("não é uma NF-e"));
        }
    }
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

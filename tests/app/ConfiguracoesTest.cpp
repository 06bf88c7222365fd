#include "app/dados/Configuracoes.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"
#include "app/screens/configuracoes/Configuracoes.Janela.h"
#include "app/screens/configuracoes/Rede.Janela.h"
#include "app/screens/servicos/Servicos.Janela.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QComboBox>
#include <QHeaderView>
#include <QTableWidget>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::HasSubstr;

namespace {

class Configuracoes : public ::testing::Test {
protected:
    Configuracoes() : dm(QString::fromStdString(Pasta.Caminho()))
    {
        definir_dm(&dm);
        dm.AbrirBanco();
        // No test leaves this computer.
        const TConfig_nf lido = ler_confignf(dm.banco());
        TConfig_nf novo = lido;
        novo.endereco_cep.clear();
        gravar_confignf(dm.banco(), novo, lido);
    }

    TPastaTemporaria Pasta;
    Tdm dm;
    TOperadorTeste Operador;
};

} // namespace

TEST_F(Configuracoes, EmpresaCertificadoEServicoSoComOTeclado)
{
    TDadosCertificado dados;
    dados.Nome = "PADARIA SAO JOSE LTDA:11222333000181";
    dados.CNPJ = "11222333000181";
    const std::string pfx = Pasta.Gravar("empresa.pfx", TCertificadoTeste(dados).PFX("abre-te"));

    Tfrmconfiguracoes janela(dm, Operador);
    Abrir(janela);
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "Informe o CNPJ da empresa.");
    Digitar("11222333000181\n");
    Tecla(Qt::Key_Tab); // over the look-up button
    Digitar("Padaria São José Ltda\nPão Quente\n12345\n\n80010-000\nRua da Paz\n10\n\nCentro\nCuritiba\nPR\n");
    Fotografar(janela, "configuracoes-empresa");
    Operador.Resposta = false;
    Tecla(Qt::Key_Escape);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("Sair sem salvar"));
    ASSERT_TRUE(janela.isVisible());
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("falta informar o regime"));
    Tecla(Qt::Key_Down); // each question leads to what is missing
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("falta informar o certificado"));
    Digitar(QString::fromStdString(pfx));
    NaProximaJanela([] { Tecla(Qt::Key_Escape); }); // the password: who turns back is asked again
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("senha do certificado"));
    ASSERT_TRUE(janela.isVisible());
    NaProximaJanela([] { Digitar("abre-te\n"); });
    Tecla(Qt::Key_C, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("válido até"));
    Fotografar(janela, "configuracoes-certificado");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible()) << Operador.Mensagens.last().toStdString();

    const TSistema sistema = ler_sistema(dm.banco());
    EXPECT_EQ(sistema.cnpj, "11.222.333/0001-81");
    EXPECT_EQ(sistema.razao.toStdString(), "PADARIA SÃO JOSÉ LTDA");
    EXPECT_EQ(sistema.idcidade, "4106902");
    EXPECT_FALSE(QFile::exists(dm.caminho("senhas.json")));

    // An arrow key is enough to choose production: it is asked about.
    Tfrmconfiguracoes outra(dm, Operador);
    Abrir(outra);
    Tecla(Qt::Key_Tab, Qt::ControlModifier, "\t");
    Tecla(Qt::Key_E, Qt::AltModifier);
    Tecla(Qt::Key_A, Qt::ControlModifier);
    Digitar("50000"); // the service refuses every invoice of it
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("de 1 a 49999"));
    Tecla(Qt::Key_A, Qt::ControlModifier);
    Digitar("49999");
    Tecla(Qt::Key_A, Qt::AltModifier);
    Tecla(Qt::Key_Down);
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("valor fiscal"));
    EXPECT_EQ(ler_confignf(dm.banco()).operacao, 0);
    Operador.Resposta = true;
    outra.close();

    Tfrmservicos servicos(dm, Operador);
    Abrir(servicos);
    Fotografar(servicos, "servicos-vazio");
    Tecla(Qt::Key_Insert);
    Digitar("Programação\n150.5\n010201\n");
    NaProximaJanela([] {
        Digitar("projeto customizados");
        Fotografar(*QApplication::activeModalWidget(), "servicos-busca-nbs");
        Tecla(Qt::Key_Return);
    });
    Tecla(Qt::Key_Return); // an empty code opens the search
    Digitar("6\n12");      // the rate takes the place of the one that stands there
    Fotografar(servicos, "servicos-ficha");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("municipal tem 3 algarismos"));
    Digitar("3");
    Tecla(Qt::Key_S, Qt::AltModifier);
    Fotografar(servicos, "servicos-lista");
    const std::vector<TServico_cadastro> lista = listar_servicos(dm.banco());
    ASSERT_EQ(lista.size(), 1u) << Operador.Mensagens.last().toStdString();
    EXPECT_EQ(lista[0].descricao.toStdString(), "PROGRAMAÇÃO");
    EXPECT_DOUBLE_EQ(lista[0].valor, 150.5);
    EXPECT_DOUBLE_EQ(lista[0].aliquota, 6);
    EXPECT_EQ(lista[0].codtribmun, "123");
    Tecla(Qt::Key_Return);
    Tecla(Qt::Key_B, Qt::AltModifier);
    Tecla(Qt::Key_A, Qt::ControlModifier);
    Digitar("114011100");                                // saved from within the field
    dm.banco().Executar("update servicos set valor=99"); // by another workstation meanwhile
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(ler_servico(dm.banco(), lista[0].codigo)->descnbs, ler_nbs(dm.banco(), "114011100")->descricao);
    EXPECT_DOUBLE_EQ(ler_servico(dm.banco(), lista[0].codigo)->valor, 99);
    Operador.Resposta = true;
    Tecla(Qt::Key_Delete);
    EXPECT_TRUE(listar_servicos(dm.banco()).empty());
    Tecla(Qt::Key_Escape);
    EXPECT_FALSE(servicos.isVisible());
}

TEST_F(Configuracoes, OutroCnpjNaoFicaComDadosDoAnterior)
{
    const TApacheDav servidor;
    const auto publicar = [&](const std::string &cnpj, const char *resposta) {
        QFile pagina(QString::fromStdString(servidor.PastaPublica + "/" + cnpj + ".json"));
        ASSERT_TRUE(pagina.open(QIODevice::WriteOnly));
        pagina.write(resposta);
    };
    publicar("11222333000181", R"({"status":"OK","nome":"Padaria Ltda","fantasia":"Pão Quente","complemento":"Loja 2",
        "logradouro":"Rua da Paz","municipio":"Curitiba","uf":"PR","email":"pao@exemplo.com.br"})");
    publicar("11444777000161",
             R"({"status":"OK","nome":"Mercado Ltda","logradouro":"Rua do Sol","municipio":"Curitiba","uf":"PR"})");
    dm.banco().Executar("update confignf set endereco_cnpj=?",
                        {QString::fromStdString(servidor.EnderecoPublico) + "/{cnpj}.json"});
    Tfrmconfiguracoes janela(dm, Operador);
    Abrir(janela);
    const auto texto = [&](const char *nome) { return janela.findChild<QLineEdit *>(nome)->text().toStdString(); };
    const auto consultar = [&](const QString &cnpj) {
        Tecla(Qt::Key_C, Qt::AltModifier);
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Digitar(cnpj);
        Tecla(Qt::Key_P, Qt::AltModifier);
    };
    Tecla(Qt::Key_M, Qt::AltModifier);
    Digitar("12345"); // unknown to the look-up
    consultar("11222333000181");
    EXPECT_EQ(texto("edtfantasia") + texto("edtcomplemento") + texto("edtim"), "PÃO QUENTELOJA 212345");
    consultar("11444777000161");
    EXPECT_EQ(texto("edtrazao"), "MERCADO LTDA");
    EXPECT_EQ(texto("edtfantasia") + texto("edtcomplemento") + texto("edtemail") + texto("edtim"), "");

    dm.banco().Executar("update confignf set endereco_cnpj='http://127.0.0.1:1/{cnpj}'");
    consultar("11222333000181");
    EXPECT_EQ(Operador.Mensagens.last().section('\n', 0, 0), "A consulta de CNPJ não respondeu.");
}

TEST_F(Configuracoes, MudaParaOBancoEOsArquivosDaRede)
{
    TPostgres banco;
    TApacheDav arquivos;
    TConfiguracoes_programa c = ler_configuracoes(dm);
    c.sistema.cnpj = "11222333000181";
    c.sistema.razao = "PADARIA";
    c.sistema.cidade = "CURITIBA";
    c.sistema.uf = "PR";
    c.path.banco_servidor = QString::fromStdString(banco.Servidor);
    c.path.banco_porta = banco.Porta;
    c.path.banco_nome = QString::fromStdString(banco.Banco);
    c.path.banco_usuario = QString::fromStdString(banco.Usuario);
    c.path.arquivos_endereco = QString::fromStdString(arquivos.Endereco);
    c.path.arquivos_usuario = QString::fromStdString(arquivos.Usuario);
    c.path.dados = "loja";
    ASSERT_EQ(conferir_configuracoes(dm, c).texto.toStdString(), "");

    c.senhas = {{TSegredos::Banco, "errada"}};
    EXPECT_THROW(gravar_configuracoes(dm, c, Operador), EBancoDados);
    EXPECT_TRUE(dm.ler_path().banco_servidor.isEmpty()); // nothing changed

    c.senhas = {{TSegredos::Banco, QString::fromStdString(banco.Senha)},
                {TSegredos::Arquivos, QString::fromStdString(arquivos.Senha)}};
    {
        TBanco servidor({.Servidor = c.path.banco_servidor,
                         .Porta = banco.Porta,
                         .Nome = c.path.banco_nome,
                         .Usuario = c.path.banco_usuario,
                         .Senha = QString::fromStdString(banco.Senha)});
        servidor.Executar("create table versao_banco (versao integer)");
        servidor.Executar("insert into versao_banco values (99)"); // of a newer program
        EXPECT_THROW(gravar_configuracoes(dm, c, Operador), EBancoDados);
        EXPECT_TRUE(dm.ler_path().banco_servidor.isEmpty());
        servidor.Executar("drop table versao_banco");
    }
    nova_nfse(dm.banco());
    Operador.Resposta = false;
    EXPECT_FALSE(gravar_configuracoes(dm, c, Operador));
    EXPECT_THAT(Operador.Mensagens.value(0).toStdString(), HasSubstr("ficam no banco de dados atual"));
    EXPECT_FALSE(dm.banco().PostgreSQL());
    Operador.Resposta = true;
    c.proximo_dps = "58";
    ASSERT_TRUE(gravar_configuracoes(dm, c, Operador));
    EXPECT_EQ(Operador.Mensagens.size(), 2) << Operador.Mensagens.last().toStdString();
    EXPECT_EQ(ler_sistema(dm.banco()).dps, 58);
    EXPECT_TRUE(dm.banco().PostgreSQL());
    EXPECT_EQ(ler_sistema(dm.banco()).razao, "PADARIA"); // the new database got it too
    EXPECT_TRUE(QDir(QString::fromStdString(arquivos.PastaArquivos) + "/loja/xml/nfse").exists());
}

TEST_F(Configuracoes, EnderecoErradoDoBancoPodeSerCorrigido)
{
    TPath path = dm.ler_path();
    path.banco_servidor = "127.0.0.1";
    path.banco_porta = 1;
    path.banco_nome = path.banco_usuario = "nfse";
    dm.gravar_path(path);
    std::string motivo;
    try {
        dm.AbrirBanco();
    } catch (const EBancoDados &erro) {
        motivo = erro.what();
    }
    EXPECT_THAT(motivo, HasSubstr("nfse em 127.0.0.1"));
    NaProximaJanela([] {
        Fotografar(*QApplication::activeModalWidget(), "rede");
        Tecla(Qt::Key_B, Qt::AltModifier);
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Tecla(Qt::Key_Delete);
        Tecla(Qt::Key_T, Qt::AltModifier);
    });
    ASSERT_TRUE(corrigir_rede(dm, QString::fromStdString(motivo)));
    dm.AbrirBanco();
    EXPECT_FALSE(dm.banco().PostgreSQL());
}

TEST_F(Configuracoes, TodasAsPaginasCabemNaTela)
{
    Tfrmconfiguracoes janela(dm, Operador);
    Abrir(janela);
    for (int i = 0; i < janela.paginas->count(); ++i) {
        janela.paginas->setCurrentIndex(i);
        QApplication::processEvents();
        Fotografar(janela, "configuracoes-" + QString::number(i));
    }
    EXPECT_LE(janela.height(), 720);
    EXPECT_LE(janela.width(), 1280);
    Tecla(Qt::Key_Escape);
    EXPECT_TRUE(Operador.Mensagens.isEmpty()) << "turning the pages changes nothing";
}

TEST_F(Configuracoes, RodaDoMouseNaoEscolheNumaListaFechada)
{
    Tfrmconfiguracoes janela(dm, Operador);
    Abrir(janela);
    auto *regime = janela.findChild<QComboBox *>("cbcrt");
    regime->setCurrentIndex(1);
    QWheelEvent roda(QPointF(5, 5), regime->mapToGlobal(QPointF(5, 5)), {}, QPoint(0, -120), Qt::NoButton,
                     Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(regime, &roda);
    EXPECT_EQ(regime->currentIndex(), 1);
}

TEST_F(Configuracoes, MensagensRespondemAoTeclado)
{
    struct TCaso {
        int tipo, tecla;
        bool confirma;
    };
    for (const TCaso &c : {TCaso{0, Qt::Key_Return, false}, TCaso{0, Qt::Key_Escape, false},
                           TCaso{1, Qt::Key_Return, true}, TCaso{1, Qt::Key_Escape, false}}) {
        SCOPED_TRACE(std::to_string(c.tipo) + " " + std::to_string(c.tecla));
        const auto responder = [&] {
            Fotografar(*QApplication::activeModalWidget(), "mensagem-" + QString::number(c.tipo));
            Tecla(c.tecla);
        };
        NaProximaJanela(responder);
        EXPECT_EQ(alerta("A NFSe selecionada será cancelada ?!", c.tipo), c.confirma);
        NaProximaJanela(responder);
        EXPECT_EQ(alerta_detalhe("Erro nos dados da NFSe.", "E0014", {"Mensagem: <b>texto</b>"}, c.tipo), c.confirma);
    }
    NaProximaJanela([] { // with the focus on it, the other button takes ENTER
        Tecla(Qt::Key_Tab);
        Tecla(Qt::Key_Return);
    });
    EXPECT_FALSE(alerta("Apagar ?", 1));
}

TEST_F(Configuracoes, GradeLembraLargurasEOrdem)
{
    QTableWidget antes(1, 4), depois(1, 4);
    antes.horizontalHeader()->moveSection(3, 0);
    antes.horizontalHeader()->moveSection(1, 2);
    antes.setColumnWidth(2, 222);
    salvar_grade(dm, "teste.cnf", antes);
    carregar_grade(dm, "teste.cnf", depois);
    for (int coluna = 0; coluna < 4; ++coluna)
        EXPECT_EQ(depois.horizontalHeader()->visualIndex(coluna), antes.horizontalHeader()->visualIndex(coluna));
    EXPECT_EQ(depois.columnWidth(2), 222);
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

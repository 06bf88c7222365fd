#include "app/dados/Cadastros.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/emissao/Transmissao.h"
#include "app/screens/comum/Espera.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/principal/Principal.Janela.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTableView>
#include <ctime>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::StartsWith;

namespace {

class Principal : public ::testing::Test {
protected:
    // Before the database is opened.
    virtual void Preparar() {}

    Principal() : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TImpressorTeste>())
    {
        definir_dm(&dm);
        definir_dmnfse(&dmnfse);
        dmnfse.nfse.SSL.AoEsperar = [this] {
            repintar_sem_entrada();
            if (Titulo)
                Titulos.push_back((Titulo->text() + ": " + Titulo->property("cor").toString()).toStdString());
        };
        // The e-mail window opens after each issue: the operator turns back.
        QObject::connect(&Relogio, &QTimer::timeout, &Relogio, [this] {
            if (auto *email = dynamic_cast<Tfrmemailnfce *>(QApplication::activeModalWidget())) {
                ++JanelasDeEmail;
                email->reject();
            }
        });
        Relogio.start(20);
    }
    void SetUp() override
    {
        Preparar();
        PrepararEmpresa(dm, Servico);
    }

    TPastaTemporaria Pasta;
    TServicoNacional Servico;
    Tdm dm;
    Tdmnfse dmnfse;
    TImpressorTeste &Impressor = static_cast<TImpressorTeste &>(*dmnfse.danfse);
    TOperadorTeste Operador;
    QTimer Relogio;
    int JanelasDeEmail = 0;
    QLabel *Titulo = nullptr;
    std::vector<std::string> Titulos; // text and colour during the requests
};

} // namespace

// The same on the embedded database and on a server.
class F6 : public Principal, public ::testing::WithParamInterface<bool> {
protected:
    void Preparar() override
    {
        if (!GetParam())
            return;
        Postgres = std::make_unique<TPostgres>();
        UsarPostgres(dm, *Postgres, dm.pasta());
    }
    std::unique_ptr<TPostgres> Postgres;
};

TEST_P(F6, CadaDesfecho)
{
    AlterarRascunho(dm, NovoRascunho(dm, 1500), [](auto &, auto &l) { l.DescontoCondicionado = 100.0 / 3; });
    NovoRascunho(dm, 200);
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    ASSERT_EQ(janela.dbgridprod->model()->rowCount(), 2);
    Fotografar(janela, "principal");
    TFiltro_anfse Enviadas;
    Enviadas.situacao = TSituacao_filtro::Enviadas;
    const QString cor = janela.titulo->styleSheet();
    const auto f6 = [&](const char *desfecho, const std::string &mensagem, std::size_t notas) {
        SCOPED_TRACE(desfecho);
        Operador.Mensagens.clear();
        Titulos.clear();
        Tecla(Qt::Key_F6);
        EXPECT_THAT(Operador.Mensagens.join("\n").toStdString(), HasSubstr(mensagem));
        EXPECT_EQ(Operador.Mensagens.isEmpty(), mensagem.empty());
        EXPECT_EQ(listar_chaves_anfse(dm.banco(), Enviadas, TOrdem_anfse::Natural).size(), notas);
        EXPECT_EQ(janela.titulo->text(), "Notas a transmitir");
        EXPECT_EQ(janela.titulo->styleSheet(), cor);
    };
    Titulo = janela.titulo;

    Servico.Controlar(R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao", "erros": [
        {"codigo": "E0312", "descricao": "Serviço não administrado."},
        {"codigo": "E0621", "descricao": "Alíquota obrigatória."}]}]})");
    f6("refused with two errors", "Mensagem: Serviço não administrado.\nCorreção: \n---------\n", 0);
    EXPECT_EQ(Operador.Mensagens.join("\n").split("\n").at(1), "E0621"); // the last one
    EXPECT_EQ(Operador.Mensagens.join("\n").split("\n").size(), 2 + 14);

    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "segundos": 0.3, "operacao": "emissao"}]})");
    f6("issued", "", 1);
    EXPECT_THAT(Titulos, ::testing::Contains("Transmitindo NFS-e...: yellow"));
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 1);
    EXPECT_EQ(Impressor.Impressas, std::vector<std::string>{"1"});
    EXPECT_EQ(JanelasDeEmail, 1);
    Fotografar(janela, "principal-depois");

    // The number of the issued invoice, typed into another draft.
    dm.banco().Executar("update nfse set documento_numero='1'");
    f6("sent already", "A NFSe com esse número já foi enviada !!", 1);
    dm.banco().Executar("update nfse set documento_numero=''");

    Servico.Parar();
    f6("connection refused", "O serviço não pôde ser alcançado e a nota não foi emitida", 1);
    Servico.Iniciar();
    f6("and then issued", "", 2);
    EXPECT_EQ(Servico.Notas(), 2);
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 0);
    Fotografar(janela, "principal-vazia");
}

// The service drops the connection, says "not found" and issues the invoice later. With the real message boxes.
class NotaAtrasada : public F6 {
protected:
    void SetUp() override
    {
        F6::SetUp();
        QObject::connect(&Relogio, &QTimer::timeout, &Relogio, [this] { Responder(); });
        Rascunho = NovoRascunho(dm, 300);
        Reabrir();
        Servico.Reter();
        Teclar(Qt::Key_F6);
        ASSERT_THAT(Caixas, ElementsAre(StartsWith(EmDuvida)));
        ASSERT_TRUE(Faixa());
    }
    void Responder()
    {
        QWidget *caixa = QApplication::activeModalWidget();
        const auto *primeira = caixa ? caixa->findChild<QLabel *>("alerta1") : nullptr;
        if (!primeira)
            return;
        Caixas.push_back((primeira->text() + "\n" + caixa->findChild<QLabel *>("alerta2")->text()).toStdString());
        Fotografar(*caixa, QString("atrasada-%1").arg(qHash(QString::fromStdString(Caixas.back()))));
        QTest::keyClick(caixa, Sim ? Qt::Key_Return : Qt::Key_Escape);
    }
    void Teclar(int tecla, bool sim = false)
    {
        Caixas.clear();
        Sim = sim;
        Tecla(tecla);
    }
    void Reabrir()
    {
        Caixas.clear();
        Janela.emplace();
        Abrir(*Janela);
    }
    bool Faixa() const { return Janela->findChild<QLabel *>("duvidas")->isVisible(); }
    // Runs in the editor once the doubt was told.
    void NoEditor(const std::function<void()> &acao)
    {
        QTimer espera;
        QObject::connect(&espera, &QTimer::timeout, &espera, [&] {
            const QWidget *janela = QApplication::activeModalWidget();
            if (!janela || !janela->findChild<QWidget *>("edtnumero"))
                return;
            espera.stop();
            EXPECT_THAT(Caixas, ElementsAre(StartsWith(EmDuvida)));
            acao();
        });
        espera.start(10);
        Caixas.clear();
        Janela->findChild<QPushButton *>("btalterar")->click();
    }
    // The values of the issued invoices; every one that the service has is among them.
    std::vector<double> Emitidas()
    {
        std::vector<double> valores;
        for (const auto &nota : listar_anfse(dm.banco(), listar_chaves_anfse(dm.banco(), {}, TOrdem_anfse::Natural))) {
            if (!nota.enviada)
                continue;
            valores.push_back(nota.valorservicos);
            EXPECT_EQ(listar_anfse1(dm.banco(), nota.numero).at(0).valor_servico, nota.valorservicos);
            EXPECT_THAT(LerTudo(dm.caminho("xml/nfse/" + nota.arquivo_xml_enviado).toStdString()),
                        HasSubstr("<vServ>" + std::to_string(int(nota.valorservicos)) + ".00<"));
        }
        EXPECT_EQ(int(valores.size()), Servico.Notas());
        EXPECT_FALSE(Faixa());
        return valores;
    }

    static constexpr char EmDuvida[] = "Ainda não se sabe se a nota";
    int Rascunho = 0;
    std::optional<Tfrmprinc> Janela;
    std::vector<std::string> Caixas;
    bool Sim = false;
};

TEST_P(NotaAtrasada, ValorAlterado)
{
    Fotografar(*Janela, "principal-duvida");
    AlterarRascunho(dm, Rascunho, [](auto &, auto &l) { l.valor_servico = 999; });
    Servico.Reter();
    Teclar(Qt::Key_F6);
    Servico.Soltar();
    Teclar(Qt::Key_F6);
    EXPECT_THAT(Caixas, ElementsAre(HasSubstr("O que foi alterado depois do envio não entrou nela.")));
    EXPECT_THAT(Emitidas(), ElementsAre(300));
    EXPECT_EQ(Impressor.Impressas.size(), 1u);
    EXPECT_TRUE(listar_nfse(dm.banco()).empty());
}

// What another workstation is sending just now is no doubt. Only some are named, and the rest are told by where to
// look.
TEST_P(NotaAtrasada, FaixaSoMostraOQueEstaEmDuvida)
{
    Tdm outra(dm.pasta());
    outra.AbrirBanco();
    {
        const TBloqueio enviando(outra.banco(), TObjeto_bloqueio::Rascunho, Rascunho);
        Janela->atualizar();
        EXPECT_FALSE(Faixa());
    }
    for (const int ambiente : {0, 0, 0, 0, 1}) {
        TNota_arquivada nota;
        nota.ambiente = ambiente;
        nota.data_emissao = QDate::currentDate();
        gravar_anfse(dm.banco(), nota);
        TEnvio envio = envio_da_anfse(dm.banco(), nota, 0);
        inserir_envio(dm.banco(), envio);
    }
    Janela->atualizar();
    EXPECT_TRUE(Faixa());
    EXPECT_THAT(Janela->findChild<QLabel *>("duvidas")->text().toStdString(),
                ::testing::EndsWith("\ne mais 2, com \"?\" em \"NFSe's emitidas\".\ne mais 1 do outro ambiente ou de "
                                    "antes."));
    Fotografar(*Janela, "principal-muitas-duvidas");
}

TEST_P(NotaAtrasada, BancoPerdidoDaUmaSoMensagem)
{
    dm.banco().Executar("alter table nfse rename to nfse_fora");
    Teclar(Qt::Key_F6);
    EXPECT_THAT(Caixas, ElementsAre(StartsWith("O banco de dados falhou")));
    EXPECT_THAT(Janela->findChild<QLabel *>("empresa")->text().toStdString(), StartsWith("Sem ligação"));
}

TEST_P(NotaAtrasada, NumeroReiniciado)
{
    TServico_cadastro servico;
    servico.descricao = "CONSULTORIA EM GESTAO";
    gravar_servico(dm.banco(), servico);
    AlterarRascunho(dm, Rascunho, [&](auto &, auto &l) { l.codigo = servico.codigo, l.valor_servico = 999; });
    for (const bool sim : {false, true}) {
        NoEditor([&] {
            Teclar(Qt::Key_F2, sim);
            EXPECT_THAT(Caixas, ElementsAre(AllOf(StartsWith(EmDuvida), HasSubstr("Reiniciar assim mesmo ?"))));
            Tecla(Qt::Key_S, Qt::AltModifier);
        });
        EXPECT_EQ(ler_nfse(dm.banco(), Rascunho)->documento_numero, sim ? "" : "1");
    }
    for (const bool sim : {false, true}) {
        Teclar(Qt::Key_F6, sim);
        EXPECT_THAT(Caixas, ElementsAre(AllOf(StartsWith(EmDuvida), HasSubstr("podem ficar duas notas"))));
        EXPECT_EQ(Servico.Notas(), sim ? 1 : 0);
    }
    Servico.Soltar();
    Reabrir();
    EXPECT_THAT(Caixas, ElementsAre(StartsWith("A NFSe 2 já estava emitida")));
    EXPECT_THAT(Emitidas(), ElementsAre(300, 999));
}

TEST_P(NotaAtrasada, RascunhoExcluido)
{
    for (const bool sim : {false, true}) {
        Teclar(Qt::Key_Delete, sim);
        EXPECT_THAT(Caixas, ElementsAre(AllOf(StartsWith(EmDuvida), HasSubstr("Excluir assim mesmo ?"))));
        EXPECT_EQ(listar_nfse(dm.banco()).empty(), sim);
    }
    EXPECT_TRUE(Faixa());

    // The operator makes it anew.
    Janela->atualizar(NovoRascunho(dm, 310));
    Teclar(Qt::Key_F6);
    EXPECT_THAT(Caixas, ElementsAre(HasSubstr("podem ficar duas notas")));
    Servico.Soltar();
    Teclar(Qt::Key_F6);
    EXPECT_THAT(Caixas, ElementsAre(StartsWith("A NFSe 1 já estava emitida"), HasSubstr("é do mesmo tomador")));
    EXPECT_THAT(Emitidas(), ElementsAre(300));
}

INSTANTIATE_TEST_SUITE_P(Bancos, NotaAtrasada, ::testing::Bool(),
                         [](const auto &caso) { return caso.param ? "PostgreSQL" : "SQLite"; });
INSTANTIATE_TEST_SUITE_P(Bancos, F6, ::testing::Bool(),
                         [](const auto &caso) { return caso.param ? "PostgreSQL" : "SQLite"; });

// The button of Alt+S acts a moment after the key, when the sending lets no input through: a window would hang there.
TEST_F(Principal, TeclaPoucoAntesDoEnvioNaoAbreJanela)
{
    NovoRascunho(dm);
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "segundos": 0.5, "operacao": "emissao"}]})");
    QObject::connect(&Relogio, &QTimer::timeout, &Relogio, [] {
        QWidget *aberta = QApplication::activeModalWidget();
        if (aberta && aberta->objectName() == "frmservicos")
            ADD_FAILURE() << "opened", static_cast<QDialog *>(aberta)->done(0);
    });
    QTest::sendKeyEvent(QTest::Click, janela.focusWidget(), Qt::Key_S, QString(), Qt::AltModifier);
    Tecla(Qt::Key_F6);
    EXPECT_EQ(Servico.Notas(), 1);
}

TEST_F(Principal, VisualizarNaoGastaNumeroNemEnvia)
{
    const int rascunho = NovoRascunho(dm);
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    Tecla(Qt::Key_F7);
    EXPECT_TRUE(Operador.Mensagens.isEmpty()) << Operador.Mensagens.join("\n").toStdString();
    EXPECT_EQ(Impressor.Impressas.size(), 1u);
    EXPECT_EQ(ler_nfse(dm.banco(), rascunho)->documento_numero, "");
    EXPECT_TRUE(listar_chaves_anfse(dm.banco(), {}, TOrdem_anfse::Natural).empty());

    Tdmnfse com_folha(std::make_unique<TNFSeXDANFSeRL>());
    definir_dmnfse(&com_folha);
    QString folha;
    NaProximaJanela([&] {
        folha = QApplication::activeModalWidget()->windowTitle();
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_F7);
    definir_dmnfse(&dmnfse);
    EXPECT_THAT(folha.toStdString(), HasSubstr("DPS (não emitida)")) << "it has no number yet";
    EXPECT_EQ(Servico.Notas(), 0);
}

TEST_F(Principal, BancoPerdidoAoAbrirNaoFechaOPrograma)
{
    TPostgres postgres;
    UsarPostgres(dm, postgres, dm.pasta());
    PrepararEmpresa(dm, Servico);
    Servico.Reter();
    TTransmissao(dm, dmnfse, Operador).transmitir(NovoRascunho(dm));
    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "operacao": "dps", "segundos": 0.3}]})");
    dmnfse.nfse.SSL.AoEsperar = [&, parado = false]() mutable {
        if (!std::exchange(parado, true))
            postgres.Parar();
    };
    std::string aviso;
    NaProximaJanela([&] {
        aviso = QApplication::activeModalWidget()->findChild<QPlainTextEdit *>()->toPlainText().toStdString();
        Tecla(Qt::Key_Escape);
    });
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    QTest::qWait(50);
    EXPECT_THAT(aviso, HasSubstr("o banco de dados"));
    EXPECT_TRUE(janela.isVisible());
    dm.dbdados.reset();
}

TEST_F(Principal, MostraOQueOutraEstacaoMudou)
{
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 0);
    Tdm outra(QString::fromStdString(Pasta.Caminho()));
    outra.AbrirBanco();
    const auto esperar_relogio = [&] {
        janela.findChild<QTimer *>("relogio")->setInterval(1);
        QTest::qWait(100);
    };
    NovoRascunho(outra);
    esperar_relogio();
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 1);
    Tecla(Qt::Key_Delete);
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 0);
    EXPECT_TRUE(listar_nfse(outra.banco()).empty());

    // The selected one goes: F6 must not send its neighbour.
    const int selecionado = NovoRascunho(outra);
    NovoRascunho(outra);
    esperar_relogio();
    excluir_nfse(outra.banco(), selecionado);
    esperar_relogio();
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 1);
    Tecla(Qt::Key_F6);
    EXPECT_EQ(Servico.Notas(), 0);
    Tecla(Qt::Key_Down);
    Tecla(Qt::Key_F6);
    EXPECT_EQ(Servico.Notas(), 1);
}

// A new user without a mouse: the settings open by themselves, then the register of services, then the first invoice,
// which needs no customer.
TEST_F(Principal, PastaVaziaSoComOTeclado)
{
    TPastaTemporaria vazia;
    Tdm nova(QString::fromStdString(vazia.Caminho()));
    definir_dm(&nova);
    {
        Tfrmprinc janela(&Operador);
        NaProximaJanela([&] {
            Digitar("11222333000181\n");
            Tecla(Qt::Key_Tab); // over the look-up button
            Digitar("Padaria Boa Vista Ltda\nBoa Vista\n\n\n\nRua da Paz\n10\n\nCentro\nSão Paulo\nSP\n");
            Tecla(Qt::Key_Tab, Qt::ControlModifier, "\t");
            Tecla(Qt::Key_Tab);
            Tecla(Qt::Key_Down); // the first tax regime
            Tecla(Qt::Key_Tab, Qt::ControlModifier, "\t");
            Digitar(QString::fromStdString(Servico.Pfx));
            Tecla(Qt::Key_S, Qt::AltModifier);
        });
        Abrir(janela);
        EXPECT_TRUE(Operador.Mensagens.isEmpty()) << Operador.Mensagens.join("\n").toStdString();
        EXPECT_EQ(ler_sistema(nova.banco()).idcidade, "3550308");
        EXPECT_EQ(nova.ler_path().certificado_arquivo.toStdString(), Servico.Pfx);
        NaProximaJanela([&] {
            Tecla(Qt::Key_Insert);
            Digitar("Consultoria\n100\n170101\n114011100\n");
            Tecla(Qt::Key_S, Qt::AltModifier);
            Tecla(Qt::Key_Escape);
        });
        Tecla(Qt::Key_S, Qt::AltModifier);
        EXPECT_TRUE(Operador.Mensagens.isEmpty()) << Operador.Mensagens.join("\n").toStdString();
        EXPECT_EQ(nova.banco().Valor("select descricao from servicos").toString(), "CONSULTORIA");

        nova.banco().Executar("update confignf set endereco_cnpj=''"); // no test leaves this computer
        QFile::copy(QString::fromStdString(Servico.Autoridade), nova.caminho("certificados/ac.pem"));
        NaProximaJanela([] {
            QWidget *editor = QApplication::activeModalWidget();
            for (int i = 0; i < 10 && editor->focusWidget()->objectName() != "edtcodigo_serv"; ++i)
                Tecla(Qt::Key_Down);
            Digitar("1\n");
            Tecla(Qt::Key_S, Qt::AltModifier);
        });
        Tecla(Qt::Key_Insert);
        Tecla(Qt::Key_F6);
        EXPECT_TRUE(Operador.Mensagens.isEmpty()) << Operador.Mensagens.join("\n").toStdString();
        EXPECT_EQ(Servico.Notas(), 1);
        EXPECT_EQ(nova.banco().Valor("select count(*) from anfse where enviada and nNf=1").toInt(), 1);
    }
    definir_dm(&dm);
}

// From the start of the process' work to the painted window, with a full archive.
TEST_F(Principal, AbreDepressaComArquivoCheio)
{
    dm.banco().Executar(
        "insert into anfse (numero,ambiente,serie,documento_numero,data_emissao,tomador_codigo,enviada,nNf,"
        "valorservicos,chnfs) with recursive n(i) as (select 1 union all select i+1 from n where i<100000) "
        "select i,1,'1',i,'2026-01-01',1,true,i,100,'NFS'||i from n");
    NovoRascunho(dm);
    definir_dm(nullptr);
    const std::clock_t inicio = std::clock(); // processor time: other programs of this computer don't count
    Tdm nova(QString::fromStdString(Pasta.Caminho()));
    definir_dm(&nova);
    Tfrmprinc janela(&Operador);
    Abrir(janela);
    janela.grab();
    const double segundos = double(std::clock() - inicio) / CLOCKS_PER_SEC;
    EXPECT_EQ(janela.dbgridprod->model()->rowCount(), 1);
    EXPECT_LT(segundos, 1.0);
    definir_dm(&dm);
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

// With larger text, on a small screen, and after the widths were stored at another text size.
TEST_F(Principal, ColunasMostramNumerosInteiros)
{
    AlterarRascunho(dm, NovoRascunho(dm, 1234567.89), [](auto &r, auto &l) {
        r.documento_numero = "123456789";
        l.qtde = 0.333;
    });
    dm.banco().Executar("update cliente set cnpj='11.222.333/0001-81'");
    const QFont usual = QApplication::font();
    for (const double tamanho : {1.0, 1.25, 1.0}) {
        SCOPED_TRACE(tamanho);
        QFont fonte = usual;
        fonte.setPointSizeF(usual.pointSizeF() * tamanho);
        QApplication::setFont(fonte);
        Tfrmprinc janela(&Operador);
        janela.resize(1366, 700);
        Abrir(janela);
        EXPECT_LE(janela.width(), 1366);
        Fotografar(janela, QString("principal-%1").arg(tamanho * 100));
        EXPECT_EQ(janela.dbgridservicos->model()->index(0, 2).data(), "0,333");
        for (const QAbstractItemView *grade : {janela.dbgridprod, janela.dbgridservicos}) {
            const auto *tabela = static_cast<const QTableView *>(grade);
            for (int coluna = 0; coluna < tabela->model()->columnCount(); ++coluna)
                EXPECT_GE(tabela->columnWidth(coluna), grade->sizeHintForColumn(coluna)) << coluna;
        }
    }
    QApplication::setFont(usual);
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

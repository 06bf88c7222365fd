#include "app/screens/editor/Editor.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Transmissao.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/editor/Editor.Acoes.h"
#include "app/screens/principal/Principal.Janela.h"
#include "nfse/print/NFSeXDANFSeRL.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <gtest/gtest.h>

void PrintTo(const QString &texto, std::ostream *saida) { *saida << '"' << texto.toStdString() << '"'; }

namespace {

// For a window that this one opens.
void NaJanelaSeguinte(const std::function<void()> &acao, QWidget *esta = QApplication::activeModalWidget())
{
    QTimer::singleShot(0, qApp, [=] {
        if (QApplication::activeModalWidget() == esta)
            return NaJanelaSeguinte(acao, esta);
        EXPECT_TRUE(QTest::qWaitForWindowActive(QApplication::activeModalWidget()));
        acao();
    });
}

class Editor : public ::testing::Test {
protected:
    Editor() : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TNFSeXDANFSeRL>())
    {
        definir_dm(&dm);
        definir_dmnfse(&dmnfse);
        dm.AbrirBanco();
        aplicar_aparencia();

        const TConfig_nf config = ler_confignf(dm.banco());
        TConfig_nf nova = config;
        nova.endereco_cnpj.clear(); // asks nobody outside
        gravar_confignf(dm.banco(), nova, config);
        const TSistema empresa = ler_sistema(dm.banco());
        TSistema sp = empresa;
        sp.idcidade = "3550308";
        gravar_sistema(dm.banco(), sp, empresa);

        TServico_cadastro s;
        s.descricao = "DESENVOLVIMENTO DE PROGRAMAS";
        s.codigo_servico = "010201";
        s.codigo_nbs = "115021000";
        s.valor = 150;
        s.aliquota = 2;
        gravar_servico(dm.banco(), s);
    }

    int NovoCliente(const QString &nome, const QString &cnpj)
    {
        TCliente c;
        c.nome = nome;
        c.cnpj = cnpj;
        c.ie = "123";
        c.cidade = "SAO PAULO";
        c.uf = "SP";
        return inserir_cliente(dm.banco(), c);
    }

    // A draft whose lines have that service (0: none), each of 800,00.
    int Rascunho(int servico = 1, std::size_t quantas = 1, const QString &descricao = "POLIMENTO")
    {
        TRascunho r;
        r.data_emissao = QDate(2026, 3, 15);
        TRascunho_linha linha;
        linha.codigo = servico;
        linha.descricao = descricao;
        linha.valor_servico = 800;
        linha.idcidade = "3550308";
        std::vector<TRascunho_linha> linhas(quantas, linha);
        gravar_nfse(dm.banco(), r, linhas);
        return r.numero;
    }
    TRascunho_linha Linha(int rascunho, std::size_t qual = 0) { return listar_nfse1(dm.banco(), rascunho).at(qual); }

    void Reservar(bool reservar) { dm.banco().Executar("update confignf set NFSE_Reservar_Numero=?", {reservar}); }

    // Opens the editor, does that with the keyboard and returns the saved draft's key.
    int Editar(int rascunho, const std::function<void()> &acao)
    {
        NaProximaJanela([acao] {
            EXPECT_TRUE(QTest::qWaitForWindowActive(QApplication::activeModalWidget()));
            acao();
            if (QApplication::activeModalWidget())
                ADD_FAILURE() << "the window is still open", QApplication::activeModalWidget()->close();
        });
        return editar_nfse(Operador, nullptr, rascunho);
    }

    static QString Campo(const char *nome)
    {
        const auto *campo = QApplication::activeModalWidget()->findChild<QWidget *>(nome);
        return campo ? campo->property(campo->inherits("QPlainTextEdit") ? "plainText" : "text").toString()
                     : "no such field";
    }
    static QString Foco() { return QApplication::activeModalWidget()->focusWidget()->objectName(); }
    // Into that field, whose text the next key replaces.
    static void Ir(const char *nome)
    {
        QWidget *janela = QApplication::activeModalWidget();
        janela->setFocus();
        janela->findChild<QWidget *>(nome)->setFocus(Qt::TabFocusReason);
    }
    static void Clicar(const char *nome)
    {
        QWidget *janela = QApplication::activeModalWidget(), *alvo = janela->findChild<QWidget *>(nome);
        QTest::mouseClick(janela->windowHandle(), Qt::LeftButton, {}, alvo->mapTo(janela, alvo->rect().center()));
        QApplication::processEvents();
    }
    static void Foto(const QString &nome) { Fotografar(*QApplication::activeModalWidget(), nome); }
    // After a window that this one opened: the offscreen platform has no window manager.
    static void Ativar()
    {
        QApplication::activeModalWidget()->activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(QApplication::activeModalWidget()));
    }
    static void Salvar()
    {
        Ativar();
        Tecla(Qt::Key_S, Qt::AltModifier);
    }

    TPastaTemporaria Pasta;
    Tdm dm;
    Tdmnfse dmnfse;
    TOperadorTeste Operador;
};

} // namespace

TEST_F(Editor, PrimeiraNotaSemTomador)
{
    const int numero = Editar(0, [] {
        EXPECT_EQ(Foco(), "edtnumero");
        const auto rotulos = QApplication::activeModalWidget()->findChildren<QLabel *>();
        EXPECT_TRUE(std::any_of(rotulos.begin(), rotulos.end(), [](const QLabel *rotulo) {
            return rotulo->isVisible() && rotulo->text().contains("competência do dia do envio");
        })) << "\"Dt.Emissão\" does not date the invoice";
        Foto("editor-nova");
        while (Foco() != "edtcodigo_serv")
            Tecla(Qt::Key_Down);
        Digitar("1\n");
        EXPECT_EQ(Foco(), "edtqtde");
        Digitar("-2\n10\n\n5\n"); // no sign gets in
        EXPECT_EQ(Campo("edttotal"), "20,00");
        EXPECT_EQ(Campo("edtvldescontocond"), "1,00");
        EXPECT_EQ(Campo("edtliquido"), "19,00");
        Foto("editor-servico");
        Salvar();
    });
    EXPECT_EQ(Operador.Mensagens.join("|").toStdString(), "");
    const auto r = ler_nfse(dm.banco(), numero);
    ASSERT_TRUE(r);
    EXPECT_EQ(r->tomador_codigo, 0);
    EXPECT_EQ(r->documento_numero, "");
    EXPECT_EQ(r->valorservicos, 20);
    EXPECT_EQ(r->ValorLiquidoNfse, 19);
    EXPECT_EQ(r->data_emissao, QDate::currentDate());
    const auto linhas = listar_nfse1(dm.banco(), numero);
    ASSERT_EQ(linhas.size(), 1U);
    EXPECT_EQ(linhas[0].idcidade, "3550308");
    EXPECT_EQ(linhas[0].codigo_nbs, "115021000");
}

TEST_F(Editor, CabeNumaTelaPequenaComTextoGrande)
{
    QFont grande = QApplication::font();
    grande.setPointSizeF(12.5);
    QApplication::setFont(grande);
    Editar(0, [] {
        const QWidget *janela = QApplication::activeModalWidget();
        const QSize formulario = janela->findChild<QScrollArea *>()->widget()->minimumSizeHint();
        EXPECT_LE(std::max(janela->minimumSizeHint().width(), formulario.width()), 1366);
        EXPECT_LE(formulario.height(), 640); // less title, buttons and the desktop's bar
        Tecla(Qt::Key_Escape);
    });
}

TEST_F(Editor, FaltaOServico)
{
    const int numero = Editar(0, [this] {
        Salvar();
        EXPECT_EQ(Operador.Mensagens, QStringList({"Código de classificação (NBS) do serviço não informado!!",
                                                   "Não é possível salvar, falta dados !!"}));
        EXPECT_EQ(Foco(), "edtcodigo_serv");
        Digitar("77\n");
        EXPECT_EQ(Operador.Mensagens.last(), "O serviço solicitado não foi encontrado !");
        Tecla(Qt::Key_Down); // left without ENTER: still no service
        Salvar();
        EXPECT_EQ(Operador.Mensagens.size(), 4);
        Tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(numero, 0);
    EXPECT_TRUE(listar_nfse(dm.banco()).empty());
}

TEST_F(Editor, TomadorEIntermediario)
{
    const int empresa = NovoCliente("TOMADOR LTDA", "11.222.333/0001-81");
    const int pessoa = NovoCliente("MARIA", "529.982.247-25");
    const int numero = Editar(0, [&] {
        Tecla(Qt::Key_Down);
        Tecla(Qt::Key_Down);
        Digitar("999\n");
        EXPECT_EQ(Operador.Mensagens, QStringList("O cliente solicitado não foi encontrado !"));
        EXPECT_EQ(Campo("edtcodigo"), "");
        Digitar("52998224725\n");
        EXPECT_EQ(Campo("edtnome"), "MARIA");
        EXPECT_EQ(Campo("edtie"), "") << "a CPF has no state registration";
        EXPECT_EQ(Foco(), "edtcnpj_intermediario");

        // Another code, left without ENTER.
        Tecla(Qt::Key_Up);
        Tecla(Qt::Key_Up);
        Digitar(QString::number(empresa));
        Tecla(Qt::Key_Down);
        EXPECT_EQ(Campo("edtnome"), "TOMADOR LTDA");
        EXPECT_EQ(Campo("edtie"), "123");
        Digitar(QString::number(pessoa) + "\n");
        EXPECT_EQ(Campo("edtnome_intermediario"), "MARIA");
        EXPECT_EQ(Campo("edtnome"), "TOMADOR LTDA");
        EXPECT_EQ(Foco(), "edtoutrasinfos");
        Digitar("pedido 12\n1\n");
        Foto("editor-partes");
        Salvar();
    });
    const auto r = ler_nfse(dm.banco(), numero);
    ASSERT_TRUE(r);
    EXPECT_EQ(r->tomador_codigo, empresa);
    EXPECT_EQ(r->intermediario_codigo, pessoa);
    EXPECT_EQ(r->outras_infos, "PEDIDO 12");
}

TEST_F(Editor, NadaDigitadoSePerdeSemPergunta)
{
    const int numero = Rascunho(1, 2);
    Operador.Resposta = false;
    Editar(numero, [] {
        for (int i = 0; i < 25; ++i) // through all fields
            Tecla(Qt::Key_Tab);
        Tecla(Qt::Key_PageDown);
        Tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(Operador.Mensagens.join("|"), "") << "only looked at";
    for (const char *sair : {"ESC", "btcancela", "X"}) {
        SCOPED_TRACE(sair);
        Operador.Mensagens.clear();
        Editar(numero, [&] {
            Ir("edtdescricao");
            Digitar("Revisão");
            Tecla(Qt::Key_PageDown); // the change is in the line that is out of sight
            const auto tentar = [&] {
                if (*sair == 'E')
                    Tecla(Qt::Key_Escape);
                else if (*sair == 'X')
                    QApplication::activeModalWidget()->close();
                else
                    Clicar(sair);
            };
            tentar();
            EXPECT_EQ(Operador.Mensagens.size(), 1);
            ASSERT_TRUE(QApplication::activeModalWidget());
            Operador.Resposta = true;
            tentar();
            Operador.Resposta = false;
        });
        EXPECT_EQ(Linha(numero).descricao, "POLIMENTO");
    }
}

TEST_F(Editor, NumeroReservadoEDoRascunho)
{
    Reservar(true);
    definir_proximo_dps(dm.banco(), 41);
    const int numero = Editar(0, [] {
        EXPECT_EQ(Campo("edtnumero"), "41");
        while (Foco() != "edtcodigo_serv")
            Tecla(Qt::Key_Down);
        NaJanelaSeguinte([] { Tecla(Qt::Key_Return); });
        Tecla(Qt::Key_Return); // the search takes and gives back the focus
        EXPECT_EQ(Campo("edtnumero"), "41");
        Salvar();
    });
    Editar(numero, [] {
        EXPECT_EQ(Foco(), "edtdtemissao");
        Salvar();
    });
    EXPECT_EQ(ler_nfse(dm.banco(), numero)->documento_numero, "41");

    Editar(numero, [] {
        Tecla(Qt::Key_F2);
        EXPECT_EQ(Campo("edtnumero"), "");
        Salvar();
    });
    EXPECT_EQ(Operador.Mensagens, QStringList("O número da NFSe em edição será reiniciada ?!"));
    EXPECT_EQ(ler_nfse(dm.banco(), numero)->documento_numero, "42");
}

// A draft from sales: several lines, with values that no operator typed.
TEST_F(Editor, SoOQueFoiDigitadoMuda)
{
    TRascunho r;
    std::vector<TRascunho_linha> linhas(2);
    linhas[0].codigo = linhas[1].codigo = 1;
    linhas[0].descricao = QString("Revisão ").repeated(15);
    linhas[0].valor_servico = 10000;
    linhas[0].DescontoIncondicionado = 100.0 / 3 / 100; // 33,33
    linhas[1].descricao = "Pneus";
    linhas[1].valor_servico = 100.0 / 3;
    linhas[1].qtde = 3;
    gravar_nfse(dm.banco(), r, linhas);

    Editar(r.numero, [] {
        EXPECT_EQ(Campo("edtvldescontoincond"), "33,33");
        while (Foco() != "edtcodigo_serv")
            Tecla(Qt::Key_Down);
        Tecla(Qt::Key_Return); // the service it has already: its register must not undo the price
        EXPECT_EQ(Campo("edttotal"), "10.000,00");
        Foto("editor-vendas");
        Tecla(Qt::Key_PageDown);
        EXPECT_EQ(Campo("edttotal"), "100,00");
        Digitar("6\n");
        Salvar();
    });
    EXPECT_EQ(Operador.Mensagens.join("|").toStdString(), "");
    const auto depois = listar_nfse1(dm.banco(), r.numero);
    ASSERT_EQ(depois.size(), 2U);
    EXPECT_EQ(depois[0].descricao, linhas[0].descricao);
    EXPECT_EQ(depois[0].DescontoIncondicionado, linhas[0].DescontoIncondicionado);
    EXPECT_EQ(depois[0].valor_servico, 10000);
    EXPECT_EQ(depois[1].valor_servico, linhas[1].valor_servico);
    EXPECT_EQ(depois[1].qtde, 6);
    EXPECT_EQ(ler_nfse(dm.banco(), r.numero)->valorservicos, 10200);
}

TEST_F(Editor, OutroServicoSemEnterMostraONovoValorAntesDeSalvar)
{
    TServico_cadastro outro = ler_servico(dm.banco(), 1).value();
    outro.codigo = 0;
    outro.valor = 250;
    gravar_servico(dm.banco(), outro);
    const int numero = Rascunho();
    dm.banco().Executar("update nfse1 set valor_servico=150"); // the register's
    Operador.Resposta = false;
    Editar(numero, [&] {
        Ir("edtcodigo_serv");
        Digitar("2");
        Salvar();
        EXPECT_TRUE(Operador.Mensagens.join("|").contains("R$ 250,00"));
        EXPECT_EQ(Linha(numero).valor_servico, 150);
        if (QApplication::activeModalWidget())
            Salvar();
    });
    EXPECT_EQ(Linha(numero).valor_servico, 250);
}

// The wrong service of a sale is corrected; the customer owes the same.
TEST_F(Editor, OutroServicoTrocaSoOQueEraDoAnterior)
{
    const TServico_cadastro primeiro = ler_servico(dm.banco(), 1).value();
    TServico_cadastro segundo;
    segundo.descricao = "SUPORTE";
    segundo.valor = 70;
    segundo.aliquota = 3;
    gravar_servico(dm.banco(), segundo);
    for (const bool da_venda : {true, false}) {
        SCOPED_TRACE(da_venda);
        const int numero = Rascunho(1, 1, da_venda ? "POLIMENTO" : primeiro.descricao);
        if (!da_venda)
            dm.banco().Executar("update nfse1 set valor_servico=? where numero=?", {primeiro.valor, numero});
        Editar(numero, [] {
            Ir("edtcodigo_serv");
            Digitar("2\n");
            Salvar();
        });
        EXPECT_EQ(Linha(numero).valor_servico, da_venda ? 800 : 70);
        EXPECT_EQ(Linha(numero).descricao, da_venda ? "POLIMENTO" : "SUPORTE");
        EXPECT_EQ(Linha(numero).aliquota, 3);
    }
}

TEST_F(Editor, ValorDigitadoOuColadoTemUmaSoLeitura)
{
    struct TCaso {
        QString texto;
        const char *lido; // null: refused
        bool digitavel = true;
    };
    Editar(Rascunho(), [&] {
        for (const TCaso &c : {
                 TCaso{"1.234,56", "1.234,56"},
                 {"1234.56", "1.234,56"},
                 {"1234,56", "1.234,56"},
                 {"12.50", "12,50"},
                 {"0.500", "0,50"},
                 {"1234.567", "1.234,567"},
                 {"1.234.567", "1.234.567,00"},
                 {",5", "0,50"},
                 {" R$\u00a01 234.567,80\n", nullptr, false},
                 {" R$\u00a01.234.567.890,12\n", "1.234.567.890,12", false},
                 {"1 500", "1.500,00"},
                 {"1.500", nullptr},
                 {"1,234.56", nullptr},
                 {"12.5,00", nullptr},
                 {"1.23.456", nullptr},
                 {"1,2,3", nullptr},
                 {".", nullptr},
                 {"123456789012345678", nullptr},
                 {"-5", nullptr, false},
                 {"12a3", nullptr, false},
                 {"12\n34", nullptr, false},
             }) {
            for (const auto entrar : {Colar, Digitar}) {
                if (entrar == Digitar && !c.digitavel)
                    continue;
                SCOPED_TRACE(c.texto.toStdString() + (entrar == Colar ? " pasted" : " typed"));
                Operador.Mensagens.clear();
                Ir("edtvalor");
                entrar(c.texto);
                Tecla(Qt::Key_Return);
                EXPECT_EQ(Campo("edtvalor"), c.lido ? QString(c.lido) : c.texto);
                EXPECT_EQ(Foco(), c.lido ? "edtdescontopincond" : "edtvalor");
                EXPECT_EQ(Operador.Mensagens.filter("vírgula antes dos decimais").size(), c.lido ? 0 : 1);
            }
        }
        Tecla(Qt::Key_Escape);
    });
}

// A click puts the cursor into the amount that stands there: what is typed then must not join its figures.
TEST_F(Editor, CliqueNumValorDeixaTrocaloPorInteiro)
{
    const int numero = Rascunho();
    Editar(numero, [] {
        for (const char *campo : {"edtqtde", "edtvalor", "edtdescontopincond", "edtdescontopcond", "edtaliq"}) {
            SCOPED_TRACE(campo);
            Clicar(campo);
            Digitar("5");
            EXPECT_EQ(Campo(campo), "5");
            Tecla(Qt::Key_Tab);
            Clicar(campo);
            Clicar(campo);
            Digitar("7");
            EXPECT_EQ(Campo(campo), "7");
        }
        Clicar("edtvalor");
        Tecla(Qt::Key_Home); // who places the cursor means it
        Digitar("1");
        EXPECT_EQ(Campo("edtvalor"), "17,00");
        Salvar();
    });
    EXPECT_EQ(Linha(numero).valor_servico, 17);
    EXPECT_EQ(Linha(numero).qtde, 7);
}

TEST_F(Editor, ValorRecusadoPrendeOFocoENadaEGravado)
{
    const int numero = Rascunho(1, 2);
    const auto antes = listar_nfse1(dm.banco(), numero);
    const std::vector<std::function<void()>> saidas = {
        [] { Tecla(Qt::Key_Tab); },  [] { Tecla(Qt::Key_Up); },   [] { Tecla(Qt::Key_PageDown); }, Salvar,
        [] { Clicar("edtcodnbs"); }, [] { Clicar("btsalvanf"); },
    };
    Editar(numero, [&] {
        for (const char *campo : {"edtqtde", "edtvalor", "edtdescontopincond", "edtdescontopcond", "edtaliq"}) {
            Ir(campo);
            Digitar("1.500");
            for (std::size_t i = 0; i < saidas.size(); ++i) {
                SCOPED_TRACE(std::string(campo) + " " + std::to_string(i));
                Operador.Mensagens.clear();
                saidas[i]();
                ASSERT_TRUE(QApplication::activeModalWidget());
                EXPECT_EQ(Operador.Mensagens.size(), 1);
                EXPECT_EQ(Foco(), campo);
                EXPECT_EQ(Campo(campo), "1.500");
            }
            Digitar("1");
        }
        Digitar(".500");
        Operador.Mensagens.clear();
        Clicar("btcancela");
    });
    EXPECT_EQ(Operador.Mensagens.join("|"), "Sair sem salvar o que foi alterado ?") << "no word about the amount";
    EXPECT_EQ(listar_nfse1(dm.banco(), numero), antes);

    Editar(numero, [] {
        Ir("edtvalor");
        Digitar("1.234,56");
        Salvar();
    });
    EXPECT_EQ(Linha(numero).valor_servico, 1234.56);
}

TEST_F(Editor, GravaOQueATelaMostra)
{
    const int numero = Rascunho();
    Editar(numero, [&] {
        Ir("edtcidade");
        Digitar("Campinas\nRJ\n\n");
        Salvar();
        EXPECT_EQ(Operador.Mensagens.join("|"), "A cidade \"CAMPINAS\" não existe em \"RJ\". Confira o nome e a UF.");
        EXPECT_EQ(Foco(), "edtcidade");
        Operador.Mensagens.clear();
        Digitar("São Paulo\nSP\n");

        Ir("edtqtde");
        Digitar("0");
        Salvar();
        EXPECT_EQ(Operador.Mensagens, QStringList("A quantidade deve ser maior que zero."));
        Digitar("2");

        Ir("edtdtemissao");
        Tecla(Qt::Key_Home);
        Digitar("3102"); // over the date that is there
        EXPECT_EQ(Campo("edtdtemissao"), "31/02/2026");
        Salvar();
        EXPECT_EQ(Operador.Mensagens.size(), 2);
        Tecla(Qt::Key_Home);
        Digitar("28/04");
        Salvar();
    });
    EXPECT_EQ(Linha(numero).idcidade, "3550308");
    EXPECT_EQ(Linha(numero).qtde, 2);
    EXPECT_EQ(ler_nfse(dm.banco(), numero)->data_emissao, QDate(2026, 4, 28));
}

TEST_F(Editor, DescricaoLongaFicaInteira)
{
    const QString longa = QString("TROCA DE PEÇAS ").repeated(100);
    const int numero = Rascunho(1, 1, longa);
    const QString infos = QString("X").repeated(300); // of a cloned invoice: more than can be typed
    dm.banco().Executar("update nfse set outras_infos=?", {infos});
    Editar(numero, [] {
        Ir("edtoutrasinfos");
        Tecla(Qt::Key_Home);
        Tecla(Qt::Key_Delete);
        Ir("edtdescricao");
        Tecla(Qt::Key_Home);
        Colar("um\r\ndois\n");
        Digitar("e ");
        Salvar();
    });
    EXPECT_EQ(Linha(numero).descricao, "UM;DOIS;E " + longa.trimmed());
    EXPECT_EQ(ler_nfse(dm.banco(), numero)->outras_infos, infos.mid(1));
    EXPECT_EQ(Operador.Mensagens.join("|"), "");

    Editar(numero, [] {
        Ir("edtdescricao");
        Colar(QString("A").repeated(2001));
        Salvar();
    });
    EXPECT_EQ(Linha(numero).descricao.size(), 2000);
    EXPECT_EQ(Operador.Mensagens.filter("até 2000 caracteres").size(), 1);

    // A line break takes two characters of the DPS.
    Editar(numero, [&] {
        Ir("edtdescricao");
        Colar("A\n" + QString("B").repeated(1998));
        Tecla(Qt::Key_S, Qt::AltModifier);
        EXPECT_EQ(Operador.Mensagens.filter("passa em 1 dos 2000").size(), 1);
        Tecla(Qt::Key_Backspace);
        Salvar();
    });
    EXPECT_EQ(Linha(numero).descricao, "A;" + QString("B").repeated(1997));
}

TEST_F(Editor, DescricaoEmVariasLinhasTemAsTeclasDosOutrosCampos)
{
    const int numero = Rascunho(1, 2, QString("TROCA DE PEÇAS ").repeated(30));
    Editar(numero, [] {
        Ir("edtcodnbs");
        Tecla(Qt::Key_Down);
        EXPECT_EQ(Foco(), "edtdescricao");
        Tecla(Qt::Key_Down); // nothing was typed: the arrows pass over it
        EXPECT_EQ(Foco(), "edtcidade");
        Tecla(Qt::Key_Up);
        Tecla(Qt::Key_Home);
        Tecla(Qt::Key_Down); // into its second line
        EXPECT_EQ(Foco(), "edtdescricao");
        Tecla(Qt::Key_Up);
        Tecla(Qt::Key_Up);
        EXPECT_EQ(Foco(), "edtcodnbs");
        Tecla(Qt::Key_Tab);
        Digitar("óleo;filtro");
        Tecla(Qt::Key_Z, Qt::ControlModifier);
        Tecla(Qt::Key_Y, Qt::ControlModifier);
        Digitar("\n");
        EXPECT_EQ(Foco(), "edtcidade");
        Tecla(Qt::Key_Up);
        Tecla(Qt::Key_PageDown);
        Digitar("Graxa");
        EXPECT_EQ(Campo("edtdescricao"), "GRAXA");
        Salvar();
    });
    EXPECT_EQ(Linha(numero).descricao, "ÓLEO;FILTRO");
    EXPECT_EQ(Linha(numero, 1).descricao, "GRAXA");
}

TEST_F(Editor, LinhaSemServicoGuardaValorEDescricao)
{
    const int numero = Rascunho(0, 2);
    Editar(numero, [] {
        Ir("edtcidade");
        Digitar("Campinas");
        Ir("edtcodigo_serv");
        Digitar("1"); // neither code gets an ENTER
        Tecla(Qt::Key_PageDown);
        Digitar("1");
        Salvar();
    });
    for (const std::size_t i : {0U, 1U}) {
        EXPECT_EQ(Linha(numero, i).valor_servico, 800);
        EXPECT_EQ(Linha(numero, i).descricao, "POLIMENTO");
        EXPECT_EQ(Linha(numero, i).codigo_servico, "010201");
        EXPECT_EQ(Linha(numero, i).aliquota, 2);
    }
    EXPECT_EQ(Linha(numero).idcidade, "3509502");
}

TEST_F(Editor, BotaoDeBuscaAbreNoClienteDaNota)
{
    NovoCliente("ALFA LTDA", "");
    const QString beta = QString::number(NovoCliente("BETA LTDA", ""));
    Editar(0, [&] {
        for (const auto &[codigo, botao, nome] :
             {std::tuple{"edtcodigo", "buscacli", "edtnome"},
              {"edtcodigo_intermediario", "btbusca_intermediario", "edtnome_intermediario"}}) {
            Ir(codigo);
            Digitar(beta);
            NaJanelaSeguinte([] { Tecla(Qt::Key_Return); });
            QApplication::activeModalWidget()->findChild<QPushButton *>(botao)->click();
            Ativar();
            EXPECT_EQ(Campo(nome), "BETA LTDA");
        }
        Tecla(Qt::Key_Escape);
    });
}

TEST_F(Editor, RascunhoEmUsoOuEnviado)
{
    const int numero = nova_nfse(dm.banco());
    {
        TBanco outra(dm.banco().destino());
        const TBloqueio bloqueio(outra, TObjeto_bloqueio::Rascunho, numero);
        EXPECT_EQ(editar_nfse(Operador, nullptr, numero), 0);
        EXPECT_TRUE(Operador.Mensagens.last().startsWith("Esta nota está em uso por "));
    }
    excluir_nfse(dm.banco(), numero);
    EXPECT_EQ(editar_nfse(Operador, nullptr, numero), 0);
    EXPECT_TRUE(Operador.Mensagens.last().contains("não está mais na lista"));
}

TEST_F(Editor, BuscasPeloTeclado)
{
    NovoCliente("ALFA LTDA", "11.222.333/0001-81");
    const int beta = NovoCliente("BETA LTDA", "");
    const auto ate = [](const char *campo) {
        while (Foco() != campo)
            Tecla(Qt::Key_Tab);
    };
    // ENTER opens the search; the text is typed there and the row confirmed or not.
    const auto buscar = [](const QString &texto, int tecla = Qt::Key_Return) {
        NaJanelaSeguinte([=] {
            Digitar(texto);
            Tecla(tecla);
        });
        Tecla(Qt::Key_Return);
        Ativar();
    };
    const int numero = Editar(0, [&] {
        ate("edtcodigo");
        buscar("", Qt::Key_Escape);
        EXPECT_EQ(Foco(), "edtcodigo");
        buscar("beta");
        EXPECT_EQ(Campo("edtnome"), "BETA LTDA");
        // ENTER searches no intermediary, in neither of his fields; who wants one says so.
        EXPECT_EQ(Foco(), "edtcnpj_intermediario");
        Tecla(Qt::Key_Return);
        EXPECT_EQ(Foco(), "edtoutrasinfos");
        Ir("edtcodigo_intermediario");
        Tecla(Qt::Key_Return);
        EXPECT_EQ(Foco(), "edtcnpj_intermediario");
        for (const char *pedido : {"*", "0"}) {
            Digitar(pedido);
            NaJanelaSeguinte([] {
                EXPECT_TRUE(QApplication::activeModalWidget()->windowTitle().contains("Intermediário"));
                Tecla(Qt::Key_Escape);
            });
            Tecla(Qt::Key_Return);
            Ativar();
            EXPECT_EQ(Campo("edtcnpj_intermediario"), "");
        }
        ate("edtcodigo_serv");
        buscar("desenv");
        ate("edtcodnbs");
        Digitar("114091");
        buscar("");
        EXPECT_EQ(Campo("edtcodnbs"), "114091");
        EXPECT_EQ(Operador.Mensagens, QStringList("Código explicativo, inválido para emissão da NFSe!"));
        Digitar("115022000");
        buscar("");
        EXPECT_TRUE(Campo("edtdescnbs").contains("personalizados"));
        NaJanelaSeguinte([] { Digitar("curitiba\n"); });
        Tecla(Qt::Key_F4);
        EXPECT_EQ(Campo("edtcidade") + Campo("edtuf"), "CURITIBAPR");
        Salvar();
    });
    const auto r = ler_nfse(dm.banco(), numero);
    ASSERT_TRUE(r);
    EXPECT_EQ(r->tomador_codigo, beta);
    EXPECT_EQ(r->intermediario_codigo, 0);
    const auto linhas = listar_nfse1(dm.banco(), numero);
    EXPECT_EQ(linhas.at(0).codigo_nbs, "115022000");
    EXPECT_EQ(linhas.at(0).idcidade, "4106902");
}

// An answer that never came: the service is asked before the number is given up.
TEST_F(Editor, NumeroDeNotaEnviada)
{
    const TServicoNacional servico;
    PrepararEmpresa(dm, servico);
    const int numero = NovoRascunho(dm);
    const std::string perdida = R"({"forma":"nova","ordens":[{"operacao":"emissao","acao":"derrubar"},)"
                                R"({"operacao":"dps","acao":"derrubar","vezes":0}]})";
    servico.Controlar(perdida);
    EXPECT_EQ(TTransmissao(dm, dmnfse, Operador).transmitir(numero), 0);
    ASSERT_EQ(servico.Notas(), 1);
    const QString dps = ler_nfse(dm.banco(), numero)->documento_numero;
    Operador.Mensagens.clear();

    Editar(numero, [&] {
        Operador.Resposta = false;
        Tecla(Qt::Key_F2); // the service still does not answer
        Operador.Resposta = true;
        EXPECT_TRUE(Operador.Mensagens.last().contains("Reiniciar assim mesmo ?"));
        EXPECT_EQ(Campo("edtnumero"), dps);
        Tecla(Qt::Key_Escape);
    });

    servico.Controlar(R"({"ordens":[]})");
    Editar(numero, [] { Tecla(Qt::Key_F2); });
    EXPECT_TRUE(Operador.Mensagens.last().startsWith("A NFSe 1 já estava emitida"));
    EXPECT_FALSE(ler_nfse(dm.banco(), numero));
    EXPECT_TRUE(localizar_anfse(dm.banco(), 0, "1", dps)->enviada);

    // Another draft with the number of an issued invoice can get out of it.
    const int outro = NovoRascunho(dm, 99);
    dm.banco().Executar("update nfse set documento_numero=? where numero=?", {dps, outro});
    Operador.Mensagens.clear();
    Editar(outro, [] {
        Tecla(Qt::Key_F2);
        EXPECT_EQ(Campo("edtnumero"), "");
        Tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(Operador.Mensagens.size(), 3) << Operador.Mensagens.join("|").toStdString();
}

TEST_F(Editor, PelaJanelaPrincipal)
{
    dm.banco().Executar("update sistema set cnpj='11.222.333/0001-81', razao='PADARIA'");
    nova_nfse(dm.banco());
    Tfrmprinc principal(&Operador);
    Abrir(principal);
    ASSERT_TRUE(QTest::qWaitFor([&] { return principal.rascunho_atual() != 0; }));
    const int antigo = principal.rascunho_atual();
    NaProximaJanela([] {
        Ativar();
        while (Foco() != "edtcodigo_serv")
            Tecla(Qt::Key_Down);
        Digitar("1\n");
        Salvar();
    });
    Tecla(Qt::Key_Insert);
    {
        // Alt+S is still held down, and the main window has a button of that letter.
        QTimer vigia;
        QObject::connect(&vigia, &QTimer::timeout, &vigia, [] {
            if (QWidget *aberta = QApplication::activeModalWidget())
                ADD_FAILURE() << aberta->objectName().toStdString(), aberta->close();
        });
        vigia.start(20);
        principal.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&principal));
        QTest::simulateEvent(principal.focusWidget(), true, Qt::Key_S, Qt::AltModifier, "s", true);
        QTest::qWait(200);
    }
    const int novo = principal.rascunho_atual();
    EXPECT_GT(novo, antigo) << "the list goes to the new draft";
    principal.activateWindow();
    Fotografar(principal, "principal-nova");

    NaProximaJanela([] {
        Ativar();
        EXPECT_EQ(Campo("edtdescricao"), "DESENVOLVIMENTO DE PROGRAMAS");
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_Return);
    EXPECT_EQ(principal.rascunho_atual(), novo);
}

TEST_F(Editor, AtividadesDaEmpresa)
{
    TPastaTemporaria arquivos;
    arquivos.Gravar("empresa.json",
                    R"({"status":"OK","nome":"PADARIA","atividade_principal":[{"code":"10.91-1-02",)"
                    R"("text":"Padaria"}],"atividades_secundarias":[{"code":"47.21-1-02","text":"Pão"}]})");
    const auto servidor = IniciarServidor(arquivos);
    dm.banco().Executar("update sistema set cnpj='11.222.333/0001-81'");
    dm.banco().Executar("update confignf set endereco_cnpj=?",
                        {QString("http://127.0.0.1:%1/arquivo/empresa.json").arg(servidor->Porta())});
    Editar(0, [] {
        auto *lista = QApplication::activeModalWidget()->findChild<QComboBox *>("cbcnae");
        EXPECT_TRUE(QTest::qWaitFor([&] { return lista->count() == 2; }));
        EXPECT_EQ(lista->itemText(1), "47.21-1-02 - Pão");
        EXPECT_EQ(lista->currentText(), "");
        Tecla(Qt::Key_Escape);
    });
}

// With the connection goes the lock: what another workstation did meanwhile is not written over.
TEST(EditorEmRede, ConexaoPerdidaDuranteAEdicao)
{
    TPostgres servidor;
    TPastaTemporaria pasta;
    Tdm dm(QString::fromStdString(pasta.Caminho()));
    TPath path = dm.ler_path();
    path.banco_servidor = QString::fromStdString(servidor.Servidor);
    path.banco_porta = servidor.Porta;
    path.banco_nome = QString::fromStdString(servidor.Banco);
    path.banco_usuario = QString::fromStdString(servidor.Usuario);
    dm.gravar_path(path);
    dm.segredos.gravar(TSegredos::Banco, QString::fromStdString(servidor.Senha));
    dm.AbrirBanco();
    Tdmnfse dmnfse(std::make_unique<TNFSeXDANFSeRL>());
    TOperadorTeste operador;

    for (const bool mudou : {false, true}) {
        SCOPED_TRACE(mudou);
        const int numero = nova_nfse(dm.banco());
        TEdicao edicao(dm, dmnfse, operador);
        ASSERT_TRUE(edicao.abrir(numero));
        edicao.rascunho.outras_infos = "DIGITADO";
        servidor.Parar();
        EXPECT_THROW(edicao.salvar(), EBancoDados);
        servidor.Iniciar();
        if (mudou)
            TBanco(dm.banco().destino()).Executar("update nfse set documento_numero='9' where numero=?", {numero});
        if (mudou)
            EXPECT_THROW(edicao.salvar(), EBancoDados);
        else
            EXPECT_NO_THROW(edicao.salvar());
        EXPECT_EQ(ler_nfse(dm.banco(), numero)->outras_infos, mudou ? "" : "DIGITADO");
    }
}

int main(int argc, char **argv)
{
    ::testing::InitGoogleTest(&argc, argv);
    QApplication programa(argc, argv);
    return RUN_ALL_TESTS();
}

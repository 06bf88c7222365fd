#include "app/dados/Vendas.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"
#include "app/screens/vendas/Vendas.Acoes.h"
#include "app/screens/vendas/Vendas.Janela.h"
#include "app/screens/vendas/Vendas.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Teclado.h"

#include <QTableView>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace {

// A shop that sells services: customer 1 is whoever gives no name.
class Vendas : public ::testing::Test {
protected:
    Vendas() : modulo(QString::fromStdString(Pasta.Caminho())), Hoje(QDate::currentDate())
    {
        definir_dm(&modulo);
        modulo.AbrirBanco();
        Banco().Executar("update sistema set idcidade='4106902'");
        int proximo = 0;
        for (const char *nome : {"CONSUMIDOR", "PADARIA SÃO JOSÉ LTDA", "OFICINA MECÂNICA DO ZÉ"}) {
            TCliente cliente;
            cliente.codigo = ++proximo;
            cliente.nome = nome;
            inserir_cliente(Banco(), cliente);
        }
        for (const char *nome : {"ANA LÚCIA", "BRUNO"})
            Banco().Executar("insert into funcion (nome) values (?)", {nome});
        for (const auto &[descricao, codigo] :
             {std::pair{"TROCA DE ÓLEO", "140101"}, {"ALINHAMENTO", "140101"}, {"GUINCHO", "141401"}}) {
            TServico_cadastro servico;
            servico.descricao = descricao;
            servico.codigo_servico = codigo;
            servico.codigo_nbs = "120013100";
            servico.codtribmun = "001";
            servico.cnae = "4520001";
            servico.aliquota = 5;
            gravar_servico(Banco(), servico);
        }
        Banco().Executar("insert into os (numero,id1,id2,id5) values (77,'ABC1D23','FUSCA 1974','81000')");
        Vender(10, 2, 77, 150, 10, 140,
               {{"1", "TROCA DE ÓLEO COM FILTRO", 100, 10, 1}, {"2", "ALINHAMENTO", 25, 0, 2}});
        Vender(11, 1, 0, 80, 0, 80, {{"99", "POLIMENTO", 80, 0, 1}, {"", "RECADO", 0, 0, 0}});
        Vender(12, 3, 0, 0, 0, 0, {});
        // The discount is on the whole sale, and no line tells of it.
        Vender(13, 3, 0, 100, 10, 90, {{"1", "TROCA DE ÓLEO", 33.33, 0, 1}, {"2", "ALINHAMENTO", 66.67, 0, 1}});
    }

    struct TVendido {
        const char *codigo, *descricao;
        double valor, desconto, qtde;
    };
    void Vender(int numero, int cliente, int os, double servicos, double desconto, double total,
                const std::vector<TVendido> &vendidos)
    {
        Banco().Executar("insert into cupom (numero,osnumero,data,hora,codigo,servicos,desconto,total,atendente,"
                         "vendedor,marca) values (?,?,?,?,?,?,?,?,?,?,false)",
                         {numero, os, numero == 12 ? Hoje.addYears(-1) : Hoje, QTime(9, numero), cliente, servicos,
                          desconto, total, 1, 1 + numero % 2});
        for (const TVendido &v : vendidos)
            Banco().Executar("insert into cupom3 (numero,codigo,descricao,valor,desconto,vlliquido,qtde) "
                             "values (?,?,?,?,?,?,?)",
                             {numero, v.codigo, v.descricao, v.valor, v.desconto, v.valor - v.desconto, v.qtde});
    }

    // A draft with one line of 10,00.
    int Rascunho()
    {
        TRascunho rascunho;
        rascunho.serie = "1";
        rascunho.documento_numero = "5";
        rascunho.tomador_codigo = 3;
        rascunho.outras_infos = "Pedido 9";
        std::vector<TRascunho_linha> linhas(1);
        linhas[0].descricao = "ANTIGA";
        linhas[0].valor_servico = 10;
        gravar_nfse(Banco(), rascunho, linhas);
        return rascunho.numero;
    }

    TBanco &Banco() { return modulo.banco(); }

    TPastaTemporaria Pasta;
    Tdm modulo;
    TOperadorTeste Operador;
    QDate Hoje;
};

} // namespace

TEST_F(Vendas, ConvertemOsServicosComoAConfiguracaoManda)
{
    struct TCaso {
        std::string nome;
        int venda;
        const char *config; // switched on
        std::vector<std::string> descricoes;
        std::vector<double> brutos, liquidos;
        double total_liquido;
    };
    for (const TCaso &c : {
             TCaso{"cada linha", 10, "", {"TROCA DE ÓLEO COM FILTRO", "ALINHAMENTO"}, {100, 50}, {90, 50}, 140},
             TCaso{"no primeiro", 10, "nfse_juntarserv_primeiroitem", {"TROCA DE ÓLEO COM FILTRO"}, {150}, {140}, 140},
             TCaso{"no configurado", 10, "nfse_juntarserv_preconfig", {"SERVIÇOS DE OFICINA"}, {150}, {140}, 140},
             TCaso{"desconto só nos produtos",
                   10,
                   "desconto_so_prodos",
                   {"TROCA DE ÓLEO COM FILTRO", "ALINHAMENTO"},
                   {100, 50},
                   {100, 50},
                   150},
             TCaso{"desconto da venda", 13, "", {"TROCA DE ÓLEO", "ALINHAMENTO"}, {33.33, 66.67}, {30, 60}, 90},
             TCaso{"desconto da venda, no primeiro",
                   13,
                   "nfse_juntarserv_primeiroitem",
                   {"TROCA DE ÓLEO"},
                   {100},
                   {90},
                   90},
         }) {
        SCOPED_TRACE(c.nome);
        Banco().Executar("update confignf set nfse_juntarserv_primeiroitem=false,nfse_juntarserv_preconfig=false,"
                         "desconto_so_prodos=false,nfse_codigoserv_preconfig='2',nfse_codigo_servico_preconfig="
                         "'140101',nfse_descricao_preconfig='SERVIÇOS DE OFICINA'");
        if (*c.config)
            Banco().Executar("update confignf set " + QString(c.config) + "=true");
        const int numero = carregar_venda(Banco(), Operador, c.venda, 0);
        const std::vector<TRascunho_linha> linhas = listar_nfse1(Banco(), numero);
        ASSERT_EQ(linhas.size(), c.descricoes.size());
        for (std::size_t i = 0; i < linhas.size(); ++i) {
            EXPECT_EQ(linhas[i].descricao.toStdString(), c.descricoes[i]);
            EXPECT_DOUBLE_EQ(linhas[i].vl_total(), c.brutos[i]);
            EXPECT_DOUBLE_EQ(linhas[i].vl_liquido_total(), c.liquidos[i]);
            EXPECT_EQ(linhas[i].codigo_servico.left(4), "1401");
            EXPECT_DOUBLE_EQ(linhas[i].aliquota, 5);
            EXPECT_EQ(linhas[i].idcidade, "4106902");
        }
        EXPECT_DOUBLE_EQ(ler_nfse(Banco(), numero)->ValorLiquidoNfse, c.total_liquido);
    }
    EXPECT_TRUE(Operador.Mensagens.empty());
}

TEST_F(Vendas, ComOTecladoAVendaEscolhidaTrocaOsServicosDaNota)
{
    const int rascunho = Rascunho();
    Banco().Executar("update cupom set chave_compra='X' where numero in (11,12)");
    Operador.Escolha = TEscolha::Segunda;
    Tfrmbuscareceita janela(Operador, nullptr, rascunho);
    Abrir(janela);
    const auto lista = [&] {
        std::vector<int> numeros;
        for (int linha = 0; linha < janela.dbgridcupom->model()->rowCount(); ++linha)
            numeros.push_back(janela.dbgridcupom->model()->index(linha, 0).data().toInt());
        return numeros;
    };
    EXPECT_THAT(lista(), ElementsAre(10, 11, 12, 13));
    EXPECT_EQ(janela.dbgridcupom->currentIndex().row(), 3);
    const auto cor = [&](int linha) { // of the sale, beside its text
        const QRect lugar = janela.dbgridcupom->visualRect(janela.dbgridcupom->model()->index(linha, 5));
        return janela.dbgridcupom->viewport()->grab().toImage().pixelColor(lugar.right() - 3, lugar.center().y());
    };
    Tecla(Qt::Key_Space);
    EXPECT_TRUE(ler_venda(Banco(), 13)->marca);
    Tecla(Qt::Key_Up);
    EXPECT_EQ(cor(3), QColor(0x87, 0xce, 0xeb)) << "marked";
    EXPECT_EQ(cor(1), QColor(255, 140, 0)) << "with a fiscal document";
    EXPECT_EQ(cor(2), QColor(255, 140, 0)) << "also while it is selected";
    EXPECT_GT(cor(0).lightness(), 240);
    Fotografar(janela, "vendas");
    Tecla(Qt::Key_F3);
    EXPECT_FALSE(ler_venda(Banco(), 13)->marca);

    // Period, customer and seller; what is not found is said and cleared.
    janela.edtdti->setFocus();
    Tecla(Qt::Key_Up);
    Tecla(Qt::Key_Up);
    EXPECT_EQ(janela.edtdti->text(), QDate(Hoje.year(), Hoje.month(), 1).toString("dd/MM/yyyy"));
    Digitar("999\n");
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "O cliente solicitado não foi encontrado !");
    EXPECT_TRUE(janela.edtcodigo->text().isEmpty());
    NaProximaJanela([] { Tecla(Qt::Key_Escape); });
    Digitar("0\n");
    EXPECT_EQ(Operador.Mensagens.size(), 1);
    EXPECT_EQ(janela.focusWidget(), janela.edtcodigo);
    NaProximaJanela([] { Digitar("padaria\n"); });
    Digitar("0\n");
    EXPECT_EQ(janela.edtnome->text().toStdString(), "PADARIA SÃO JOSÉ LTDA");
    Digitar("9\n");
    EXPECT_EQ(Operador.Mensagens.value(1).toStdString(), "O atendente solicitado não foi encontrado !");
    Digitar("\n1\n");
    EXPECT_EQ(janela.edtnomevendedor->text().toStdString(), "ANA LÚCIA");
    Tecla(Qt::Key_Return);
    EXPECT_THAT(lista(), ElementsAre(10));
    Fotografar(janela, "vendas-filtradas");

    Operador.Mensagens.clear();
    Tecla(Qt::Key_Return);
    EXPECT_FALSE(janela.isVisible());
    EXPECT_THAT(Operador.Mensagens.value(0).toStdString(), HasSubstr("já tem serviços"));
    EXPECT_EQ(janela.carregado(), rascunho);
    const auto nota = ler_nfse(Banco(), rascunho);
    EXPECT_EQ(nota->tomador_codigo, 2);
    EXPECT_EQ(nota->documento_numero, "5"); // still the number that it took
    EXPECT_EQ(nota->outras_infos.toStdString(), "Veículo: FUSCA 1974  Placa: ABC1D23  KM: 81000");
    EXPECT_DOUBLE_EQ(nota->valorservicos, 150);
    EXPECT_EQ(listar_nfse1(Banco(), rascunho).size(), 2u);
}

TEST_F(Vendas, PerguntaTemTresRespostasESoUmaTroca)
{
    struct TCaso {
        int tecla;
        std::size_t novas;
        bool trocada;
    };
    for (const TCaso &c : {TCaso{Qt::Key_Return, 1, false}, {Qt::Key_Escape, 0, false}, {Qt::Key_F2, 0, true}}) {
        SCOPED_TRACE(c.tecla);
        const int rascunho = Rascunho();
        const std::size_t antes = listar_nfse(Banco()).size();
        Tfrmbuscareceita janela(operador_tela(), nullptr, rascunho);
        Abrir(janela);
        NaProximaJanela([&] {
            Fotografar(*QApplication::activeModalWidget(), "vendas-pergunta");
            Tecla(c.tecla);
        });
        Tecla(Qt::Key_Return);
        EXPECT_EQ(listar_nfse(Banco()).size(), antes + c.novas);
        EXPECT_EQ(listar_nfse1(Banco(), rascunho).front().descricao != "ANTIGA", c.trocada);
        EXPECT_EQ(janela.isVisible(), c.tecla == Qt::Key_Escape);
        EXPECT_EQ(janela.carregado(), c.trocada ? rascunho : c.novas ? listar_nfse(Banco()).back().numero : 0);
    }
}

TEST_F(Vendas, RestoDoDescontoVaiParaUmaLinhaComValor)
{
    Vender(20, 2, 0, 30, 10, 20,
           {{"1", "A", 10, 0, 1}, {"1", "B", 10, 0, 1}, {"1", "C", 10, 0, 1}, {"1", "BRINDE", 0, 0, 1}});
    Tfrmbuscareceita janela(Operador, nullptr, 0);
    Abrir(janela);
    Tecla(Qt::Key_Return);
    ASSERT_NE(janela.carregado(), 0);
    EXPECT_DOUBLE_EQ(ler_nfse(Banco(), janela.carregado())->ValorLiquidoNfse, 20);
}

TEST_F(Vendas, ServicosDeCodigosDiferentesViramUmaNotaCadaUm)
{
    // 4 differs from 1 in the NBS alone, 5 in the municipal code alone.
    Banco().Executar("insert into servicos (codigo,codigo_servico,codigo_nbs,codtribmun) values "
                     "(4,'140101','120013200','001'),(5,'140101','120013100','002')");
    Vender(20, 2, 77, 70, 10, 60,
           {{"1", "ÓLEO", 10, 0, 1},
            {"3", "GUINCHO", 10, 0, 1},
            {"2", "ALINHAMENTO", 10, 0, 1},
            {"4", "MOTO", 10, 0, 1},
            {"5", "FROTA", 10, 0, 1},
            {"98", "CERA", 10, 0, 1},
            {"99", "POLIMENTO", 10, 0, 1}});
    const int rascunho = Rascunho();
    Operador.Escolha = TEscolha::Segunda;

    Banco().Executar("create trigger falha before insert on nfse1 when new.descricao='POLIMENTO' "
                     "begin select raise(abort,'disco com defeito'); end");
    EXPECT_THROW(carregar_venda(Banco(), Operador, 20, rascunho), EBancoDados);
    EXPECT_EQ(listar_nfse(Banco()).size(), 1u) << "all drafts or none";
    EXPECT_EQ(listar_nfse1(Banco(), rascunho).front().descricao, "ANTIGA");
    Banco().Executar("drop trigger falha");

    Tfrmbuscareceita janela(Operador, nullptr, rascunho);
    Abrir(janela);
    Tecla(Qt::Key_Return);
    EXPECT_EQ(janela.carregado(), rascunho);
    std::vector<std::string> notas;
    double soma = 0;
    for (const TRascunho &nota : listar_nfse(Banco())) {
        QStringList descricoes;
        for (const TRascunho_linha &linha : listar_nfse1(Banco(), nota.numero))
            descricoes << linha.descricao;
        notas.push_back(descricoes.join('+').toStdString());
        soma += nota.ValorLiquidoNfse;
        EXPECT_NEAR(nota.ValorLiquidoNfse, nota.valorservicos * 6 / 7, 0.02);
        EXPECT_EQ(nota.tomador_codigo, 2);
        EXPECT_THAT(nota.outras_infos.toStdString(), HasSubstr("ABC1D23"));
    }
    EXPECT_THAT(notas, ElementsAre("ÓLEO+ALINHAMENTO", "GUINCHO", "MOTO", "FROTA", "CERA", "POLIMENTO"));
    EXPECT_NEAR(soma, 60, 0.001);
    EXPECT_THAT(Operador.Mensagens.join("|").toStdString(), HasSubstr("dividida em 6 notas"));

    // Who gives no name leaves the draft's taker, in all that the sale becomes.
    Vender(21, 1, 0, 20, 0, 20, {{"1", "ÓLEO", 10, 0, 1}, {"3", "GUINCHO", 10, 0, 1}});
    carregar_venda(Banco(), Operador, 21, Rascunho());
    const std::vector<TRascunho> todas = listar_nfse(Banco());
    for (std::size_t i = todas.size() - 2; i < todas.size(); ++i)
        EXPECT_EQ(todas[i].tomador_codigo, 3);
}

TEST_F(Vendas, ServicoSemCadastroFicaVazioEEAvisado)
{
    const int rascunho = Rascunho();
    Operador.Escolha = TEscolha::Segunda;
    ASSERT_EQ(carregar_venda(Banco(), Operador, 11, rascunho), rascunho);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("99 - POLIMENTO"));
    const std::vector<TRascunho_linha> linhas = listar_nfse1(Banco(), rascunho);
    ASSERT_EQ(linhas.size(), 1u); // a line without a code is no service
    EXPECT_EQ(linhas[0].descricao, "POLIMENTO");
    EXPECT_EQ(linhas[0].codigo_servico + linhas[0].codigo_nbs + linhas[0].cnae, "");
    EXPECT_EQ(linhas[0].aliquota, 0);
    // A sale without a name leaves the taker, one without an order the other information.
    EXPECT_EQ(ler_nfse(Banco(), rascunho)->tomador_codigo, 3);
    EXPECT_EQ(ler_nfse(Banco(), rascunho)->outras_infos, "Pedido 9");
}

TEST_F(Vendas, QuandoNaoDaCertoANotaFicaComoEstava)
{
    const int rascunho = Rascunho();
    Operador.Escolha = TEscolha::Segunda;
    const auto nota = ler_nfse(Banco(), rascunho);
    const auto linhas = listar_nfse1(Banco(), rascunho);
    const auto conferir = [&](const std::string &caso) {
        SCOPED_TRACE(caso);
        EXPECT_EQ(ler_nfse(Banco(), rascunho), nota);
        EXPECT_EQ(listar_nfse1(Banco(), rascunho), linhas);
        EXPECT_EQ(listar_nfse(Banco()).size(), 1u);
    };

    EXPECT_EQ(carregar_venda(Banco(), Operador, 12, rascunho), 0);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("não tem serviços"));
    conferir("venda sem serviços");

    TNota_arquivada enviada;
    gravar_anfse(Banco(), enviada);
    TEnvio envio = envio_da_anfse(Banco(), enviada, rascunho);
    inserir_envio(Banco(), envio);
    Operador.Resposta = false;
    EXPECT_EQ(carregar_venda(Banco(), Operador, 10, rascunho), 0);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("Ainda não se sabe"));
    conferir("nota em dúvida");
    excluir_envios(Banco(), {envio});

    {
        const TBloqueio outra(Banco(), TObjeto_bloqueio::Rascunho, rascunho);
        EXPECT_EQ(carregar_venda(Banco(), Operador, 10, rascunho), 0);
        EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("em uso"));
        conferir("em uso");
    }

    // The second line fails, after the old ones were deleted and the first was written.
    Banco().Executar("create trigger falha before insert on nfse1 when new.descricao='ALINHAMENTO' "
                     "begin select raise(abort,'disco com defeito'); end");
    Tfrmbuscareceita janela(Operador, nullptr, rascunho);
    Abrir(janela);
    std::string mensagem;
    NaProximaJanela([&] {
        mensagem = QApplication::activeModalWidget()->objectName().toStdString();
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_Return);
    EXPECT_THAT(mensagem, HasSubstr("alerta"));
    EXPECT_TRUE(janela.isVisible());
    conferir("falha no meio");
    Operador.Escolha = TEscolha::Primeira; // the same with a new draft
    EXPECT_ANY_THROW(carregar_venda(Banco(), Operador, 10, rascunho));
    conferir("falha no meio de uma nota nova");
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(janela.carregado(), 0);

    excluir_nfse(Banco(), rascunho);
    EXPECT_EQ(carregar_venda(Banco(), Operador, 10, rascunho), 0);
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("não está mais na lista"));
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

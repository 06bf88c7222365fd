// Opening the manager on 100,000 archived invoices, filtering and searching there, beside the bare statements.

#include "app/dados/Banco.h"
#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/gerenciador/Gerenciador.Janela.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QSqlQuery>
#include <QTableView>
#include <benchmark/benchmark.h>
#include <iostream>

namespace {

constexpr int Notas = 100000, Clientes = 5000;

void encher(TBanco &banco)
{
    TTransacao transacao(banco);
    constexpr int PorVez = 1000;
    const auto inserir = [&](const QString &inicio, int quantos, const std::function<QVariantList(int)> &linha) {
        for (int i = 1; i <= quantos; i += PorVez) {
            QVariantList valores;
            for (int n = i; n < i + PorVez; ++n)
                valores << linha(n);
            const QString uma = "(" + QString("?,").repeated(valores.size() / PorVez - 1) + "?)";
            banco.Executar(inicio + (uma + ",").repeated(PorVez - 1) + uma, valores);
        }
    };
    inserir("insert into cliente (codigo,nome,cnpj,cidade,uf) values ", Clientes, [](int n) -> QVariantList {
        return {n, QString(n % 100 == 0 ? "PADARIA %1" : "CLIENTE %1").arg(n), QString::number(10000000000 + n),
                "SAO PAULO", "SP"};
    });
    const QDate hoje = QDate::currentDate();
    inserir("insert into anfse (numero,ambiente,serie,documento_numero,data_emissao,tomador_codigo,valorservicos,"
            "ValorLiquidoNfse,nNf,enviada,cancelada,chnfs,chdps,arquivo_xml_enviado) values ",
            Notas, [&](int n) -> QVariantList {
                const QString chave = QString("3550308220011222333000181%1").arg(n, 25, 10, QChar('0'));
                return {n,     0, "1",         QString::number(n), hoje,  n % Clientes + 1,       100.5,
                        100.5, n, n % 50 != 0, n % 70 == 0,        chave, "DPS" + chave.left(42), chave + ".xml"};
            });
    inserir("insert into anfse1 (numero,descricao,qtde,valor_servico,aliquota) values ", Notas,
            [](int n) -> QVariantList {
                return {n, "CONSULTORIA", 1, 100.5, 5};
            });
    transacao.Commit();
    completar_busca_clientes(banco);
    if (banco.PostgreSQL())
        banco.Executar("analyze");
}

void mostrar_memoria()
{
    for (const QByteArray &linha : QByteArray::fromStdString(LerTudo("/proc/self/status")).split('\n'))
        if (linha.startsWith("VmHWM") || linha.startsWith("VmRSS"))
            std::cout << linha.simplified().toStdString() << std::endl;
}

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication programa(argc, argv);
    aplicar_aparencia();
    benchmark::Initialize(&argc, argv);
    TPastaTemporaria pasta;
    TPostgres postgres;
    TOperadorTeste operador;
    Tdmnfse modulo_nfse(nullptr);
    definir_dmnfse(&modulo_nfse);
    for (const std::string nome : {"SQLite", "PostgreSQL"}) {
        Tdm modulo(QString::fromStdString(pasta.Caminho() + "/" + nome));
        definir_dm(&modulo);
        if (nome == "PostgreSQL") {
            TPath path = modulo.ler_path();
            path.banco_servidor = QString::fromStdString(postgres.Servidor);
            path.banco_porta = postgres.Porta;
            path.banco_nome = QString::fromStdString(postgres.Banco);
            path.banco_usuario = QString::fromStdString(postgres.Usuario);
            modulo.gravar_path(path);
            modulo.segredos.gravar(TSegredos::Banco, QString::fromStdString(postgres.Senha));
        }
        modulo.AbrirBanco();
        TBanco &banco = modulo.banco();
        encher(banco);

        const auto medir = [&](const std::string &caso, std::function<void()> acao) {
            benchmark::RegisterBenchmark((nome + "/" + caso).c_str(),
                                         [acao](benchmark::State &estado) {
                                             for (auto _ : estado)
                                                 acao();
                                         })
                ->Unit(benchmark::kMillisecond)
                ->MinTime(0.5);
        };
        // Reads every value, as any program must that shows them.
        const auto sql = [&banco](const QString &texto, const QVariantList &valores = {}) {
            banco.Consultar(texto, valores, [](const QSqlQuery &linha) { benchmark::DoNotOptimize(linha.value(0)); });
        };
        const QVariantList periodo = {QDate::currentDate().addDays(-40), QDate::currentDate().addDays(40)};
        const QString onde = " from anfse n where n.data_emissao>=? and n.data_emissao<=? and n.ambiente=0";
        const QString do_cliente =
            onde + " and n.tomador_codigo in (select codigo from cliente where nome_busca like ?)";
        const QString somas =
            "select count(*),sum(n.valorservicos),sum(n.valorservicos*(select l.aliquota from anfse1 l "
            "where l.numero=n.numero order by l.id limit 1))";
        const QString chaves = "select n.numero", ordem = " order by n.data_emissao,n.numero";

        medir("open: bare SQL", [&] {
            sql(chaves + onde + ordem, periodo);
            sql(somas + onde, periodo);
        });
        medir("open: window", [&] {
            Tfrmgerenciador janela(operador);
            Abrir(janela);
            if (janela.dbgridnf->model()->rowCount() != Notas)
                throw std::runtime_error("rows missing");
        });
        Tfrmgerenciador janela(operador);
        Abrir(janela);
        medir("filter: bare SQL", [&] {
            const QVariantList valores = periodo + QVariantList{"%PADARIA%"};
            sql(chaves + do_cliente + ordem, valores);
            sql(somas + do_cliente, valores);
        });
        medir("filter: window", [&] {
            janela.edtnome->setText("PADARIA");
            janela.btaplicarClick();
            QApplication::processEvents();
        });
        medir("all again: window", [&] {
            janela.edtnome->clear();
            janela.btaplicarClick();
            QApplication::processEvents();
        });
        medir("search: bare SQL", [&] {
            sql(chaves + onde +
                    " and (n.nNf between 98 and 98 or n.nNf between 980 and 989 or n.nNf between 9800 and 9899 "
                    "or n.nNf between 98000 and 98999)" +
                    ordem + " limit 1",
                periodo);
            // What the window then shows of it.
            sql("select n.*,t.* from anfse n left join cliente t on t.codigo=n.tomador_codigo where n.numero=?", {98});
            sql("select * from anfse1 where numero=?", {98});
        });
        medir("search: window", [&] {
            janela.edtbusca->setText("98");
            QApplication::processEvents();
            janela.edtbusca->clear();
        });
        benchmark::ConsoleReporter relatorio;
        benchmark::RunSpecifiedBenchmarks(&relatorio);
        benchmark::ClearRegisteredBenchmarks();
        mostrar_memoria();
    }
}

// Searching a register of 200,000 customers, as the search window does with each key, on both databases.

#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QTableView>
#include <benchmark/benchmark.h>
#include <iostream>
#include <random>

namespace {

constexpr int Quantos = 200000;

// Names as registers have them: few words begin many of them.
void encher(TBanco &banco)
{
    const QStringList nomes = QString("JOSÉ MARIA JOÃO ANA ANTÔNIO FRANCISCO CARLOS PAULO PEDRO LUCAS LUIZ MARCOS "
                                      "GABRIEL RAFAEL DANIEL MARCELO BRUNO EDUARDO FELIPE RAIMUNDO RODRIGO MANOEL "
                                      "MATEUS ANDRÉ FERNANDO FÁBIO LEONARDO GUSTAVO GUILHERME LEANDRO JÚLIA BEATRIZ "
                                      "PADARIA MERCADO OFICINA CLÍNICA FARMÁCIA CONSTRUTORA TRANSPORTES COMÉRCIO")
                                  .split(' ');
    const QStringList sobrenomes = QString("SILVA SANTOS OLIVEIRA SOUZA RODRIGUES FERREIRA ALVES PEREIRA LIMA GOMES "
                                           "COSTA RIBEIRO MARTINS CARVALHO ALMEIDA LOPES SOARES FERNANDES VIEIRA "
                                           "BARBOSA ROCHA DIAS NASCIMENTO ANDRADE MOREIRA NUNES MARQUES MACHADO "
                                           "MENDES FREITAS CARDOSO RAMOS GONÇALVES SANTANA TEIXEIRA ARAÚJO")
                                       .split(' ');
    const QStringList cidades = {"SÃO PAULO", "CURITIBA", "RIO DE JANEIRO", "PORTO ALEGRE", "BELO HORIZONTE",
                                 "SANTOS",    "RECIFE",   "SALVADOR",       "LONDRINA",     "MARINGÁ"};
    std::mt19937 sorteio(1);
    const auto um_de = [&](const QStringList &lista) { return lista[int(sorteio() % unsigned(lista.size()))]; };
    TTransacao transacao(banco);
    constexpr int PorVez = 50;
    for (int i = 0; i < Quantos; i += PorVez) {
        QVariantList valores;
        for (int codigo = i + 1; codigo <= i + PorVez; ++codigo)
            valores << codigo
                    << um_de(nomes) + " " + um_de(sobrenomes) + " DE " + um_de(sobrenomes) +
                           (codigo % 3 == 0 ? " LTDA" : "") + (codigo % 40000 == 7 ? " ZWICKER" : "")
                    << um_de(sobrenomes) + " " + QString::number(codigo) << um_de(cidades)
                    << "RUA " + um_de(nomes) + " " + um_de(sobrenomes) << QString::number(10000000000 + codigo * 7LL)
                    << "CENTRO";
        const QString linha = "(?,?,?,?,?,?,?,true)";
        banco.Executar("insert into cliente (codigo,nome,fantasia,cidade,endereco,cnpj,bairro,cliente) values " +
                           (linha + ",").repeated(PorVez - 1) + linha,
                       valores);
    }
    transacao.Commit();
}

} // namespace

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    benchmark::Initialize(&argc, argv);
    TPastaTemporaria pasta;
    TPostgres postgres;
    std::vector<std::unique_ptr<Tdm>> modulos;
    for (const std::string nome : {"SQLite", "PostgreSQL"}) {
        auto &dm = *modulos.emplace_back(std::make_unique<Tdm>(QString::fromStdString(pasta.Caminho() + "/" + nome)));
        if (nome == "PostgreSQL") {
            TPath path = dm.ler_path();
            path.banco_servidor = QString::fromStdString(postgres.Servidor);
            path.banco_porta = postgres.Porta;
            path.banco_nome = QString::fromStdString(postgres.Banco);
            path.banco_usuario = QString::fromStdString(postgres.Usuario);
            dm.gravar_path(path);
            dm.segredos.gravar(TSegredos::Banco, QString::fromStdString(postgres.Senha));
        }
        dm.AbrirBanco();
        TBanco &banco = dm.banco();
        QElapsedTimer relogio;
        relogio.start();
        encher(banco);
        const qint64 enchido = relogio.restart();
        completar_busca_clientes(banco);
        if (banco.PostgreSQL()) // as its server does by itself
            banco.Executar("vacuum analyze");
        std::cout << nome << ": inserted in " << enchido << " ms, made searchable in " << relogio.elapsed() << " ms\n";

        const auto medir = [&](const std::string &caso, std::function<std::size_t()> acao) {
            benchmark::RegisterBenchmark((nome + "/" + caso).c_str(),
                                         [acao](benchmark::State &estado) {
                                             std::size_t achados = 0;
                                             for (auto _ : estado)
                                                 achados = acao();
                                             estado.counters["rows"] = double(achados);
                                         })
                ->Unit(benchmark::kMillisecond)
                ->MinTime(0.3);
        };
        const auto listar = [&](const std::string &caso, const TFiltro_cliente &filtro,
                                TOrdem_cliente ordem = TOrdem_cliente::Nome) {
            medir(caso, [&banco, filtro, ordem] {
                const std::vector<int> chaves = listar_chaves_clientes(banco, filtro, ordem);
                // With the rows that the window shows first.
                listar_clientes(banco, {chaves.begin(), chaves.begin() + std::min<long>(64, long(chaves.size()))});
                return chaves.size();
            });
        };
        // From the key to the painted window.
        medir("window opens", [&dm] {
            definir_dm(&dm);
            Tfrmbuscacli janela;
            Abrir(janela);
            return std::size_t(janela.dbgridforn->model()->rowCount());
        });
        auto janela = std::make_shared<std::unique_ptr<Tfrmbuscacli>>();
        for (const QString texto : {"JOSE SIL", "*S", "*SILVA", "*JOSE SILVA", "ZWICKER"})
            medir("window, last key of " + texto.toStdString(), [&dm, janela, texto] {
                definir_dm(&dm);
                if (!*janela) {
                    *janela = std::make_unique<Tfrmbuscacli>();
                    Abrir(**janela);
                }
                (*janela)->edtbusca->setText(texto.chopped(1));
                Digitar(texto.right(1));
                return std::size_t((*janela)->dbgridforn->model()->rowCount());
            });
        medir("window closes", [janela] {
            janela->reset();
            return 0;
        });
        listar("all by name", {});
        listar("all by code", {}, TOrdem_cliente::Codigo);
        listar("all by document", {}, TOrdem_cliente::Cnpj);
        listar("all by registration", {}, TOrdem_cliente::Ie);
        medir("name begins", [&banco] { return localizar_cliente_nome(banco, "josé sil") > 0; });
        for (const QString texto : {"s", "silva", "jose silva", "de silva ltda"})
            medir("set of " + texto.toStdString(),
                  [&banco, texto] { return clientes_com_palavras(banco, texto).size(); });
        listar("word S", {.palavras = "s"});
        listar("word SILVA", {.palavras = "silva"});
        listar("word ZWICKER", {.palavras = "zwicker"});
        listar("words GONCALVES ZW", {.palavras = "gonçalves zw"});
        listar("words JOSE SILVA", {.palavras = "jose silva"});
        listar("words DE SILVA LTDA", {.palavras = "de silva ltda"});
        listar("no such word", {.palavras = "xyz"});
        listar("filter city", {.cidade = "curi"});
        listar("filter expression", {.expressao = "wicke"});
    }
    benchmark::RunSpecifiedBenchmarks();
}

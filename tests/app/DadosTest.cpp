#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "tests/apoio/Servidores.h"

#include <QFile>
#include <QGuiApplication>
#include <QProcess>
#include <QSqlQuery>
#include <QThread>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <numeric>
#include <unistd.h>

using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace {

TPostgres &postgres()
{
    static TPostgres servidor;
    return servidor;
}

// One database, used by as many workstations as a test asks for.
class Dados : public ::testing::TestWithParam<const char *> {
protected:
    bool Postgres() const { return std::string(GetParam()) == "PostgreSQL"; }

    // A workstation's settings, before it opens the database.
    std::unique_ptr<Tdm> Configurada(const std::string &nome)
    {
        // With SQLite the workstations are programs on one computer.
        auto dm = std::make_unique<Tdm>(Pasta(nome));
        if (!Postgres())
            return dm;
        if (Banco.empty())
            Banco = postgres().NovoBanco();
        TPath path = dm->ler_path();
        path.banco_servidor = QString::fromStdString(postgres().Servidor);
        path.banco_porta = postgres().Porta;
        path.banco_nome = QString::fromStdString(Banco);
        path.banco_usuario = QString::fromStdString(postgres().Usuario);
        dm->gravar_path(path);
        dm->segredos.gravar(TSegredos::Banco, QString::fromStdString(postgres().Senha));
        return dm;
    }

    std::unique_ptr<Tdm> Estacao(const std::string &nome = "a")
    {
        auto dm = Configurada(nome);
        dm->AbrirBanco();
        return dm;
    }

    QString Pasta(const std::string &nome) const
    {
        return QString::fromStdString(Raiz.Caminho() + "/" + (Postgres() ? nome : "unica"));
    }

    // This program again, as a workstation of its own: see main.
    std::unique_ptr<QProcess> Processo(const std::string &nome, const QStringList &argumentos)
    {
        if (Postgres())
            Configurada(nome);
        auto processo = std::make_unique<QProcess>();
        processo->start(QCoreApplication::applicationFilePath(), QStringList{"filho", Pasta(nome)} + argumentos);
        return processo;
    }

    TPastaTemporaria Raiz;
    std::string Banco;
};

INSTANTIATE_TEST_SUITE_P(, Dados, ::testing::Values("SQLite", "PostgreSQL"),
                         [](const auto &caso) { return std::string(caso.param); });

TCliente Cliente(const QString &nome, const QString &fantasia = {}, const QString &cidade = {})
{
    TCliente cliente;
    cliente.nome = nome;
    cliente.fantasia = fantasia;
    cliente.cidade = cidade;
    return cliente;
}

TRascunho_linha Linha(double qtde, double valor, double desconto = 0)
{
    TRascunho_linha linha;
    linha.codigo_servico = "010101";
    linha.qtde = qtde;
    linha.valor_servico = valor;
    linha.DescontoIncondicionado = desconto;
    return linha;
}

std::string Falha(const std::function<void()> &acao)
{
    try {
        acao();
    } catch (const std::exception &erro) {
        return erro.what();
    }
    return "(nenhuma)";
}

} // namespace

TEST_P(Dados, PrimeiroInicioTemTudoQueOTrabalhoPede)
{
    auto dm = Estacao();
    dm = Estacao(); // a second start changes nothing
    TBanco &banco = dm->banco();
    const TConfig_nf config = ler_confignf(banco);
    EXPECT_EQ(config.operacao, 0);
    EXPECT_EQ(config.nfse_serie, "1");
    EXPECT_TRUE(config.aliqfixasreformatrib2026);
    EXPECT_TRUE(dm->ler_path().nfse_preview);
    EXPECT_EQ(ler_confnf(*dm).SSLLib, 1);

    EXPECT_EQ(id_cidade_por_nome(banco, "São Paulo", "SP"), 3550308);
    EXPECT_EQ(id_cidade_por_nome(banco, "SAO PAULO", "RJ"), -1);
    EXPECT_EQ(cidade_uf_por_id(banco, "4106902"), "CURITIBAPR");
    EXPECT_TRUE(cidade_repetida(banco, "bom jesus"));
    EXPECT_FALSE(cidade_repetida(banco, "Curitiba"));
    EXPECT_EQ(ler_classemo(banco, "010101")->descricao, "Análise e desenvolvimento de sistemas.");
    EXPECT_GT(listar_nbs(banco, "constru edific").size(), 3u);

    banco.Executar("update versao_banco set versao=versao+1");
    EXPECT_THAT(Falha([&] { Estacao("b"); }), HasSubstr("versão mais nova"));
}

TEST_P(Dados, ContadoresComecamAcimaDoQueJaFoiUsado)
{
    auto dm = Estacao();
    EXPECT_EQ(proximo_dps(dm->banco()), 1);
    EXPECT_EQ(proximo_dps(dm->banco()), 2);

    dm->banco().Executar("update sistema set dps=null,movimento=null");
    TNota_arquivada nota;
    nota.documento_numero = "99";
    gravar_anfse(dm->banco(), nota);
    nota.numero = 0;
    nota.documento_numero = "100";
    gravar_anfse(dm->banco(), nota);
    EXPECT_EQ(nota.numero, 2);
    EXPECT_EQ(proximo_dps(dm->banco()), 101);
    EXPECT_EQ(proximo_movimento(dm->banco()), 3);

    TRascunho rascunho;
    rascunho.documento_numero = "58";
    std::vector<TRascunho_linha> linhas;
    gravar_nfse(dm->banco(), rascunho, linhas);
    definir_proximo_dps(dm->banco(), 57);
    EXPECT_EQ(proximo_dps(dm->banco()), 57);
    EXPECT_EQ(proximo_dps(dm->banco()), 59);

    // Set back below issued invoices: test and production count apart.
    nota.serie = "1";
    nota.enviada = true;
    for (const auto &[ambiente, numero] : {std::pair{0, "57"}, {0, "59"}, {0, "60"}, {1, "62"}}) {
        nota.numero = 0;
        nota.ambiente = ambiente;
        nota.documento_numero = numero;
        gravar_anfse(dm->banco(), nota);
    }
    definir_proximo_dps(dm->banco(), 57);
    EXPECT_EQ(proximo_dps(dm->banco()), 61);
    EXPECT_EQ(proximo_dps(dm->banco()), 62);
    dm->banco().Executar("update confignf set operacao=1");
    definir_proximo_dps(dm->banco(), 57);
    EXPECT_EQ(proximo_dps(dm->banco()), 57);
    definir_proximo_dps(dm->banco(), 62);
    EXPECT_EQ(proximo_dps(dm->banco()), 63);

    dm->banco().Executar("insert into cliente (codigo,nome) values (500,'De outro programa')");
    TCliente novo = Cliente("NOVO");
    EXPECT_EQ(inserir_cliente(dm->banco(), novo), 501);
    EXPECT_EQ(novo.id, "5401000005012");
    const TCliente sem_id = *ler_cliente(dm->banco(), 500);
    gravar_cliente(dm->banco(), sem_id, sem_id);
    EXPECT_EQ(ler_cliente(dm->banco(), 500)->id, "5401000005005");
}

TEST_P(Dados, OitoProcessosNuncaRecebemOMesmoNumero)
{
    // They also start at once on an empty database.
    std::vector<std::unique_ptr<QProcess>> processos;
    for (int i = 0; i < 8; ++i)
        processos.push_back(Processo("p" + std::to_string(i), {"numeros", "125"}));
    std::vector<int> numeros;
    for (auto &processo : processos) {
        ASSERT_TRUE(processo->waitForFinished(100000));
        ASSERT_EQ(processo->exitCode(), 0) << processo->readAllStandardError().toStdString();
        for (const QByteArray &numero : processo->readAllStandardOutput().split(' ')) {
            if (!numero.isEmpty())
                numeros.push_back(numero.toInt());
        }
    }
    std::sort(numeros.begin(), numeros.end());
    std::vector<int> esperados(1000);
    std::iota(esperados.begin(), esperados.end(), 1);
    EXPECT_EQ(numeros, esperados);
}

TEST_P(Dados, RascunhoEmUsoFicaComQuemOAbriu)
{
    auto dm = Estacao();
    const int numero = nova_nfse(dm->banco()), outro = nova_nfse(dm->banco());
    auto processo = Processo("b", {"bloquear", QString::number(numero)});
    ASSERT_TRUE(processo->waitForReadyRead(30000));
    ASSERT_EQ(processo->readAllStandardOutput().trimmed(), "obtido");

    const TBloqueio bloqueio(dm->banco(), TObjeto_bloqueio::Rascunho, numero);
    EXPECT_FALSE(bloqueio.Obtido());
    EXPECT_FALSE(bloqueio.EmUsoPor().isEmpty());
    EXPECT_TRUE(TBloqueio(dm->banco(), TObjeto_bloqueio::Rascunho, outro).Obtido());

    processo->kill(); // as a crash: nothing is released in order
    processo->waitForFinished();
    TBloqueio livre;
    for (int i = 0; i < 100 && !livre.Obtido(); ++i) {
        QThread::msleep(50); // the server notices the end of the connection
        livre = TBloqueio(dm->banco(), TObjeto_bloqueio::Rascunho, numero);
    }
    EXPECT_TRUE(livre.Obtido());
    const TBloqueio janela(dm->banco(), TObjeto_bloqueio::Rascunho, numero);
    EXPECT_EQ(janela.EmUsoPor(), "outra janela deste programa");
    livre.Soltar();
    EXPECT_TRUE(TBloqueio(dm->banco(), TObjeto_bloqueio::Rascunho, numero).Obtido());
}

TEST_P(Dados, ProcuraClientesPorPalavrasSemAcentos)
{
    auto dm = Estacao();
    TBanco &banco = dm->banco();
    int codigo = 0;
    for (TCliente cliente : {
             Cliente("PADARIA SÃO JOSÉ LTDA", "PÃO QUENTE", "CURITIBA"),        // 1
             Cliente("JOSÉ SANT'ANA", "", "SÃO PAULO"),                         // 2
             Cliente("OFICINA 100% MOTOR", "A_B \"RÁPIDA\"", "JOSÉ BONIFÁCIO"), // 3
             Cliente("MERCADO <CENTRAL>", "SANTANA", "CURITIBA"),               // 4
         }) {
        cliente.codigo = ++codigo;
        cliente.cliente = codigo != 4;
        cliente.obs = "Observação " + QString::number(codigo);
        inserir_cliente(banco, cliente);
    }
    struct TCaso {
        std::string nome;
        std::function<void(TFiltro_cliente &)> filtrar;
        std::vector<int> codigos; // in the order of the names
    };
    for (const TCaso &c : {
             TCaso{"tudo", [](auto &) {}, {2, 4, 3, 1}},
             TCaso{"palavra do meio", [](auto &f) { f.palavras = "jose"; }, {2, 3, 1}},
             TCaso{"duas palavras num campo", [](auto &f) { f.palavras = "JOSÉ PAD"; }, {1}},
             TCaso{"palavras em campos diferentes", [](auto &f) { f.palavras = "padaria curitiba"; }, {}},
             TCaso{"so o começo da palavra", [](auto &f) { f.palavras = "daria"; }, {}},
             TCaso{"apóstrofo", [](auto &f) { f.palavras = "sant'ana"; }, {2}},
             TCaso{"asteriscos", [](auto &f) { f.palavras = " * "; }, {2, 4, 3, 1}},
             TCaso{"nome começa", [](auto &f) { f.nome = "josé s"; }, {2}},
             TCaso{"porcento é texto", [](auto &f) { f.expressao = "100%"; }, {3}},
             TCaso{"sublinhado é texto", [](auto &f) { f.fantasia = "a_b"; }, {3}},
             TCaso{"cidade começa", [](auto &f) { f.cidade = "São"; }, {2}},
             TCaso{"observação", [](auto &f) { f.obs = "observacao 4"; }, {4}},
             TCaso{"não clientes", [](auto &f) { f.clientes = TSim_nao_todos::Nao; }, {4}},
         }) {
        SCOPED_TRACE(c.nome);
        TFiltro_cliente filtro;
        c.filtrar(filtro);
        EXPECT_EQ(listar_chaves_clientes(banco, filtro, TOrdem_cliente::Nome), c.codigos);
    }
    EXPECT_EQ(localizar_cliente_nome(banco, "jo"), 2);
    EXPECT_EQ(localizar_cliente_nome(banco, "daria"), 0);
    EXPECT_EQ(listar_clientes(banco, {3, 1, 77}).front().nome, "OFICINA 100% MOTOR");

    // Changed by another program.
    banco.Executar("update cliente set nome='Armazém Novo' where codigo=4");
    EXPECT_EQ(localizar_cliente_nome(banco, "armazem"), 4);
    EXPECT_THAT(listar_chaves_clientes(banco, {.palavras = "mercado"}, TOrdem_cliente::Nome), ::testing::IsEmpty());
    banco.Executar("update cliente set cnpj='529.982.247-25' where codigo=2");
    EXPECT_EQ(localizar_cliente(banco, "52998224725"), 2);
}

// Also what another program wrote there.
TEST_P(Dados, ProcuraEmTodosOsTextosDoCliente)
{
    const QStringList sem_procura = {"id",         "numero",          "complemento", "cep",
                                     "nome_busca", "documento_busca", "texto_busca"};
    auto dm = Estacao();
    TBanco &banco = dm->banco();
    TCliente cliente = Cliente("PADARIA");
    const int codigo = inserir_cliente(banco, cliente);
    QStringList colunas;
    banco.Consultar(Postgres() ? "select column_name from information_schema.columns where table_name='cliente' and "
                                 "data_type='text'"
                               : "select name from pragma_table_info('cliente') where lower(type)='text'",
                    {}, [&](const QSqlQuery &linha) { colunas << linha.value(0).toString(); });
    EXPECT_GT(colunas.size(), sem_procura.size());
    for (const QString &coluna : colunas) {
        if (sem_procura.contains(coluna))
            continue;
        const QString texto = "texto em " + coluna;
        banco.Executar("update cliente set " + coluna + "=?", {texto});
        EXPECT_THAT(listar_chaves_clientes(banco, {.expressao = texto}, TOrdem_cliente::Nome), ElementsAre(codigo))
            << coluna.toStdString() << ": CamposBusca and vigiar_textos must know it";
    }
}

TEST_P(Dados, DuasEstacoesNaoDesfazemOsCamposUmaDaOutra)
{
    auto a = Estacao("a"), b = Estacao("b");
    TCliente cliente = Cliente("ANTIGO NOME");
    cliente.cnpj = "11.222.333/0001-81";
    const int codigo = inserir_cliente(a->banco(), cliente);

    const TCliente lido_a = *ler_cliente(a->banco(), codigo), lido_b = *ler_cliente(b->banco(), codigo);
    TCliente novo_a = lido_a, novo_b = lido_b;
    novo_a.nome = "NOVO NOME";
    novo_b.fone = "41 3333-4444";
    gravar_cliente(a->banco(), novo_a, lido_a);
    gravar_cliente(b->banco(), novo_b, lido_b);

    const TCliente final = *ler_cliente(a->banco(), codigo);
    EXPECT_EQ(final.nome, "NOVO NOME");
    EXPECT_EQ(final.fone, "41 3333-4444");
    EXPECT_EQ(localizar_cliente_nome(a->banco(), "novo"), codigo);
    EXPECT_EQ(localizar_cliente(a->banco(), "11222333000181"), codigo);
    EXPECT_EQ(localizar_cliente(a->banco(), QString::number(codigo)), codigo);
    EXPECT_EQ(localizar_cliente(a->banco(), "52998224725"), 0);
    EXPECT_EQ(cnpj_de_outro_cliente(a->banco(), codigo + 1, "11222333000181"), codigo);
    EXPECT_EQ(cnpj_de_outro_cliente(a->banco(), codigo, "11222333000181"), 0);
}

TEST_P(Dados, RascunhoSomaTodasAsLinhas)
{
    auto dm = Estacao();
    TRascunho rascunho;
    rascunho.Aliquota = 5;
    rascunho.outras_infos = "João d'Água; \"100%\"";
    std::vector<TRascunho_linha> linhas = {Linha(2, 10), Linha(0, 100, 33.33333333), Linha(1.5, 0.33333)};
    gravar_nfse(dm->banco(), rascunho, linhas);

    TRascunho lido = *ler_nfse(dm->banco(), rascunho.numero);
    EXPECT_EQ(lido.outras_infos, rascunho.outras_infos);
    EXPECT_DOUBLE_EQ(lido.valorservicos, 120.5);
    EXPECT_DOUBLE_EQ(lido.BaseCalculo, 87.17);
    EXPECT_DOUBLE_EQ(lido.ValorISS, 4.36);
    EXPECT_DOUBLE_EQ(lido.ValorLiquidoNfse, 87.17);
    std::vector<TRascunho_linha> lidas = listar_nfse1(dm->banco(), rascunho.numero);
    ASSERT_EQ(lidas.size(), 3u);
    EXPECT_DOUBLE_EQ(lidas[1].DescontoIncondicionado, 33.33333333);
    EXPECT_EQ(lidas[0].desccodserv, "Análise e desenvolvimento de sistemas.");

    auto outra = Estacao("b");
    excluir_nfse(outra->banco(), rascunho.numero);
    EXPECT_THAT(Falha([&] { gravar_nfse(dm->banco(), lido, lidas); }), HasSubstr("não está mais na lista"));
    EXPECT_EQ(dm->banco().Valor("select count(*) from nfse1").toInt(), 0);
}

TEST_P(Dados, ArquivoSeparaAmbienteSerieENumero)
{
    auto dm = Estacao();
    TBanco &banco = dm->banco();
    TCliente cliente = Cliente("SANT'ANA & FILHOS");
    const int tomador = inserir_cliente(banco, cliente);
    const auto arquivar = [&](int ambiente, const QString &dps, qint64 nfse, int dia, double valor) {
        TNota_arquivada nota;
        nota.ambiente = ambiente;
        nota.serie = "1";
        nota.documento_numero = dps;
        nota.nNf = nfse;
        nota.enviada = nfse > 0;
        nota.cancelada = nfse == 121;
        nota.data_emissao = QDate(2026, 3, dia);
        nota.valorservicos = valor;
        nota.tomador_codigo = nfse == 12 ? tomador : 0;
        TNota_linha linha;
        linha.aliquota = 5;
        const std::vector<TNota_linha> linhas = {linha, linha};
        gravar_anfse(banco, nota, &linhas);
        return nota.numero;
    };
    arquivar(0, "9", 300, 1, 10);  // 1
    arquivar(1, "9", 12, 5, 100);  // 2
    arquivar(1, "10", 121, 4, 50); // 3
    arquivar(1, "11", 0, 6, 7);    // 4

    EXPECT_EQ(localizar_anfse(banco, 0, "1", "9")->numero, 1);
    EXPECT_EQ(localizar_anfse(banco, 1, "1", "9")->numero, 2);
    EXPECT_FALSE(localizar_anfse(banco, 1, "2", "9"));
    EXPECT_THAT(Falha([&] { arquivar(1, "9", 0, 1, 1); }), HasSubstr("anfse"));

    TFiltro_anfse filtro;
    const auto chaves = [&](TOrdem_anfse ordem) { return listar_chaves_anfse(banco, filtro, ordem); };
    EXPECT_THAT(chaves(TOrdem_anfse::DataEmissao), ElementsAre(1, 3, 2, 4));
    EXPECT_THAT(chaves(TOrdem_anfse::NumeroNFSe), ElementsAre(4, 2, 3, 1));
    EXPECT_THAT(chaves(TOrdem_anfse::NumeroDPS), ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(localizar_anfse_nNf(banco, filtro, TOrdem_anfse::DataEmissao, "12"), 3);
    filtro.inicio = QDate(2026, 3, 2);
    filtro.situacao = TSituacao_filtro::Enviadas;
    EXPECT_THAT(chaves(TOrdem_anfse::Natural), ElementsAre(2));
    EXPECT_EQ(localizar_anfse_nNf(banco, filtro, TOrdem_anfse::DataEmissao, "121"), 0);
    filtro.situacao = TSituacao_filtro::NaoEnviadas;
    EXPECT_THAT(chaves(TOrdem_anfse::Natural), ElementsAre(4));
    filtro.situacao = TSituacao_filtro::Todas;
    filtro.nome = "sant'ana & f";
    EXPECT_THAT(chaves(TOrdem_anfse::Natural), ElementsAre(2));
    const TTotais_anfse totais = totalizar_anfse(banco, filtro);
    EXPECT_DOUBLE_EQ(totais.servicos, 100);
    EXPECT_DOUBLE_EQ(totais.imposto, 5);
    EXPECT_EQ(listar_anfse(banco, {2}).front().nome, "SANT'ANA & FILHOS");

    const int rascunho = nova_nfse(banco);
    TNota_arquivada nota = *ler_anfse(banco, 4);
    nota.nNf = 130;
    concluir_anfse(banco, nota, rascunho);
    EXPECT_TRUE(ler_anfse(banco, 4)->enviada);
    EXPECT_FALSE(ler_nfse(banco, rascunho));
}

TEST_P(Dados, TransacaoQueNaoChegaAoFimNaoDeixaNada)
{
    auto dm = Estacao();
    TBanco &banco = dm->banco();
    const auto quantos = [&] { return banco.Valor("select count(*) from funcion").toInt(); };
    {
        TTransacao fora(banco);
        banco.Executar("insert into funcion (nome) values ('A')");
        {
            TTransacao dentro(banco);
            banco.Executar("insert into funcion (nome) values ('B')");
            EXPECT_EQ(quantos(), 2);
        }
        EXPECT_EQ(quantos(), 1);
        fora.Commit();
    }
    EXPECT_EQ(quantos(), 1);
    {
        TTransacao transacao(banco);
        banco.Executar("insert into funcion (nome) values ('C')");
    }
    EXPECT_EQ(quantos(), 1);
}

TEST(Postgres, QuedaDaConexaoAvisaEOProximoUsoReconecta)
{
    TPostgres servidor;
    TDestino_banco destino;
    destino.Servidor = QString::fromStdString(servidor.Servidor);
    destino.Porta = servidor.Porta;
    destino.Nome = QString::fromStdString(servidor.Banco);
    destino.Usuario = QString::fromStdString(servidor.Usuario);
    destino.Senha = "outra";
    EXPECT_THAT(Falha([&] { TBanco(destino).Conectar(); }), HasSubstr("recusou o usuário \"nfse\" ou a senha"));

    destino.Senha = QString::fromStdString(servidor.Senha);
    TBanco banco(destino);
    banco.Executar("create table t (n integer)");
    TBloqueio bloqueio(banco, TObjeto_bloqueio::Rascunho, 1);
    EXPECT_TRUE(bloqueio.Obtido());
    servidor.Parar();
    EXPECT_THAT(Falha([&] { banco.Valor("select 1"); }),
                ::testing::AllOf(HasSubstr("foi perdida"), ::testing::Not(HasSubstr("()"))));
    EXPECT_FALSE(bloqueio.Obtido());
    EXPECT_THAT(Falha([&] { banco.Valor("select 1"); }), HasSubstr("Não foi possível abrir"));
    servidor.Iniciar();
    EXPECT_EQ(banco.Valor("select 1").toInt(), 1);

    // A failure that was caught on the way must not end as a commit that keeps nothing.
    const std::string falha = Falha([&] {
        TTransacao transacao(banco);
        banco.Executar("insert into t values (1)");
        Falha([&] { banco.Executar("insert into inexistente values (1)"); });
        transacao.Commit();
    });
    EXPECT_THAT(falha, HasSubstr("desfeita"));
    EXPECT_EQ(banco.Valor("select count(*) from t").toInt(), 0);
}

// What a crash has left, also on the computer that the data folder was copied from.
TEST(Bloqueio, ArquivoQueSobrouNaoPrendeORascunho)
{
    const TPastaTemporaria pasta;
    Tdm dm(QString::fromStdString(pasta.Caminho()));
    dm.AbrirBanco();
    const std::string nome = "bloqueios/" + std::to_string(int(TObjeto_bloqueio::Rascunho)) + "-7.lock";
    for (const char *sobra : {"", "1\nnfse\nOUTRO-COMPUTADOR\n"}) {
        const std::string arquivo = pasta.Gravar(nome, sobra);
        EXPECT_FALSE(TBloqueio::EmUso(dm.banco(), TObjeto_bloqueio::Rascunho, 7));
        const TBloqueio bloqueio(dm.banco(), TObjeto_bloqueio::Rascunho, 7);
        EXPECT_TRUE(bloqueio.Obtido());

        pasta.Gravar(nome, sobra); // its process lives
        EXPECT_TRUE(TBloqueio::EmUso(dm.banco(), TObjeto_bloqueio::Rascunho, 7));
        EXPECT_FALSE(TBloqueio(dm.banco(), TObjeto_bloqueio::Rascunho, 7).Obtido());
    }
    EXPECT_FALSE(QFile::exists(dm.caminho(QString::fromStdString(nome))));
}

TEST(Segredos, SoODonoLeAsSenhas)
{
    TPastaTemporaria pasta;
    Tdm dm(QString::fromStdString(pasta.Caminho()));
    dm.segredos.gravar(TSegredos::Email, "çom \"aspas\"");
    const auto dono = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    EXPECT_EQ(QFile::permissions(dm.caminho("senhas.json")), dono);
    QFile::setPermissions(dm.caminho("senhas.json"), dono | QFile::ReadOther); // as a restored backup may be
    dm.segredos.gravar(TSegredos::Banco, "x");
    dm.segredos.gravar(TSegredos::Banco, "");
    EXPECT_EQ(dm.segredos.ler(TSegredos::Email), "çom \"aspas\"");
    EXPECT_EQ(dm.segredos.ler(TSegredos::Banco), "");
    EXPECT_EQ(QFile::permissions(dm.caminho("senhas.json")), dono);

    dm.segredos.gravar("certificado", "abre-te"); // as earlier versions did
    EXPECT_EQ(Tdm(dm.pasta()).segredos.ler(TSegredos::Email), "çom \"aspas\"");
    EXPECT_THAT(LerTudo(pasta.Caminho() + "/senhas.json"), ::testing::Not(HasSubstr("abre-te")));
}

TEST(Exemplo, TemClientesNasNotasENaoSaiDesteComputador)
{
    TPastaTemporaria pasta;
    QProcess exemplo;
    QProcessEnvironment ambiente = QProcessEnvironment::systemEnvironment();
    ambiente.insert("NFSE_DADOS", QString::fromStdString(pasta.Caminho()));
    exemplo.setProcessEnvironment(ambiente);
    exemplo.start(EXEMPLO, {});
    ASSERT_TRUE(exemplo.waitForFinished());
    Tdm dm(QString::fromStdString(pasta.Caminho()));
    dm.AbrirBanco();
    const std::vector<TRascunho> notas = listar_nfse(dm.banco());
    ASSERT_FALSE(notas.empty()) << exemplo.readAllStandardError().toStdString();
    for (const TRascunho &nota : notas)
        EXPECT_FALSE(nota.nome.isEmpty()) << nota.tomador_codigo;
    EXPECT_EQ(dm.banco().Valor("select count(*) from cupom where codigo not in (select codigo from cliente)"), 0);
    const TConfig_nf config = ler_confignf(dm.banco());
    EXPECT_EQ(config.endereco_cep + config.endereco_cnpj + config.endereco_participante, "");
}

// "filho <data folder> numeros <how many>" or "... bloquear <draft>": another workstation.
static int Filho(const QStringList &argumentos)
{
    Tdm dm(argumentos[2]);
    dm.AbrirBanco();
    if (argumentos[3] == "numeros") {
        for (int i = argumentos[4].toInt(); i > 0; --i)
            printf("%d ", proximo_dps(dm.banco()));
        return 0;
    }
    const TBloqueio bloqueio(dm.banco(), TObjeto_bloqueio::Rascunho, argumentos[4].toInt());
    puts(bloqueio.Obtido() ? "obtido" : "negado");
    fflush(stdout);
    pause();
    return 0;
}

int main(int argc, char **argv)
{
    QGuiApplication programa(argc, argv);
    if (argc > 1 && std::string(argv[1]) == "filho") {
        try {
            return Filho(programa.arguments());
        } catch (const std::exception &erro) {
            fprintf(stderr, "%s\n", erro.what());
            return 1;
        }
    }
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

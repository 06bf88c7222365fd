#include "app/emissao/Transmissao.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Notas.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Conferencia.h"
#include "app/emissao/Montagem.h"
#include "app/emissao/Pendencias.h"
#include "app/externos/ArquivosServidor.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeJson.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <filesystem>
#include <future>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>

using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::StartsWith;

namespace {

class Transmissao : public ::testing::Test {
protected:
    Transmissao()
        : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TImpressorTeste>()),
          transmissao(dm, dmnfse, Operador)
    {
        Servico.Controlar(R"({"forma": "nova"})"); // the one that is tried first
        PrepararEmpresa(dm, Servico);
    }

    void Configurar(int TConfig_nf::*campo, int valor)
    {
        const TConfig_nf lido = ler_confignf(dm.banco());
        TConfig_nf config = lido;
        config.*campo = valor;
        gravar_confignf(dm.banco(), config, lido);
    }
    std::string Mensagens() const { return Operador.Mensagens.join("\n").toStdString(); }
    std::vector<TNota_arquivada> Arquivo()
    {
        return listar_anfse(dm.banco(), listar_chaves_anfse(dm.banco(), {}, TOrdem_anfse::Natural));
    }
    // What the operator is told then is in Mensagens.
    int F6(int rascunho)
    {
        Operador.Mensagens.clear();
        return transmissao.transmitir(rascunho);
    }
    // As a start of the program does.
    void Reabrir()
    {
        Operador.Mensagens.clear();
        pendencias.concluir_pendencias();
        TConferencia(dm, dmnfse, Operador).conferir_duvidas();
    }
    // A draft whose sending the service holds back.
    int SemResposta(double valor = 300)
    {
        const int rascunho = NovoRascunho(dm, valor);
        Servico.Reter();
        EXPECT_EQ(F6(rascunho), 0);
        return rascunho;
    }
    void Recusar() const
    {
        Servico.Controlar(
            R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao", "erros": [{"codigo": "E0312"}]}]})");
    }
    std::size_t Duvidas() { return listar_duvidas(dm.banco()).size(); }
    int Envios() const { return TJsonValor::Ler(Servico.Controlar({}))["requisicoes"]["emissao"].Inteiro(); }
    // In a process of its own; dies before the given step.
    TSaidaPrograma TransmitirEmOutroProcesso(const Tdm &estacao, int rascunho, int passo = 0) const
    {
        return Rodar({TRANSMITIR, estacao.pasta().toStdString(), Servico.Pasta.Caminho() + "/NFSeXServicos.ini",
                      std::to_string(rascunho), std::to_string(passo)});
    }
    // Every invoice that the service has is in the archive with its document, and nothing else counts as issued.
    void ConferirArquivo(int notas)
    {
        EXPECT_EQ(Servico.Notas(), notas);
        int emitidas = 0;
        for (const TNota_arquivada &nota : Arquivo()) {
            if (!nota.enviada)
                continue;
            ++emitidas;
            EXPECT_GT(nota.nNf, 0);
            EXPECT_THAT(ler_texto_servidor(dm, pasta_dados(dm) + "/xml/nfse", nota.arquivo_xml_enviado),
                        HasSubstr(nota.chnfs.toStdString()));
        }
        EXPECT_EQ(emitidas, notas);
        EXPECT_TRUE(listar_arquivos(dm.caminho("pendentes/*.xml")).isEmpty());
    }

    TPastaTemporaria Pasta;
    TServicoNacional Servico;
    Tdm dm;
    Tdmnfse dmnfse;
    TImpressorTeste &Impressor = static_cast<TImpressorTeste &>(*dmnfse.danfse);
    TOperadorTeste Operador;
    TTransmissao transmissao;
    TConferencia conferencia{dm, dmnfse, Operador};
    TPendencias pendencias{dm, dmnfse, Operador};
};

constexpr char EmDuvida[] = "Ainda não se sabe se a nota";
constexpr char Alterada[] = "O que foi alterado depois do envio não entrou nela.";

} // namespace

TEST_F(Transmissao, ProcessoMortoEmCadaPasso)
{
    int passo = 1;
    for (;; ++passo) {
        SCOPED_TRACE("step " + std::to_string(passo));
        const int rascunho = NovoRascunho(dm, 100 + passo);
        const TSaidaPrograma saida = TransmitirEmOutroProcesso(dm, rascunho, passo);

        // The program is started again, and the operator presses F6 when the draft is still there.
        Operador.Mensagens.clear();
        pendencias.concluir_pendencias();
        if (ler_nfse(dm.banco(), rascunho)) {
            EXPECT_GT(transmissao.transmitir(rascunho), 0) << Mensagens();
        }
        EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
        ConferirArquivo(passo);
        if (saida.Codigo == 0 || HasFailure())
            break;
    }
    EXPECT_GT(passo, 10); // else the steps are not seen
}

TEST_F(Transmissao, RespostaPerdida)
{
    int notas = 0;
    for (const auto &[valor, descricao] : {std::pair{999.0, "CONSULTORIA EM GESTAO"}, {300.0, "OUTRO SERVICO"}}) {
        SCOPED_TRACE(descricao);
        ++notas;
        // The service issues, then the connection drops; it cannot be asked at once either.
        Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao", "resetar": true},
                                         {"acao": "derrubar", "operacao": "dps", "vezes": 2}]})");
        const int rascunho = NovoRascunho(dm, 300);
        EXPECT_EQ(transmissao.transmitir(rascunho), 0);
        EXPECT_THAT(Mensagens(), StartsWith(EmDuvida));
        EXPECT_EQ(transmissao.transmitir(rascunho), 0);
        EXPECT_THAT(Mensagens(), HasSubstr("Não foi possível saber"));
        EXPECT_EQ(Servico.Notas(), notas);

        // The draft is changed before the next attempt: the invoice is the one that was sent.
        std::optional<TRascunho> r = ler_nfse(dm.banco(), rascunho);
        ASSERT_TRUE(r);
        std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), rascunho);
        linhas[0].valor_servico = valor;
        linhas[0].descricao = descricao;
        gravar_nfse(dm.banco(), *r, linhas);
        Operador.Mensagens.clear();
        EXPECT_GT(transmissao.transmitir(rascunho), 0);
        EXPECT_THAT(Mensagens(), HasSubstr(Alterada));
        ConferirArquivo(notas);
        EXPECT_EQ(Arquivo().back().valorservicos, 300);
        EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
        Operador.Mensagens.clear();
    }
}

TEST_F(Transmissao, RespostaPerdidaEReencontradaNaHora)
{
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"}]})");
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0) << Mensagens();
    EXPECT_EQ(Mensagens(), "");
    ConferirArquivo(1);
}

// The answer comes too late, and so does the invoice.
TEST_F(Transmissao, NotaEmitidaDepoisDoTempoEsgotado)
{
    ASSERT_GT(transmissao.transmitir(NovoRascunho(dm)), 0) << Mensagens();
    TConf_nf conf = ler_confnf(dm);
    conf.TimeOut = 1000;
    conf.AguardarConsultaRet = 3000;
    gravar_confnf(dm, conf);
    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "operacao": "emissao", "quando": "antes", "segundos": 2}]})");
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0) << Mensagens();
    ConferirArquivo(2);
}

TEST_F(Transmissao, NumeroUsadoPorOutroPrograma)
{
    // Another installation of the same company has issued number 1 of the same series.
    TPastaTemporaria outra;
    Tdm dm2(QString::fromStdString(outra.Caminho()));
    PrepararEmpresa(dm2, Servico);
    ASSERT_GT(TTransmissao(dm2, dmnfse, Operador).transmitir(NovoRascunho(dm2, 77)), 0) << Mensagens();

    const int rascunho = NovoRascunho(dm, 500);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_EQ(Operador.Mensagens.size(), 1) << Mensagens();
    EXPECT_THAT(Mensagens(), HasSubstr("já foi usado por outro programa"));
    EXPECT_TRUE(ler_nfse(dm.banco(), rascunho));
    EXPECT_FALSE(Arquivo().at(0).enviada);
    EXPECT_EQ(Servico.Notas(), 1);
}

TEST_F(Transmissao, FalhasDepoisDaEmissaoNaoEscondemANota)
{
    const QString pasta_xml = pasta_dados(dm) + "/xml/nfse";

    Impressor.Falhar = true;
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0);
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("A NFSe 1 foi emitida."), HasSubstr("Sem papel.")));
    Impressor.Falhar = false;

    const TConfig_nf lido = ler_confignf(dm.banco());
    TConfig_nf config = lido;
    config.smtp_enviar = true;
    config.smtp_servidor = "127.0.0.1";
    config.smtp_porta = PortaLivre();
    gravar_confignf(dm.banco(), config, lido);
    const std::optional<TCliente> cliente = ler_cliente(dm.banco(), ClienteTeste);
    TCliente com_email = *cliente;
    com_email.email = "ana@example.com";
    gravar_cliente(dm.banco(), com_email, *cliente);
    Operador.Mensagens.clear();
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0);
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("A NFSe 2 foi emitida."), HasSubstr("Falha no envio do email !")));
    gravar_confignf(dm.banco(), lido, config);
    ConferirArquivo(2);

    // The folder of the documents goes away while the service is at work.
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Arquivando a NFS-e")) {
            ASSERT_TRUE(QDir().rename(pasta_xml, pasta_xml + ".fora"));
            QFile(pasta_xml).open(QIODevice::WriteOnly);
        }
    };
    Operador.Mensagens.clear();
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A NFSe 3 foi emitida, mas o documento ainda não pôde ser arquivado"));
    EXPECT_EQ(listar_arquivos(dm.caminho("pendentes/*.xml")).size(), 1);
    transmissao.AoAvancar = nullptr;
    ASSERT_TRUE(QFile::remove(pasta_xml) && QDir().rename(pasta_xml + ".fora", pasta_xml));
    pendencias.concluir_pendencias();
    ConferirArquivo(3);
}

TEST_F(Transmissao, BancoPerdidoDepoisDaEmissao)
{
    int notas = 0;
    for (const bool com_f6 : {false, true}) {
        SCOPED_TRACE(com_f6 ? "F6" : "start");
        transmissao.AoAvancar = [&](const QString &etapa) {
            if (etapa.startsWith("Arquivando a NFS-e"))
                dm.banco().Executar("alter table anfse rename to anfse_fora");
        };
        const int rascunho = NovoRascunho(dm);
        EXPECT_EQ(F6(rascunho), 0);
        EXPECT_THAT(Mensagens(), StartsWith("A NFSe foi emitida, mas ainda não pôde ser arquivada"));
        EXPECT_EQ(F6(rascunho), 0);
        EXPECT_THAT(Mensagens(), StartsWith("O banco de dados falhou e a nota não foi enviada agora"));
        dm.banco().Executar("alter table anfse_fora rename to anfse");
        transmissao.AoAvancar = nullptr;

        AlterarRascunho(dm, rascunho, [](auto &r, auto &) { r.outras_infos = "Pedido 12"; });
        int emails = 0;
        transmissao.AoAbrirEmail = [&](const TNota_arquivada &) { ++emails; };
        Servico.Parar(); // the pending document is enough
        if (com_f6)
            EXPECT_GT(F6(rascunho), 0);
        else
            Reabrir();
        Servico.Iniciar();
        EXPECT_THAT(Mensagens(), AllOf(HasSubstr("já estava emitida"), HasSubstr(Alterada)));
        EXPECT_EQ(Impressor.Impressas.size(), com_f6 ? 1u : 0u);
        EXPECT_EQ(emails, com_f6 ? 1 : 0);
        ConferirArquivo(++notas);
        EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
    }
}

// With the embedded database nothing at all can be written; a server still takes the row.
TEST_F(Transmissao, DiscoCheio)
{
    std::optional<TDiscoCheio> cheio;
    QString quando;
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith(quando))
            cheio.emplace(1000);
    };
    const auto tentar = [&](const char *etapa, int rascunho) {
        quando = etapa;
        F6(rascunho);
        cheio.reset();
    };
    const int rascunho = NovoRascunho(dm);
    tentar("Arquivando a DPS", rascunho);
    EXPECT_THAT(Mensagens(), StartsWith("A DPS não pôde ser arquivada e por isso a nota não foi enviada"));
    EXPECT_EQ(Envios(), 0);
    EXPECT_EQ(Duvidas(), 0u);

    tentar("Arquivando a NFS-e", rascunho);
    EXPECT_THAT(Mensagens(), AllOf(StartsWith("A NFSe foi emitida, mas"), HasSubstr("tentará de novo")));
    Reabrir();
    ConferirArquivo(1);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));

    // The good document is not emptied by a query, which promises nothing.
    const TNota_arquivada nota = Arquivo().at(0);
    const TConferencia::TConsulta consulta = conferencia.consultar_emissao(nota);
    ASSERT_EQ(consulta.resposta, TConferencia::TResposta::Emitida);
    cheio.emplace(1000);
    try {
        conferencia.concluir_consultada(nota, consulta);
        ADD_FAILURE();
    } catch (const ENaoArquivada &e) {
        EXPECT_FALSE(e.TentaraDeNovo);
    }
    cheio.reset();
    ConferirArquivo(1);

    TPostgres postgres;
    UsarPostgres(dm, postgres, dm.pasta());
    PrepararEmpresa(dm, Servico);
    definir_proximo_dps(dm.banco(), 2);
    tentar("Arquivando a NFS-e", NovoRascunho(dm));
    EXPECT_THAT(Mensagens(), AllOf(StartsWith("A NFSe 2 foi emitida, mas"), HasSubstr("tentará de novo")));
    const std::string arquivo = (pasta_nfse(dm) + "/" + Arquivo().at(0).arquivo_xml_enviado).toStdString();
    EXPECT_FALSE(ArquivoExiste(arquivo));
    Reabrir();
    EXPECT_THAT(LerTudo(arquivo), HasSubstr("<nNFSe>2</nNFSe>"));
    EXPECT_TRUE(listar_anfse_sem_documento(dm.banco()).empty());
    dm.dbdados.reset();
}

// Of three sendings under one number the service issues the one in the middle.
TEST_F(Transmissao, CadaEnvioSemRespostaEGuardado)
{
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao", "quando": "antes"}]})");
    const int rascunho = NovoRascunho(dm, 100);
    EXPECT_EQ(F6(rascunho), 0);
    AlterarRascunho(dm, rascunho, [](auto &, auto &l) { l.valor_servico = 200, l.descricao = "SEGUNDA;<um & dois>"; });
    Servico.Reter();
    EXPECT_EQ(F6(rascunho), 0);
    AlterarRascunho(dm, rascunho,
                    [](auto &r, auto &l) { l.valor_servico = 300, l.descricao = "TERCEIRA", r.tomador_codigo = 0; });
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Transmitindo"))
            Servico.Soltar();
    };
    EXPECT_GT(F6(rascunho), 0);
    EXPECT_EQ(Operador.Mensagens.size(), 1) << Mensagens();
    EXPECT_THAT(Mensagens(), HasSubstr(Alterada));
    ConferirArquivo(1);
    const TNota_arquivada nota = Arquivo().at(0);
    EXPECT_EQ(nota.valorservicos, 200);
    EXPECT_EQ(nota.ValorLiquidoNfse, 200);
    EXPECT_EQ(nota.nome, "ANA SOUZA");
    EXPECT_EQ(listar_anfse1(dm.banco(), nota.numero).at(0).descricao, "SEGUNDA;<um & dois>");
    EXPECT_EQ(Duvidas(), 0u);
}

TEST_F(Transmissao, QuandoADuvidaAcaba)
{
    const auto passar = [&](int minutos) { dm.banco().Executar("update envio set momento=momento-?", {minutos * 60}); };
    const int rascunho = SemResposta();
    passar(24 * 60 - 1);
    Recusar();
    EXPECT_EQ(F6(rascunho), 0);
    ASSERT_EQ(Operador.Mensagens.size(), 2);
    EXPECT_THAT(Mensagens(), StartsWith(EmDuvida));
    EXPECT_TRUE(Operador.Mensagens[1].startsWith("Erro nos dados da NFSe.\nE0312"));
    Reabrir();
    EXPECT_EQ(Duvidas(), 1u) << "neither a refusal nor less than a day ends it";

    Servico.Reter();
    EXPECT_EQ(F6(rascunho), 0);
    passar(2);
    Reabrir();
    EXPECT_EQ(Duvidas(), 1u) << "nor the end of one of two sendings";

    passar(24 * 60);
    Servico.Controlar(R"({"ordens": [{"acao": "responder", "operacao": "dps", "status": 404}]})");
    Reabrir();
    EXPECT_EQ(Duvidas(), 1u) << "nor an answer without words";
    Reabrir();
    EXPECT_EQ(Duvidas(), 0u) << "the day counts from the last sending without an answer";
    EXPECT_THAT(Mensagens(), HasSubstr("não geraram nota"));

    // So does an invoice under that number.
    EXPECT_GT(F6(SemResposta()), 0);
    EXPECT_EQ(Mensagens(), "");
    EXPECT_EQ(Duvidas(), 0u);
    ConferirArquivo(1);
}

TEST_F(Transmissao, PerguntaQueFalhaNaoParaAsOutrasNotas)
{
    SemResposta(100);
    const int segundo = SemResposta(200);
    Servico.Controlar(R"({"soltar": true, "ordens": [{"acao": "derrubar", "operacao": "dps"}]})");
    EXPECT_GT(F6(NovoRascunho(dm)), 0) << Mensagens();
    EXPECT_THAT(Mensagens(), HasSubstr("A NFSe 2 já estava emitida"));
    EXPECT_FALSE(ler_nfse(dm.banco(), segundo));
    EXPECT_EQ(Duvidas(), 1u);

    // Nor is a draft touched that is open in the editor of some workstation.
    {
        const TBloqueio aberto(dm.banco(), TObjeto_bloqueio::Rascunho, listar_nfse(dm.banco()).at(0).numero);
        Reabrir();
        EXPECT_EQ(Duvidas(), 1u);
    }
    Reabrir();
    ConferirArquivo(3);
}

// Each question or sending would keep the operator waiting until its time runs out.
TEST_F(Transmissao, ServicoParadoNaoPrendeOPrograma)
{
    QStringList etapas;
    transmissao.AoAvancar = [&](const QString &etapa) { etapas << etapa; };
    SemResposta(100);
    SemResposta(200);
    EXPECT_EQ(etapas.count("Conferindo envio anterior..."), 1) << "nothing was in doubt before the second one";
    TConf_nf conf = ler_confnf(dm);
    conf.TimeOut = 1000;
    gravar_confnf(dm, conf);
    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "operacao": "dps", "segundos": 2, "vezes": 0}]})");
    const int envios = Envios(), rascunho = NovoRascunho(dm);
    Operador.Resposta = false;
    etapas.clear();
    EXPECT_EQ(F6(rascunho), 0);
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("não está respondendo"), HasSubstr("Transmitir esta nota assim mesmo ?")));
    EXPECT_EQ(etapas.count("Conferindo envio anterior..."), 1);
    EXPECT_EQ(Envios(), envios);
    Operador.Resposta = true;
    EXPECT_GT(F6(rascunho), 0) << Mensagens();
}

TEST_F(Transmissao, DuvidaDeUmAmbienteNoOutro)
{
    for (const int ambiente : {1, 0}) {
        SCOPED_TRACE(ambiente);
        Configurar(&TConfig_nf::operacao, ambiente);
        const int rascunho = SemResposta(), envios = Envios();
        Configurar(&TConfig_nf::operacao, 1 - ambiente);
        Operador.Resposta = false;
        EXPECT_EQ(F6(rascunho), 0);
        EXPECT_THAT(Mensagens(), AllOf(StartsWith(EmDuvida), HasSubstr("Transmitir assim mesmo ?")));
        Servico.Soltar();
        F6(rascunho);
        EXPECT_EQ(Envios(), envios);
        // A test does not stand for the real invoice.
        EXPECT_EQ(ler_nfse(dm.banco(), rascunho).has_value(), ambiente == 0);
        ConferirArquivo(2 - ambiente);
    }
}

TEST_F(Transmissao, EmpresaMudadaDuranteADuvida)
{
    const int rascunho = SemResposta();
    dm.banco().Executar("update sistema set idcidade='3509502'");
    EXPECT_EQ(F6(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("mudou desde o envio sem resposta"));
    Servico.Soltar();
    Reabrir();
    ConferirArquivo(1);
}

TEST_F(Transmissao, OQueNaoSaiuNaoFicaEmDuvida)
{
    const TPath certo = dm.ler_path();
    const auto certificado = [&](const std::string &arquivo) {
        TPath path = certo;
        path.certificado_arquivo = QString::fromStdString(arquivo);
        dm.gravar_path(path);
    };
    const std::string com_senha = Pasta.Gravar("senha.pfx", TCertificadoTeste({.Nome = "A"}).PFX("segredo"));
    const std::string vencido =
        Pasta.Gravar("vencido.pfx", TCertificadoTeste({.Nome = "A", .DiasAteVencer = -1}).PFX(""));
    struct TCaso {
        const char *nome, *inicio;
        std::function<void(int)> estragar;
    };
    for (const TCaso &c : {
             TCaso{"no certificate", "O certificado digital", [&](int) { certificado(""); }},
             TCaso{"wrong password", "O certificado digital", [&](int) { certificado(com_senha); }},
             TCaso{"expired", "O certificado digital", [&](int) { certificado(vencido); }},
             TCaso{"schema", "Erro nos dados da NFSe.\nX800",
                   [&](int r) { AlterarRascunho(dm, r, [](auto &, auto &l) { l.codigo_tribmunicipio = "X"; }); }},
             TCaso{"no connection", "O serviço não pôde ser alcançado", [&](int) { Servico.Parar(); }},
         }) {
        for (const bool com_duvida : {false, true}) {
            SCOPED_TRACE(std::string(c.nome) + (com_duvida ? ", after a sending without an answer" : ""));
            const int rascunho = com_duvida ? SemResposta() : NovoRascunho(dm);
            c.estragar(rascunho);
            for (int vez = 0; vez < 2; ++vez) {
                EXPECT_EQ(F6(rascunho), 0);
                EXPECT_THAT(Mensagens(), StartsWith(com_duvida ? EmDuvida : c.inicio));
            }
            Operador.Mensagens.clear();
            EXPECT_TRUE(TConferencia(dm, dmnfse, Operador).excluir_rascunho(rascunho));
            EXPECT_THAT(Mensagens(), StartsWith(com_duvida ? EmDuvida : "Excluir a nota"));
            EXPECT_EQ(Duvidas(), com_duvida ? 1u : 0u);
            dm.banco().Executar("delete from envio");
            dm.gravar_path(certo);
            if (c.nome == std::string("no connection"))
                Servico.Iniciar();
        }
    }
}

TEST_F(Transmissao, SenhaNegadaNaoEPedidaPorCadaDuvida)
{
    SemResposta(100);
    const int em_duvida = SemResposta(200);
    TPath path = dm.ler_path();
    path.certificado_arquivo =
        QString::fromStdString(Pasta.Gravar("senha.pfx", TCertificadoTeste({.Nome = "A"}).PFX("segredo")));
    dm.gravar_path(path);
    int pedidos = 0;
    dmnfse.nfse.SSL.AoPedirSenha = [&](const std::string &) { return ++pedidos, std::string(); };
    Reabrir();
    EXPECT_EQ(std::exchange(pedidos, 0), 1);
    for (const auto &[rascunho, inicio] :
         {std::pair<int, std::string>{em_duvida, EmDuvida}, {NovoRascunho(dm), "O certificado digital"}}) {
        EXPECT_EQ(F6(rascunho), 0);
        EXPECT_THAT(Mensagens(), AllOf(StartsWith(inicio), HasSubstr("A senha do certificado")));
        EXPECT_EQ(std::exchange(pedidos, 0), 1);
    }
    EXPECT_EQ(Duvidas(), 2u);
}

TEST_F(Transmissao, TodaOperacaoMenosZeroEProducao)
{
    Configurar(&TConfig_nf::operacao, 2);
    ASSERT_GT(F6(NovoRascunho(dm)), 0) << Mensagens();
    EXPECT_EQ(Arquivo().at(0).ambiente, 1);
}

TEST_F(Transmissao, RespostaEBancoPerdidos)
{
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"}]})");
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Conferindo se a nota foi emitida"))
            dm.banco().Executar("alter table envio rename to envio_fora");
    };
    const int rascunho = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), StartsWith(EmDuvida));
    dm.banco().Executar("alter table envio_fora rename to envio");
    transmissao.AoAvancar = nullptr;
    EXPECT_GT(transmissao.transmitir(rascunho), 0) << Mensagens();
    ConferirArquivo(1);
}

TEST_F(Transmissao, ExclusaoPerguntaAoServico)
{
    EXPECT_TRUE(conferencia.excluir_rascunho(NovoRascunho(dm)));
    Servico.Controlar(R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao",
                                      "erros": [{"codigo": "E0312", "descricao": "Serviço não administrado."}]}]})");
    const int recusado = NovoRascunho(dm), perdido = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(recusado), 0);
    EXPECT_TRUE(conferencia.excluir_rascunho(recusado)) << Mensagens();
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"},
                                     {"acao": "derrubar", "operacao": "dps"}]})");
    EXPECT_EQ(transmissao.transmitir(perdido), 0);
    EXPECT_FALSE(conferencia.excluir_rascunho(perdido));
    EXPECT_THAT(Mensagens(), HasSubstr("Para anulá-la, cancele-a"));
    EXPECT_TRUE(listar_nfse(dm.banco()).empty());
    ConferirArquivo(1);
}

// What the registers and the draft may hold, against the rules of the service.
TEST_F(Transmissao, NotasQueOServicoAceita)
{
    struct TCaso {
        const char *nome;
        int crt;
        std::function<void(TRascunho &, TRascunho_linha &)> mudar;
    };
    for (const TCaso &c : {
             TCaso{"ME/EPP", 1, [](auto &, auto &) {}},
             TCaso{"not optant", 2, [](auto &, auto &) {}},
             TCaso{"MEI", 4, [](auto &, auto &) {}},
             TCaso{"without taker", 1, [](auto &r, auto &) { r.tomador_codigo = 0; }},
             TCaso{"two hours, discounts, information", 1,
                   [](auto &r, auto &l) {
                       l.qtde = 2;
                       l.DescontoIncondicionado = 10;
                       l.DescontoCondicionado = 5;
                       r.outras_infos = "Pedido 12 & 13;segunda linha";
                   }},
             TCaso{"pasted texts", 1,
                   [](auto &r, auto &l) {
                       l.descricao = " Manutenção – “leve” & <rápida>;\t1º  piso; ";
                       r.outras_infos = "um\r\n\r\ndois\n";
                   }},
             TCaso{"withheld INSS, IR, CSLL", 2,
                   [](auto &, auto &l) {
                       l.valorinss = 11;
                       l.valorir = 1.5;
                       l.valorcsll = 1;
                   }},
             TCaso{"PIS and COFINS", 2,
                   [](auto &r, auto &) {
                       r.aliquotapis = 0.65;
                       r.aliquotacofins = 3;
                   }},
             TCaso{"intermediary", 1,
                   [](auto &r, auto &) { r.intermediario_codigo = std::exchange(r.tomador_codigo, 0); }},
         }) {
        SCOPED_TRACE(c.nome);
        Configurar(&TConfig_nf::crt, c.crt);
        const int numero = NovoRascunho(dm, 100);
        AlterarRascunho(dm, numero, c.mudar);
        EXPECT_GT(F6(numero), 0);
        EXPECT_EQ(Mensagens(), "");
    }
}

TEST_F(Transmissao, CidadeForaDoSistemaNacionalPedeAAliquota)
{
    Configurar(&TConfig_nf::crt, 2);
    Servico.Controlar(R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao", "erros": [{"codigo": "E0619"}]}]})");
    const int numero = NovoRascunho(dm);
    std::optional<TRascunho> r = ler_nfse(dm.banco(), numero);
    std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
    linhas[0].aliquota = 3.5;
    linhas[0].qtde = 2;
    gravar_nfse(dm.banco(), *r, linhas);
    EXPECT_GT(transmissao.transmitir(numero), 0) << Mensagens();
    EXPECT_THAT(ler_texto_servidor(dm, pasta_dados(dm) + "/xml/nfse", Arquivo().at(0).arquivo_xml_enviado),
                HasSubstr("<pAliq>3.50</pAliq>"));
}

// Imported registers hold what no window lets in.
TEST_F(Transmissao, CadastroQueNaoCabeNaNota)
{
    for (const auto &[campo, valor, queixa] :
         {std::tuple<QString, QString, std::string>{"cep", "0100100", "o CEP \"0100100\" não tem oito algarismos"},
          {"nome", QString("A").repeated(301), "o nome passa dos 300 caracteres"},
          {"complemento", QString("A").repeated(157), "o complemento passa dos 156 caracteres"},
          {"email", QString("a").repeated(81), "o e-mail passa dos 80 caracteres"}}) {
        const QVariant certo = dm.banco().Valor("select " + campo + " from cliente");
        dm.banco().Executar("update cliente set " + campo + "=?", {valor});
        const int numero = NovoRascunho(dm);
        EXPECT_EQ(F6(numero), 0);
        EXPECT_THAT(Mensagens(), AllOf(HasSubstr("\nTomador 2 - A"), HasSubstr(queixa)));
        AlterarRascunho(dm, numero,
                        [](auto &r, auto &) { r.intermediario_codigo = std::exchange(r.tomador_codigo, 0); });
        EXPECT_EQ(F6(numero), 0);
        EXPECT_THAT(Mensagens(), AllOf(HasSubstr("\nIntermediário 2 - A"), HasSubstr(queixa)));
        dm.banco().Executar("update cliente set " + campo + "=?", {certo});
    }
}

TEST_F(Transmissao, ValoresImpossiveisNaoSaem)
{
    for (const auto &[valor, desconto, queixa] :
         {std::tuple{0.0, 0.0, "informe o valor"}, {100.0, 101.0, "passam do valor da nota"}}) {
        const int numero = NovoRascunho(dm, valor);
        std::optional<TRascunho> r = ler_nfse(dm.banco(), numero);
        std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
        linhas[0].DescontoIncondicionado = desconto;
        gravar_nfse(dm.banco(), *r, linhas);
        EXPECT_EQ(transmissao.transmitir(numero), 0);
        EXPECT_THAT(Mensagens(), HasSubstr(queixa));
    }
    EXPECT_EQ(Servico.Notas(), 0);
}

TEST_F(Transmissao, DescricaoSaiInteiraOuNaoSai)
{
    const int numero = NovoRascunho(dm);
    AlterarRascunho(dm, numero, [](auto &, auto &l) { l.descricao = "É;&" + QString("B").repeated(1997); });
    EXPECT_EQ(F6(numero), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A descrição passa em 1 dos 2000 caracteres"));
    AlterarRascunho(dm, numero, [](auto &, auto &l) { l.descricao.chop(1); });
    ASSERT_GT(F6(numero), 0) << Mensagens();
    EXPECT_THAT(ler_texto_servidor(dm, pasta_nfse(dm), Arquivo().at(0).arquivo_xml_enviado),
                HasSubstr("\\n&amp;" + std::string(1996, 'B') + "</xDescServ>"));
}

// Test and production share series, numbers and the archive.
TEST_F(Transmissao, CadaNotaFicaNoAmbienteDela)
{
    const auto trabalhar_em = [&](int operacao) { Configurar(&TConfig_nf::operacao, operacao); };
    // Refused in the test environment, then issued in production, where the archive fails meanwhile.
    Servico.Controlar(R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao", "erros": [{"codigo": "E0312"}]}]})");
    const int rascunho = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    trabalhar_em(1);
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Arquivando a NFS-e"))
            dm.banco().Executar("alter table anfse rename to anfse_fora");
    };
    Operador.Mensagens.clear();
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A NFSe foi emitida, mas"));
    transmissao.AoAvancar = nullptr;
    dm.banco().Executar("alter table anfse_fora rename to anfse");
    trabalhar_em(0);
    pendencias.concluir_pendencias();
    ConferirArquivo(1);
    ASSERT_EQ(Arquivo().size(), 2u);
    EXPECT_FALSE(Arquivo()[0].enviada);
    EXPECT_TRUE(Arquivo()[1].enviada);
    EXPECT_EQ(Arquivo()[1].ambiente, 1);

    // The service is asked where the invoice was sent to, whatever the settings say now.
    trabalhar_em(1);
    EXPECT_EQ(conferencia.consultar_emissao(Arquivo()[0]).resposta, TConferencia::TResposta::NaoEmitida);
    trabalhar_em(0);
    EXPECT_EQ(conferencia.consultar_emissao(Arquivo()[1]).resposta, TConferencia::TResposta::Emitida);
    ASSERT_TRUE(TApresentacao(dm, dmnfse, Operador).carregar_nota(Arquivo()[1]));
    EXPECT_EQ(Impressor.Producao, snSim);

    // A lost answer from production is cleared up before the draft is sent or removed in the test environment.
    trabalhar_em(1);
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"},
                                     {"acao": "derrubar", "operacao": "dps"}]})");
    const int perdido = NovoRascunho(dm, 800);
    EXPECT_EQ(transmissao.transmitir(perdido), 0);
    trabalhar_em(0);
    EXPECT_FALSE(conferencia.excluir_rascunho(perdido));
    EXPECT_FALSE(ler_nfse(dm.banco(), perdido));
    ConferirArquivo(2);
}

// An answer is believed only when it is about the DPS that was sent.
TEST_F(Transmissao, RespostaDeOutraDPS)
{
    ASSERT_GT(transmissao.transmitir(NovoRascunho(dm)), 0) << Mensagens();
    const std::string alheia = Arquivo()[0].chnfs.toStdString();
    for (const char *operacao : {"emissao", "dps"}) {
        SCOPED_TRACE(operacao);
        const std::string corpo =
            R"({\"idDps\":\")" + Arquivo()[0].chdps.toStdString() + R"(\",\"chaveAcesso\":\")" + alheia + R"(\"})";
        const std::string perdida =
            std::string(operacao) == "dps" ? R"({"acao":"derrubar","operacao":"emissao"},)" : "";
        Servico.Controlar(R"({"ordens": [)" + perdida +
                          R"({"acao": "responder", "status": 200, "tipo": "application/json",
                          "operacao": ")" +
                          operacao + R"(", "corpo": ")" + corpo + R"("}]})");
        const int antes = Servico.Notas();
        const int rascunho = NovoRascunho(dm);
        if (transmissao.transmitir(rascunho) == 0) {
            EXPECT_GT(transmissao.transmitir(rascunho), 0) << Mensagens();
        }
        ConferirArquivo(antes + 1);
        EXPECT_NE(Arquivo().back().chnfs.toStdString(), alheia);
    }
}

// The month's last evening in the company's state, and the first minute after it.
TEST_F(Transmissao, ComputadorEmOutroFuso)
{
    const QByteArray fuso = qgetenv("TZ");
    qputenv("TZ", "UTC");
    tzset();
    std::vector<std::string> dps;
    for (const QTime &hora : {QTime(1, 30), QTime(3, 1)}) {
        std::optional<TRascunho> r = ler_nfse(dm.banco(), NovoRascunho(dm));
        r->documento_numero = "1";
        TDados_nota dados = ler_dados_nota(dm.banco(), *r);
        dados.agora = QDateTime(QDate(2026, 12, 1), hora);
        dmnfse.configurar_componente_nfse(dm);
        TNotaFiscal &nota = dmnfse.nfse.NotasFiscais.New();
        montar_nfse(dados, nota.NFSe);
        dps.push_back(nota.GerarXML());
    }
    qputenv("TZ", fuso);
    tzset();
    EXPECT_THAT(dps[0], AllOf(HasSubstr(">2026-11-30T22:28:00-03:00<"), HasSubstr("<dCompet>2026-11-30<")));
    EXPECT_THAT(dps[1], AllOf(HasSubstr(">2026-12-01T00:00:00-03:00<"), HasSubstr("<dCompet>2026-12-01<")));
}

// None of these answers comes of an invoice: the service is told to give them.
TEST_F(Transmissao, OQueContaComoEmissao)
{
    const std::string nossa = "35503082211222333000181", resto(27, '1'), chave = nossa + resto;
    const auto corpo = [](const std::string &dita, bool documento) {
        const std::string xml = R"(<NFSe xmlns="http://www.sped.fazenda.gov.br/nfse"><infNFSe Id="NFS)" + dita +
                                R"("><nNFSe>7</nNFSe></infNFSe></NFSe>)";
        TJsonValor json;
        json.Definir("chaveAcesso", dita);
        if (documento)
            json.Definir("nfseXmlGZipB64", CodificarBase64(CompactarGZip(xml)));
        return json.Json();
    };
    const auto ordem = [](const char *operacao, int status, const std::string &texto) {
        return R"({"acao": "responder", "quando": "antes", "vezes": 0, "operacao": ")" + std::string(operacao) +
               R"(", "status": )" + std::to_string(status) + R"(, "corpo": )" + TextoJson(texto) + "}";
    };
    const std::string erro = R"({"erros": [{"codigo": "E0312", "descricao": "Recusada."}]})";
    const std::string pagina = "<!DOCTYPE html><html><style>p {}</style><body><h1>Bad Gateway</h1></body></html>";
    const std::string perdida = ordem("emissao", 502, pagina) + ",";
    for (const std::string &ordens : {
             ordem("emissao", 400, corpo(chave, true)),
             ordem("emissao", 500, corpo(chave, false)),
             ordem("emissao", 201, corpo(chave, true)),
             ordem("emissao", 201, corpo("../x", true)),
             ordem("emissao", 201, corpo(nossa + "/../../../../../../../" + "fugiu", false)),
             ordem("emissao", 201, corpo("41069022211222333000181" + resto, false)),
             ordem("emissao", 201, corpo("35503082299888777000166" + resto, false)),
             ordem("emissao", 200, erro),
             ordem("emissao", 503, erro),
             ordem("emissao", 400, "{}"),
             ordem("emissao", 403, pagina),
             perdida + ordem("dps", 503, pagina),
             perdida + ordem("dps", 200, corpo("../x", false)) + "," + ordem("nfse", 200, corpo("../x", true)),
             perdida + ordem("dps", 200, corpo(chave, false)) + "," + ordem("nfse", 200, corpo(chave, true)),
         }) {
        SCOPED_TRACE(ordens);
        Servico.Controlar(R"({"ordens": [)" + ordens + "]}");
        EXPECT_EQ(F6(NovoRascunho(dm)), 0);
        EXPECT_THAT(Mensagens(), AllOf(StartsWith(EmDuvida), Not(HasSubstr("<")), Not(HasSubstr("&lt;"))));
        EXPECT_EQ(Duvidas(), 1u);
        dm.banco().Executar("delete from envio");
    }
    ConferirArquivo(0);

    // The key alone is enough; the document is asked for later.
    Servico.Controlar(R"({"ordens": [)" + ordem("emissao", 201, corpo(chave, false)) + "]}");
    EXPECT_GT(F6(NovoRascunho(dm)), 0) << Mensagens();
    EXPECT_EQ(listar_anfse_sem_documento(dm.banco()).size(), 1u);
}

// The real key and the real document count only with a good status.
TEST_F(Transmissao, ConsultaComStatusDeErro)
{
    const int rascunho = SemResposta();
    Servico.Soltar();
    ASSERT_EQ(conferencia.consultar_emissao(Arquivo().at(0)).resposta, TConferencia::TResposta::Emitida);
    const TWebServiceRespostas &respostas = dmnfse.nfse.WebService;
    for (const auto &[operacao, corpo] :
         {std::pair<std::string, std::string>{"dps", respostas.ConsultaNFSeporRps.RespContent},
          {"nfse", respostas.ConsultaNFSe.RespContent}}) {
        Servico.Controlar(R"({"ordens": [{"acao": "responder", "status": 400, "operacao": ")" + operacao +
                          R"(", "corpo": )" + TextoJson(corpo) + "}]}");
        EXPECT_EQ(F6(rascunho), 0) << operacao;
        EXPECT_THAT(Mensagens(), StartsWith(EmDuvida));
    }
    EXPECT_GT(F6(rascunho), 0);
}

// The workstation keeps an invoice whose archiving had failed, and the database comes back from an older backup.
TEST_F(Transmissao, NotaPendenteQueOBancoNaoConhece)
{
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Arquivando a NFS-e"))
            dm.banco().Executar("alter table anfse rename to anfse_fora");
    };
    EXPECT_EQ(F6(NovoRascunho(dm)), 0);
    dm.banco().Executar("alter table anfse_fora rename to anfse");
    for (const char *tabela : {"anfse", "envio", "nfse"})
        dm.banco().Executar(QString("delete from ") + tabela);
    const QStringList pendentes = listar_arquivos(dm.caminho("pendentes/*.xml"));
    ASSERT_EQ(pendentes.size(), 1);
    Reabrir();
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("o banco de dados não as tem"), HasSubstr("NFSe 1, de "),
                                   HasSubstr("R$ 1.500,00, ANA SOUZA"), HasSubstr(pendentes[0].toStdString())));
    EXPECT_EQ(listar_arquivos(dm.caminho("pendentes/*.xml")), pendentes);
}

// The backup is older than invoice 1, and its counter gives that number to a new sale.
TEST_F(Transmissao, CopiaDeSegurancaRestaurada)
{
    ASSERT_GT(F6(NovoRascunho(dm)), 0) << Mensagens();
    dm.banco().Executar("delete from anfse");
    definir_proximo_dps(dm.banco(), 1);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    const int venda = NovoRascunho(dm);
    Operador.Resposta = false;
    EXPECT_EQ(F6(venda), 0);
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("É esta mesma nota"), HasSubstr("reinicie o número")));
    EXPECT_TRUE(ler_nfse(dm.banco(), venda));
    EXPECT_EQ(Duvidas(), 0u);

    // Taken for the same one, the archive shows the invoice and not the draft.
    AlterarRascunho(dm, venda, [](auto &, auto &l) { l.descricao = "TREINAMENTO", l.DescontoIncondicionado = 10; });
    Operador.Resposta = true;
    EXPECT_GT(F6(venda), 0);
    EXPECT_THAT(Mensagens(), HasSubstr(Alterada));
    EXPECT_EQ(Arquivo().at(0).ValorLiquidoNfse, 1500);
    EXPECT_EQ(listar_anfse1(dm.banco(), Arquivo().at(0).numero).at(0).descricao, "CONSULTORIA EM GESTAO");
}

// A company that bills its only customer the same amount each month, and used another program before.
TEST_F(Transmissao, NotaIgualDeOutroMes)
{
    const int rascunho = NovoRascunho(dm);
    std::optional<TRascunho> r = ler_nfse(dm.banco(), rascunho);
    r->documento_numero = "1";
    TDados_nota dados = ler_dados_nota(dm.banco(), *r);
    dados.agora = dados.agora.addMonths(-1);
    dmnfse.configurar_componente_nfse(dm);
    montar_nfse(dados, dmnfse.nfse.NotasFiscais.New().NFSe);
    dmnfse.nfse.Emitir("1", meUnitario, false);
    ASSERT_EQ(Servico.Notas(), 1);

    Operador.Resposta = false;
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), AllOf(HasSubstr("É esta mesma nota, que já foi emitida ?"),
                                   HasSubstr("já foi usado por outro programa")));
    EXPECT_TRUE(ler_nfse(dm.banco(), rascunho));
    EXPECT_FALSE(Arquivo().at(0).enviada);

    Operador.Resposta = true; // a restored database had forgotten it
    EXPECT_GT(transmissao.transmitir(rascunho), 0);
    ConferirArquivo(1);
}

// A database of an older version, with invoices under setting 2 and sendings that it kept no record of.
TEST_F(Transmissao, BancoDaVersaoAnterior)
{
    TPostgres postgres;
    int notas = 0;
    for (const bool servidor : {false, true}) {
        SCOPED_TRACE(servidor ? "PostgreSQL" : "SQLite");
        if (servidor) {
            UsarPostgres(dm, postgres, dm.pasta());
            PrepararEmpresa(dm, Servico);
            definir_proximo_dps(dm.banco(), 10);
        }
        Configurar(&TConfig_nf::operacao, 1);
        const int emitida = F6(NovoRascunho(dm));
        Recusar();
        F6(NovoRascunho(dm, 50));
        const int perdido = SemResposta();
        for (const char *sql :
             {"drop table envio", "drop table envio1", "drop index anfse_sem_documento",
              "alter table anfse drop column sem_documento", "update versao_banco set versao=2",
              "update anfse set ambiente=2", "update anfse set data_emissao='2026-01-05' where valorservicos=50",
              "insert into anfse (numero,ambiente,serie,documento_numero) select 99,1,serie,documento_numero "
              "from anfse where enviada"})
            dm.banco().Executar(sql);

        dm.AbrirBanco();
        EXPECT_EQ(dm.banco().Valor("select count(*) from anfse where ambiente=1").toInt(), 4);
        EXPECT_NE(ler_anfse(dm.banco(), emitida)->documento_numero, "");
        EXPECT_EQ(Duvidas(), 2u);
        Reabrir();
        EXPECT_EQ(Duvidas(), 1u);
        AlterarRascunho(dm, perdido, [](auto &, auto &l) { l.valor_servico = 999; });
        Recusar();
        F6(perdido); // writes over the file of the first sending
        Servico.Soltar();
        Reabrir();
        EXPECT_THAT(Mensagens(), AllOf(HasSubstr(Alterada), Not(HasSubstr("É esta mesma nota"))));
        EXPECT_FALSE(ler_nfse(dm.banco(), perdido));
        EXPECT_EQ(listar_anfse1(dm.banco(), emitida + 2).at(0).valor_servico, 300);
        EXPECT_EQ(Servico.Notas(), notas += 2);
    }
    dm.dbdados.reset();
}

// A data folder as another version and a crash have left it, copied from another computer: tests/data/pasta. Of its
// invoices the first is issued, the second and the fourth are in doubt, so is the third, whose draft was removed, the
// fifth is a pending document, and the sixth was never sent.
TEST_F(Transmissao, PastaDeOutraVersaoEDeOutroComputador)
{
    const TPastaTemporaria pasta;
    std::filesystem::copy(PASTA_TESTES "/data/pasta", pasta.Caminho(), std::filesystem::copy_options::recursive);
    for (const std::string nome : {"/dados", "/estacao"}) {
        TBanco banco({.Arquivo = QString::fromStdString(pasta.Caminho() + nome + ".db")});
        for (const QString &sql : QString::fromStdString(LerTudo(pasta.Caminho() + nome + ".sql")).split(";\n"))
            if (!sql.isEmpty())
                banco.Executar(sql);
    }
    Tdm antiga(QString::fromStdString(pasta.Caminho()));
    PrepararEmpresa(antiga, Servico);
    TBanco &banco = antiga.banco();
    const auto rascunhos = [&] {
        std::vector<double> valores;
        for (const TRascunho &r : listar_nfse(banco))
            valores.push_back(listar_nfse1(banco, r.numero).at(0).valor_servico);
        return valores;
    };
    EXPECT_THAT(rascunhos(), ElementsAre(250, 600, 400, 500));
    EXPECT_EQ(listar_duvidas(banco).size(), 4u);
    EXPECT_EQ(listar_envios(banco, 2).at(0).linhas.at(0).valor_servico, 200);

    TPendencias(antiga, dmnfse, Operador).concluir_pendencias();
    EXPECT_THAT(rascunhos(), ElementsAre(250, 600, 500));
    const TNota_arquivada pendente = *ler_anfse(banco, 5);
    EXPECT_EQ(pendente.nNf, 2);
    EXPECT_THAT(ler_texto_servidor(antiga, pasta_nfse(antiga), pendente.arquivo_xml_enviado), HasSubstr(">400.00<"));

    banco.Executar("update envio set momento=?", {QDateTime::currentSecsSinceEpoch()});
    TTransmissao envio(antiga, dmnfse, Operador);
    for (const TRascunho &r : listar_nfse(banco)) {
        Operador.Mensagens.clear();
        EXPECT_GT(envio.transmitir(r.numero), 0) << Mensagens();
    }
    EXPECT_EQ(Servico.Notas(), 3);
    EXPECT_EQ(listar_duvidas(banco).size(), 1u);
}

// The lock goes with the connection. While F6 still asks about other invoices, a second workstation sends the draft.
TEST_F(Transmissao, BloqueioPerdidoNoMeioDoEnvio)
{
    TPostgres postgres;
    const TPastaTemporaria pasta;
    Tdm outra(QString::fromStdString(pasta.Caminho()));
    for (Tdm *estacao : {&dm, &outra}) {
        UsarPostgres(*estacao, postgres, dm.pasta());
        PrepararEmpresa(*estacao, Servico);
    }
    const auto derrubar = [&] {
        outra.banco().Executar("select pg_terminate_backend(pid) from pg_stat_activity where pid<>pg_backend_pid() and "
                               "datname=current_database()");
    };
    SemResposta(100);
    SemResposta(200);
    const int rascunho = NovoRascunho(dm), envios = Envios();
    Servico.Controlar(R"({"ordens": [{"acao": "demorar", "operacao": "dps", "segundos": 0.5},
                                     {"acao": "demorar", "operacao": "emissao", "segundos": 2}]})");
    std::future<TSaidaPrograma> envio;
    dmnfse.nfse.SSL.AoEsperar = [&] {
        if (envio.valid())
            return;
        derrubar();
        envio = std::async(std::launch::async, [&] { return TransmitirEmOutroProcesso(outra, rascunho); });
        while (Envios() == envios)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    };
    EXPECT_EQ(F6(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A ligação com o banco de dados caiu."));
    ASSERT_TRUE(envio.valid());
    EXPECT_EQ(envio.get().Codigo, 0);
    EXPECT_EQ(Servico.Notas(), 1);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));

    // Lost after the DPS was archived: the sending is forgotten.
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (!etapa.startsWith("Transmitindo"))
            return;
        derrubar();
        EXPECT_ANY_THROW(dm.banco().Valor("select 1"));
    };
    EXPECT_EQ(F6(NovoRascunho(dm)), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A ligação com o banco de dados caiu."));
    EXPECT_EQ(Servico.Notas(), 1);
    EXPECT_EQ(Duvidas(), 2u);
    dm.dbdados.reset();
}

TEST_F(Transmissao, DuasEstacoesEnviamOMesmoRascunho)
{
    TPostgres postgres;
    TPastaTemporaria pastas[2];
    std::unique_ptr<Tdm> estacoes[2];
    for (int i = 0; i < 2; ++i) {
        estacoes[i] = std::make_unique<Tdm>(QString::fromStdString(pastas[i].Caminho()));
        UsarPostgres(*estacoes[i], postgres, dm.pasta());
        PrepararEmpresa(*estacoes[i], Servico);
    }
    for (int vez = 1; vez <= 3; ++vez) {
        const int rascunho = NovoRascunho(*estacoes[0]);
        std::future<TSaidaPrograma> saidas[2];
        for (int i = 0; i < 2; ++i)
            saidas[i] =
                std::async(std::launch::async, [&, i] { return TransmitirEmOutroProcesso(*estacoes[i], rascunho); });
        std::string textos;
        for (auto &saida : saidas)
            textos += saida.get().Texto;
        EXPECT_EQ(Servico.Notas(), vez) << textos;
        EXPECT_FALSE(ler_nfse(estacoes[1]->banco(), rascunho)) << textos;
        EXPECT_THAT(textos, ::testing::AnyOf(HasSubstr("em uso por"), HasSubstr("não está mais na lista"))) << textos;
    }
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

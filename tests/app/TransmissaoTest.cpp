#include "app/emissao/Transmissao.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Conferencia.h"
#include "app/emissao/Montagem.h"
#include "app/emissao/Pendencias.h"
#include "app/externos/ArquivosServidor.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <future>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::HasSubstr;

namespace {

class Transmissao : public ::testing::Test {
protected:
    Transmissao()
        : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TImpressorTeste>()),
          transmissao(dm, dmnfse, Operador)
    {
        Servico.Controlar(R"({"forma": "nova"})"); // the one that is tried first
        PrepararEmpresa(dm, Servico);
        Servico.Controlar(R"({"forma": "nova"})"); // what is sent first in the test environment
        TConf_nf conf = ler_confnf(dm);
        conf.AguardarConsultaRet = 100;
        gravar_confnf(dm, conf);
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
        Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"},
                                         {"acao": "derrubar", "operacao": "dps", "vezes": 2}]})");
        const int rascunho = NovoRascunho(dm, 300);
        EXPECT_EQ(transmissao.transmitir(rascunho), 0);
        EXPECT_THAT(Mensagens(), HasSubstr("Ainda não se sabe se a nota foi emitida."));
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
        EXPECT_THAT(Mensagens(), HasSubstr("O que foi alterado depois do envio não entrou nela."));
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
    EXPECT_THAT(Mensagens(), ::testing::AllOf(HasSubstr("A NFSe 1 foi emitida."), HasSubstr("Sem papel.")));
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
    EXPECT_THAT(Mensagens(),
                ::testing::AllOf(HasSubstr("A NFSe 2 foi emitida."), HasSubstr("Falha no envio do email !")));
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
    EXPECT_THAT(Mensagens(), HasSubstr("A NFSe 3 foi emitida, mas o documento ainda não pôde ser arquivado."));
    EXPECT_EQ(listar_arquivos(dm.caminho("pendentes/*.xml")).size(), 1);
    transmissao.AoAvancar = nullptr;
    ASSERT_TRUE(QFile::remove(pasta_xml) && QDir().rename(pasta_xml + ".fora", pasta_xml));
    pendencias.concluir_pendencias();
    ConferirArquivo(3);
}

TEST_F(Transmissao, BancoPerdidoDepoisDaEmissao)
{
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Arquivando a NFS-e"))
            dm.banco().Executar("alter table anfse rename to anfse_fora");
    };
    const int rascunho = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("A NFSe foi emitida, mas ainda não pôde ser arquivada."));
    dm.banco().Executar("alter table anfse_fora rename to anfse");
    pendencias.concluir_pendencias();
    ConferirArquivo(1);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
}

TEST_F(Transmissao, RespostaEBancoPerdidos)
{
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"}]})");
    transmissao.AoAvancar = [&](const QString &etapa) {
        if (etapa.startsWith("Conferindo se a nota foi emitida"))
            dm.banco().Executar("alter table anfse rename to anfse_fora");
    };
    const int rascunho = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("Ainda não se sabe se a nota foi emitida."));
    dm.banco().Executar("alter table anfse_fora rename to anfse");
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
    EXPECT_THAT(Mensagens(), HasSubstr("Esta nota está emitida e foi para o arquivo."));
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
             TCaso{"intermediary", 1, [](auto &r, auto &) { r.intermediario_codigo = ClienteTeste; }},
         }) {
        SCOPED_TRACE(c.nome);
        Configurar(&TConfig_nf::crt, c.crt);
        const int numero = NovoRascunho(dm, 100);
        std::optional<TRascunho> r = ler_nfse(dm.banco(), numero);
        std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
        c.mudar(*r, linhas[0]);
        gravar_nfse(dm.banco(), *r, linhas);
        Operador.Mensagens.clear();
        EXPECT_GT(transmissao.transmitir(numero), 0) << Mensagens();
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
    gravar_nfse(dm.banco(), *r, linhas);
    EXPECT_GT(transmissao.transmitir(numero), 0) << Mensagens();
    EXPECT_THAT(ler_texto_servidor(dm, pasta_dados(dm) + "/xml/nfse", Arquivo().at(0).arquivo_xml_enviado),
                HasSubstr("<pAliq>3.50</pAliq>"));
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
    EXPECT_EQ(conferencia.consultar_emissao(Arquivo()[0]), TConferencia::TSituacao::NaoEmitida);
    trabalhar_em(0);
    EXPECT_EQ(conferencia.consultar_emissao(Arquivo()[1]), TConferencia::TSituacao::Emitida);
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

TEST_F(Transmissao, ChaveSemDocumento)
{
    const std::string chave = "35503082211222333000181" + std::string(27, '1');
    struct TCaso {
        int status;
        std::string chave;
        bool emitida;
    };
    for (const TCaso &c : {TCaso{201, chave, true}, TCaso{500, chave, false}, TCaso{201, "../x", false}}) {
        SCOPED_TRACE(std::to_string(c.status) + " " + c.chave);
        Servico.Controlar(R"({"ordens": [{"acao": "responder", "operacao": "emissao", "quando": "antes",
                              "tipo": "application/json", "status": )" +
                          std::to_string(c.status) + R"(, "corpo": "{\"chaveAcesso\":\")" + c.chave + R"(\"}"}]})");
        EXPECT_EQ(transmissao.transmitir(NovoRascunho(dm)) > 0, c.emitida) << Mensagens();
    }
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
    EXPECT_THAT(Mensagens(), ::testing::AllOf(HasSubstr("É esta mesma nota, que já foi emitida ?"),
                                              HasSubstr("já foi usado por outro programa")));
    EXPECT_TRUE(ler_nfse(dm.banco(), rascunho));
    EXPECT_FALSE(Arquivo().at(0).enviada);

    Operador.Resposta = true; // a restored database had forgotten it
    EXPECT_GT(transmissao.transmitir(rascunho), 0);
    ConferirArquivo(1);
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

#include "app/Transmissao.h"
#include "app/ArquivosServidor.h"
#include "app/Clientes.h"
#include "app/Notas.h"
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
        transmissao.concluir_pendencias();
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
    // The service issues, then the connection drops; it cannot be asked at once either.
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"},
                                     {"acao": "derrubar", "operacao": "dps", "vezes": 2}]})");
    const int rascunho = NovoRascunho(dm, 300);
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("Ainda não se sabe se a nota foi emitida."));
    EXPECT_EQ(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("Não foi possível saber"));
    EXPECT_EQ(Servico.Notas(), 1);

    // The draft is changed before the next attempt: the invoice is the one that was sent.
    std::optional<TRascunho> r = ler_nfse(dm.banco(), rascunho);
    ASSERT_TRUE(r);
    std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), rascunho);
    linhas[0].valor_servico = 999;
    gravar_nfse(dm.banco(), *r, linhas);
    Operador.Mensagens.clear();
    EXPECT_GT(transmissao.transmitir(rascunho), 0);
    EXPECT_THAT(Mensagens(), HasSubstr("O que foi alterado depois do envio não entrou nela."));
    ConferirArquivo(1);
    EXPECT_EQ(Arquivo().at(0).valorservicos, 300);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
}

TEST_F(Transmissao, RespostaPerdidaEReencontradaNaHora)
{
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"}]})");
    EXPECT_GT(transmissao.transmitir(NovoRascunho(dm)), 0) << Mensagens();
    EXPECT_EQ(Mensagens(), "");
    ConferirArquivo(1);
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
    transmissao.concluir_pendencias();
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
    transmissao.concluir_pendencias();
    ConferirArquivo(1);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
}

TEST_F(Transmissao, ExclusaoPerguntaAoServico)
{
    EXPECT_TRUE(transmissao.excluir_rascunho(NovoRascunho(dm)));
    Servico.Controlar(R"({"ordens": [{"acao": "rejeitar", "operacao": "emissao",
                                      "erros": [{"codigo": "E0312", "descricao": "Serviço não administrado."}]}]})");
    const int recusado = NovoRascunho(dm), perdido = NovoRascunho(dm);
    EXPECT_EQ(transmissao.transmitir(recusado), 0);
    EXPECT_TRUE(transmissao.excluir_rascunho(recusado)) << Mensagens();
    Servico.Controlar(R"({"ordens": [{"acao": "derrubar", "operacao": "emissao"},
                                     {"acao": "derrubar", "operacao": "dps"}]})");
    EXPECT_EQ(transmissao.transmitir(perdido), 0);
    EXPECT_FALSE(transmissao.excluir_rascunho(perdido));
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
        const TConfig_nf lido = ler_confignf(dm.banco());
        TConfig_nf config = lido;
        config.crt = c.crt;
        gravar_confignf(dm.banco(), config, lido);
        const int numero = NovoRascunho(dm, 100);
        std::optional<TRascunho> r = ler_nfse(dm.banco(), numero);
        std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
        c.mudar(*r, linhas[0]);
        gravar_nfse(dm.banco(), *r, linhas);
        Operador.Mensagens.clear();
        EXPECT_GT(transmissao.transmitir(numero), 0) << Mensagens();
    }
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

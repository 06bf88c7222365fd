#include "app/dados/Banco.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Notas.h"
#include "app/emissao/Transmissao.h"
#include "app/geral/Zip.h"
#include "app/screens/cancelamento/Cancelamento.Acoes.h"
#include "app/screens/cancelamento/Cancelamento.Janela.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/gerenciador/Gerenciador.Janela.h"
#include "app/screens/principal/Principal.Janela.h"
#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Sefaz.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QElapsedTimer>
#include <QFile>
#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTableView>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zip.h>

using ::testing::AllOf;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::UnorderedElementsAre;

namespace {

class TImpressora : public TImpressorTeste {
public:
    void ImprimirDANFSe(TNotaFiscal &nota) override
    {
        TImpressorTeste::ImprimirDANFSe(nota);
        if (Cancelada)
            Impressas.back() += " cancelada";
    }
};

class Gerenciador : public ::testing::Test {
protected:
    Gerenciador() : dm(QString::fromStdString(Pasta.Caminho())), dmnfse(std::make_unique<TImpressora>())
    {
        definir_dm(&dm);
        definir_dmnfse(&dmnfse);
        PrepararEmpresa(dm, Servico);
        definir_proximo_dps(dm.banco(), Servico.Notas() + 1); // the service remembers the tests before
    }

    TNota_arquivada Emitir(double valor = 1500)
    {
        const int numero = TTransmissao(dm, dmnfse, Operador).transmitir(NovoRascunho(dm, valor));
        EXPECT_NE(numero, 0) << Operador.Mensagens.join("\n").toStdString();
        Impressora().Impressas.clear();
        return numero == 0 ? TNota_arquivada() : *ler_anfse(dm.banco(), numero);
    }
    TNota_arquivada Ler(const TNota_arquivada &nota) { return *ler_anfse(dm.banco(), nota.numero); }
    TImpressora &Impressora() { return static_cast<TImpressora &>(*dmnfse.danfse); }
    std::string Ultima() const { return Operador.Mensagens.isEmpty() ? "" : Operador.Mensagens.last().toStdString(); }
    std::string Documento(const QString &nome) { return LerTudo(dm.caminho("xml/nfse/" + nome).toStdString()); }

    static void SetUpTestSuite() { Servico_ = std::make_unique<TServicoNacional>(); }
    static void TearDownTestSuite() { Servico_.reset(); }
    static inline std::unique_ptr<TServicoNacional> Servico_;

    TServicoNacional &Servico = *Servico_;
    TPastaTemporaria Pasta;
    Tdm dm;
    Tdmnfse dmnfse;
    TOperadorTeste Operador;
};

// For the next window of that kind; notices during long work are windows too.
template <class T> void NaJanela(std::function<void(T &)> acao)
{
    QTimer::singleShot(0, qApp, [acao = std::move(acao)] {
        if (T *janela = dynamic_cast<T *>(QApplication::activeModalWidget()))
            acao(*janela);
        else
            NaJanela<T>(acao);
    });
}

std::vector<std::string> ConteudoDoZip(const QString &arquivo, std::string *faltam = nullptr)
{
    std::vector<std::string> nomes;
    zip_t *z = zip_open(arquivo.toUtf8().constData(), ZIP_RDONLY | ZIP_CHECKCONS, nullptr);
    for (zip_int64_t i = 0; z && i < zip_get_num_entries(z, 0); ++i) {
        nomes.push_back(zip_get_name(z, zip_uint64_t(i), 0));
        std::string texto(100000, '\0');
        zip_file_t *f = zip_fopen_index(z, zip_uint64_t(i), 0);
        texto.resize(std::size_t(std::max<zip_int64_t>(0, zip_fread(f, texto.data(), texto.size()))));
        zip_fclose(f);
        if (nomes.back() == "FALTAM.txt" && faltam)
            *faltam = texto;
        else
            EXPECT_THAT(texto, HasSubstr(nomes.back().starts_with("canc_") ? "<evento" : "<NFSe")) << nomes.back();
    }
    if (z)
        zip_close(z);
    return nomes;
}

} // namespace

TEST_F(Gerenciador, ConsultaReimprimeECancelaSemMouse)
{
    const TNota_arquivada nota = Emitir();
    Tfrmgerenciador janela(Operador);
    Abrir(janela);
    QTest::qWait(50);
    Fotografar(janela, "gerenciador");
    ASSERT_EQ(janela.nota_atual(), nota.numero);
    const QRect lista = janela.dbgridnf->geometry();
    EXPECT_EQ(janela.edtvlserv->text(), "1.500,00");
    EXPECT_EQ(janela.edtvlaliquota->text(), "90,00");

    const std::string emitida = std::to_string(nota.nNf);
    Tecla(Qt::Key_P, Qt::ControlModifier);
    Tecla(Qt::Key_F7);
    EXPECT_EQ(Ultima(), "Salvar os dados da consulta na NFSe emitida ? !");
    EXPECT_THAT(Impressora().Impressas, ElementsAre(emitida, emitida));

    NaProximaJanela([&] {
        Digitar("curto\n");
        EXPECT_EQ(Ultima(), "A justificativa não é válida ( Mínimo de 15 caracteres ) !!");
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Digitar(" valor \"errado\" na nota \n");
    });
    Tecla(Qt::Key_C, Qt::ControlModifier);
    EXPECT_THAT(Ultima(), HasSubstr("NFS-e cancelada com sucesso!\nSituação: Nota Cancelada\nID Evento: "));
    const TNota_arquivada cancelada = Ler(nota);
    EXPECT_TRUE(cancelada.cancelada);
    EXPECT_EQ(janela.findChild<QLabel *>("ressalva")->text(), "Os totais incluem 1 nota cancelada.");
    EXPECT_EQ(janela.dbgridnf->geometry(), lista) << "the list jumps away from the mouse";
    EXPECT_EQ(janela.dbgridnf->model()->index(0, 1).data(), "Cancelada");
    Fotografar(janela, "gerenciador-cancelada");
    EXPECT_EQ(cancelada.Arquivo_XML_Cancelamento, QString("canc-%1.xml").arg(nota.nNf));
    EXPECT_THAT(Documento(cancelada.Arquivo_XML_Cancelamento), HasSubstr("<xMotivo>VALOR ERRADO NA NOTA</xMotivo>"));

    Tecla(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(Ultima(), "Nota fiscal de Serviço já cancelada !!");
    Impressora().Impressas.clear();
    Abrir(janela); // as a window manager does when the other one closes
    Tecla(Qt::Key_P, Qt::ControlModifier);
    EXPECT_THAT(Impressora().Impressas, ElementsAre(emitida + " cancelada"));
    Tecla(Qt::Key_Escape);
    EXPECT_FALSE(janela.isVisible());
}

// In production, where the accountant's archive takes its invoices from.
TEST_F(Gerenciador, DaNotaNovaAoArquivoDaContabilidade)
{
    dm.banco().Executar("update confignf set operacao=1");
    TServico_cadastro servico;
    servico.descricao = "CONSULTORIA, 100 M² – 2ª PARCELA";
    servico.codigo_servico = "170101";
    servico.codigo_nbs = "114011100";
    servico.aliquota = 6;
    servico.valor = 800;
    gravar_servico(dm.banco(), servico);

    Tfrmprinc principal(&Operador);
    Abrir(principal);
    QTest::qWait(50);
    NaProximaJanela([] {
        QWidget *editor = QApplication::activeModalWidget();
        const auto ir_ate = [&](const char *campo) {
            for (int i = 0; i < 40 && editor->focusWidget()->objectName() != campo; ++i)
                Tecla(Qt::Key_Down);
        };
        ir_ate("edtcodigo");
        Digitar("1\n");
        ir_ate("edtcodigo_serv");
        Digitar("1\n");
        Tecla(Qt::Key_S, Qt::AltModifier);
    });
    Tecla(Qt::Key_Insert);
    ASSERT_NE(principal.rascunho_atual(), 0) << Ultima();
    NaJanela<Tfrmemailnfce>([](Tfrmemailnfce &email) { email.reject(); });
    Tecla(Qt::Key_F6);

    QString arquivo;
    NaJanela<Tfrmgerenciador>([&](Tfrmgerenciador &janela) {
        Tecla(Qt::Key_F7);
        NaJanela<Tfrmcancelanfe>([&](Tfrmcancelanfe &) { Digitar("VALOR ERRADO NA NOTA\n"); });
        Tecla(Qt::Key_C, Qt::ControlModifier);
        Abrir(janela);
        Tecla(Qt::Key_P, Qt::ControlModifier);
        NaJanela<Tfrmemailnfce>([&](Tfrmemailnfce &email) {
            arquivo = email.arquivos_anexo.value(0);
            email.reject();
        });
        for (int i = 0; i < 40 && janela.focusWidget()->objectName() != "btcontabilidade"; ++i)
            Tecla(Qt::Key_Tab);
        Tecla(Qt::Key_Return);
        Abrir(janela);
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_F8);
    EXPECT_THAT(Impressora().Impressas, ElementsAre("1", "1", "1 cancelada"));
    EXPECT_THAT(ConteudoDoZip(arquivo), UnorderedElementsAre("NFSe-1.xml", "canc_NFSe-1.xml"));
    const QString emitida = dm.banco().Valor("select arquivo_xml_enviado from anfse").toString();
    EXPECT_THAT(Documento(emitida), HasSubstr("CONSULTORIA, 100 M2 - 2a PARCELA"));
}

// What the service answers to the request never decides alone.
TEST_F(Gerenciador, CancelamentoSoComOEventoDoServico)
{
    struct TCaso {
        const char *nome, *controle;
        bool cancelada, depois_da_consulta;
    };
    for (const TCaso &c : {
             TCaso{"resposta perdida", R"({"ordens":[{"acao":"derrubar","operacao":"evento"}]})", true, true},
             TCaso{"tudo perdido", R"({"ordens":[{"acao":"derrubar","operacao":"evento"},
                    {"acao":"derrubar","operacao":"consulta_evento","quando":"antes"}]})",
                   true, true},
             // It was registered, and the service shows it only a second later.
             TCaso{"evento atrasado", R"({"ordens":[{"acao":"derrubar","operacao":"evento"}],"atraso_eventos":1})",
                   false, true},
             TCaso{"erro do servidor", R"({"ordens":[{"acao":"responder","operacao":"evento","quando":"antes"}]})",
                   false, false},
             TCaso{"só com análise", R"({"cancelamento_direto":false})", false, false},
             TCaso{"pedido em análise", R"({"ordens":[{"acao":"rejeitar","operacao":"evento","erros":
                    [{"codigo":"E0840","descricao":"Evento já vinculado"}]}]})",
                   false, false},
         }) {
        SCOPED_TRACE(c.nome);
        const TNota_arquivada nota = Emitir();
        Servico.Controlar(c.controle);
        Tfrmcancelanfe janela(Operador, nota.numero);
        Abrir(janela);
        Digitar("NOTA COM VALOR ERRADO\n");
        EXPECT_EQ(Ler(nota).cancelada, c.cancelada) << Ultima();
        EXPECT_EQ(janela.isVisible(), !c.cancelada);
        EXPECT_THAT(Ultima(), HasSubstr(c.cancelada ? "NFS-e cancelada" : "Erro ao tentar cancelar NFSe."));
        Servico.Controlar(R"({"ordens":[],"cancelamento_direto":true,"atraso_eventos":0})");
        if (!c.cancelada && c.depois_da_consulta)
            QTest::qWait(1100);
        TAcoes_gerenciador(dm, dmnfse, Operador).consultar(nota.numero);
        EXPECT_EQ(Ler(nota).cancelada, c.depois_da_consulta) << Ultima();
    }
}

TEST_F(Gerenciador, CancelamentoConfirmadoComOutraFalha)
{
    const QString motivo = "NOTA COM VALOR ERRADO";
    const TNota_arquivada uma = Emitir(), outra = Emitir();
    const QString arquivo = QString("canc-%1.xml").arg(uma.nNf); // as the test invoice with that number has it
    dm.banco().Executar("update anfse set Arquivo_XML_Cancelamento=? where numero=?", {arquivo, outra.numero});
    // The service has cancelled it: the archive that cannot be written changes nothing of that.
    dm.banco().Executar("create trigger cheio before update on anfse begin select raise(fail, 'cheio'); end");
    EXPECT_TRUE(cancelar_nota(dm, dmnfse, Operador, uma.numero, motivo));
    EXPECT_THAT(Ultima(), HasSubstr("NFS-e cancelada com sucesso!"));
    EXPECT_THAT(Ultima(), HasSubstr("consulte a nota (F7)"));
    dm.banco().Executar("drop trigger cheio");
    TAcoes_gerenciador(dm, dmnfse, Operador).consultar(uma.numero);
    EXPECT_TRUE(Ler(uma).cancelada) << Ultima();
    EXPECT_NE(Ler(uma).Arquivo_XML_Cancelamento, arquivo);

    // The answer to another request.
    const std::string alheia = dmnfse.nfse.WebService.EnviarEvento.RespContent;
    Servico.Controlar(R"({"ordens":[{"acao":"responder","operacao":"evento","quando":"antes","status":201,
                          "tipo":"application/json","corpo":)" +
                      TextoJson(alheia) + "}]}");
    EXPECT_FALSE(cancelar_nota(dm, dmnfse, Operador, outra.numero, motivo));
    EXPECT_FALSE(Ler(outra).cancelada);
}

// The reason is longer than a request takes: nothing has left.
TEST_F(Gerenciador, CancelamentoBarradoAntesDeSairNaoFicaNoAr)
{
    EXPECT_FALSE(cancelar_nota(dm, dmnfse, Operador, Emitir().numero, QString("MOTIVO ").repeated(40)));
    EXPECT_THAT(Ultima(), AllOf(HasSubstr("X800"), Not(HasSubstr("pode levar alguns minutos"))));
}

TEST_F(Gerenciador, ConsultaNaoDesfazOCancelamentoDeOutraEstacao)
{
    const TNota_arquivada nota = Emitir();
    struct TOperadorLento : TOperadorTeste {
        std::function<void()> enquanto_isso;
        bool alerta(const QString &texto, int tipo) override
        {
            enquanto_isso();
            return TOperadorTeste::alerta(texto, tipo);
        }
    } operador;
    operador.enquanto_isso = [&] { marcar_cancelada(dm.banco(), nota.numero, "canc-1.xml"); };
    TAcoes_gerenciador(dm, dmnfse, operador).consultar(nota.numero);
    EXPECT_TRUE(Ler(nota).cancelada);
}

TEST_F(Gerenciador, ConsultaAchaOQueSePerdeu)
{
    // Issued, but neither the answer nor the question after it came through.
    Servico.Controlar(R"({"ordens":[{"acao":"derrubar","operacao":"emissao"},
        {"acao":"derrubar","operacao":"dps","quando":"antes","vezes":2}]})");
    const int rascunho = NovoRascunho(dm);
    EXPECT_EQ(TTransmissao(dm, dmnfse, Operador).transmitir(rascunho), 0);
    const std::vector<int> chaves = listar_chaves_anfse(dm.banco(), {}, TOrdem_anfse::Natural);
    ASSERT_EQ(chaves.size(), 1u);
    EXPECT_FALSE(ler_anfse(dm.banco(), chaves[0])->enviada);
    ASSERT_TRUE(ler_nfse(dm.banco(), rascunho));

    TAcoes_gerenciador acoes(dm, dmnfse, Operador);
    acoes.consultar(chaves[0]); // still no answer
    EXPECT_THAT(Ultima(), HasSubstr("Não foi possível realizar a consulta !!"));
    EXPECT_FALSE(ler_anfse(dm.banco(), chaves[0])->enviada);
    Servico.Controlar(R"({"ordens":[]})");
    acoes.consultar(chaves[0]);
    const TNota_arquivada nota = *ler_anfse(dm.banco(), chaves[0]);
    EXPECT_TRUE(nota.enviada) << Ultima();
    EXPECT_GT(nota.nNf, 0);
    EXPECT_EQ(nota.chnfs.size(), 50);
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho)) << "else it could be issued again";

    // Cancelled by the tax office, after an analysis, or replaced at the portal.
    for (const char *tipo : {"305101", "105104", "105102"}) {
        const TNota_arquivada outra = Emitir();
        Servico.Controlar(R"({"fisco":{"chave":")" + outra.chnfs.toStdString() + R"(","tipo":")" + tipo + R"("}})");
        acoes.consultar(outra.numero);
        EXPECT_TRUE(Ler(outra).cancelada) << tipo << Ultima();
    }
}

TEST_F(Gerenciador, NotaEmDuvida)
{
    const int rascunho = NovoRascunho(dm);
    Servico.Reter();
    EXPECT_EQ(TTransmissao(dm, dmnfse, Operador).transmitir(rascunho), 0);
    const TNota_arquivada nota = listar_duvidas(dm.banco()).at(0);
    EXPECT_EQ(nota.situacao(), "Em dúvida");
    {
        Tfrmgerenciador janela(Operador);
        Abrir(janela);
        EXPECT_EQ(janela.findChild<QLabel *>("ressalva")->text(), "Os totais incluem 1 nota em dúvida (?).");
    }

    TAcoes_gerenciador acoes(dm, dmnfse, Operador);
    Operador.Mensagens.clear();
    Operador.Resposta = false;
    acoes.consultar(nota.numero);
    EXPECT_EQ(acoes.escolher_anulacao(nota.numero), TAcoes_gerenciador::TAnular::Nada);
    EXPECT_EQ(acoes.refazer(nota.numero), 0);
    EXPECT_EQ(Operador.Mensagens.filter("Ainda não se sabe se a nota").size(), 3);

    AlterarRascunho(dm, rascunho, [](auto &r, auto &) { r.outras_infos = "Pedido 12"; });
    Servico.Soltar();
    Operador.Resposta = true;
    acoes.consultar(nota.numero);
    EXPECT_THAT(Ultima(), HasSubstr("O que foi alterado depois do envio não entrou nela."));
    EXPECT_EQ(Ler(nota).situacao(), "Normal");
    EXPECT_FALSE(ler_nfse(dm.banco(), rascunho));
}

TEST_F(Gerenciador, ConsultaRepoeDocumentosEstragados)
{
    const int numero = Emitir().numero;
    ASSERT_TRUE(cancelar_nota(dm, dmnfse, Operador, numero, "NOTA COM VALOR ERRADO"));
    const TNota_arquivada nota = *ler_anfse(dm.banco(), numero);
    const std::string documento = Documento(nota.arquivo_xml_enviado);
    TAcoes_gerenciador acoes(dm, dmnfse, Operador);
    for (const std::string &resto : {std::string(), documento.substr(0, 300)}) {
        for (const QString &nome :
             {nota.arquivo_xml_enviado, nota.arquivo_xml_antes_de_enviar, nota.Arquivo_XML_Cancelamento})
            Pasta.Gravar("xml/nfse/" + nome.toStdString(), resto);
        acoes.imprimir(numero);
        EXPECT_THAT(Ultima(), HasSubstr("A consulta (F7)"));
        acoes.consultar(numero);
        EXPECT_EQ(Documento(nota.arquivo_xml_enviado), documento) << Ultima();
        EXPECT_THAT(Documento(nota.Arquivo_XML_Cancelamento), HasSubstr("</evento>"));
    }
}

TEST_F(Gerenciador, ArquivoDaContabilidade)
{
    const TNota_arquivada uma = Emitir(), outra = Emitir(200), de_teste = Emitir(300);
    Tfrmcancelanfe cancelar(Operador, outra.numero);
    Abrir(cancelar);
    Digitar("NOTA COM VALOR ERRADO\n");
    ASSERT_TRUE(Ler(outra).cancelada) << Ultima();
    dm.banco().Executar("update anfse set ambiente=1 where numero<>?", {de_teste.numero});
    const QString sobra = dm.caminho("xml_temp/sobra.xml"), pasta = dm.caminho("xml_temp/");
    ASSERT_TRUE(QFile(sobra).open(QIODevice::WriteOnly));

    TOperador_tela tela; // its question comes up over the notice of the work
    Tfrmgerenciador janela(tela);
    Abrir(janela);
    QString arquivo;
    const auto enviar = [&] {
        NaJanela<Tfrmemailnfce>([&](Tfrmemailnfce &email) {
            Fotografar(email, "contabilidade-email");
            EXPECT_EQ(email.edtassunto->text(), "Arquivos XML de NFSe - 11.222.333/0001-81 PADARIA BOA VISTA LTDA");
            EXPECT_EQ(email.anexos->count(), 1);
            arquivo = email.arquivos_anexo.value(0);
            Tecla(Qt::Key_Escape);
        });
        janela.findChild<QPushButton *>("btcontabilidade")->setFocus();
        Tecla(Qt::Key_Return);
    };
    enviar();
    const std::string a = "NFSe-" + std::to_string(uma.nNf) + ".xml", b = "NFSe-" + std::to_string(outra.nNf) + ".xml";
    EXPECT_THAT(ConteudoDoZip(arquivo), UnorderedElementsAre(a, b, "canc_" + b));
    EXPECT_THAT(arquivo.toStdString(), HasSubstr("/XML_NFSe_11222333000181_20"));
    EXPECT_EQ(QDir(pasta).entryList({"*.xml"}).size(), 0);

    // A missing document is named, also in the archive.
    QFile::remove(dm.caminho("xml/nfse/" + uma.arquivo_xml_enviado));
    NaJanela<Tfrmalerta2>([&](Tfrmalerta2 &pergunta) {
        Fotografar(pergunta, "contabilidade-faltam");
        EXPECT_THAT(pergunta.obs->toPlainText().toStdString(), HasSubstr(a));
        Tecla(Qt::Key_Return);
    });
    enviar();
    std::string faltam;
    EXPECT_THAT(ConteudoDoZip(arquivo, &faltam), UnorderedElementsAre(b, "canc_" + b, "FALTAM.txt"));
    EXPECT_THAT(faltam, HasSubstr(a));
}

// Beside the time that zipping the same texts takes.
TEST_F(Gerenciador, ArquivoDaContabilidadeNaoEsperaPeloDisco)
{
    constexpr int Notas = 2000;
    const std::string xml = Documento(Emitir().arquivo_xml_enviado);
    dm.banco().Executar("delete from anfse");
    dm.banco().Executar("insert into anfse (numero,ambiente,documento_numero,data_emissao,enviada,nNf,"
                        "arquivo_xml_enviado) with recursive n(i) as (select 1 union all select i+1 from n where "
                        "i<?) select i,1,i,'2026-03-01',true,i,i||'.xml' from n",
                        {Notas});
    std::vector<std::string> textos;
    for (int i = 1; i <= Notas; ++i) {
        textos.push_back(Trocar(xml, "</NFSe>", "<!--" + std::to_string(i) + "--></NFSe>"));
        std::ofstream(dm.caminho(QString("xml/nfse/%1.xml").arg(i)).toStdString(), std::ios::binary) << textos.back();
    }
    QElapsedTimer relogio;
    relogio.start();
    TZip zip(dm.caminho("so.zip"));
    for (int i = 1; i <= Notas; ++i)
        zip.AdicionarTexto(QString("NFSe-%1.xml").arg(i), textos[std::size_t(i - 1)]);
    zip.Fechar();
    const qint64 so_zip = relogio.restart();
    const QDate dia(2026, 3, 1);
    const QString arquivo = TAcoes_gerenciador(dm, dmnfse, Operador).arquivar_para_contabilidade(dia, dia);
    EXPECT_LT(relogio.elapsed(), 10 * so_zip);
    EXPECT_EQ(ConteudoDoZip(arquivo).size(), std::size_t(Notas));
}

// Who tries the program out sees how it works, and nobody takes tests for invoices.
TEST_F(Gerenciador, ArquivoDeTesteSoQuandoPedido)
{
    const TNota_arquivada nota = Emitir();
    TAcoes_gerenciador acoes(dm, dmnfse, Operador);
    const QDate hoje = QDate::currentDate();
    Operador.Resposta = false;
    EXPECT_EQ(acoes.arquivar_para_contabilidade(hoje, hoje), "");
    Operador.Resposta = true;
    const QString arquivo = acoes.arquivar_para_contabilidade(hoje, hoje);
    EXPECT_THAT(arquivo.toStdString(), HasSubstr("/TESTE_XML_NFSe_"));
    EXPECT_THAT(ConteudoDoZip(arquivo), ElementsAre("NFSe-" + std::to_string(nota.nNf) + ".xml"));

    dm.banco().Executar("update confignf set operacao=1");
    EXPECT_EQ(acoes.arquivar_para_contabilidade(hoje, hoje), "");
}

TEST_F(Gerenciador, ExportaENomeiaOQueFalta)
{
    const TNota_arquivada uma = Emitir(), outra = Emitir(200);
    const QString destino = QString::fromStdString(Pasta.Caminho()) + "/saida";
    QDir().mkpath(destino);
    Tfrmgerenciador janela(Operador);
    Abrir(janela);
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    NaProximaJanela([&] {
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Digitar(destino + "/nota\n");
    });
    Tecla(Qt::Key_E, Qt::NoModifier, "e");
    EXPECT_EQ(janela.findChild<QLabel *>("situacao")->text(), "XML gravado em " + destino + "/nota.xml");
    EXPECT_EQ(LerTudo(destino.toStdString() + "/nota.xml"), Documento(outra.arquivo_xml_enviado));

    QFile::remove(dm.caminho("xml/nfse/" + uma.arquivo_xml_enviado));
    NaProximaJanela([&] {
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Digitar(destino + "\n");
    });
    Tecla(Qt::Key_X, Qt::NoModifier, "x");
    EXPECT_THAT(Ultima(), HasSubstr("Faltam 1 de 2 notas:\nNFSe " + std::to_string(uma.nNf)));
    EXPECT_TRUE(QFile::exists(destino + "/" + outra.arquivo_xml_enviado));
    EXPECT_FALSE(QFile::exists(destino + "/" + uma.arquivo_xml_enviado));
}

TEST_F(Gerenciador, RefazANotaComoRascunho)
{
    TCliente agencia = *ler_cliente(dm.banco(), ClienteTeste);
    agencia.codigo = 0;
    agencia.nome = "AGENCIA SOL";
    agencia.cnpj = "529.982.247-25";
    const int intermediario = inserir_cliente(dm.banco(), agencia);
    const int rascunho = NovoRascunho(dm, 250);
    AlterarRascunho(dm, rascunho, [&](auto &r, auto &) {
        r.intermediario_codigo = intermediario;
        r.outras_infos = "Pedido 12;Banco 1";
    });
    const auto nota = ler_anfse(dm.banco(), TTransmissao(dm, dmnfse, Operador).transmitir(rascunho)).value();
    dm.banco().Executar("delete from cliente");
    TAcoes_gerenciador acoes(dm, dmnfse, Operador);
    const auto copia = ler_nfse(dm.banco(), acoes.refazer(nota.numero));
    ASSERT_TRUE(copia) << Ultima();
    EXPECT_EQ(copia->nome, "ANA SOUZA");
    EXPECT_EQ(copia->nome_intermediario, "AGENCIA SOL");
    EXPECT_EQ(copia->outras_infos, "Pedido 12;Banco 1");
    EXPECT_EQ(copia->documento_numero, "");
    EXPECT_DOUBLE_EQ(copia->valorservicos, 250);
    const auto linhas = listar_nfse1(dm.banco(), copia->numero);
    ASSERT_EQ(linhas.size(), 1u);
    EXPECT_EQ(linhas[0].descricao, "CONSULTORIA EM GESTAO");
    EXPECT_EQ(linhas[0].codigo_servico, "170101");
    EXPECT_EQ(linhas[0].aliquota, 6);
    const auto cliente = ler_cliente(dm.banco(), copia->tomador_codigo);
    ASSERT_TRUE(cliente);
    EXPECT_EQ(cliente->cnpj, "123.456.789-09");
    EXPECT_TRUE(cliente->id.startsWith("500000") && cliente->id.size() == 13) << cliente->id.toStdString();
    EXPECT_EQ(ler_nfse(dm.banco(), acoes.refazer(nota.numero))->tomador_codigo, copia->tomador_codigo);
    // Ready to be sent as it is.
    EXPECT_NE(TTransmissao(dm, dmnfse, Operador).transmitir(copia->numero), 0) << Ultima();
}

// On both databases.
class GerenciadorFiltro : public Gerenciador, public ::testing::WithParamInterface<bool> {};

TEST_P(GerenciadorFiltro, FiltraEProcuraComOTeclado)
{
    std::optional<TPostgres> postgres;
    if (GetParam()) {
        postgres.emplace();
        TPath path = dm.ler_path();
        path.banco_servidor = QString::fromStdString(postgres->Servidor);
        path.banco_porta = postgres->Porta;
        path.banco_nome = QString::fromStdString(postgres->Banco);
        path.banco_usuario = QString::fromStdString(postgres->Usuario);
        dm.gravar_path(path);
        dm.segredos.gravar(TSegredos::Banco, QString::fromStdString(postgres->Senha));
        PrepararEmpresa(dm, Servico);
        ASSERT_TRUE(dm.banco().PostgreSQL());
    }
    TCliente outro;
    outro.nome = "SANT'ANA & FILHOS";
    const int codigo = inserir_cliente(dm.banco(), outro);
    for (int i = 1; i <= 30; ++i) {
        TNota_arquivada n;
        n.serie = "1";
        n.documento_numero = QString::number(i);
        n.data_emissao = QDate::currentDate();
        n.tomador_codigo = i % 2 == 0 ? ClienteTeste : codigo;
        n.valorservicos = 100;
        n.enviada = i > 3;
        n.nNf = n.enviada ? 110 + i : 0;
        n.cancelada = i == 10;
        std::vector<TNota_linha> linhas(3); // 2 x 10,00 at 5 %, 50,00 at 2 %, 30,00 without tax
        linhas[0].qtde = 2;
        linhas[0].valor_servico = 10;
        linhas[0].aliquota = 5;
        linhas[1].valor_servico = 50;
        linhas[1].aliquota = 2;
        linhas[2].valor_servico = 30;
        gravar_anfse(dm.banco(), n, &linhas);
    }
    Tfrmgerenciador janela(Operador);
    Abrir(janela);
    const auto notas = [&] { return janela.dbgridnf->model()->rowCount(); };
    EXPECT_EQ(notas(), 30);
    const QLabel *ressalva = janela.findChild<QLabel *>("ressalva");
    EXPECT_EQ(ressalva->text().toStdString(), "Os totais incluem 1 nota cancelada e 3 notas não enviadas.");
    const auto nNf = [&] { return ler_anfse(dm.banco(), janela.nota_atual())->nNf; };
    Tecla(Qt::Key_Backspace); // with nothing to erase
    Digitar("12");
    EXPECT_EQ(janela.edtbusca->text(), "12");
    EXPECT_EQ(nNf(), 120);
    Digitar("5");
    EXPECT_EQ(nNf(), 125);
    Tecla(Qt::Key_Backspace);
    EXPECT_EQ(nNf(), 120);
    dm.banco().Executar("update anfse set valorservicos=101 where nNf=120"); // by another workstation
    Tecla(Qt::Key_P, Qt::ControlModifier);
    EXPECT_EQ(nNf(), 120);

    const auto aplicar = [&] { Tecla(Qt::Key_A, Qt::AltModifier); };
    Tecla(Qt::Key_F10);
    Tecla(Qt::Key_F2);
    aplicar();
    EXPECT_EQ(notas(), 1);
    Tecla(Qt::Key_F10);
    Tecla(Qt::Key_F3);
    aplicar();
    EXPECT_EQ(notas(), 26);
    EXPECT_FALSE(ressalva->isVisible());
    Tecla(Qt::Key_F10);
    Tecla(Qt::Key_F5);
    aplicar();
    EXPECT_EQ(notas(), 3);

    janela.rgstatus->definir(3);
    Tecla(Qt::Key_F10);
    Digitar("\n\n999\n");
    EXPECT_EQ(Ultima(), "O cadastro não foi encontrado !");
    Digitar(QString::number(ClienteTeste) + "\n");
    EXPECT_EQ(janela.edtnome->text(), "ANA SOUZA");
    aplicar();
    EXPECT_EQ(notas(), 15);
    janela.edtcodigo->clear();
    janela.edtnome->setFocus();
    Tecla(Qt::Key_A, Qt::ControlModifier);
    Digitar("Sant'Ana");
    aplicar();
    EXPECT_EQ(notas(), 15);
    EXPECT_EQ(janela.edtvlserv->text(), "1.500,00");
    EXPECT_EQ(janela.edtvlaliquota->text(), "30,00");
    Fotografar(janela, "gerenciador-filtro");

    NaProximaJanela([] {
        QWidget *listagem = QApplication::activeModalWidget();
        Fotografar(*listagem, "gerenciador-listagem");
        for (int i = 0; i < 5; ++i)
            Tecla(Qt::Key_Plus, Qt::ControlModifier);
        Tecla(Qt::Key_End);
        const QScrollBar *barra = listagem->findChild<QScrollArea *>("paginas")->verticalScrollBar();
        EXPECT_GT(barra->value(), 0);
        EXPECT_EQ(barra->value(), barra->maximum());
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_F5);
    Tecla(Qt::Key_F10);
    Digitar("01022026\n31022026\n"); // a day that no February has
    EXPECT_EQ(janela.edtdtf->text(), "28/02/2026");
    Tecla(Qt::Key_Escape);
    Tecla(Qt::Key_Escape);
    EXPECT_FALSE(janela.isVisible());
}

INSTANTIATE_TEST_SUITE_P(Bancos, GerenciadorFiltro, ::testing::Bool(),
                         [](const auto &caso) { return caso.param ? "PostgreSQL" : "SQLite"; });

TEST_F(Gerenciador, InutilizaNumeroDeNFe)
{
    const TSefazTeste sefaz("SP", Servico.Autoridade);
    Servico.Ligar();
    const int nunca_enviada = [&] {
        TNota_arquivada n;
        n.data_emissao = QDate::currentDate();
        gravar_anfse(dm.banco(), n);
        return n.numero;
    }();
    Tfrmgerenciador janela(Operador);
    Abrir(janela);
    ASSERT_EQ(janela.nota_atual(), nunca_enviada);
    NaProximaJanela([&] {
        Digitar("quinze letras..\n\n\n\n57\n");
        Tecla(Qt::Key_I, Qt::AltModifier);
        EXPECT_EQ(Ultima(), "Falta dados para realizar a operação !!");
        Fotografar(*QApplication::activeModalWidget(), "inutilizacao");
        Tecla(Qt::Key_J, Qt::AltModifier);
        Tecla(Qt::Key_End);
        Digitar(".\n\n\n\n900"); // refused: the window stays
        Tecla(Qt::Key_I, Qt::AltModifier);
        EXPECT_THAT(Ultima(), HasSubstr("241 - Rejeicao"));
        Tecla(Qt::Key_N, Qt::AltModifier);
        Tecla(Qt::Key_A, Qt::ControlModifier);
        Digitar("57");
        Tecla(Qt::Key_I, Qt::AltModifier);
    });
    Tecla(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(Ultima(), "102 - Inutilizacao de numero homologado");
    EXPECT_THAT(LerTudo(dm.caminho("xml/nfe/inut-nfe-57.xml").toStdString()), HasSubstr("<nNFIni>57</nNFIni>"));
    EXPECT_FALSE(QFile::exists(dm.caminho("xml/nfe/inut-nfe-900.xml")));
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

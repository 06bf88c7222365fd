#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/emissao/Transmissao.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/ServicosPublicos.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "app/screens/clientes/Cadastro.Acoes.h"
#include "app/screens/clientes/Cadastro.Janela.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Espera.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/configuracoes/Configuracoes.Janela.h"
#include "app/screens/consultas/Consultas.Janela.h"
#include "app/screens/consultas/Consultas.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/gerenciador/Gerenciador.Janela.h"
#include "app/screens/imagens/Imagens.Janela.h"
#include "app/screens/principal/Principal.Janela.h"
#include "app/screens/servicos/Servicos.Janela.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Sefaz.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QCheckBox>
#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::AllOf;
using ::testing::HasSubstr;

namespace {

class Cadastro : public ::testing::Test {
protected:
    Cadastro() : dm(QString::fromStdString(Pasta.Caminho()))
    {
        definir_dm(&dm);
        dm.AoEsperar = repintar_sem_entrada;
        dm.AbrirBanco();
        Configurar([](TConfig_nf &c) { c.endereco_cep = c.endereco_cnpj = ""; }); // no test leaves this computer
    }

    void Configurar(const std::function<void(TConfig_nf &)> &mudar)
    {
        const TConfig_nf lido = ler_confignf(dm.banco());
        TConfig_nf novo = lido;
        mudar(novo);
        gravar_confignf(dm.banco(), novo, lido);
    }

    // The public look-up of companies, with the one company it knows.
    void PublicarEmpresa(const TApacheDav &servidor)
    {
        QFile pagina(QString::fromStdString(servidor.PastaPublica + "/11222333000181.json"));
        ASSERT_TRUE(pagina.open(QIODevice::WriteOnly));
        pagina.write(R"({"status":"OK","nome":"D'Ávila & Filhos <100%> \"Pães\" Ltda","fantasia":"Pão Quente",
            "logradouro":"R da Paz","numero":"10","bairro":"Centro","municipio":"CURITIBA","uf":"PR",
            "cep":"80.010-000","telefone":"(41) 3333-4444","porte":"ME","abertura":"01/02/2003","situacao":"ATIVA",
            "atividade_principal":[{"code":"10.91-1-02","text":"Padaria"}],
            "atividades_secundarias":[{"code":"47.21-1-02","text":"Confeitaria"}]})");
        Configurar([&](TConfig_nf &c) {
            c.endereco_cnpj = QString::fromStdString(servidor.EnderecoPublico) + "/{cnpj}.json";
        });
    }

    int NovoCliente(const QString &nome, const QString &cnpj = {})
    {
        TCliente cliente;
        cliente.nome = nome;
        cliente.cnpj = cnpj;
        return inserir_cliente(dm.banco(), cliente);
    }

    TPastaTemporaria Pasta;
    Tdm dm;
    TOperadorTeste Operador;
};

} // namespace

TEST_F(Cadastro, EmailSaiDaJanelaEGuardaOEndereco)
{
    TCliente consumidor; // sales without a name
    consumidor.codigo = 1;
    inserir_cliente(dm.banco(), consumidor);
    const int codigo = NovoCliente("D'ÁVILA & FILHOS <LTDA>");
    const QString anexo = QString::fromStdString(Pasta.Gravar("nota.xml", "<nota/>"));

    Tfrmemailnfce janela(nullptr, Operador);
    janela.arquivos_anexo = {anexo, anexo};
    janela.assunto = "Pão Quente - NFSe ";
    janela.cliente = QString::number(codigo);
    Abrir(janela);
    Tecla(Qt::Key_E, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "Não foi informado email do destinatário !!");
    Digitar("Compras@Exemplo.com.br\n");
    Tecla(Qt::Key_F2);
    Fotografar(janela, "email");
    Digitar("\n"); // the subject sends; there is no mail server yet
    EXPECT_THAT(Operador.Mensagens.last().toStdString(), HasSubstr("Não foi possível enviar o email !!!"));
    EXPECT_TRUE(janela.isVisible());
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->email_nfe, "");

    Tecla(Qt::Key_R, Qt::AltModifier);
    EXPECT_EQ(janela.anexos->count(), 1);

    TExim servidor;
    ASSERT_TRUE(QFile::copy(QString::fromStdString(Pasta.Gravar("ca.pem", servidor.Autoridade)),
                            dm.caminho("certificados/correio.pem")));
    dm.segredos.gravar(TSegredos::Email, QString::fromStdString(servidor.Senha));
    Configurar([&](TConfig_nf &c) {
        c.smtp_servidor = "127.0.0.1";
        c.smtp_porta = servidor.Porta;
        c.smtp_usuario = QString::fromStdString(servidor.Usuario);
        c.smtp_remetente = "padaria@exemplo.com.br";
    });
    Tecla(Qt::Key_E, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible()) << Operador.Mensagens.last().toStdString();
    ASSERT_EQ(servidor.Mensagens().size(), 1u);
    EXPECT_THAT(servidor.Mensagens()[0], AllOf(HasSubstr("compras@exemplo.com.br"), HasSubstr("nota.xml")));
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->email_nfe, "compras@exemplo.com.br");
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->email, "compras@exemplo.com.br");

    Tfrmemailnfce ao_consumidor(nullptr, Operador);
    ao_consumidor.cliente = "1";
    Abrir(ao_consumidor);
    Tecla(Qt::Key_F2);
    Digitar("outro@exemplo.com.br\n\n");
    EXPECT_FALSE(ao_consumidor.isVisible());
    EXPECT_EQ(ler_cliente(dm.banco(), 1)->email_nfe, ""); // its address is nobody's
}

TEST_F(Cadastro, ClienteDaConsultaRecebeContatoEImagem)
{
    const TServicoNacional servico;
    PrepararEmpresa(dm, servico);
    const TApacheDav servidor;
    PublicarEmpresa(servidor);
    QImage retrato(320, 240, QImage::Format_RGB32);
    retrato.fill(Qt::white);
    const QString arquivo = QString::fromStdString(Pasta.Caminho()) + "/retrato.jpg";
    ASSERT_TRUE(retrato.save(arquivo));

    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    Fotografar(janela, "cliente-novo");
    Digitar("123\n");
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "O conteúdo digitado não é um CNPJ ou CPF válido !");
    Digitar("11222333000181\n");
    EXPECT_EQ(janela.focusWidget(), janela.edtnome);
    for (int i = 0; i < 40 && janela.focusWidget() != janela.edtobs; ++i)
        Tecla(Qt::Key_Return); // leads through the whole form
    EXPECT_EQ(janela.focusWidget(), janela.edtobs);
    Fotografar(janela, "cliente-consultado");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.size(), 1) << Operador.Mensagens.last().toStdString();
    const int codigo = janela.gravado();
    ASSERT_GT(codigo, 0);
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->nome.toStdString(), "D'ÁVILA & FILHOS <100%> \"PÃES\" LTDA");

    Tecla(Qt::Key_Insert);
    Digitar("Maria d'Ó\nCompras\n(41) 9999-0000\nmaria@exemplo.com.br\n");
    ASSERT_EQ(listar_contatos(dm.banco(), codigo).size(), 1u);
    EXPECT_EQ(listar_contatos(dm.banco(), codigo)[0].telefone, "(41) 9999-0000");
    Fotografar(janela, "cliente-contato");
    Tecla(Qt::Key_Return);
    dm.banco().Executar("update cliente1 set telefone='(41) 8888-0000'"); // by another workstation meanwhile
    Digitar("Maria\n");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(listar_contatos(dm.banco(), codigo)[0].nome, "MARIA");
    EXPECT_EQ(listar_contatos(dm.banco(), codigo)[0].telefone, "(41) 8888-0000");

    Tecla(Qt::Key_I, Qt::AltModifier);
    NaProximaJanela([&] {
        NaProximaJanela([&] {
            QApplication::activeModalWidget()->findChild<QLineEdit *>("fileNameEdit")->setText(arquivo);
            Tecla(Qt::Key_Return);
        });
        Tecla(Qt::Key_F3);
        Fotografar(*QApplication::activeModalWidget(), "captura");
        NaProximaJanela([] {
            Digitar("Fachada");
            Fotografar(*QApplication::activeModalWidget(), "imagem-descricao");
            Digitar("\n");
        });
        Tecla(Qt::Key_O, Qt::AltModifier);
    });
    Tecla(Qt::Key_Insert);
    const std::vector<TCliente_imagem> imagens = listar_imagens(dm.banco(), codigo);
    ASSERT_EQ(imagens.size(), 1u);
    EXPECT_EQ(imagens[0].descricao, "FACHADA");
    EXPECT_TRUE(QFile::exists(dm.caminho("imagens/" + imagens[0].arquivo)));
    EXPECT_FALSE(QFile::exists(Tfrmcaptura::arquivo_foto()));
    NaProximaJanela([] {
        Fotografar(*QApplication::activeModalWidget(), "imagem");
        Tecla(Qt::Key_Escape);
    });
    Tecla(Qt::Key_Return);
    Fotografar(janela, "cliente-imagens");
    Tecla(Qt::Key_Escape);
    EXPECT_FALSE(janela.isVisible());

    for (const bool consulta : {false, true}) { // opens the register, picks
        Tfrmbuscacli busca(nullptr, &Operador);
        busca.consulta = consulta;
        Abrir(busca);
        QString aberto;
        if (!consulta)
            NaProximaJanela([&] {
                aberto = QApplication::activeModalWidget()->findChild<QLineEdit *>("edtcodigo")->text();
                Tecla(Qt::Key_Escape);
            });
        Digitar(consulta ? "d'ávila & filhos <100%> \"pães\"\n" : "filhos\n");
        EXPECT_EQ(consulta ? busca.escolhido() : aberto.toInt(), codigo);
    }

    Tdmnfse dmnfse(std::make_unique<TImpressorTeste>());
    definir_dmnfse(&dmnfse);
    const int numero = NovoRascunho(dm);
    TRascunho rascunho = *ler_nfse(dm.banco(), numero);
    std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
    rascunho.tomador_codigo = codigo;
    gravar_nfse(dm.banco(), rascunho, linhas);
    const int nota = TTransmissao(dm, dmnfse, Operador).transmitir(numero);
    ASSERT_GT(nota, 0) << Operador.Mensagens.join("\n").toStdString();
    NaProximaJanela([] {
        auto *email = dynamic_cast<Tfrmemailnfce *>(QApplication::activeModalWidget());
        ASSERT_TRUE(email);
        ASSERT_EQ(email->anexos->count(), 2);
        const std::string pdf = email->anexos->item(0)->text().toStdString();
        EXPECT_THAT(Rodar({"pdftotext", "-layout", pdf, "-"}).Texto,
                    HasSubstr("D'AVILA & FILHOS <100%> \"PAES\" LTDA")); // invoices go out without accents
        email->reject();
    });
    abrir_email_nfse(*ler_anfse(dm.banco(), nota), nullptr, Operador);
}

TEST_F(Cadastro, DadosDeUmaEmpresaNaoFicamComOutroCnpj)
{
    const TApacheDav servidor;
    PublicarEmpresa(servidor);
    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    janela.edtemail->setFocus();
    Digitar("ana@exemplo.com.br\n");
    janela.edtbuscacnpj->setFocus();
    Digitar("11222333000181\n");
    EXPECT_EQ(janela.edtfone->text(), "(41) 3333-4444");
    EXPECT_EQ(janela.edtemail->text(), "ana@exemplo.com.br"); // typed, and unknown to the look-up
    janela.edtbuscacnpj->setFocus();
    janela.edtbuscacnpj->selectAll();
    Digitar("11444777000161\n"); // unknown there
    EXPECT_EQ(janela.edtcnpj->text(), "11.444.777/0001-61");
    EXPECT_EQ(janela.edtnome->text() + janela.edtendereco->text() + janela.edtemail->text(), "");
    EXPECT_EQ(janela.edtemailnfe->text() + janela.edtemail_cobranca->text(), "");

    // Nor does what was typed for a company that the look-up did not know.
    janela.edtemail->setFocus();
    Digitar("rui@exemplo.com.br\n");
    janela.edtbuscacnpj->setFocus();
    janela.edtbuscacnpj->selectAll();
    Digitar("11222333000181\n");
    Tecla(Qt::Key_S, Qt::AltModifier);
    const TCliente gravado = ler_cliente(dm.banco(), janela.gravado()).value();
    EXPECT_EQ(gravado.email + gravado.email_nfe + gravado.email_financeiro, "");
}

// Every text of the form, whoever adds one.
TEST_F(Cadastro, NadaDaEmpresaAnteriorFicaNaFicha)
{
    const TApacheDav servidor;
    PublicarEmpresa(servidor);
    const int codigo = NovoCliente("MERCADO", "11.444.777/0001-61");
    dm.banco().Executar("update cliente set im='77', mae='MARIA'");
    Tfrmcadcli janela(nullptr, Operador);
    janela.novo = false;
    janela.codigo = codigo;
    Abrir(janela);
    QList<TEdit *> textos;
    for (TEdit *edit : janela.findChildren<TEdit *>()) {
        if (edit->isReadOnly() || !edit->isVisible() || edit->text() == "MERCADO" || dynamic_cast<TEditValor *>(edit) ||
            QStringList{"edtbuscacnpj", "edtcnpj", "edtdtcad", "edtservico", "edtcod_representante"}.contains(
                edit->objectName()))
            continue;
        edit->setText("31/12/1999"); // for dates and texts alike
        textos << edit;
    }
    EXPECT_GT(textos.size(), 15);
    janela.edtbuscacnpj->setFocus();
    Digitar("11222333000181\n");
    EXPECT_EQ(janela.edtcnpj->text(), "11.222.333/0001-81");
    for (const TEdit *edit : textos)
        EXPECT_NE(edit->text(), "31/12/1999") << edit->objectName().toStdString();
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->im + ler_cliente(dm.banco(), codigo)->mae, "");
}

TEST_F(Cadastro, DocumentoDaProcuraValeSemEnter)
{
    for (const bool mouse : {false, true}) {
        SCOPED_TRACE(mouse);
        Tfrmcadcli janela(nullptr, Operador);
        Abrir(janela);
        Digitar("12345678901");
        Tecla(Qt::Key_Tab);
        EXPECT_EQ(Operador.Mensagens.join('|').toStdString(), "O conteúdo digitado não é um CNPJ ou CPF válido !");
        Operador.Mensagens.clear();
        EXPECT_EQ(janela.focusWidget(), janela.edtbuscacnpj);
        Digitar(mouse ? "11222333000181" : "52998224725");
        if (mouse)
            QTest::mouseClick(janela.edtnome, Qt::LeftButton);
        else
            while (janela.focusWidget() != janela.edtnome)
                Tecla(Qt::Key_Tab);
        Digitar("Padaria");
        Tecla(Qt::Key_S, Qt::AltModifier);
        EXPECT_TRUE(Operador.Mensagens.isEmpty()) << Operador.Mensagens.join("|").toStdString();
        EXPECT_EQ(ler_cliente(dm.banco(), janela.gravado()).value().cnpj,
                  mouse ? "11.222.333/0001-81" : "529.982.247-25");
    }
    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    Digitar("123");
    Tecla(Qt::Key_Escape);
    EXPECT_TRUE(Operador.Mensagens.filter("não é um CNPJ").isEmpty()) << "giving up needs no valid text";
}

TEST_F(Cadastro, NumeroCidadeELimiteSaoGravadosComoDigitados)
{
    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    Digitar("\nPadaria\n");
    janela.edtnumero->setFocus();
    Digitar("12a\n\n\nVila Bela da Santíssima Trindade\n");
    janela.edtlimite->setFocus();
    janela.edtlimite->selectAll();
    Digitar("1.500");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.join("|").toStdString(), HasSubstr("vírgula antes dos decimais"));
    EXPECT_EQ(janela.gravado(), 0);
    Digitar("1.500,25");
    Tecla(Qt::Key_S, Qt::AltModifier);
    const TCliente gravado = ler_cliente(dm.banco(), janela.gravado()).value();
    EXPECT_EQ(gravado.numero, "12A");
    EXPECT_EQ(id_cidade_por_nome(dm.banco(), gravado.cidade, gravado.uf), 5105507);
    EXPECT_EQ(gravado.limite, 1500.25);
}

TEST_F(Cadastro, ValorEAliquotaDoServicoSeguemARegraDosValores)
{
    Tfrmservicos janela(dm, Operador);
    Abrir(janela);
    Tecla(Qt::Key_Insert);
    Digitar("Suporte\n1.500\n");
    EXPECT_EQ(janela.focusWidget(), janela.edtvalor);
    Digitar("1.234,56\n010201\n115021000\n2.125");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.filter("vírgula antes dos decimais").size(), 2);
    EXPECT_TRUE(listar_servicos(dm.banco()).empty());
    Colar("2.5");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(listar_servicos(dm.banco()).at(0).valor, 1234.56);
    EXPECT_EQ(listar_servicos(dm.banco()).at(0).aliquota, 2.5);

    Digitar("\n\n1.500");
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(Operador.Mensagens.size(), 3);
    EXPECT_EQ(Operador.Mensagens.last(), "Sair sem salvar o que foi alterado ?") << "giving up needs no valid text";
}

TEST_F(Cadastro, NadaDigitadoSePerdeSemPergunta)
{
    Operador.Resposta = false;
    const auto perguntas = [this] { return Operador.Mensagens.filter("Sair sem salvar").size(); };
    Tfrmcadcli cliente(nullptr, Operador);
    Abrir(cliente);
    cliente.edtnome->setFocus();
    Digitar("Maria");
    Tecla(Qt::Key_Escape);
    cliente.btcancelar->click();
    EXPECT_EQ(perguntas(), 2);
    ASSERT_TRUE(cliente.isVisible());
    Tecla(Qt::Key_S, Qt::AltModifier);
    Tecla(Qt::Key_Insert); // a contact, which is a form of its own
    Digitar("João");
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(perguntas(), 3);
    EXPECT_EQ(cliente.focusWidget(), cliente.edtnomecontato);
    Operador.Resposta = true;
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(perguntas(), 4);
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(perguntas(), 4) << "the customer is saved";
    EXPECT_FALSE(cliente.isVisible());

    Tfrmservicos servicos(dm, Operador);
    Abrir(servicos);
    Tecla(Qt::Key_Insert);
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(perguntas(), 4) << "nothing was typed";
    Tecla(Qt::Key_Insert);
    Operador.Resposta = false;
    Digitar("Suporte");
    Tecla(Qt::Key_Escape);
    EXPECT_EQ(perguntas(), 5);
    EXPECT_EQ(servicos.focusWidget(), servicos.edtdescricao);
}

TEST_F(Cadastro, FichaProcuraCepCidadeEServico)
{
    const TApacheDav servidor;
    QFile cep(QString::fromStdString(servidor.PastaPublica + "/80010000.json"));
    ASSERT_TRUE(cep.open(QIODevice::WriteOnly));
    cep.write(R"({"cep":"80010-000","logradouro":"Rua da Paz","bairro":"Centro","localidade":"Curitiba","uf":"PR"})");
    cep.close();
    Configurar(
        [&](TConfig_nf &c) { c.endereco_cep = QString::fromStdString(servidor.EnderecoPublico) + "/{cep}.json"; });
    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    janela.edtuf->setText("SP"); // where the customer was before
    Digitar("\nPadaria\n\n80010000\n");
    EXPECT_EQ(janela.focusWidget(), janela.edtendereco);
    EXPECT_EQ(janela.edtendereco->text(), "RUA DA PAZ");
    EXPECT_EQ(janela.edtuf->text(), "PR");

    janela.edtcidade->setFocus();
    janela.edtcidade->selectAll();
    NaProximaJanela([] { // the name is found in several states
        Fotografar(*QApplication::activeModalWidget(), "cliente-cidade");
        Tecla(Qt::Key_Down);
        Tecla(Qt::Key_Return);
    });
    Digitar("Bom Jesus\n");
    EXPECT_EQ(janela.focusWidget(), janela.edtcnpj);
    EXPECT_EQ(janela.edtuf->text(), "PI");

    janela.edtservico->setFocus();
    NaProximaJanela([] { Tecla(Qt::Key_Escape); });
    Digitar("0\n");
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "O cadastro solicitado não foi encontrado !");
    EXPECT_FALSE(janela.cbserv->isChecked());
    Tecla(Qt::Key_F7);
    EXPECT_TRUE(janela.cbserv->isChecked());
    janela.edtlimite->setFocus();
    janela.edtlimite->selectAll();
    Digitar("1000.5\n");
    EXPECT_EQ(janela.edtlimite->text(), "1.000,50");
    EXPECT_TRUE(janela.cblimite->isChecked());
    Tecla(Qt::Key_A, Qt::ControlModifier);
    EXPECT_TRUE(janela.cbalerta->isChecked());
    janela.edtnome->setFocus();
    Tecla(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(janela.edtnome->selectedText(), "PADARIA");
    EXPECT_TRUE(janela.cbalerta->isChecked());
    janela.edtemail->setFocus();
    Digitar("A@b.com"); // saved from within the field
    Tecla(Qt::Key_S, Qt::AltModifier);
    const TCliente gravado = ler_cliente(dm.banco(), janela.gravado()).value_or(TCliente());
    EXPECT_EQ(gravado.email_financeiro, "a@b.com");
    EXPECT_EQ(gravado.limite, 1000.5);
    EXPECT_TRUE(gravado.alerta && gravado.limitar && gravado.cliente && gravado.fornecedor && !gravado.bloqueio);
}

TEST_F(Cadastro, DuasEstacoesNaoSeApagamCaladas)
{
    const int codigo = NovoCliente("PADARIA", "11.222.333/0001-81");
    const auto outra_estacao = [&](const QString &fone, const QString &email) {
        const TCliente lido = *ler_cliente(dm.banco(), codigo);
        TCliente novo = lido;
        novo.fone = fone;
        novo.email = email;
        gravar_cliente(dm.banco(), novo, lido);
    };
    Tfrmcadcli janela(nullptr, Operador);
    janela.novo = false;
    janela.codigo = codigo;
    Abrir(janela);
    outra_estacao("", "padaria@exemplo.com.br");
    janela.edtfone->setFocus();
    Digitar("3333\nZÉ\n");
    outra_estacao("4444", "padaria@exemplo.com.br");
    Operador.Resposta = false;
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.value(0).toStdString(), HasSubstr("Telefone: lá \"4444\", aqui \"3333\""));
    EXPECT_TRUE(janela.isVisible());
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->fone, "4444");
    Operador.Resposta = true;
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible());
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->fone, "3333");
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->contato, "ZÉ");
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->email, "padaria@exemplo.com.br");
}

TEST_F(Cadastro, DocumentoDeOutroClienteAtualizaSoOQueFoiDigitado)
{
    TCliente registrado;
    registrado.nome = "PADARIA";
    registrado.cnpj = "11.222.333/0001-81";
    registrado.limite = 500;
    registrado.limitar = registrado.bloqueio = true;
    registrado.mae = "MARIA";
    registrado.datacadastro = QDate(2020, 1, 2);
    const int codigo = inserir_cliente(dm.banco(), registrado);
    const QString notas = dm.caminho("documentos/obscli_" + QString::number(codigo) + ".txt");
    QFile::copy(QString::fromStdString(Pasta.Gravar("notas.txt", "Paga em dia.\r\nLigar antes.\r\n")), notas);

    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    Digitar("\nPadaria Nova\n");
    janela.edtcnpj->setFocus();
    Digitar("11222333000180\n");
    EXPECT_EQ(Operador.Mensagens.value(0).toStdString(), "CNPJ / CPF inválido !!");
    Digitar("11222333000181\n123\n");
    EXPECT_EQ(Operador.Mensagens.value(1).toStdString(), "Inscrição estadual inválida para a UF !");
    janela.edtobs->setFocus();
    Digitar("Mudou de dono.");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.value(2).toStdString(), "Cliente já cadastrado. Atualizar dados ?!");
    EXPECT_EQ(Operador.Mensagens.size(), 3) << Operador.Mensagens.last().toStdString();
    EXPECT_EQ(janela.gravado(), codigo);
    const TCliente gravado = *ler_cliente(dm.banco(), codigo);
    EXPECT_EQ(gravado.nome, "PADARIA NOVA");
    EXPECT_EQ(gravado.id, registrado.id);
    EXPECT_EQ(gravado.limite, 500);
    EXPECT_TRUE(gravado.limitar && gravado.bloqueio && !gravado.cliente);
    EXPECT_EQ(gravado.mae, "MARIA");
    EXPECT_EQ(gravado.datacadastro, QDate(2020, 1, 2));
    EXPECT_EQ(LerTudo(notas.toStdString()), "Paga em dia.\r\nLigar antes.\r\nMudou de dono.");
}

TEST_F(Cadastro, ObservacoesIlegiveisFicamComoEstao)
{
    const int codigo = NovoCliente("PADARIA");
    const QString notas = dm.caminho("documentos/obscli_" + QString::number(codigo) + ".txt");
    QDir().mkpath(notas); // a folder in the place of the file cannot be read
    Tfrmcadcli janela(nullptr, Operador);
    janela.novo = false;
    janela.codigo = codigo;
    Abrir(janela);
    EXPECT_TRUE(janela.edtobs->isReadOnly());
    Fotografar(janela, "cliente-observacoes");
    Digitar("Padaria 2");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible());
    EXPECT_EQ(ler_cliente(dm.banco(), codigo)->nome, "PADARIA 2");
    EXPECT_TRUE(QFileInfo(notas).isDir());
}

TEST_F(Cadastro, ObservacoesNaoGravadasFicamNaJanela)
{
    const QString pasta = QString::fromStdString(Pasta.Gravar("documentos", "a file in the folder's place"));
    Tfrmcadcli janela(nullptr, Operador);
    Abrir(janela);
    Digitar("\nPadaria\n");
    janela.edtobs->setFocus();
    Digitar("Paga em dia.");
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_THAT(Operador.Mensagens.value(0).toStdString(), HasSubstr("mas as observações não"));
    EXPECT_TRUE(janela.isVisible());
    QFile::remove(pasta);
    Tecla(Qt::Key_S, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible());
    EXPECT_EQ(LerTudo(pasta.toStdString() + "/obscli_" + std::to_string(janela.gravado()) + ".txt"), "Paga em dia.");
    EXPECT_EQ(dm.banco().Valor("select count(*) from cliente").toInt(), 1);
}

TEST_F(Cadastro, EmpresaDeExemploConsultaOSimulador)
{
    const TServicoNacional servico;
    PrepararEmpresa(dm, servico);
    Configurar([&](TConfig_nf &c) {
        c.endereco_cep = QString::fromStdString(servico.Endereco()) + "/cep/{cep}";
        c.endereco_cnpj = QString::fromStdString(servico.Endereco()) + "/cnpj/{cnpj}";
    });
    TEndereco_cep endereco;
    consultar_cep(dm, "80010-000", {}, endereco);
    EXPECT_EQ(endereco.cidade + endereco.uf, "CURITIBAPR");
    EXPECT_EQ(consultar_empresa(dm, "11222333000181").cadastro.nome, "EMPRESA 11222333 LTDA");
}

TEST_F(Cadastro, ConsultaFederalMostraSoAEmpresaPedida)
{
    const TApacheDav servidor;
    PublicarEmpresa(servidor);
    Tfrmconsultacnpjcaptcha janela(nullptr, Operador);
    Abrir(janela);
    Digitar("\n");
    Digitar("11222333000180\n");
    EXPECT_EQ(Operador.Mensagens.last().toStdString(), "O CNPJ digitado é inválido !");
    Digitar("11222333000181\n");
    EXPECT_EQ(janela.EditCNAE1->text(), "10.91-1-02 - Padaria");
    Fotografar(janela, "consulta-federal");
    janela.edtcnpj->setFocus();
    janela.edtcnpj->selectAll();
    Digitar("11444777000161\n"); // unknown there
    EXPECT_EQ(janela.EditRazaoSocial->text(), "");
    EXPECT_EQ(janela.EditCNAE1->text(), "");
    Tecla(Qt::Key_C, Qt::AltModifier);
    EXPECT_EQ(Operador.Mensagens.last().toStdString(), "Não foi realizada nenhuma consulta !");

    for (const bool confirmar : {false, true}) {
        TCadastro_cliente cadastro;
        NaProximaJanela([&] {
            Digitar("\n");
            Tecla(confirmar ? Qt::Key_Return : Qt::Key_Escape);
        });
        consultar_cnpj_receita("11222333000181", cadastro, nullptr, Operador);
        EXPECT_EQ(cadastro.consultou, confirmar);
        EXPECT_EQ(cadastro.cnpj, confirmar ? "11.222.333/0001-81" : "");
    }
}

TEST_F(Cadastro, ConsultaNaSefazComOCertificadoDaEmpresa)
{
    const TServicoNacional servico;
    PrepararEmpresa(dm, servico);
    Tdmnfse dmnfse(std::make_unique<TImpressorTeste>());
    definir_dmnfse(&dmnfse);
    const TSefazTeste sefaz("PR", servico.Autoridade);

    Tfrmbuscacnpjsefaz janela(nullptr, Operador);
    Abrir(janela);
    const auto consultar = [&](const QString &cnpj, const QString &uf) {
        janela.edtcnpj->setFocus();
        janela.edtcnpj->selectAll();
        Digitar(cnpj + "\n");
        janela.edtuf->selectAll();
        Digitar(uf + "\n");
        return Operador.Mensagens.isEmpty() ? std::string() : Operador.Mensagens.takeLast().toStdString();
    };
    EXPECT_EQ(consultar("11222333000181", "RJ"), "A SEFAZ de RJ não oferece a consulta de cadastro.");
    EXPECT_EQ(consultar("11222333000181", "PR"), "");
    EXPECT_EQ(janela.edtnome->text().toStdString(), "PADARIA SÃO JOSÉ & FILHOS");
    Fotografar(janela, "consulta-sefaz");
    EXPECT_THAT(consultar("11444777000161", "PR"), HasSubstr("nao cadastrado"));
    EXPECT_EQ(janela.edtnome->text(), "");
    EXPECT_THAT(consultar("00000000000191", "PR"), HasSubstr("Servico paralisado"));
    EXPECT_THAT(consultar("00000000000191", "XX"), HasSubstr("não oferece"));
}

TEST_F(Cadastro, JanelasCabemNumaTelaPequena)
{
    const TServicoNacional servico;
    PrepararEmpresa(dm, servico);
    Tdmnfse dmnfse(std::make_unique<TImpressorTeste>());
    definir_dmnfse(&dmnfse);
    // With text at 125 %, below a title and beside the desktop's bar.
    const QSize livre = QSize(1366, 768 - 70) / 1.25;
    Tfrmprinc principal(&Operador);
    Tfrmgerenciador gerenciador(Operador);
    Tfrmbuscacli clientes(nullptr, &Operador);
    Tfrmcadcli cliente(nullptr, Operador);
    cliente.novo = false;
    cliente.codigo = ClienteTeste;
    Tfrmconfiguracoes configuracoes(dm, Operador);
    for (QDialog *janela :
         std::initializer_list<QDialog *>{&principal, &gerenciador, &clientes, &cliente, &configuracoes}) {
        SCOPED_TRACE(janela->objectName().toStdString());
        Abrir(*janela);
        EXPECT_EQ(janela->size(), janela->size().boundedTo({1366, 768}));
        janela->resize(livre);
        QApplication::processEvents();
        EXPECT_EQ(janela->size(), janela->size().boundedTo(livre));
        Fotografar(*janela, "pequena-" + janela->objectName());
        janela->hide();
    }
}

TEST_F(Cadastro, FotoDaCamera)
{
    const TApacheDav servidor;
    QImage cena(640, 480, QImage::Format_RGB32);
    cena.fill(Qt::darkGreen);
    ASSERT_TRUE(cena.save(QString::fromStdString(servidor.PastaPublica + "/foto.jpg")));
    ASSERT_TRUE(cena.save(Tfrmcaptura::arquivo_foto())); // left by an earlier capture
    {
        Tfrmcaptura janela(nullptr, Operador);
        Abrir(janela);
        EXPECT_FALSE(QFile::exists(Tfrmcaptura::arquivo_foto()));
        Tecla(Qt::Key_F2);
        EXPECT_EQ(Operador.Mensagens.value(0).toStdString(),
                  "Imagem não disponivel para captura. Câmera não conectada !");
        Tecla(Qt::Key_O, Qt::AltModifier);
        EXPECT_EQ(Operador.Mensagens.value(1).toStdString(), "Camera não conectada e imagem não capturada !");
        const QString estado = "CÂMERA NÃO ACESSÍVEL"; // Qt 6.4 finds it unlike the same literal
        EXPECT_TRUE(QTest::qWaitFor([&] { return janela.camera_titulo->text() == estado; }));
    }
    TPath path = dm.ler_path();
    path.CAMERA_Host_IP = QString::fromStdString(servidor.EnderecoPublico) + "/foto.jpg";
    dm.gravar_path(path);
    Tfrmcaptura janela(nullptr, Operador);
    Abrir(janela);
    ASSERT_TRUE(QTest::qWaitFor([&] { return janela.camera_ativa; }));
    Tecla(Qt::Key_F2);
    Fotografar(janela, "captura-camera");
    Tecla(Qt::Key_O, Qt::AltModifier);
    EXPECT_FALSE(janela.isVisible());
    EXPECT_EQ(QImage(Tfrmcaptura::arquivo_foto()).size(), cena.size());

    // It does not get lost when the documents cannot be written.
    Pasta.Gravar("imagens", "a file in the folder's place");
    EXPECT_THROW(guardar_foto(dm, 1, Tfrmcaptura::arquivo_foto()), std::runtime_error);
    EXPECT_EQ(listar_arquivos(dm.caminho("cli*.jpg")).size(), 1);
    EXPECT_TRUE(listar_imagens(dm.banco(), 1).empty());
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

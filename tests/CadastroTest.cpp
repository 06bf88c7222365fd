#include "app/Clientes.h"
#include "app/Dm.h"
#include "app/dialogos/Formulario.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "app/screens/clientes/Cadastro.Janela.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/imagens/Imagens.Janela.h"
#include "tests/apoio/OperadorTeste.h"
#include "tests/apoio/Servidores.h"
#include "tests/apoio/Teclado.h"

#include <QCheckBox>
#include <QListWidget>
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
    NovoCliente("CONSUMIDOR");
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
    EXPECT_EQ(ler_cliente(dm.banco(), 1)->email_nfe, "");
}

TEST_F(Cadastro, ClienteDaConsultaRecebeContatoEImagem)
{
    TApacheDav servidor;
    const std::string empresa =
        R"({"status":"OK","nome":"D'Ávila & Filhos <100%> \"Pães\" Ltda","fantasia":"Pão Quente",
        "logradouro":"R da Paz","numero":"10","bairro":"Centro","municipio":"CURITIBA","uf":"PR","cep":"80.010-000",
        "telefone":"(41) 3333-4444"})";
    QFile pagina(QString::fromStdString(servidor.PastaPublica + "/11222333000181.json"));
    ASSERT_TRUE(pagina.open(QIODevice::WriteOnly) && pagina.write(QByteArray::fromStdString(empresa)) > 0);
    pagina.close();
    Configurar(
        [&](TConfig_nf &c) { c.endereco_cnpj = QString::fromStdString(servidor.EnderecoPublico) + "/{cnpj}.json"; });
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

    Tfrmbuscacli busca(nullptr, &Operador);
    busca.consulta = true;
    Abrir(busca);
    Digitar("filhos\n");
    EXPECT_EQ(busca.escolhido(), codigo);
}

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

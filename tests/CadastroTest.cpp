#include "app/Clientes.h"
#include "app/Dm.h"
#include "app/dialogos/Formulario.h"
#include "app/screens/email/Email.Janela.h"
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

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    aplicar_aparencia();
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Email.h"
#include "app/externos/Imagens.h"
#include "app/externos/ServicosPublicos.h"
#include "tests/apoio/Servidores.h"

#include <QDir>
#include <QFile>
#include <QGuiApplication>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using ::testing::AllOf;
using ::testing::HasSubstr;
using ::testing::Not;

namespace {

class Servicos : public ::testing::Test {
protected:
    Servicos() : dm(QString::fromStdString(Pasta.Caminho())) { dm.AbrirBanco(); }

    void Configurar(const std::function<void(TConfig_nf &)> &mudar)
    {
        const TConfig_nf lido = ler_confignf(dm.banco());
        TConfig_nf novo = lido;
        mudar(novo);
        gravar_confignf(dm.banco(), novo, lido);
    }

    TPastaTemporaria Pasta;
    Tdm dm;
};

const std::string Xml = "<?xml version=\"1.0\"?>\r\n<a>\xC3\xA7 \x01 &amp;</a>\n";

} // namespace

TEST_F(Servicos, DocumentosFicamNaPastaDeDados)
{
    const QString pasta = pasta_dados(dm) + "\\xml\\nfse";
    TLeitura leitura;
    EXPECT_EQ(ler_texto_servidor(dm, pasta, "nfse-1.xml", &leitura), "");
    EXPECT_EQ(leitura, TLeitura::Ausente);
    ASSERT_TRUE(gravar_texto_servidor(dm, Xml, pasta, "nfse-1.xml"));
    EXPECT_EQ(ler_texto_servidor(dm, pasta, "nfse-1.xml", &leitura), Xml);
    EXPECT_EQ(leitura, TLeitura::Lido);
    EXPECT_EQ(LerTudo(Pasta.Caminho() + "/xml/nfse/nfse-1.xml"), Xml);
    EXPECT_EQ(listar_arquivos(pasta + "\\*.xml"), QStringList("nfse-1.xml"));
    EXPECT_FALSE(gravar_texto_servidor(dm, Xml, pasta, "../../fora.xml"));
    QString motivo;
    EXPECT_FALSE(gravar_texto_servidor(dm, Xml, pasta + "/nfse-1.xml", "dentro.xml", &motivo)); // a file, no folder
    EXPECT_THAT(motivo.toStdString(), HasSubstr("Não foi possível gravar"));
}

TEST_F(Servicos, DocumentosNumServidorWebDAV)
{
    TApacheDav servidor;
    TPath path = dm.ler_path();
    path.arquivos_endereco = QString::fromStdString(servidor.Endereco) + "/";
    path.arquivos_usuario = QString::fromStdString(servidor.Usuario);
    path.dados = "\\loja da praça";
    dm.gravar_path(path);
    const QString pasta = pasta_dados(dm) + "\\xml\\nfse";
    QString motivo;

    dm.segredos.gravar(TSegredos::Arquivos, "errada");
    EXPECT_FALSE(servidor_disponivel(dm, &motivo));
    EXPECT_THAT(motivo.toStdString(), AllOf(HasSubstr("recusou o usuário \"estacao\""), Not(HasSubstr("errada"))));
    EXPECT_FALSE(gravar_texto_servidor(dm, Xml, pasta, "a.xml", &motivo));
    TLeitura leitura;
    EXPECT_EQ(ler_texto_servidor(dm, pasta, "a.xml", &leitura), "");
    EXPECT_EQ(leitura, TLeitura::Falhou);

    dm.segredos.gravar(TSegredos::Arquivos, QString::fromStdString(servidor.Senha));
    EXPECT_FALSE(servidor_disponivel(dm, &motivo));
    EXPECT_THAT(motivo.toStdString(), HasSubstr("não existe no servidor"));
    const QString nome = "nota 100% #1 é.xml";
    ASSERT_TRUE(gravar_texto_servidor(dm, "antigo", pasta, nome, &motivo)) << motivo.toStdString();
    ASSERT_TRUE(gravar_texto_servidor(dm, Xml, pasta, nome, &motivo)) << motivo.toStdString();
    EXPECT_TRUE(servidor_disponivel(dm, &motivo)) << motivo.toStdString();
    EXPECT_EQ(ler_texto_servidor(dm, pasta, nome, &leitura), Xml);
    EXPECT_EQ(LerTudo(servidor.PastaArquivos + "/loja da praça/xml/nfse/" + nome.toStdString()), Xml);
    EXPECT_EQ(ler_texto_servidor(dm, pasta, "outra.xml", &leitura), "");
    EXPECT_EQ(leitura, TLeitura::Ausente);

    ASSERT_TRUE(baixar_arquivo_servidor(dm, pasta, nome));
    EXPECT_EQ(LerTudo(Pasta.Caminho() + "/temp/" + nome.toStdString()), Xml);
    ASSERT_TRUE(enviar_arquivo_servidor(dm, pasta_dados(dm) + "/imagens", "b.xml", dm.caminho("temp/" + nome)));
    ASSERT_TRUE(excluir_arquivo_servidor(dm, pasta, nome));
    EXPECT_FALSE(baixar_arquivo_servidor(dm, pasta, nome));
    EXPECT_FALSE(QFile::exists(dm.caminho("temp/" + nome)));
    // Nothing provisional is left behind.
    EXPECT_EQ(QDir(QString::fromStdString(servidor.PastaArquivos) + "/loja da praça/xml/nfse")
                  .entryList(QDir::Files | QDir::Hidden)
                  .size(),
              0);
}

TEST_F(Servicos, ConsultaCepEEmpresa)
{
    TApacheDav servidor;
    const auto publicar = [&](const std::string &nome, const std::string &texto) {
        QFile arquivo(QString::fromStdString(servidor.PastaPublica + "/" + nome));
        ASSERT_TRUE(arquivo.open(QIODevice::WriteOnly));
        arquivo.write(QByteArray::fromStdString(texto));
    };
    Configurar([&](TConfig_nf &c) {
        c.endereco_cep = QString::fromStdString(servidor.EnderecoPublico) + "/{cep}.json";
        c.endereco_cnpj = QString::fromStdString(servidor.EnderecoPublico) + "/{cnpj}.json";
    });
    publicar("80010000.json", R"({"cep":"80010-000","logradouro":"Rua da Paz","complemento":"lado ímpar",
        "bairro":"Centro","localidade":"Curitiba","uf":"PR","ibge":"4106902"})");
    publicar("99999990.json", R"({"erro": "true"})");
    publicar("11222333000181.json", R"({"status":"OK","cnpj":"11.222.333/0001-81","nome":"Padaria São José Ltda",
        "fantasia":"","logradouro":"R da Paz","numero":"10","municipio":"CURITIBA","uf":"PR","cep":"80.010-000",
        "telefone":"(41) 3333-4444","atividade_principal":[{"code":"10.91-1-02","text":"Padaria"}],
        "atividades_secundarias":[{"code":"00.00-0-00","text":"Não informada"}]})");
    publicar("12ABC34501DE35.json", R"({"status":"ERROR","message":"CNPJ rejeitado"})");

    TEndereco_cep endereco;
    consultar_cep(dm, "80010-000", "pr", endereco);
    EXPECT_TRUE(endereco.definido);
    EXPECT_EQ(endereco.logradouro, "RUA DA PAZ");
    EXPECT_EQ(endereco.cep, "80010-000");
    for (const char *cep : {"99999-990", "80010", "12345-678"}) {
        consultar_cep(dm, cep, "", endereco);
        EXPECT_FALSE(endereco.definido) << cep;
    }

    TCadastro_cliente cadastro;
    consultar_participante(dm, "11222333000181", cadastro);
    EXPECT_EQ(cadastro.nome.toStdString(), "PADARIA SÃO JOSÉ LTDA");
    EXPECT_EQ(cadastro.cnpj, "11.222.333/0001-81");
    const TEmpresa empresa = consultar_empresa(dm, "11222333000181");
    EXPECT_EQ(empresa.cnae1, "10.91-1-02 - Padaria");
    EXPECT_TRUE(empresa.cnae2.isEmpty());
    EXPECT_EQ(consultar_empresa(dm, "12ABC34501DE35").motivo, "A consulta de CNPJ respondeu: CNPJ rejeitado");
    EXPECT_EQ(cadastrar_participante(dm, cadastro), "99999");
}

TEST_F(Servicos, EmailComAnexoPorServidorComLoginETLS)
{
    TExim servidor;
    const TSistema lido = ler_sistema(dm.banco());
    TSistema sistema = lido;
    sistema.fantasia = "Padaria São José";
    sistema.email = "padaria@exemplo.com.br";
    gravar_sistema(dm.banco(), sistema, lido);
    Configurar([&](TConfig_nf &c) {
        c.smtp_servidor = "127.0.0.1";
        c.smtp_porta = servidor.Porta;
        c.smtp_usuario = QString::fromStdString(servidor.Usuario);
        c.smtp_copia = "contador@exemplo.com.br";
    });
    const QString anexo = dm.caminho("temp/nota é 1.xml");
    ASSERT_TRUE(gravar_arquivo_texto(Xml, anexo));
    QString motivo;
    const auto enviar = [&](const QString &para = "cliente@exemplo.com.br") {
        return enviar_email(dm, "Nota nº 1\r\nBcc: outro@exemplo.com.br", para, {anexo}, {"Olá <b>", "Nota Fiscal"},
                            &motivo);
    };

    EXPECT_FALSE(enviar());
    EXPECT_THAT(motivo.toStdString(), HasSubstr("não é de confiança"));
    ASSERT_TRUE(gravar_arquivo_texto(servidor.Autoridade, dm.caminho("certificados/correio.pem")));
    dm.segredos.gravar(TSegredos::Email, "errada");
    EXPECT_FALSE(enviar());
    EXPECT_THAT(motivo.toStdString(), AllOf(HasSubstr("recusou o usuário \"empresa\""), Not(HasSubstr("errada"))));
    dm.segredos.gravar(TSegredos::Email, QString::fromStdString(servidor.Senha));
    EXPECT_FALSE(enviar("sem arroba"));
    EXPECT_EQ(servidor.Mensagens().size(), 0u);

    ASSERT_TRUE(enviar()) << motivo.toStdString();
    ASSERT_EQ(servidor.Mensagens().size(), 1u);
    const std::string mensagem = servidor.Mensagens()[0];
    EXPECT_THAT(mensagem,
                AllOf(HasSubstr("contador@exemplo.com.br"), HasSubstr("filename*=UTF-8''nota%20%C3%A9%201.xml"),
                      HasSubstr(QByteArray::fromStdString(Xml).toBase64().toStdString()), Not(HasSubstr("\nBcc:")),
                      HasSubstr("=?UTF-8?B?")));

    Configurar([&](TConfig_nf &c) {
        c.smtp_porta = servidor.PortaTLS;
        c.smtp_seguranca = 1;
    });
    ASSERT_TRUE(enviar()) << motivo.toStdString();
    EXPECT_EQ(servidor.Mensagens().size(), 2u);
}

TEST_F(Servicos, FotoDaCameraRecebeOCarimbo)
{
    TApacheDav servidor;
    QImage foto(640, 480, QImage::Format_RGB32);
    foto.fill(Qt::white);
    ASSERT_TRUE(foto.save(QString::fromStdString(servidor.PastaPublica + "/foto.jpg"), "JPEG"));
    EXPECT_TRUE(pingar("127.0.0.1", 500));
    EXPECT_FALSE(pingar("-c 1 127.0.0.1", 500));
    const QImage baixada = baixar_imagem_jpeg(dm, QString::fromStdString(servidor.EnderecoPublico) + "/foto.jpg");
    EXPECT_EQ(baixada.size(), foto.size());
    EXPECT_TRUE(baixar_imagem_jpeg(dm, QString::fromStdString(servidor.EnderecoPublico) + "/falta.jpg").isNull());
    EXPECT_FALSE(QFile::exists(dm.caminho("imagem.tmp")));

    const QString caminho = dm.caminho("foto_1.jpg");
    ASSERT_TRUE(baixada.save(caminho, "JPEG"));
    carimbar_foto(dm, caminho);
    const QImage carimbada(caminho);
    int vermelhos = 0;
    for (int y = 5; y < 40; ++y) {
        for (int x = 0; x < 300; ++x)
            vermelhos += carimbada.pixelColor(x, y).green() < 150;
    }
    EXPECT_GT(vermelhos, 200);
    EXPECT_EQ(carimbada.pixelColor(320, 240), QColor(Qt::white));
}

int main(int argc, char **argv)
{
    QGuiApplication programa(argc, argv);
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

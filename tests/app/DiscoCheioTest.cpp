#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Imagens.h"
#include "app/geral/Zip.h"
#include "app/screens/comum/Grade.h"
#include "nfse/print/Impressao.h"
#include "tests/apoio/Apoio.h"

#include <QApplication>
#include <QDir>
#include <QStringListModel>
#include <QTableView>
#include <gtest/gtest.h>

namespace {

struct TCaso {
    const char *Nome, *Arquivo;
    std::function<bool(Tdm &, const QString &caminho)> Gravar; // false, or an exception: it says that it failed
    bool Avisa = true;
};

QImage Foto()
{
    QImage foto(64, 48, QImage::Format_RGB32);
    foto.fill(Qt::blue);
    return foto;
}

const TCaso Casos[] = {
    {"Documento", "xml/nfse/1.xml",
     [](Tdm &dm, const QString &) {
         return gravar_texto_servidor(dm, "<NFSe>emitida</NFSe>", pasta_dados(dm) + "/xml/nfse", "1.xml");
     }},
    {"Exportacao", "fora/1.xml",
     [](Tdm &, const QString &caminho) { return gravar_arquivo_texto("<NFSe>emitida</NFSe>", caminho); }},
    {"Senhas", "senhas.json",
     [](Tdm &dm, const QString &) {
         dm.segredos.gravar(TSegredos::Email, "segredo");
         return true;
     }},
    {"Configuracao", "confnf.xml",
     [](Tdm &dm, const QString &) {
         gravar_confnf(dm, {});
         return true;
     }},
    {"Pdf", "nota.pdf",
     [](Tdm &, const QString &caminho) {
         TImpressao impressao;
         impressao.Pintar = [](QPainter &, int) {};
         SalvarPdf(caminho, impressao);
         return true;
     }},
    {"Zip", "notas.zip",
     [](Tdm &, const QString &caminho) {
         TZip zip(caminho);
         zip.AdicionarTexto("1.xml", "<NFSe>emitida</NFSe>");
         zip.Fechar();
         return true;
     }},
    {"Foto", "foto.jpg",
     [](Tdm &, const QString &caminho) {
         gravar_jpeg(Foto(), caminho);
         return true;
     }},
    {"Carimbo", "foto.jpg",
     [](Tdm &dm, const QString &caminho) {
         if (!QFile::exists(caminho))
             Foto().save(caminho);
         carimbar_foto(dm, caminho);
         return true;
     },
     false},
    {"Grade", "grades/lista.cnf",
     [](Tdm &dm, const QString &) {
         QStringListModel modelo;
         QTableView grade;
         grade.setModel(&modelo);
         salvar_grade(dm, "lista.cnf", grade);
         return true;
     },
     false},
};

class DiscoCheio : public ::testing::TestWithParam<TCaso> {};
INSTANTIATE_TEST_SUITE_P(, DiscoCheio, ::testing::ValuesIn(Casos), [](const auto &caso) { return caso.param.Nome; });

} // namespace

TEST_P(DiscoCheio, AvisaEDeixaOArquivoAntigo)
{
    const TCaso &caso = GetParam();
    const TPastaTemporaria pasta;
    Tdm dm(QString::fromStdString(pasta.Caminho()));
    dm.AbrirBanco();
    const QString caminho = dm.caminho(caso.Arquivo);
    ASSERT_TRUE(caso.Gravar(dm, caminho));
    const std::string antigo = LerTudo(caminho.toStdString());
    ASSERT_FALSE(antigo.empty());
    const auto vizinhos = [&] { return QFileInfo(caminho).dir().entryList(QDir::Files | QDir::Hidden); };
    const QStringList antes = vizinhos();

    for (const std::size_t cabem : {std::size_t{0}, antigo.size() / 2}) {
        bool gravou = false;
        try {
            const TDiscoCheio cheio(cabem);
            gravou = caso.Gravar(dm, caminho);
        } catch (const std::exception &) {
        }
        EXPECT_EQ(gravou, !caso.Avisa) << cabem;
        EXPECT_TRUE(LerTudo(caminho.toStdString()) == antigo) << cabem;
        EXPECT_EQ(vizinhos(), antes);
    }
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication programa(argc, argv);
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeJson.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>

#ifndef _WIN32
#include <sys/resource.h>
#endif

namespace {

// A folder of its own for each test, with a name that is not plain ASCII.
struct TPasta {
    std::filesystem::path Local =
        std::filesystem::temp_directory_path() / ("nfse-ação-" + std::to_string(std::hash<const void *>{}(this)) + "-" +
                                                  testing::UnitTest::GetInstance()->current_test_info()->name());
    TPasta() { std::filesystem::remove_all(Local); }
    ~TPasta() { std::filesystem::remove_all(Local); }
    std::string operator/(const std::string &nome) const { return JuntarCaminho(Local.string(), nome); }
};

} // namespace

TEST(Files, AreWrittenWhole)
{
    const TPasta pasta;
    const std::string nome = pasta / "2024/nota é.xml";
    GravarArquivo(nome, "primeiro e longo");
    std::filesystem::permissions(nome, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    GravarArquivo(nome, std::string_view("S\xE3o\0", 4));
    EXPECT_EQ(LerArquivo(nome), std::string_view("S\xE3o\0", 4));
    EXPECT_EQ(LerArquivoTexto(nome), std::string_view("São\0", 5));
#ifndef _WIN32
    EXPECT_EQ(std::filesystem::status(nome).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
#endif
    const std::filesystem::directory_iterator arquivos(pasta.Local / "2024");
    EXPECT_EQ(std::distance(begin(arquivos), end(arquivos)), 1);

    EXPECT_THROW(LerArquivo(pasta / "nada"), EDFeException);
    EXPECT_THROW(LerArquivo(pasta / "2024"), EDFeException);
    EXPECT_THROW(GravarArquivo(nome + "/dentro.xml", "x"), EDFeException);
    EXPECT_TRUE(ArquivoExiste(nome));
    EXPECT_FALSE(ArquivoExiste(pasta / "2024"));
}

#ifndef _WIN32
TEST(Files, FullDiskIsToldAndLeavesTheFormerFile)
{
    const TPasta pasta;
    GravarArquivo(pasta / "nota.xml", "anterior");

    rlimit limite;
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &limite), 0);
    const rlimit cheio{100, limite.rlim_max};
    const auto sinal = std::signal(SIGXFSZ, SIG_IGN);
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &cheio), 0);
    int recusas = 0;
    for (const char *nome : {"nota.xml", "nova.xml"})
        try {
            GravarArquivo(pasta / nome, std::string(101, 'x'));
        } catch (const EDFeException &e) {
            recusas += std::string_view(e.what()).find(nome) != std::string_view::npos;
        }
    setrlimit(RLIMIT_FSIZE, &limite);
    std::signal(SIGXFSZ, sinal);

    EXPECT_EQ(recusas, 2);
    EXPECT_EQ(LerArquivo(pasta / "nota.xml"), "anterior");
    const std::filesystem::directory_iterator arquivos(pasta.Local);
    EXPECT_EQ(std::distance(begin(arquivos), end(arquivos)), 1);
}
#endif

TEST(GZip, RoundTripAndForeignData)
{
    std::string texto;
    for (int i = 0; i < 20000; ++i)
        texto += std::to_string(i * 7919);
    const std::string compactado = CompactarGZip(texto);
    EXPECT_TRUE(EhGZip(compactado));
    EXPECT_EQ(DescompactarGZip(compactado), texto);
    EXPECT_EQ(DescompactarGZip(CompactarGZip("")), "");
    EXPECT_EQ(DescompactarGZip({"\x78\x9C\x4B\x4C\x4A\x06\x00\x02\x4D\x01\x27", 11}), "abc");
    EXPECT_THROW(DescompactarGZip(compactado, 1000), EDFeException);

    std::string danificado = compactado;
    danificado[danificado.size() - 6] ^= 1; // inside the CRC
    for (const std::string &invalido : {danificado, compactado.substr(0, compactado.size() - 1), std::string("<a/>"),
                                        std::string(), std::string("\x78\x9C")}) {
        try {
            DescompactarGZip(invalido);
            FAIL();
        } catch (const EDFeException &e) {
            EXPECT_STREQ(e.what(), "O seu compilador não tem suporte nativo a ZipFile.");
        }
    }
}

TEST(Base64, RoundTrip)
{
    for (const auto &[bytes, texto] : {std::pair<std::string_view, std::string_view>{"", ""},
                                       {"f", "Zg=="},
                                       {"fo", "Zm8="},
                                       {"foo", "Zm9v"},
                                       {"\xFB\xFF", "+/8="}}) {
        EXPECT_EQ(CodificarBase64(bytes), texto);
        EXPECT_EQ(DecodificarBase64(texto), bytes);
    }
    EXPECT_EQ(DecodificarBase64("Zm\r\n9v"), "foo");
    EXPECT_THROW(DecodificarBase64("<a/>"), EDFeException);
    EXPECT_THROW(DecodificarBase64("Zg==Zg=="), EDFeException);
}

TEST(Json, ReadsTolerantly)
{
    const TJsonValor json = TJsonValor::Ler(R"({"n":12345678901234567890.10,"i":7,"t":"São \"x\"","x":null,
        "d":"2024-05-31T10:20:30.1234567-03:00","e":"31-05-2024 10:20:30","l":[{"c":"E1"},{"c":"E2"}],"o":{"b":true}})");
    EXPECT_EQ(json["n"].Texto(), "12345678901234567890.10");
    EXPECT_EQ(json["i"].Inteiro(), 7);
    EXPECT_EQ(json["t"].Texto(), "São \"x\"");
    EXPECT_EQ(json["x"].Texto(), "");
    EXPECT_EQ(json["ausente"]["mais"][3].Inteiro(), 0);
    EXPECT_EQ(json["d"].DataHora(), TDataHora::De(2024, 5, 31, 10, 20, 30, 123));
    EXPECT_EQ(json["e"].DataHoraDiaPrimeiro(), TDataHora::De(2024, 5, 31, 10, 20, 30));
    EXPECT_TRUE(json["o"]["b"].Logico());
    std::string codigos;
    for (const auto &item : json["l"])
        codigos += item["c"].Texto();
    for (const auto &item : json["o"])
        codigos += item.Texto();
    EXPECT_EQ(codigos, "E1E2");
    EXPECT_EQ(TJsonValor::Ler("[{\"a\":\"S\xE3o\"}]")[0]["a"].Texto(), "São");

    TJsonValor valor;
    for (const std::string &invalido : {std::string("<html>"), std::string("{\"a\":1"), std::string(),
                                        std::string(100000, '['), std::string("{} {}")}) {
        EXPECT_FALSE(TJsonValor::TentarLer(invalido, valor));
        EXPECT_THROW(TJsonValor::Ler(invalido), EDFeException);
    }
}

TEST(Json, WritesCompactlyInOrder)
{
    TJsonValor json;
    json.Definir("z", "a\"\\\n\x01é/").Definir("a", 100.0).Definir("p", 0.00001).Definir("i", 5).Definir("b", false);
    json.Definir("l", TJsonValor::Lista().Adicionar("x").Adicionar(TJsonValor::Objeto())).Definir("n", {});
    json.Definir("v", TJsonValor::Ler("10.50")).Definir("i", 6);
    EXPECT_EQ(json.Json(),
              R"({"z":"a\"\\\n\u0001é/","a":100,"p":0.00001,"i":6,"b":false,"l":["x",{}],"n":null,"v":10.50})");
    EXPECT_EQ(TJsonValor::Ler(json.Json()).Json(), json.Json());
    EXPECT_THROW(json.Adicionar(1), EDFeException);
}

TEST(Ini, ReadsAndWrites)
{
    TIni ini("\xEF\xBB\xBF; nota\r\n[Rps]\r\nNumero = 12\r\nValor=1.234,56\r\nURL=http://x?a=b\r\nData=31/05/2024 "
             "10:20:30\r\n"
             "[outra]\r\nA=1\r\n[RPS]\r\nAtivo=true\r\n");
    EXPECT_EQ(ini.LerInteiro("rps", "NUMERO"), 12);
    EXPECT_EQ(ini.LerDecimal("Rps", "Valor"), 1234.56);
    EXPECT_EQ(ini.LerTexto("Rps", "URL"), "http://x?a=b");
    EXPECT_EQ(ini.LerDataHora("Rps", "Data"), TDataHora::De(2024, 5, 31, 10, 20, 30));
    EXPECT_EQ(ini.LerTexto("Rps", "Ativo"), "true");
    EXPECT_EQ(ini.LerTexto("nada", "x", "padrão"), "padrão");
    EXPECT_EQ(ini.Secoes(), (std::vector<std::string>{"Rps", "outra"}));

    TIni nova;
    nova.GravarTexto("Serviço", "Descricao", "um\r\n[dois]\nA=1");
    nova.GravarTexto("SERVIÇO", "Valor", "1,01");
    nova.GravarDataHora("Serviço", "Dia", TDataHora::De(2024, 5, 31));
    nova.GravarInteiro("Serviço", "valor", 3);
    nova.GravarTexto("X", "Y", "Z");
    const TIni movida = std::move(nova);
    EXPECT_EQ(movida.Texto(), "[Serviço]\nDescricao=um;[dois];A=1\nValor=3\nDia=31/05/2024\n\n[X]\nY=Z\n");
    EXPECT_EQ(movida.LerTexto("x", "y"), "Z");
}

TEST(Ini, TextOrFile)
{
    const TPasta pasta;
    TIni ini;
    CarregarIniTextoOuArquivo("[a]\nb=1", ini);
    EXPECT_EQ(ini.LerTexto("a", "b"), "1");
    GravarArquivo(pasta / "x.ini", "[a]\nb=S\xE3o");
    CarregarIniTextoOuArquivo(pasta / "x.ini", ini);
    EXPECT_EQ(ini.LerTexto("a", "b"), "São");
    for (const auto &[texto, erro] : {std::pair<std::string, std::string>{"", "String INI informada não é válida."},
                                      {"a\nb", "String INI informada não é válida."},
                                      {"<Rps/>", "String INI informada não é válida."},
                                      {"/nada/x.ini", "Arquivo: /nada/x.ini não encontrado."}}) {
        try {
            CarregarIniTextoOuArquivo(texto, ini);
            FAIL();
        } catch (const EDFeException &e) {
            EXPECT_EQ(e.what(), erro);
        }
    }
}

#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXConversao.h"
#include "nfse/tables/CodigosMunicipios.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

using testing::IsEmpty;
using testing::MatchesRegex;
using testing::Not;

namespace {

std::string Ler(const std::string &arquivo)
{
    std::ifstream entrada(arquivo, std::ios::binary);
    std::ostringstream texto;
    texto << entrada.rdbuf();
    return texto.str();
}

class Cidades : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        Tabela.Carregar(Ler(PASTA_PROJETO "/data/NFSeXServicos.ini"));
        for (const std::string &secao : Tabela.Secoes())
            (EhCidade(secao) ? Codigos : Provedores).push_back(secao);
    }

    static bool EhCidade(const std::string &secao)
    {
        return secao.find_first_not_of("0123456789") == std::string::npos;
    }

    // As a provider finds it: an own key, else the address for sending; the system's when the city has none.
    static std::string Endereco(const std::string &cidade, const std::string &ambiente)
    {
        const std::string proprio = Tabela.LerTexto(cidade, ambiente + "Recepcionar");
        return proprio.empty() ? Tabela.LerTexto(Tabela.LerTexto(cidade, "Provedor"), ambiente + "Recepcionar")
                               : proprio;
    }

    static inline TIni Tabela;
    static inline std::vector<std::string> Codigos, Provedores;
};

} // namespace

TEST_F(Cidades, EstaoTodasUmaVez)
{
    std::set<std::string> vistas;
    std::istringstream linhas(Ler(PASTA_PROJETO "/data/NFSeXServicos.ini"));
    for (std::string linha; std::getline(linhas, linha);) {
        if (linha.starts_with('[')) {
            EXPECT_TRUE(vistas.insert(linha).second) << linha << " is there twice";
        }
    }
    for (const std::string &codigo : Codigos) {
        EXPECT_THAT(CodIBGEToCodTOM(std::stoi(codigo)), Not(IsEmpty())) << codigo;
        EXPECT_THAT(Tabela.LerTexto(codigo, "Nome"), Not(IsEmpty())) << codigo;
        EXPECT_THAT(Tabela.LerTexto(codigo, "UF"), MatchesRegex("[A-Z][A-Z]")) << codigo;
    }
    EXPECT_EQ(Codigos.size(), 5571u);
}

TEST_F(Cidades, TemOsNomesOficiais)
{
    std::ifstream oficiais(PASTA_REFERENCIA "/data/municipios.csv");
    if (!oficiais)
        GTEST_SKIP() << "no reference data in " PASTA_REFERENCIA;
    std::string linha;
    std::getline(oficiais, linha);
    while (std::getline(oficiais, linha)) {
        std::istringstream campos(linha);
        std::string ibge, tom, uf, nome;
        std::getline(std::getline(std::getline(std::getline(campos, ibge, ','), tom, ','), uf, ','), nome);
        EXPECT_EQ(Tabela.LerTexto(ibge, "Nome"), nome);
        EXPECT_EQ(Tabela.LerTexto(ibge, "UF"), uf);
        EXPECT_EQ(CodTOMToCodIBGE(tom), ibge);
    }
}

TEST_F(Cidades, NomeiamProvedoresEVersoesQueExistem)
{
    bool ok = false;
    for (const std::string &provedor : Provedores) {
        StrToProvedor(ok, provedor);
        EXPECT_TRUE(ok) << provedor;
    }
    for (const std::string &secao : Tabela.Secoes()) {
        if (Tabela.ChaveExiste(secao, "Versao")) {
            StrToVersaoNFSe(ok, Tabela.LerTexto(secao, "Versao"));
            EXPECT_TRUE(ok) << secao;
        }
        // Exactly as written: the name is also a folder of schemas.
        const std::string provedor = Tabela.LerTexto(secao, "Provedor");
        if (!provedor.empty()) {
            EXPECT_EQ(std::count(Provedores.begin(), Provedores.end(), provedor), 1) << secao << ' ' << provedor;
        }
    }
}

TEST_F(Cidades, TemEnderecosQueServem)
{
    // A misspelt key would silently send the operation to another address.
    const std::regex chave(
        "Nome|UF|Provedor|Versao|Params|"
        "(Pro|Hom)(Recepcionar|RecepcionarSincrono|GerarNFSe|TesteEnvio|Consultar(Situacao|Lote|NFSeRps|"
        "NFSe|NFSePorChave|NFSePorFaixa|NFSeServicoPrestado|NFSeServicoTomado|LinkNFSe|Evento|DFe|Param|"
        "SeqRps)|CancelarNFSe|SubstituirNFSe|GerarToken|EnviarEvento|ObterDANFSE|AbrirSessao|"
        "FecharSessao|LinkURL|NameSpace|XMLNameSpace|SoapAction)");
    const std::regex endereco(R"(https?://[\w-]+(\.[\w-]+)+(:\d+)?(/[!-~]*)?)");
    const std::regex doProprioComputador(R"(//(localhost|127\.|10\.|192\.168\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.))");
    const std::regex deTeste("//[^/]*(hom|hml|teste|demo|producaorestrita)|/(teste|hom)", std::regex::icase);

    for (const std::string &secao : Tabela.Secoes()) {
        for (const auto &[nome, valor] : Tabela.Chaves(secao)) {
            SCOPED_TRACE(testing::Message() << secao << ' ' << nome << '=' << valor);
            const std::string texto(valor), nomeDaChave(nome);
            EXPECT_TRUE(std::regex_match(nomeDaChave, chave));
            if (texto.empty() || !(nome.starts_with("Pro") || nome.starts_with("Hom")) || nome == "Provedor" ||
                nome.ends_with("NameSpace") || nome.ends_with("SoapAction"))
                continue;
            EXPECT_TRUE(std::regex_match(texto, endereco));
            EXPECT_FALSE(std::regex_search(texto, doProprioComputador));
            if (nome.starts_with("Pro")) {
                EXPECT_FALSE(std::regex_search(texto, deTeste)) << "an invoice would only seem to be issued";
            }
        }
    }
}

TEST_F(Cidades, ComProvedorTemProducaoSeparadaDoTeste)
{
    // The messages of these systems say themselves that they are a test.
    const std::set<std::string> avisamNaMensagem{"eGoverneISS", "EloTech", "IPM", "ISSDigital"};
    int cidades = 0;
    for (const std::string &codigo : Codigos) {
        const std::string provedor = Tabela.LerTexto(codigo, "Provedor");
        if (provedor.empty())
            continue;
        ++cidades;
        EXPECT_THAT(Endereco(codigo, "Pro"), Not(IsEmpty())) << codigo;
        if (!avisamNaMensagem.contains(provedor)) {
            EXPECT_NE(Endereco(codigo, "Pro"), Endereco(codigo, "Hom")) << codigo << ": a test would issue an invoice";
        }
    }
    EXPECT_GT(cidades, 0);
}

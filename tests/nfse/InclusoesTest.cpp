// What several systems share lies in the layouts or below them: whoever changes one system changes no other unawares.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace {

namespace fs = std::filesystem;

TEST(Inclusoes, SoUmSistemaUsaAsSuasFontes)
{
    const fs::path raiz = PASTA_PROJETO, sistemas = raiz / "nfse" / "providers";
    const std::regex inclusao("\\s*#\\s*include\\s*\"([^\"]+)\".*");
    int proprias = 0;
    for (const fs::directory_entry &entrada : fs::recursive_directory_iterator(raiz / "nfse")) {
        const fs::path &arquivo = entrada.path();
        if (arquivo.extension() != ".cpp" && arquivo.extension() != ".h")
            continue;
        std::ifstream fonte(arquivo);
        std::smatch partes;
        for (std::string linha; std::getline(fonte, linha);) {
            if (!std::regex_match(linha, partes, inclusao))
                continue;
            const fs::path vizinho = arquivo.parent_path() / partes.str(1);
            const fs::path incluido = (fs::exists(vizinho) ? vizinho : raiz / partes.str(1)).lexically_normal();
            if (*incluido.lexically_relative(sistemas).begin() == "..")
                continue;
            if (incluido.parent_path() == arquivo.parent_path())
                ++proprias;
            else
                ADD_FAILURE() << arquivo.lexically_relative(raiz).generic_string() << " includes " << partes.str(1);
        }
    }
    EXPECT_GT(proprias, 0);
}

} // namespace

// Build tool: writes files' bytes as a C++ source.
//   embutir <symbol> <output> <file>                     one std::string_view
//   embutir <symbol> <output> <folder> <file> <file>...  a table of names below the folder and contents

#include <fstream>
#include <iostream>
#include <iterator>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

std::string Ler(const std::string &nome)
{
    std::ifstream arquivo(nome, std::ios::binary);
    if (!arquivo)
        throw std::runtime_error("cannot read " + nome);
    return {std::istreambuf_iterator<char>(arquivo), {}};
}

std::string Bytes(const std::string &nome, const std::string &conteudo)
{
    std::string texto = "static const unsigned char " + nome + "[] = {";
    texto.reserve(conteudo.size() * 4 + 200);
    for (std::size_t i = 0; i < conteudo.size(); ++i) {
        if (i % 32 == 0)
            texto += '\n';
        texto += std::to_string(static_cast<unsigned char>(conteudo[i]));
        texto += ',';
    }
    return texto + "0};\n";
}

std::string Vista(const std::string &nome)
{
    return "{reinterpret_cast<const char *>(" + nome + "), sizeof " + nome + " - 1}";
}

} // namespace

int main(int argc, char **argv)
{
    try {
        const std::vector<std::string> a(argv + 1, argv + argc);
        if (a.size() < 3)
            throw std::runtime_error("<symbol> <output> <file>, or <symbol> <output> <folder> <files...>");
        std::string texto;
        if (a.size() == 3) {
            texto = "#include <string_view>\n\n" + Bytes("bytes", Ler(a[2])) + "\nextern const std::string_view " +
                    a[0] + ";\nconst std::string_view " + a[0] + Vista("bytes") + ";\n";
        } else {
            texto = "#include <span>\n#include <string_view>\n#include <utility>\n\n";
            std::string tabela;
            for (std::size_t i = 3; i < a.size(); ++i) {
                const std::string nome = "bytes" + std::to_string(i);
                texto += Bytes(nome, Ler(a[2] + "/" + a[i]));
                tabela += "    {\"" + a[i] + "\", " + Vista(nome) + "},\n";
            }
            const std::string tipo = "std::pair<std::string_view, std::string_view>";
            texto += "\nstatic const " + tipo + " tabela[] = {\n" + tabela + "};\n\nextern const std::span<const " +
                     tipo + "> " + a[0] + ";\nconst std::span<const " + tipo + "> " + a[0] + "(tabela);\n";
        }
        std::ofstream saida(a[1], std::ios::binary);
        saida << texto;
        saida.close();
        if (!saida)
            throw std::runtime_error("cannot write " + a[1]);
        return 0;
    } catch (const std::exception &e) {
        std::cerr << "embutir: " << e.what() << "\n";
        return 1;
    }
}

// Build tool: writes a file's bytes as a C++ source that defines one std::string_view.

#include <fstream>
#include <iostream>
#include <iterator>
#include <string>

int main(int argc, char **argv)
{
    if (argc != 4) {
        std::cerr << "embutir <symbol> <input> <output>\n";
        return 2;
    }
    std::ifstream entrada(argv[2], std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(entrada), {}};
    if (!entrada) {
        std::cerr << "embutir: cannot read " << argv[2] << "\n";
        return 1;
    }
    std::string texto = "#include <string_view>\n\nstatic const unsigned char bytes[] = {";
    texto.reserve(bytes.size() * 4 + 200);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        if (i % 32 == 0)
            texto += '\n';
        texto += std::to_string(static_cast<unsigned char>(bytes[i]));
        texto += ',';
    }
    texto += "0};\n\nextern const std::string_view " + std::string(argv[1]) + ";\nconst std::string_view " +
             std::string(argv[1]) + "{reinterpret_cast<const char *>(bytes), sizeof bytes - 1};\n";
    std::ofstream saida(argv[3], std::ios::binary);
    saida << texto;
    saida.close();
    return saida ? 0 : 1;
}

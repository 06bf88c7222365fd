#include "tests/apoio/provedores/Respostas.h"

#include "dfe/DFeTexto.h"
#include "tests/apoio/Apoio.h"

namespace {

// Files stand in for their names, also inside of files. Names count from the folder of the text that holds them.
std::string ComArquivos(const std::filesystem::path &pasta, std::string texto)
{
    for (std::size_t abre = 0; (abre = texto.find('{', abre)) != std::string::npos;) {
        const std::size_t fecha = std::min(texto.find('}', abre), texto.size());
        const std::string nome = texto.substr(abre + 1, fecha - abre - 1);
        const std::filesystem::path arquivo = pasta / nome.substr(nome.find(':') + 1);
        if (!std::filesystem::is_regular_file(arquivo)) {
            ++abre; // of a JSON text
            continue;
        }
        std::string conteudo = ComArquivos(arquivo.parent_path(), std::string(Aparar(LerTudo(arquivo))));
        if (nome.starts_with("texto:"))
            conteudo = EmbutirComoTexto(conteudo);
        else if (nome.starts_with("cdata:"))
            conteudo = EnvolverEmCDATA(conteudo);
        texto.replace(abre, fecha - abre + 1, conteudo);
        abre += conteudo.size();
    }
    return texto;
}

} // namespace

std::vector<TRespostaDeTeste> RespostasDoCaso(const TCaso &caso)
{
    std::vector<TRespostaDeTeste> respostas;
    for (const TCaso::TChave &c : caso.Todas("Resposta")) {
        const bool arquivo = std::filesystem::is_regular_file(c.Pasta / c.Valor);
        const std::string texto = ComArquivos(c.Pasta, arquivo ? "{" + c.Valor + "}" : c.Valor);
        respostas.push_back({texto.starts_with("soap:") ? EnvelopeSoap(texto.substr(5)) : texto});
    }
    return respostas;
}

std::string EnvelopeSoap(const std::string &corpo)
{
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>" + corpo +
           "</s:Body></s:Envelope>";
}

#include "dfe/DFeTexto.h"

#include "dfe/DFeJson.h"

#include <algorithm>

namespace {

constexpr std::string_view Oculto = "***";

bool EhDePalavra(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
}

bool EhBranco(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// A document inside another is escaped, perhaps twice.
constexpr std::string_view Abre[] = {"<", "&lt;", "&amp;lt;"};
constexpr std::string_view Fecha[] = {">", "&gt;", "&amp;gt;"};

std::size_t TamanhoSeComeca(std::string_view texto, std::size_t i, std::initializer_list<std::string_view> opcoes)
{
    for (const std::string_view opcao : opcoes)
        if (texto.substr(i).starts_with(opcao))
            return opcao.size();
    return 0;
}

struct TValor {
    std::size_t Inicio = 0, Fim = 0;
    bool Existe() const { return Fim > Inicio; }
};

// Content of an element whose name stands at [nome, fimNome), when that is a start tag.
TValor ValorDeElemento(std::string_view texto, std::size_t nome, std::size_t fimNome)
{
    std::size_t inicio = nome;
    if (inicio > 0 && texto[inicio - 1] == ':')
        for (--inicio; inicio > 0 && EhDePalavra(texto[inicio - 1]);)
            --inicio;
    int nivel = -1;
    for (int i = 0; i < 3; ++i)
        if (texto.substr(0, inicio).ends_with(Abre[i]))
            nivel = i;
    if (nivel < 0)
        return {};
    const auto fimTag = texto.find(Fecha[nivel], fimNome);
    if (fimTag == std::string_view::npos || texto[fimTag - 1] == '/')
        return {};
    const std::size_t conteudo = fimTag + Fecha[nivel].size();
    const std::string fecha = std::string(Abre[nivel]) + "/";
    const std::string_view palavra = texto.substr(nome, fimNome - nome);
    for (auto p = texto.find(fecha, conteudo); p != std::string_view::npos; p = texto.find(fecha, p + 1)) {
        std::size_t i = p + fecha.size(), f = i;
        while (f < texto.size() && (EhDePalavra(texto[f]) || texto[f] == ':')) {
            if (texto[f] == ':')
                i = f + 1;
            ++f;
        }
        if (texto.substr(i, f - i) == palavra)
            return {conteudo, p};
    }
    return {conteudo, texto.size()};
}

// End of a quoted value; inside a text that is quoted itself each quote has a backslash in front.
std::size_t FimDasAspas(std::string_view texto, std::size_t i, char aspas, std::size_t barras)
{
    for (std::size_t seguidas = 0; i < texto.size(); ++i) {
        if (texto[i] == '\\') {
            ++seguidas;
            continue;
        }
        if (texto[i] == aspas && (barras == 0   ? seguidas % 2 == 0
                                  : barras == 1 ? seguidas % 4 == 1
                                                : seguidas <= barras))
            return i - barras;
        seguidas = 0;
    }
    return texto.size();
}

// Value of an attribute, form field, JSON member, address parameter or header named at [nome, i).
TValor ValorDeCampo(std::string_view texto, std::size_t nome, std::size_t i)
{
    const std::string_view palavra = texto.substr(nome, i - nome);
    const auto pularBrancos = [&] {
        while (i < texto.size() && EhBranco(texto[i]))
            ++i;
    };
    std::size_t depois = i;
    while (depois < texto.size() && texto[depois] == '\\')
        ++depois;
    const std::size_t aspasDoNome = TamanhoSeComeca(texto, depois, {"\"", "'", "&quot;"});
    if (aspasDoNome > 0)
        i = depois + aspasDoNome;
    pularBrancos();
    if (i >= texto.size() || (texto[i] != ':' && texto[i] != '='))
        return {};
    const bool igual = texto[i] == '=';
    ++i;
    const std::size_t aposSeparador = i;
    pularBrancos();

    std::size_t barras = 0;
    while (i + barras < texto.size() && texto[i + barras] == '\\')
        ++barras;
    const std::size_t aspas = TamanhoSeComeca(texto, i + barras, {"\"", "'", "&quot;"});
    if (aspas == 6)
        return {i + aspas, std::min(texto.find("&quot;", i + aspas), texto.size())};
    if (aspas == 1)
        return {i + barras + 1, FimDasAspas(texto, i + barras + 1, texto[i + barras], barras)};

    const auto ate = [&](std::size_t de, std::string_view marcas) {
        return std::min(texto.find_first_of(marcas, de), texto.size());
    };
    if (igual) {
        std::size_t fim = ate(aposSeparador, "& \t\r\n\"'<>");
        const std::string_view valor = texto.substr(aposSeparador, fim - aposSeparador);
        if (IgualSemCaixa(valor, "Basic") || IgualSemCaixa(valor, "Bearer"))
            fim = ate(std::min(fim + 1, texto.size()), "& \t\r\n\"'<>");
        return {aposSeparador, fim};
    }
    if (aspasDoNome > 0)
        return {i, ate(i, ",}] \t\r\n")};
    // A header stands at the beginning of a line; elsewhere "Senha: ..." is a sentence.
    const auto inicioDaLinha = texto.substr(0, nome).find_last_of("\r\n");
    const std::string_view antes =
        texto.substr(0, nome).substr(inicioDaLinha == std::string_view::npos ? 0 : inicioDaLinha + 1);
    if (!SemEspacosAoRedor(antes).empty() && !IgualSemCaixa(palavra, "Authorization"))
        return {};
    const std::size_t fimDaLinha = ate(aposSeparador, "\r\n");
    return {std::min(i, fimDaLinha), fimDaLinha};
}

} // namespace

std::string OcultarSegredos(std::string_view texto, const std::vector<std::string> &nomes,
                            const std::vector<std::string> &valores)
{
    std::vector<std::string> secretos = {"senha",        "pass",          "password", "token",
                                         "access_token", "authorization", "apikey"};
    for (const auto &nome : nomes)
        if (!nome.empty())
            secretos.push_back(Minusculas(nome));

    std::string saida;
    saida.reserve(texto.size());
    std::size_t copiado = 0;
    for (std::size_t i = 0; i < texto.size();) {
        if (!EhDePalavra(texto[i])) {
            ++i;
            continue;
        }
        std::size_t fim = i;
        while (fim < texto.size() && EhDePalavra(texto[fim]))
            ++fim;
        const std::string_view palavra = texto.substr(i, fim - i);
        const bool secreto = std::any_of(secretos.begin(), secretos.end(),
                                         [&](const std::string &nome) { return IgualSemCaixa(palavra, nome); });
        TValor valor;
        if (secreto) {
            valor = ValorDeElemento(texto, i, fim);
            if (!valor.Existe())
                valor = ValorDeCampo(texto, i, fim);
        }
        if (valor.Existe()) {
            saida.append(texto.substr(copiado, valor.Inicio - copiado)).append(Oculto);
            copiado = valor.Fim;
        }
        i = std::max(fim, valor.Fim);
    }
    saida.append(texto.substr(copiado));

    for (const auto &valor : valores) {
        if (QuantidadeDeCaracteres(valor) < 6)
            continue;
        const std::string json = TextoJson(valor);
        for (const std::string &forma :
             {valor, ValorXml(valor), ValorXml(ValorXml(valor)), json.substr(1, json.size() - 2), CodificarUrl(valor)})
            if (saida.find(forma) != std::string::npos)
                saida = Trocar(saida, forma, Oculto);
    }
    return saida;
}

#include "dfe/DFeTexto.h"

#include "dfe/DFeArquivos.h"

#include <libxml/encoding.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <utility>

namespace {

constexpr bool EhNumeral(char c) { return c >= '0' && c <= '9'; }
constexpr bool EhLetra(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr bool EhBranco(char c) { return static_cast<unsigned char>(c) <= ' '; }
constexpr bool EhContinuacao(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

// Code point at a position, which moves on. A byte that is no UTF-8 counts as itself.
char32_t Proximo(std::string_view texto, std::size_t &i)
{
    const auto b = static_cast<unsigned char>(texto[i++]);
    const int resto = b >= 0xF0 ? 3 : b >= 0xE0 ? 2 : b >= 0xC2 ? 1 : 0;
    if (resto == 0 || i + static_cast<std::size_t>(resto) > texto.size())
        return b;
    char32_t c = b & (0x3F >> resto);
    for (int n = 0; n < resto; ++n) {
        if (!EhContinuacao(texto[i + static_cast<std::size_t>(n)]))
            return b;
        c = (c << 6) | (static_cast<unsigned char>(texto[i + static_cast<std::size_t>(n)]) & 0x3F);
    }
    i += static_cast<std::size_t>(resto);
    return c;
}

void Acrescentar(std::string &saida, char32_t c)
{
    if (c < 0x80) {
        saida += static_cast<char>(c);
    } else if (c < 0x800) {
        saida += static_cast<char>(0xC0 | (c >> 6));
        saida += static_cast<char>(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        saida += static_cast<char>(0xE0 | (c >> 12));
        saida += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
        saida += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        saida += static_cast<char>(0xF0 | (c >> 18));
        saida += static_cast<char>(0x80 | ((c >> 12) & 0x3F));
        saida += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
        saida += static_cast<char>(0x80 | (c & 0x3F));
    }
}

// Byte position of the n-th character, from 0.
std::size_t PosicaoDoCaractere(std::string_view texto, std::size_t n)
{
    std::size_t i = 0;
    while (i < texto.size() && n > 0) {
        ++i;
        while (i < texto.size() && EhContinuacao(texto[i]))
            ++i;
        --n;
    }
    return i;
}

// In UTF-8 the accented letters U+00C0 to U+00FE differ from their small forms in one bit of the second byte.
constexpr bool TemParMinusculo(unsigned char segundo) { return segundo >= 0x80 && segundo <= 0x9E && segundo != 0x97; }
constexpr bool TemParMaiusculo(unsigned char segundo) { return segundo >= 0xA0 && segundo <= 0xBE && segundo != 0xB7; }

char MinusculaEm(std::string_view texto, std::size_t i)
{
    const char c = texto[i];
    if (c >= 'A' && c <= 'Z')
        return static_cast<char>(c + 32);
    if (i > 0 && texto[i - 1] == '\xC3' && TemParMinusculo(static_cast<unsigned char>(c)))
        return static_cast<char>(c + 0x20);
    return c;
}

// ---- Numbers ----

struct TDecimal {
    bool Negativo = false;
    std::string Inteiros; // without leading zeros; empty for 0
    std::string Casas;
    bool Zero() const { return Inteiros.empty() && Casas.find_first_not_of('0') == std::string::npos; }
};

// A number as its 15 significant figures show it, rounded half away from zero. So 1.005, which is stored as
// 1.00499999999999989, gives 1.01.
TDecimal Decompor(double valor, int casas)
{
    TDecimal d;
    if (!std::isfinite(valor))
        valor = 0;
    char texto[40];
    const auto fim =
        std::to_chars(texto, texto + sizeof texto, std::fabs(valor), std::chars_format::scientific, 14).ptr;
    int expoente = 0;
    const char *const e = std::find(texto, fim, 'e');
    std::from_chars(e + 1 + (e[1] == '+'), fim, expoente);
    std::string figuras(1, texto[0]);
    figuras.append(texto + 2, static_cast<std::size_t>(e - texto - 2));

    // The figures stand for 0.ddd * 10^(expoente + 1); keep those up to the last place wanted.
    const int manter = expoente + 1 + casas;
    if (manter < 0) {
        figuras.clear();
    } else if (manter < static_cast<int>(figuras.size())) {
        const bool sobe = figuras[static_cast<std::size_t>(manter)] >= '5';
        figuras.resize(static_cast<std::size_t>(manter));
        if (sobe) {
            int i = manter - 1;
            for (; i >= 0 && figuras[static_cast<std::size_t>(i)] == '9'; --i)
                figuras[static_cast<std::size_t>(i)] = '0';
            if (i >= 0) {
                ++figuras[static_cast<std::size_t>(i)];
            } else {
                figuras.insert(figuras.begin(), '1');
                ++expoente;
            }
        }
    } else {
        figuras.append(static_cast<std::size_t>(manter) - figuras.size(), '0');
    }

    const int inteiros = expoente + 1;
    if (inteiros > 0) {
        d.Inteiros = figuras.substr(0, static_cast<std::size_t>(inteiros));
        d.Casas = figuras.substr(d.Inteiros.size());
    } else {
        d.Casas = figuras;
    }
    d.Inteiros.erase(0, std::min(d.Inteiros.find_first_not_of('0'), d.Inteiros.size()));
    d.Casas.insert(0, static_cast<std::size_t>(casas) - d.Casas.size(), '0');
    d.Negativo = std::signbit(valor) && !d.Zero();
    return d;
}

// ---- Encodings ----

constexpr std::array<char32_t, 32> Ansi80a9F = {0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                                0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D,   0x017D, 0x8F,
                                                0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                                0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};

std::string AnsiParaUtf8(std::string_view bytes)
{
    std::string saida;
    saida.reserve(bytes.size() + bytes.size() / 8);
    for (const char c : bytes) {
        const auto b = static_cast<unsigned char>(c);
        Acrescentar(saida, b >= 0x80 && b < 0xA0 ? Ansi80a9F[b - 0x80] : char32_t{b});
    }
    return saida;
}

// Byte of a character in Windows-1252, or in ISO-8859-1 alone; -1 when it has none.
int ByteAnsi(char32_t c, bool soLatin1 = false)
{
    if (c < 0x80 || (c >= 0xA0 && c <= 0xFF))
        return static_cast<int>(c);
    if (soLatin1)
        return -1;
    const auto achado = std::find(Ansi80a9F.begin(), Ansi80a9F.end(), c);
    return achado == Ansi80a9F.end() ? -1 : static_cast<int>(0x80 + (achado - Ansi80a9F.begin()));
}

std::string Utf16ParaUtf8(std::string_view bytes, bool menorPrimeiro)
{
    std::string saida;
    const auto unidade = [&](std::size_t i) {
        const auto a = static_cast<unsigned char>(bytes[i]), b = static_cast<unsigned char>(bytes[i + 1]);
        return static_cast<char32_t>(menorPrimeiro ? a | (b << 8) : b | (a << 8));
    };
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        char32_t c = unidade(i);
        if (c >= 0xD800 && c < 0xDC00 && i + 3 < bytes.size() && (unidade(i + 2) & 0xFC00) == 0xDC00) {
            c = 0x10000 + ((c - 0xD800) << 10) + (unidade(i + 2) - 0xDC00);
            i += 2;
        }
        Acrescentar(saida, c >= 0xD800 && c < 0xE000 ? U'\uFFFD' : c);
    }
    return saida;
}

// Encoding that the XML declaration in front names, in small letters.
std::string EncodingDeclarado(std::string_view texto)
{
    texto = texto.substr(0, 300);
    const auto inicio = texto.find("<?xml");
    const auto fim = texto.find("?>");
    if (inicio == std::string_view::npos || fim == std::string_view::npos || fim < inicio ||
        !SemEspacosAoRedor(texto.substr(0, inicio)).empty())
        return {};
    std::string_view declaracao = texto.substr(inicio, fim - inicio);
    const auto nome = declaracao.find("encoding");
    if (nome == std::string_view::npos)
        return {};
    const auto aspas = declaracao.find_first_of("\"'", nome);
    if (aspas == std::string_view::npos)
        return {};
    const auto aspasFim = declaracao.find(declaracao[aspas], aspas + 1);
    if (aspasFim == std::string_view::npos)
        return {};
    return Minusculas(SemEspacosAoRedor(declaracao.substr(aspas + 1, aspasFim - aspas - 1)));
}

bool EhNomeUtf8(std::string_view nome) { return nome == "utf-8" || nome == "utf8"; }
bool EhNomeLatin1(std::string_view nome)
{
    return nome == "iso-8859-1" || nome == "iso8859-1" || nome == "latin1" || nome == "latin-1" || nome == "us-ascii" ||
           nome == "ascii";
}
bool EhNomeAnsi(std::string_view nome)
{
    return nome == "windows-1252" || nome == "cp1252" || nome == "cp-1252" || nome == "ansi";
}

// Through the encodings that libxml2 knows; false when this one is unknown or the text does not fit it.
bool Recodificar(const std::string &encoding, std::string_view entrada, bool paraUtf8, std::string &saida)
{
    if (entrada.size() > 0x40000000)
        return false;
    xmlCharEncodingHandler *conversor = xmlFindCharEncodingHandler(encoding.c_str());
    if (!conversor)
        return false;
    xmlBuffer *de = xmlBufferCreateSize(entrada.size() + 1);
    xmlBuffer *para = xmlBufferCreate();
    xmlBufferAdd(de, reinterpret_cast<const xmlChar *>(entrada.data()), static_cast<int>(entrada.size()));
    bool ok = true;
    while (xmlBufferLength(de) > 0) {
        const int antes = xmlBufferLength(de);
        const int n = paraUtf8 ? xmlCharEncInFunc(conversor, para, de) : xmlCharEncOutFunc(conversor, para, de);
        if ((n < 0 && n != -3) || xmlBufferLength(de) == antes) {
            ok = false;
            break;
        }
    }
    if (ok)
        saida.assign(reinterpret_cast<const char *>(xmlBufferContent(para)),
                     static_cast<std::size_t>(xmlBufferLength(para)));
    xmlBufferFree(de);
    xmlBufferFree(para);
    xmlCharEncCloseFunc(conversor);
    return ok;
}

constexpr std::pair<int, std::string_view> Estados[] = {
    {11, "RO"}, {12, "AC"}, {13, "AM"}, {14, "RR"}, {15, "PA"}, {16, "AP"}, {17, "TO"}, {21, "MA"},
    {22, "PI"}, {23, "CE"}, {24, "RN"}, {25, "PB"}, {26, "PE"}, {27, "AL"}, {28, "SE"}, {29, "BA"},
    {31, "MG"}, {32, "ES"}, {33, "RJ"}, {35, "SP"}, {41, "PR"}, {42, "SC"}, {43, "RS"}, {50, "MS"},
    {51, "MT"}, {52, "GO"}, {53, "DF"}, {90, "DF"}, {91, "DF"}};

// A letter or sign outside of ASCII as people type it without one; a blank when they could not. Never a sign that XML
// or JSON reads: some services get finished documents cleaned.
std::string_view GrafiaSimples(char32_t c)
{
    constexpr std::string_view DeC0aFF = "AAAAAAACEEEEIIIIDNOOOOOx0UUUUYbBaaaaaaaceeeeiiiionooooo/0uuuuyby";
    constexpr std::string_view De100a17F =
        "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlLlLlNnNnNnnNn"
        "OoOoOoOoRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs";
    static_assert(DeC0aFF.size() == 64 && De100a17F.size() == 128);
    constexpr std::pair<char32_t, std::string_view> Sinais[] = {
        {U'§', "par."}, {U'ª', "a"},   {U'°', "o"},   {U'±', "+/-"}, {U'¹', "1"},   {U'²', "2"},
        {U'³', "3"},    {U'µ', "u"},   {U'º', "o"},   {U'¼', "1/4"}, {U'½', "1/2"}, {U'¾', "3/4"},
        {U'⅓', "1/3"},  {U'⅔', "2/3"}, {U'«', "'"},   {U'»', "'"},   {U'´', "'"},   {U'′', "'"},
        {U'″', "'"},    {U'•', "-"},   {U'…', "..."}, {U'−', "-"},   {U'€', "EUR"}, {U'№', "No"},
    };
    if (c >= 0xC0 && c <= 0xFF)
        return DeC0aFF.substr(c - 0xC0, 1);
    if (c >= 0x100 && c <= 0x17F)
        return De100a17F.substr(c - 0x100, 1);
    if (c >= 0x2010 && c <= 0x2015) // hyphens and dashes
        return "-";
    if (c >= 0x2018 && c <= 0x201F) // quotation marks
        return "'";
    if (c >= 0x2080 && c <= 0x2089) // CO₂
        return std::string_view("0123456789").substr(c - 0x2080, 1);
    for (const auto &[sinal, simples] : Sinais)
        if (sinal == c)
            return simples;
    return " ";
}

} // namespace

// ---- Texts ----

std::string LimparTexto(bool RetirarEspacos, std::string_view texto, bool RetirarAcentos, std::string_view QuebraLinha,
                        bool TrocarQuebra)
{
    const std::string semAcentos = RetirarAcentos ? RemoverAcentos(texto) : std::string(texto);
    std::string saida;
    saida.reserve(semAcentos.size());
    for (std::size_t i = 0; i < semAcentos.size(); ++i) {
        const char c = semAcentos[i];
        if (RetirarEspacos && c == ' ' && !saida.empty() && saida.back() == ' ')
            continue;
        if (TrocarQuebra && (c == '\r' || c == '\n')) {
            if (c == '\r' && i + 1 < semAcentos.size() && semAcentos[i + 1] == '\n')
                ++i;
            saida += QuebraLinha;
            continue;
        }
        saida += c;
    }
    return Aparar(saida);
}

// "2ª" becomes "2a", "1½" "1 1/2", "€" "EUR"; a sign without a plain spelling leaves a blank.
std::string RemoverAcentos(std::string_view texto)
{
    std::string saida;
    saida.reserve(texto.size());
    for (std::size_t i = 0; i < texto.size();) {
        const char32_t c = Proximo(texto, i);
        if ((c >= 32 && c <= 126) || c == 8 || c == 10 || c == 13) {
            saida += static_cast<char>(c);
        } else if (c < 0x300 || c > 0x36F) { // an accent written after its letter leaves nothing
            const std::string_view simples = GrafiaSimples(c);
            if (!saida.empty() && EhNumeral(saida.back()) && EhNumeral(simples.front()))
                saida += ' '; // "1½" is not 11/2
            saida += simples;
        }
    }
    return saida;
}

std::string RemoverQuebras(std::string_view texto)
{
    std::string saida(texto);
    if (!SemEspacosAoRedor(texto).empty())
        std::erase_if(saida, [](char c) { return c == '\r' || c == '\n'; });
    return saida;
}

std::string SoNumeros(std::string_view texto)
{
    std::string saida;
    std::copy_if(texto.begin(), texto.end(), std::back_inserter(saida), EhNumeral);
    return saida;
}

std::string SoLetrasENumeros(std::string_view texto, bool maiusculas)
{
    std::string saida;
    for (const char c : texto)
        if (EhNumeral(c) || EhLetra(c))
            saida += maiusculas && c >= 'a' ? static_cast<char>(c - 32) : c;
    return saida;
}

std::string CompletarADireita(std::string_view texto, std::size_t n, char preenchimento)
{
    const std::size_t tamanho = QuantidadeDeCaracteres(texto);
    std::string saida = CortarCaracteres(texto, n);
    if (tamanho < n)
        saida.append(n - tamanho, preenchimento);
    return saida;
}

std::string CompletarAEsquerda(std::string_view texto, std::size_t n, char preenchimento)
{
    const std::size_t tamanho = QuantidadeDeCaracteres(texto);
    std::string saida = CortarCaracteres(texto, n);
    if (tamanho < n)
        saida.insert(0, n - tamanho, preenchimento);
    return saida;
}

std::string ZerosAEsquerda(std::string_view texto, std::size_t n)
{
    return CompletarAEsquerda(SemEspacosAoRedor(texto), n, '0');
}

std::string ZerosAEsquerda(std::int64_t numero, std::size_t n)
{
    return CompletarAEsquerda(std::to_string(numero), n, '0');
}

std::string Trecho(std::string_view texto, std::size_t posicao, std::size_t n)
{
    texto.remove_prefix(PosicaoDoCaractere(texto, posicao == 0 ? 0 : posicao - 1));
    return Aparar(texto.substr(0, PosicaoDoCaractere(texto, n)));
}

std::size_t QuantidadeDeCaracteres(std::string_view texto)
{
    return texto.size() - static_cast<std::size_t>(std::count_if(texto.begin(), texto.end(), EhContinuacao));
}

std::string CortarCaracteres(std::string_view texto, std::size_t n)
{
    return std::string(texto.size() <= n ? texto : texto.substr(0, PosicaoDoCaractere(texto, n)));
}

std::vector<std::string> DividirEmPartes(std::string_view texto, std::size_t n)
{
    std::vector<std::string> partes;
    do {
        partes.push_back(CortarCaracteres(texto, n));
        texto.remove_prefix(partes.back().size());
    } while (!texto.empty());
    return partes;
}

std::string UltimosCaracteres(std::string_view texto, std::size_t n)
{
    const std::size_t total = QuantidadeDeCaracteres(texto);
    return std::string(total <= n ? texto : texto.substr(PosicaoDoCaractere(texto, total - n)));
}

std::string_view SemEspacosAoRedor(std::string_view texto)
{
    while (!texto.empty() && EhBranco(texto.front()))
        texto.remove_prefix(1);
    while (!texto.empty() && EhBranco(texto.back()))
        texto.remove_suffix(1);
    return texto;
}

std::string Aparar(std::string_view texto) { return std::string(SemEspacosAoRedor(texto)); }

std::string Minusculas(std::string_view texto)
{
    std::string saida(texto);
    for (std::size_t i = 0; i < saida.size(); ++i)
        saida[i] = MinusculaEm(texto, i);
    return saida;
}

std::string Maiusculas(std::string_view texto)
{
    std::string saida(texto);
    for (std::size_t i = 0; i < saida.size(); ++i) {
        const char c = texto[i];
        if (c >= 'a' && c <= 'z')
            saida[i] = static_cast<char>(c - 32);
        else if (i > 0 && texto[i - 1] == '\xC3' && TemParMaiusculo(static_cast<unsigned char>(c)))
            saida[i] = static_cast<char>(c - 0x20);
    }
    return saida;
}

bool IgualSemCaixa(std::string_view a, std::string_view b)
{
    if (a.size() != b.size())
        return false;
    for (std::size_t i = 0; i < a.size(); ++i)
        if (a[i] != b[i] && MinusculaEm(a, i) != MinusculaEm(b, i))
            return false;
    return true;
}

bool ContemSemCaixa(std::string_view texto, std::string_view parte)
{
    return Minusculas(texto).find(Minusculas(parte)) != std::string::npos;
}

std::string Trocar(std::string_view texto, std::string_view de, std::string_view para)
{
    std::string saida;
    if (de.empty())
        return std::string(texto);
    std::size_t inicio = 0;
    for (auto achado = texto.find(de); achado != std::string_view::npos; achado = texto.find(de, inicio)) {
        saida.append(texto, inicio, achado - inicio).append(para);
        inicio = achado + de.size();
    }
    return saida.append(texto.substr(inicio));
}

std::string TrocarSemCaixa(std::string_view texto, std::string_view de, std::string_view para)
{
    std::string resultado;
    resultado.reserve(texto.size());
    while (!texto.empty()) {
        const bool achou = !de.empty() && IgualSemCaixa(texto.substr(0, de.size()), de);
        resultado += achou ? para : texto.substr(0, 1);
        texto.remove_prefix(achou ? de.size() : 1);
    }
    return resultado;
}

std::vector<std::string> Dividir(std::string_view texto, char separador)
{
    std::vector<std::string> partes;
    if (texto.empty())
        return partes;
    for (;;) {
        const auto fim = texto.find(separador);
        partes.emplace_back(texto.substr(0, fim));
        if (fim == std::string_view::npos)
            return partes;
        texto.remove_prefix(fim + 1);
    }
}

std::string Formatar(std::string_view modelo, std::initializer_list<std::string_view> valores)
{
    std::string saida;
    for (const std::string_view valor : valores) {
        const auto marca = modelo.find("%s");
        if (marca == std::string_view::npos)
            break;
        saida.append(modelo.substr(0, marca)).append(valor);
        modelo.remove_prefix(marca + 2);
    }
    return saida.append(modelo);
}

// ---- Numbers ----

double Arredondar(double valor, int casas)
{
    const TDecimal d = Decompor(valor, std::max(casas, 0));
    const std::string texto = (d.Negativo ? "-" : "") + (d.Inteiros.empty() ? "0" : d.Inteiros) + "." + d.Casas;
    double resultado = 0;
    std::from_chars(texto.data(), texto.data() + texto.size(), resultado);
    return resultado;
}

std::string DecimalParaTexto(double valor, std::string_view formato, std::string_view separador)
{
    const auto ponto = formato.find('.');
    const std::string_view inteiros = formato.substr(0, ponto);
    const std::string_view casas = ponto == std::string_view::npos ? std::string_view{} : formato.substr(ponto + 1);
    const auto minimoInteiros = static_cast<std::size_t>(std::count(inteiros.begin(), inteiros.end(), '0'));
    const auto minimoCasas = static_cast<std::size_t>(std::count(casas.begin(), casas.end(), '0'));

    TDecimal d = Decompor(valor, static_cast<int>(casas.size()));
    while (d.Casas.size() > minimoCasas && d.Casas.back() == '0')
        d.Casas.pop_back();
    if (d.Inteiros.size() < minimoInteiros)
        d.Inteiros.insert(0, minimoInteiros - d.Inteiros.size(), '0');
    std::string saida = (d.Negativo ? "-" : "") + d.Inteiros;
    if (!d.Casas.empty())
        saida.append(separador).append(d.Casas);
    return saida;
}

std::string NumeroParaTexto(double valor, std::string_view separador)
{
    if (!std::isfinite(valor) || valor == 0)
        return "0";
    const int expoente = static_cast<int>(std::floor(std::log10(std::fabs(valor))));
    TDecimal d = Decompor(valor, std::max(0, 15 - expoente));
    while (!d.Casas.empty() && d.Casas.back() == '0')
        d.Casas.pop_back();
    std::string saida = (d.Negativo ? "-" : "") + (d.Inteiros.empty() ? "0" : d.Inteiros);
    if (!d.Casas.empty())
        saida.append(separador).append(d.Casas);
    return saida;
}

std::int64_t TextoParaInteiro(std::string_view texto, std::int64_t padrao)
{
    texto = SemEspacosAoRedor(texto);
    if (texto.size() > 1 && texto[0] == '+' && EhNumeral(texto[1]))
        texto.remove_prefix(1);
    std::int64_t valor = 0;
    const auto [fim, erro] = std::from_chars(texto.data(), texto.data() + texto.size(), valor);
    return erro == std::errc{} && fim == texto.data() + texto.size() ? valor : padrao;
}

double TextoParaDecimal(std::string_view texto, double padrao)
{
    texto = SemEspacosAoRedor(texto);
    const auto separador = texto.find_last_of(".,");
    char limpo[64];
    std::size_t n = 0;
    for (std::size_t i = 0; i < texto.size(); ++i) {
        char c = texto[i];
        if (c == '.' || c == ',') {
            if (i != separador)
                continue;
            c = '.';
        } else if (i == 0 && c == '+') {
            continue;
        } else if (!EhNumeral(c) && c != '-' && c != '+' && c != 'e' && c != 'E') {
            return padrao;
        }
        if (n == sizeof limpo)
            return padrao;
        limpo[n++] = c;
    }
    if (n == 0)
        return padrao;
    double valor = 0;
    const auto [fim, erro] = std::from_chars(limpo, limpo + n, valor);
    return erro == std::errc{} && fim == limpo + n ? valor : padrao;
}

// ---- Bytes ----

std::string DeBytes(std::string_view bytes, std::string_view charset)
{
    if (TextoEhPDF(bytes.substr(0, 1024)))
        return std::string(bytes);
    if (bytes.starts_with("\xEF\xBB\xBF"))
        bytes.remove_prefix(3);
    else if (bytes.starts_with("\xFF\xFE"))
        return Utf16ParaUtf8(bytes.substr(2), true);
    else if (bytes.starts_with("\xFE\xFF"))
        return Utf16ParaUtf8(bytes.substr(2), false);
    else if (bytes.starts_with(std::string_view("<\0", 2)))
        return Utf16ParaUtf8(bytes, true);

    // Services declare a single-byte encoding and send UTF-8 all the same. The accents of a real single-byte text
    // never form valid UTF-8.
    if (Utf8Valido(bytes))
        return std::string(bytes);
    std::string encoding = EncodingDeclarado(bytes);
    if (encoding.empty())
        encoding = Minusculas(SemEspacosAoRedor(charset));
    std::string saida;
    if (!encoding.empty() && !EhNomeUtf8(encoding) && !EhNomeLatin1(encoding) && !EhNomeAnsi(encoding) &&
        Recodificar(encoding, bytes, true, saida))
        return saida;
    return AnsiParaUtf8(bytes);
}

std::string ParaBytes(std::string_view texto)
{
    const std::string encoding = EncodingDeclarado(texto);
    std::string saida;
    if (EhNomeLatin1(encoding) || EhNomeAnsi(encoding)) {
        const bool latin1 = EhNomeLatin1(encoding);
        saida.reserve(texto.size());
        for (std::size_t i = 0; i < texto.size();) {
            const char32_t c = Proximo(texto, i);
            const int byte = ByteAnsi(c, latin1);
            if (byte >= 0)
                saida += static_cast<char>(byte);
            else
                saida += "&#" + std::to_string(static_cast<std::uint32_t>(c)) + ";";
        }
        return saida;
    }
    if (!encoding.empty() && !EhNomeUtf8(encoding) && Recodificar(encoding, texto, false, saida))
        return saida;
    return std::string(texto);
}

std::string ParaAnsi(std::string_view texto)
{
    std::string saida;
    saida.reserve(texto.size());
    for (std::size_t i = 0; i < texto.size();) {
        const int byte = ByteAnsi(Proximo(texto, i));
        saida += byte < 0 ? '?' : static_cast<char>(byte);
    }
    return saida;
}

bool Utf8Valido(std::string_view bytes)
{
    const auto *p = reinterpret_cast<const unsigned char *>(bytes.data());
    const auto *const fim = p + bytes.size();
    while (p < fim) {
        if (fim - p >= 8) {
            std::uint64_t oito;
            std::memcpy(&oito, p, 8);
            if ((oito & 0x8080808080808080u) == 0) {
                p += 8;
                continue;
            }
        }
        const unsigned char b = *p++;
        if (b < 0x80)
            continue;
        const int resto = b >= 0xF0 ? 3 : b >= 0xE0 ? 2 : 1;
        if (b < 0xC2 || b > 0xF4 || fim - p < resto)
            return false;
        // No overlong forms, no surrogates, nothing above U+10FFFF.
        if ((b == 0xE0 && p[0] < 0xA0) || (b == 0xED && p[0] > 0x9F) || (b == 0xF0 && p[0] < 0x90) ||
            (b == 0xF4 && p[0] > 0x8F))
            return false;
        for (int i = 0; i < resto; ++i)
            if ((*p++ & 0xC0) != 0x80)
                return false;
    }
    return true;
}

std::string CodificarUrl(std::string_view texto)
{
    constexpr char Hexa[] = "0123456789ABCDEF";
    std::string saida;
    for (const char c : texto) {
        if (EhNumeral(c) || EhLetra(c) || c == '-' || c == '_' || c == '.' || c == '~') {
            saida += c;
        } else {
            const auto b = static_cast<unsigned char>(c);
            saida += {'%', Hexa[b >> 4], Hexa[b & 15]};
        }
    }
    return saida;
}

std::string AutorizacaoBasic(std::string_view usuario, std::string_view senha)
{
    return "Basic " + CodificarBase64(ParaAnsi(std::string(usuario) + ":" + std::string(senha)));
}

std::string NomeDeArquivoSeguro(std::string_view nome)
{
    std::string saida = RemoverAcentos(nome);
    std::erase_if(saida, [](char c) { return !EhNumeral(c) && !EhLetra(c) && c != '-' && c != '_' && c != '.'; });
    saida.erase(0, std::min(saida.find_first_not_of('.'), saida.size())); // neither "..", nor a hidden file
    // Systems take names up to 255 bytes; a longer one keeps its extension.
    constexpr std::size_t Maximo = 200;
    if (saida.size() > Maximo) {
        const auto ponto = saida.rfind('.');
        const std::string extensao =
            ponto != std::string::npos && saida.size() - ponto <= 10 ? saida.substr(ponto) : "";
        saida = saida.substr(0, Maximo - extensao.size()) + extensao;
    }
    return saida;
}

// ---- Codes ----

int DigitoModulo11(std::string_view codigo, int pesoMaximo)
{
    int soma = 0, peso = 2;
    for (std::size_t i = codigo.size(); i-- > 0; peso = peso == pesoMaximo ? 2 : peso + 1)
        soma += (codigo[i] - '0') * peso;
    const int resto = soma % 11;
    return resto < 2 ? 0 : 11 - resto;
}

std::string ExtrairChaveDoId(std::string_view id)
{
    for (std::size_t i = 0; i + 1 < id.size(); ++i)
        if (EhNumeral(id[i]) && EhNumeral(id[i + 1]))
            return std::string(id.substr(i));
    return {};
}

int ExtrairUFDaChave(std::string_view chave)
{
    if (chave.size() < 2 || !EhNumeral(chave[0]) || !EhNumeral(chave[1]))
        return 0;
    return (chave[0] - '0') * 10 + (chave[1] - '0');
}

std::string SiglaUF(int codigo)
{
    for (const auto &[numero, sigla] : Estados)
        if (numero == codigo)
            return std::string(sigla);
    return {};
}

int CodigoUF(std::string_view sigla)
{
    for (const auto &[numero, letras] : Estados)
        if (IgualSemCaixa(letras, SemEspacosAoRedor(sigla)))
            return numero;
    return 0;
}

std::string AjustarDigitoCodigoMunicipio(std::string_view codigo)
{
    // Codes whose published check digit does not follow the rule.
    constexpr std::string_view Excecoes[] = {"2201919", "2201988", "2202251", "2611533", "3117836",
                                             "3152131", "4305871", "5203939", "5203962"};
    codigo = SemEspacosAoRedor(codigo);
    if (codigo == "9999999")
        return std::string(codigo);
    const std::string_view seis = codigo.substr(0, 6);
    if (seis.size() < 6 || !std::all_of(seis.begin(), seis.end(), EhNumeral))
        return "Codigo Invalido";
    for (const std::string_view excecao : Excecoes)
        if (excecao.starts_with(seis))
            return std::string(excecao);
    const int uf = ExtrairUFDaChave(seis);
    if (SiglaUF(uf).empty() || uf >= 90 || seis.substr(2) == "0000")
        return "Codigo Invalido";
    int soma = 0;
    for (std::size_t i = 0; i < 6; ++i) {
        const int produto = (seis[i] - '0') * (i % 2 == 0 ? 1 : 2);
        soma += produto / 10 + produto % 10;
    }
    return std::string(seis) + std::to_string((10 - soma % 10) % 10);
}

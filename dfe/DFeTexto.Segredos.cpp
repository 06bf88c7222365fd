#include "dfe/DFeTexto.h"

#include <algorithm>

namespace {

constexpr std::string_view Oculto = "***";

// Fields that hold a secret in every system that has them; one that begins with "_" is the end of a name.
constexpr std::string_view NomesSecretos[] = {"senha",
                                              "sSenha",
                                              "strSenha",
                                              "hashSenha",
                                              "_ws_senha",
                                              "pass",
                                              "password",
                                              "FraseSecreta",
                                              "client_secret",
                                              "token",
                                              "access_token",
                                              "refresh_token",
                                              "strToken",
                                              "tokenAuth",
                                              "tokenRPS",
                                              "token_nick",
                                              "token_pass",
                                              "postman-token",
                                              "_ws_token",
                                              "_out_token",
                                              "Authorization",
                                              "Cookie",
                                              "Set-Cookie",
                                              "ApiKey",
                                              "AppKey",
                                              "AccessKey",
                                              "chavePrivada",
                                              "ChaveAutorizacao",
                                              "ChaveAutenticacao",
                                              "ChaveDigital",
                                              "tsChvAcs",
                                              "hashIdentificador",
                                              "hashValidador"};
// Credentials in the requests of one system, but plain data in the documents of others.
constexpr std::string_view NomesSecretosEmMensagens[] = {"validacao", "CodigoContribuinte", "codigoCidade"};
// A shorter value is part of too many numbers and words.
constexpr std::size_t MenorValorProcurado = 6;

constexpr bool EhAlfanumerico(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}
constexpr bool EhDePalavra(char c) { return EhAlfanumerico(c) || c == '_' || c == '-'; }
constexpr bool EhBranco(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
constexpr bool MesmaLetra(char a, char b) { return a == b || ((a ^ b) == 32 && (a | 32) >= 'a' && (a | 32) <= 'z'); }

// A document inside another is escaped, perhaps twice, as XML or as JSON does it.
constexpr std::pair<std::string_view, std::string_view> Delimitadores[] = {
    {"<", ">"},           {"&lt;", "&gt;"},       {"&amp;lt;", "&amp;gt;"}, {"&#60;", "&#62;"},
    {"&#x3C;", "&#x3E;"}, {"\\u003c", "\\u003e"}, {"\\u003C", "\\u003E"}};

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

// Where the name at that place begins when its prefix is counted.
std::size_t InicioDoPrefixo(std::string_view texto, std::size_t nome)
{
    if (nome > 0 && texto[nome - 1] == ':')
        for (--nome; nome > 0 && EhDePalavra(texto[nome - 1]) && !texto.substr(0, nome).ends_with("u003c") &&
                     !texto.substr(0, nome).ends_with("u003C");)
            --nome;
    return nome;
}

// Content of an element whose name stands at [nome, fimNome), when that is a start tag.
TValor ValorDeElemento(std::string_view texto, std::size_t nome, std::size_t fimNome)
{
    const std::size_t inicio = InicioDoPrefixo(texto, nome);
    const auto par =
        std::ranges::find_if(Delimitadores, [&](const auto &d) { return texto.substr(0, inicio).ends_with(d.first); });
    if (par == std::end(Delimitadores))
        return {};
    const auto [abre, fecha] = *par;
    // ">" need not be escaped.
    const std::size_t escapado = texto.find(fecha, fimNome);
    const std::size_t fimTag = std::min(escapado, texto.substr(0, escapado).find('>', fimNome));
    if (fimTag == std::string_view::npos || texto[fimTag - 1] == '/')
        return {};
    const std::size_t conteudo = fimTag + (texto[fimTag] == '>' ? 1 : fecha.size());
    const std::string_view qualificado = texto.substr(inicio, fimNome - inicio);
    for (auto p = texto.find(abre, conteudo); p != std::string_view::npos; p = texto.find(abre, p + 1)) {
        const std::size_t barra = TamanhoSeComeca(texto, p + abre.size(), {"/", "\\/"});
        if (barra > 0 && texto.substr(p + abre.size() + barra).starts_with(qualificado))
            return {conteudo, p};
    }
    // Cut off, or a sentence that only names the element.
    return {conteudo, texto.find_first_of(" \r\n", conteudo) == conteudo ? conteudo : texto.size()};
}

// Value of the part of a form upload named at [nome, fimNome).
TValor ValorDeParte(std::string_view texto, std::size_t nome, std::size_t fimNome)
{
    const std::size_t aspas = TamanhoSeComeca(texto, fimNome, {"\"", "\\\"", "&quot;", "&amp;quot;", "&#34;"});
    if (aspas == 0 || nome < aspas || !texto.substr(0, nome - aspas).ends_with("form-data; name="))
        return {};
    const std::size_t inicio = fimNome + aspas;
    if (texto.substr(inicio).starts_with("\r\n\r\n"))
        return {inicio + 4, std::min(texto.find("\r\n", inicio + 4), texto.size())};
    // Quoted, with its line breaks escaped or gone: up to the boundary.
    const std::string_view parte = texto.substr(0, texto.find("Content-Disposition", inicio));
    const std::size_t limite = parte.rfind("--");
    return {inicio, limite != std::string_view::npos && limite >= inicio ? limite : parte.size()};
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
    // A header stands at the beginning of one of several lines; elsewhere "Senha: ..." is a sentence.
    const auto inicioDaLinha = texto.substr(0, nome).find_last_of("\r\n");
    const std::string_view antes =
        texto.substr(0, nome).substr(inicioDaLinha == std::string_view::npos ? 0 : inicioDaLinha + 1);
    const std::size_t fimDaLinha = ate(aposSeparador, "\r\n");
    const bool unicaLinha = inicioDaLinha == std::string_view::npos && fimDaLinha == texto.size();
    if ((unicaLinha || !SemEspacosAoRedor(antes).empty()) && !IgualSemCaixa(palavra, "Authorization"))
        return {};
    return {std::min(i, fimDaLinha), fimDaLinha};
}

// Value of an element, attribute or member of the document itself: what its texts say is not looked into.
TValor ValorNoDocumento(std::string_view texto, std::size_t nome, std::size_t fimNome)
{
    const std::string_view antes = texto.substr(0, InicioDoPrefixo(texto, nome));
    if (!SemEspacosAoRedor(texto).starts_with('<')) {
        if (!antes.ends_with('"') || antes.ends_with("\\\"") || !texto.substr(fimNome).starts_with('"'))
            return {};
        const TValor valor = ValorDeCampo(texto, nome, fimNome);
        return valor.Existe() && texto[valor.Inicio - 1] == '"' ? valor : TValor{};
    }
    if (antes.ends_with('<'))
        return ValorDeElemento(texto, nome, fimNome);
    const std::size_t marca = antes.find_last_of("<>");
    const bool atributo =
        marca != std::string_view::npos && antes[marca] == '<' && antes[marca + 1] != '!' && EhBranco(antes.back());
    return atributo ? ValorDeCampo(texto, nome, fimNome) : TValor{};
}

TValor ValorEmQualquerForma(std::string_view texto, std::size_t nome, std::size_t fimNome)
{
    for (const auto forma : {ValorDeElemento, ValorDeParte, ValorDeCampo})
        if (const TValor valor = forma(texto, nome, fimNome); valor.Existe())
            return valor;
    return {};
}

class TNomes {
public:
    template <class... TListas> explicit TNomes(const TListas &...listas)
    {
        (FNomes.insert(FNomes.end(), std::begin(listas), std::end(listas)), ...);
        std::erase(FNomes, "");
        for (const std::string_view nome : FNomes)
            FFinais[Final(nome)] = true;
    }

    bool Tem(std::string_view palavra) const
    {
        return FFinais[Final(palavra)] && std::ranges::any_of(FNomes, [&](std::string_view nome) {
                   return (nome[0] == '_' ? palavra.size() >= nome.size() : palavra.size() == nome.size()) &&
                          std::equal(nome.rbegin(), nome.rend(), palavra.rbegin(), MesmaLetra);
               });
    }

private:
    // The last two letters rule out nearly every word of a long answer.
    static std::size_t Final(std::string_view p)
    {
        return static_cast<std::size_t>((p.back() & 31) << 5 | (p.size() > 1 ? p[p.size() - 2] & 31 : 0));
    }

    std::vector<std::string_view> FNomes;
    bool FFinais[1024] = {};
};

// acharValor gets the text and the place of each secret name in it.
template <class F> std::string OcultarPorNome(std::string_view texto, const TNomes &nomes, F acharValor)
{
    std::string saida;
    saida.reserve(texto.size());
    std::size_t copiado = 0;
    for (std::size_t i = 0; i < texto.size();) {
        if (!EhDePalavra(texto[i])) {
            i += texto[i] == '\\' && texto.substr(i).starts_with("\\u00") ? 6 : 1;
            continue;
        }
        std::size_t fim = i;
        while (fim < texto.size() && EhDePalavra(texto[fim]))
            ++fim;
        const TValor valor = nomes.Tem(texto.substr(i, fim - i)) ? acharValor(texto, i, fim) : TValor{};
        if (valor.Existe()) {
            saida.append(texto.substr(copiado, valor.Inicio - copiado)).append(Oculto);
            copiado = valor.Fim;
        }
        i = std::max(fim, valor.Fim);
    }
    return saida.append(texto.substr(copiado));
}

// The lengths of the escapes of XML, JSON or an address that a text may begin with, for a character of so many bytes.
std::vector<std::size_t> Escapes(std::string_view texto, std::size_t bytes)
{
    std::vector<std::size_t> tamanhos;
    if (texto.starts_with('&')) {
        for (std::size_t i = 1, fim; (fim = texto.substr(i, 9).find(';')) != std::string_view::npos; i += 4) {
            tamanhos.push_back(i + fim + 1);
            if (texto.substr(i, fim) != "amp")
                break;
        }
    } else if (texto.starts_with('\\')) {
        const std::size_t barras = std::min(texto.find_first_not_of('\\'), texto.size());
        tamanhos = {2, barras, barras + 1, barras + 5};
    } else if (texto.starts_with('%')) {
        tamanhos = {3, 3 * bytes};
    } else if (texto.starts_with('+')) {
        tamanhos = {1};
    }
    return tamanhos;
}

// Length of a value at the front of a text, in capitals or not and however its signs and accented letters are escaped;
// 0 when it does not stand there.
std::size_t TamanhoDoValor(std::string_view texto, std::string_view valor)
{
    std::size_t i = 0;
    for (; i < valor.size() && EhAlfanumerico(valor[i]); ++i)
        if (i == texto.size() || !MesmaLetra(texto[i], valor[i]))
            return 0;
    if (i == valor.size())
        return i;
    std::size_t bytes = 1;
    while (i + bytes < valor.size() && (valor[i + bytes] & 0xC0) == 0x80)
        ++bytes;
    texto.remove_prefix(i);
    std::vector<std::size_t> formas = Escapes(texto, bytes);
    if (texto.starts_with(valor.substr(i, bytes)))
        formas.push_back(bytes);
    const std::string_view resto = valor.substr(i + bytes);
    for (const std::size_t n : formas) {
        if (n > texto.size())
            continue;
        if (const std::size_t depois = TamanhoDoValor(texto.substr(n), resto); depois > 0 || resto.empty())
            return i + n + depois;
    }
    return 0;
}

std::string OcultarValor(std::string_view texto, std::string_view valor)
{
    std::string saida;
    std::size_t copiado = 0;
    for (std::size_t i = 0; i < texto.size(); ++i) {
        if (EhAlfanumerico(valor[0]) ? !MesmaLetra(texto[i], valor[0]) : EhAlfanumerico(texto[i]))
            continue;
        if (const std::size_t n = TamanhoDoValor(texto.substr(i), valor); n > 0) {
            saida.append(texto.substr(copiado, i - copiado)).append(Oculto);
            copiado = i + n;
            i = copiado - 1;
        }
    }
    return saida.append(texto.substr(copiado));
}

// A complaint about a field names it and then quotes its value: "Element 'Senha': 'abc' is not ...", "Senha - [abc]".
TValor ValorCitado(std::string_view texto, std::size_t fimNome, std::string_view valor)
{
    constexpr std::size_t Alcance = 300;
    std::string_view linha = texto.substr(0, fimNome + Alcance);
    linha = linha.substr(0, linha.find('\n', fimNome));
    for (auto p = linha.find(valor, fimNome + 1); p != std::string_view::npos; p = linha.find(valor, p + 1))
        for (const std::string_view aspas : {"''", "\"\"", "[]"})
            if (linha[p - 1] == aspas[0] && linha.substr(p + valor.size()).starts_with(aspas[1]))
                return {p, p + valor.size()};
    return {};
}

} // namespace

std::string OcultarSegredos(std::string_view texto, const std::vector<std::string> &nomes,
                            const std::vector<std::string> &valores)
{
    // One may be part of another: the longest goes first.
    std::vector<std::string_view> procurados;
    for (const std::string &valor : valores)
        if (const std::string_view aparado = SemEspacosAoRedor(valor); !aparado.empty())
            procurados.push_back(aparado);
    std::ranges::sort(procurados, std::greater{}, &std::string_view::size);

    const TNomes secretos(NomesSecretos, NomesSecretosEmMensagens, nomes);
    std::string saida(texto);
    for (const std::string_view valor : procurados)
        saida = QuantidadeDeCaracteres(valor) >= MenorValorProcurado
                    ? OcultarValor(saida, valor)
                    : OcultarPorNome(saida, secretos, [&](std::string_view t, std::size_t, std::size_t fimNome) {
                          return ValorCitado(t, fimNome, valor);
                      });
    return OcultarPorNome(saida, secretos, ValorEmQualquerForma);
}

std::string OcultarCamposSecretos(std::string_view documento, const std::vector<std::string> &nomes)
{
    return OcultarPorNome(documento, TNomes(NomesSecretos, nomes), ValorNoDocumento);
}

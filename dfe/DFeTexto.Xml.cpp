#include "dfe/DFeTexto.h"

#include "dfe/DFeBase.h"
#include "dfe/XmlDocument.h"

#include <libxml/parser.h>
#include <libxml/parserInternals.h>

#include <algorithm>
#include <climits>
#include <cstring>

namespace {

constexpr std::string_view DeclaracaoUtf8 = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
constexpr std::string_view InicioCData = "<![CDATA[";

constexpr bool EhNumeral(char c) { return c >= '0' && c <= '9'; }
constexpr bool EhLetra(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr bool EhBranco(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
constexpr bool IniciaNome(char c) { return EhLetra(c) || c == '_' || static_cast<unsigned char>(c) >= 0xC3; }
constexpr bool EhDeNome(char c) { return IniciaNome(c) || EhNumeral(c) || c == '-' || c == '.' || c == ':'; }

// Length of "&#…;" at the front of a text, 0 when there is none; its number too.
std::size_t ReferenciaNumerica(std::string_view texto, std::uint32_t &numero)
{
    if (!texto.starts_with("&#"))
        return 0;
    std::size_t i = 2;
    const bool hexa = i < texto.size() && (texto[i] == 'x' || texto[i] == 'X');
    if (hexa)
        ++i;
    const std::size_t inicio = i;
    for (numero = 0; i < texto.size(); ++i) {
        const char c = texto[i];
        int figura = -1;
        if (EhNumeral(c))
            figura = c - '0';
        else if (hexa && EhLetra(c) && (c | 32) <= 'f')
            figura = (c | 32) - 'a' + 10;
        if (figura < 0)
            break;
        numero = std::min<std::uint32_t>(numero * (hexa ? 16 : 10) + static_cast<std::uint32_t>(figura), 0x110000);
    }
    return i > inicio && i < texto.size() && texto[i] == ';' ? i + 1 : 0;
}

// Length of a reference at the front of a text that stands for markup or a character; "&amp;" is not among them.
std::size_t ReferenciaDeMarcacao(std::string_view texto)
{
    for (const std::string_view r : {"&lt;", "&gt;", "&quot;", "&apos;"})
        if (texto.starts_with(r))
            return r.size();
    std::uint32_t numero;
    return ReferenciaNumerica(texto, numero);
}

bool PermitidoEmXml(std::uint32_t c)
{
    return c >= 0x20 ? c < 0xD800 || (c > 0xDFFF && c < 0xFFFE) || (c > 0xFFFF && c <= 0x10FFFF)
                     : c == '\t' || c == '\n' || c == '\r';
}

struct TReferencia {
    std::string_view Nome;
    std::string_view Texto;
};

constexpr TReferencia Marcacao[] = {{"lt;", "<"}, {"gt;", ">"}, {"amp;", "&"}};
constexpr TReferencia Sinais[] = {{"quot;", "\""}, {"apos;", "'"}, {"#39;", "'"}, {"#45;", "-"}};
constexpr TReferencia Letras[] = {
    {"aacute;", "á"}, {"acirc;", "â"},  {"atilde;", "ã"}, {"agrave;", "à"}, {"eacute;", "é"}, {"ecirc;", "ê"},
    {"iacute;", "í"}, {"oacute;", "ó"}, {"otilde;", "õ"}, {"ocirc;", "ô"},  {"uacute;", "ú"}, {"uuml;", "ü"},
    {"ccedil;", "ç"}, {"Aacute;", "Á"}, {"Acirc;", "Â"},  {"Atilde;", "Ã"}, {"Agrave;", "À"}, {"Eacute;", "É"},
    {"Ecirc;", "Ê"},  {"Iacute;", "Í"}, {"Oacute;", "Ó"}, {"Otilde;", "Õ"}, {"Ocirc;", "Ô"},  {"Uacute;", "Ú"},
    {"Uuml;", "Ü"},   {"Ccedil;", "Ç"}};

// The references for letters and quotes become characters, with deMarcacao also those for "<", ">" and "&".
std::string Decodificar(std::string_view texto, bool deMarcacao)
{
    std::string saida;
    saida.reserve(texto.size());
    while (!texto.empty()) {
        const auto e = texto.find('&');
        saida.append(texto.substr(0, e));
        if (e == std::string_view::npos)
            break;
        texto.remove_prefix(e + 1);
        const auto achar = [&](const auto &lista, std::size_t inicio) {
            for (const TReferencia &r : lista)
                if (texto.substr(inicio).starts_with(r.Nome)) {
                    saida += r.Texto;
                    texto.remove_prefix(inicio + r.Nome.size());
                    return true;
                }
            return false;
        };
        // Services escape the names of HTML's letters once more, since XML does not know them.
        if (!(deMarcacao && achar(Marcacao, 0)) && !achar(Sinais, 0) &&
            !achar(Letras, texto.starts_with("amp;") ? 4 : 0))
            saida += '&';
    }
    return saida;
}

struct TTag {
    std::size_t Inicio = 0, Fim = 0; // of the whole tag
    std::string_view Nome;           // with its prefix
    bool Fecha = false, Vazia = false;

    std::string_view NomeLocal() const
    {
        const auto p = Nome.find(':');
        return p == std::string_view::npos ? Nome : Nome.substr(p + 1);
    }
};

// The next tag of an element; CDATA, comments and declarations are skipped.
bool ProximaTag(std::string_view texto, std::size_t posicao, TTag &tag)
{
    for (;;) {
        const auto i = texto.find('<', posicao);
        if (i == std::string_view::npos || i + 1 >= texto.size())
            return false;
        const std::string_view resto = texto.substr(i);
        std::string_view fim;
        if (resto.starts_with(InicioCData))
            fim = "]]>";
        else if (resto.starts_with("<!--"))
            fim = "-->";
        else if (resto[1] == '?')
            fim = "?>";
        else if (resto[1] == '!')
            fim = ">";
        if (!fim.empty()) {
            const auto f = texto.find(fim, i);
            if (f == std::string_view::npos)
                return false;
            posicao = f + fim.size();
            continue;
        }
        tag.Fecha = resto[1] == '/';
        const std::size_t nome = i + (tag.Fecha ? 2 : 1);
        if (nome >= texto.size() || !IniciaNome(texto[nome])) {
            posicao = i + 1;
            continue;
        }
        std::size_t j = nome;
        while (j < texto.size() && EhDeNome(texto[j]))
            ++j;
        tag.Inicio = i;
        tag.Nome = texto.substr(nome, j - nome);
        for (char aspas = '\0'; j < texto.size() && (aspas || texto[j] != '>'); ++j) {
            if (aspas)
                aspas = texto[j] == aspas ? '\0' : aspas;
            else if (texto[j] == '"' || texto[j] == '\'')
                aspas = texto[j];
        }
        if (j == texto.size())
            return false;
        tag.Fim = j + 1;
        tag.Vazia = !tag.Fecha && texto[j - 1] == '/';
        return true;
    }
}

struct TElemento {
    TTag Abre;
    std::size_t FimConteudo = 0, Fim = 0;

    std::string_view Conteudo(std::string_view texto) const { return texto.substr(Abre.Fim, FimConteudo - Abre.Fim); }
};

// The first element of a local name, or the root for an empty one.
bool AcharElemento(std::string_view texto, std::string_view nome, TElemento &elemento)
{
    std::size_t posicao = 0;
    do {
        if (!ProximaTag(texto, posicao, elemento.Abre))
            return false;
        posicao = elemento.Abre.Fim;
    } while (elemento.Abre.Fecha || (!nome.empty() && elemento.Abre.NomeLocal() != nome));
    elemento.FimConteudo = elemento.Fim = elemento.Abre.Fim;
    if (elemento.Abre.Vazia)
        return true;
    TTag tag;
    for (int nivel = 1; nivel > 0; posicao = tag.Fim) {
        if (!ProximaTag(texto, posicao, tag))
            return false;
        if (tag.Nome == elemento.Abre.Nome && !tag.Vazia)
            nivel += tag.Fecha ? -1 : 1;
    }
    elemento.FimConteudo = tag.Inicio;
    elemento.Fim = tag.Fim;
    return true;
}

std::string MinusculasAscii(std::string_view texto)
{
    std::string saida(texto);
    for (char &c : saida)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char>(c + 32);
    return saida;
}

// From the first start tag of exactly this name to its next end tag; positions in the searched text.
bool AcharPorNome(std::string_view texto, std::string_view nome, std::size_t &inicio, std::size_t &conteudo,
                  std::size_t &fimConteudo, std::size_t &fim)
{
    const std::string abre = "<" + std::string(nome), fecha = "</" + std::string(nome) + ">";
    for (inicio = texto.find(abre); inicio != std::string_view::npos; inicio = texto.find(abre, inicio + 1)) {
        const std::size_t depois = inicio + abre.size();
        if (depois >= texto.size() || (texto[depois] != '>' && !EhBranco(texto[depois])))
            continue;
        conteudo = texto.find('>', depois);
        if (conteudo == std::string_view::npos)
            return false;
        if (texto[conteudo - 1] == '/')
            continue;
        ++conteudo;
        fimConteudo = texto.find(fecha, conteudo);
        fim = fimConteudo + fecha.size();
        return fimConteudo != std::string_view::npos;
    }
    return false;
}

enum class TParte { Tag, Texto, CData };

// Puts a text together again from what trocar makes of each tag, each text between two tags and each content of CDATA.
// The text need not be well-formed: a "<" that begins no tag is text.
template <class F> std::string TrocarPartes(std::string_view texto, F trocar)
{
    std::string saida;
    saida.reserve(texto.size());
    std::size_t copiado = 0;
    for (std::size_t i = texto.find('<'); i != std::string_view::npos; i = texto.find('<', std::max(i + 1, copiado))) {
        const std::string_view resto = texto.substr(i);
        const bool cdata = resto.starts_with(InicioCData);
        std::size_t fim = 1;
        if (cdata)
            fim = resto.find("]]>");
        else
            while (fim < resto.size() && resto[fim] != '<' && resto[fim] != '>')
                ++fim;
        if (fim >= resto.size() || resto[fim] == '<' ||
            !(IniciaNome(resto[1]) || resto[1] == '/' || resto[1] == '?' || resto[1] == '!'))
            continue;
        if (i > copiado)
            saida += trocar(TParte::Texto, texto.substr(copiado, i - copiado));
        if (cdata)
            saida += EnvolverEmCDATA(trocar(TParte::CData, resto.substr(InicioCData.size(), fim - InicioCData.size())));
        else
            saida += trocar(TParte::Tag, resto.substr(0, fim + 1));
        copiado = i + fim + (cdata ? 3 : 1);
    }
    return copiado < texto.size() ? saida.append(trocar(TParte::Texto, texto.substr(copiado))) : saida;
}

// Length of a TAB, LF or CR, or of a reference to one, at the front of a text; 0 when there is none.
std::size_t QuebraOuTab(std::string_view texto)
{
    std::uint32_t c = texto.empty() ? 0 : static_cast<unsigned char>(texto[0]);
    const std::size_t n = c == '&' ? ReferenciaNumerica(texto, c) : 1;
    return c == '\t' || c == '\n' || c == '\r' ? n : 0;
}

// Each run of those replaced.
std::string TrocarQuebrasETabs(std::string_view texto, std::string_view por)
{
    std::string saida;
    for (bool seguida = false; !texto.empty();) {
        const std::size_t n = QuebraOuTab(texto);
        if (n == 0)
            saida += texto[0];
        else if (!seguida)
            saida += por;
        seguida = n > 0;
        texto.remove_prefix(std::max<std::size_t>(n, 1));
    }
    return saida;
}

// What follows the blanks, line breaks and byte-order mark in front.
std::string_view Comeco(std::string_view texto)
{
    for (;;) {
        const std::size_t n = texto.starts_with(' ') ? 1 : texto.starts_with("\xEF\xBB\xBF") ? 3 : QuebraOuTab(texto);
        if (n == 0)
            return texto;
        texto.remove_prefix(n);
    }
}

// Line breaks go from tags and from between them. Values, also in CDATA, are the business of limparValor.
std::string SemQuebrasNaMarcacao(std::string_view texto, std::string_view (*limparValor)(std::string_view))
{
    return TrocarPartes(texto, [&](TParte parte, std::string_view t) {
        if (parte == TParte::Tag)
            return TrocarQuebrasETabs(t, " ");
        if (parte == TParte::CData && Comeco(t).starts_with('<'))
            return SemQuebrasNaMarcacao(t, limparValor);
        return std::string(Comeco(t).empty() ? limparValor(TrocarQuebrasETabs(t, "")) : limparValor(t));
    });
}

bool EhDocumentoEscapado(std::string_view texto)
{
    texto = Comeco(texto);
    return texto.starts_with("&lt;") || texto.starts_with("&amp;lt;");
}

constexpr int NivelMaximo = 4; // of documents inside each other

std::string AbrirDocumentos(std::string_view texto, int nivel);

// One level of escapes taken off, when that gives markup; else the text is a value, and says the same afterwards.
std::string AbrirDocumento(std::string_view texto, int nivel)
{
    if (nivel < NivelMaximo) {
        std::string documento = AbrirDocumentos(Decodificar(texto, true), nivel + 1);
        if (XmlBemFormado(documento))
            return documento;
        documento = EscaparEComercial(documento);
        if (XmlBemFormado(documento))
            return documento;
        // HTML's line breaks may stand in a document; a value that begins with one is none.
        documento = LimparQuebrasDeLinha(documento);
        if (Comeco(documento).starts_with('<') && XmlBemFormado(documento))
            return documento;
    }
    return Decodificar(texto, false);
}

std::string AbrirDocumentos(std::string_view texto, int nivel)
{
    if (texto.find('&') == std::string_view::npos)
        return std::string(texto);
    return TrocarPartes(texto, [&](TParte parte, std::string_view t) {
        if (t.find('&') == std::string_view::npos)
            return std::string(t);
        if (EhDocumentoEscapado(t))
            return AbrirDocumento(t, nivel);
        if (parte == TParte::CData)
            return Comeco(t).starts_with('<') && nivel < NivelMaximo ? AbrirDocumentos(t, nivel + 1) : std::string(t);
        // A quote would end the value of its attribute.
        const bool aspasEmAtributo = parte == TParte::Tag && t.find_first_of("\"'") != std::string_view::npos &&
                                     t.find("&quot;") != std::string_view::npos;
        return aspasEmAtributo ? std::string(t) : Decodificar(t, false);
    });
}

} // namespace

std::string ValorXml(std::string_view valor)
{
    const auto especial = [](char c) { return c == '&' || c == '<' || c == '>'; };
    std::string saida;
    saida.reserve(valor.size() + 4 * static_cast<std::size_t>(std::ranges::count_if(valor, especial)));
    std::size_t copiado = 0;
    for (std::size_t i = 0; i < valor.size(); ++i)
        if (const char c = valor[i]; especial(c)) {
            saida.append(valor.substr(copiado, i - copiado)).append(c == '&' ? "&amp;" : c == '<' ? "&lt;" : "&gt;");
            copiado = i + 1;
        }
    saida.append(valor.substr(copiado));
    return saida;
}

std::string Elemento(std::string_view nome, std::string_view valor, std::string_view atributos)
{
    std::string saida = "<" + std::string(nome);
    if (!atributos.empty())
        saida.append(" ").append(atributos);
    return saida.append(">").append(ValorXml(valor)).append("</").append(nome).append(">");
}

std::string ElementoOpcional(std::string_view nome, std::string_view valor)
{
    return valor.empty() ? std::string() : Elemento(nome, valor);
}

std::string ElementoData(std::string_view nome, TDataHora data, std::string_view formato)
{
    return Elemento(nome, DataParaTexto(data, formato));
}

std::string GrupoXml(const std::string &nome, const std::string &conteudo, const std::string &atributos)
{
    std::string grupo; // whole batches are written so: one piece of memory for each
    grupo.reserve(2 * nome.size() + atributos.size() + conteudo.size() + 5);
    return grupo.append("<")
        .append(nome)
        .append(atributos)
        .append(">")
        .append(conteudo)
        .append("</")
        .append(nome)
        .append(">");
}

std::string EscaparMenorMaior(std::string_view texto)
{
    std::string saida;
    saida.reserve(texto.size() + texto.size() / 4);
    for (const char c : texto) {
        if (c == '<')
            saida += "&lt;";
        else if (c == '>')
            saida += "&gt;";
        else
            saida += c;
    }
    return saida;
}

std::string EmbutirComoTexto(std::string_view documento) { return ValorXml(documento); }

std::string EscaparEComercial(std::string_view texto)
{
    std::string saida;
    saida.reserve(texto.size() + 64);
    std::size_t fimCData = 0;
    for (std::size_t i = 0; i < texto.size(); ++i) {
        const char c = texto[i];
        const auto b = static_cast<unsigned char>(c);
        if (b < 0x20 && !EhBranco(c))
            continue;
        if (b == 0xEF && (texto.substr(i, 3) == "\xEF\xBF\xBE" || texto.substr(i, 3) == "\xEF\xBF\xBF")) {
            i += 2;
            continue;
        }
        if (i < fimCData || (c != '&' && c != '<')) {
            saida += c;
            continue;
        }
        const std::string_view resto = texto.substr(i);
        if (c == '<') {
            if (resto.starts_with(InicioCData)) {
                const auto fim = texto.find("]]>", i);
                fimCData = fim == std::string_view::npos ? texto.size() : fim + 3;
            }
            const char d = resto.size() > 1 ? resto[1] : ' ';
            saida += IniciaNome(d) || d == '/' || d == '!' || d == '?' ? "<" : "&lt;";
            continue;
        }
        std::uint32_t numero;
        if (const std::size_t n = ReferenciaNumerica(resto, numero); n > 0 && !PermitidoEmXml(numero))
            i += n - 1;
        else
            saida += ReferenciaDeMarcacao(resto) > 0 || resto.starts_with("&amp;") ? "&" : "&amp;";
    }
    return saida;
}

std::string ConverterEntidadesXml(std::string_view texto) { return ConverterEntidadesXml(texto, true); }

std::string ConverterEntidadesXml(std::string_view texto, bool decodificar, bool)
{
    if (!decodificar) {
        std::string saida;
        for (const char c : texto) {
            if (c == '"')
                saida += "&quot;";
            else if (c == '\'')
                saida += "&#39;";
            else
                saida += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '>' ? "&gt;" : std::string_view(&c, 1);
        }
        return saida;
    }
    if (texto.find('&') == std::string_view::npos || TextoEhJson(texto))
        return std::string(texto);

    const std::string aberto =
        texto.find('<') == std::string_view::npos ? AbrirDocumento(texto, 0) : AbrirDocumentos(texto, 0);
    const std::string reparado = EscaparEComercial(aberto);
    return reparado != aberto && XmlBemFormado(reparado) ? reparado : aberto;
}

std::string RepararLink(std::string_view link) { return Trocar(link, "&amp;", "&"); }

std::string RestaurarEscapes(std::string_view texto)
{
    return Trocar(Trocar(Trocar(texto, "&lt;", "<"), "&gt;", ">"), "&quot;", "\"");
}

std::string EnvolverEmCDATA(std::string_view texto) { return std::string(InicioCData).append(texto).append("]]>"); }

std::string RetirarCDATA(std::string_view texto)
{
    const bool emElemento = !Comeco(texto).starts_with(InicioCData);
    const std::string escapado = TrocarPartes(texto, [&](TParte parte, std::string_view t) {
        const bool documento =
            Comeco(t).starts_with('<') && SemEspacosAoRedor(t).ends_with('>') && t.find('/') != std::string_view::npos;
        return parte == TParte::CData && emElemento && !documento && !XmlBemFormado(t) ? ValorXml(t) : std::string(t);
    });
    return Trocar(Trocar(escapado, InicioCData, ""), "]]>", "");
}

std::string RetirarPrefixos(std::string_view texto)
{
    static const std::vector<std::string> Prefixos = {
        "ns1:", "ns2:", "ns3:", "ns4:", "ns5:", "tc:", "ii:", "p1:", "nfse:", "m:", "s01:"};
    return RetirarPrefixosInformados(texto, Prefixos);
}

std::string RetirarPrefixosInformados(std::string_view texto, const std::vector<std::string> &prefixos)
{
    std::string saida;
    saida.reserve(texto.size());
    for (std::size_t i = 0; i < texto.size();) {
        const auto menor = texto.find('<', i);
        if (menor == std::string_view::npos) {
            saida.append(texto.substr(i));
            break;
        }
        const std::size_t nome = menor + (texto.substr(menor, 2) == "</" ? 2 : 1);
        saida.append(texto.substr(i, nome - i));
        i = nome;
        for (const auto &prefixo : prefixos)
            if (!prefixo.empty() && texto.substr(i).starts_with(prefixo))
                i += prefixo.size();
    }
    return saida;
}

std::string RetirarEspacosEntreTags(std::string_view texto) { return SemQuebrasNaMarcacao(texto, SemEspacosAoRedor); }

std::string LimparQuebrasDeLinha(std::string_view texto)
{
    return SemQuebrasNaMarcacao(Trocar(Trocar(Trocar(texto, "<br >", ";"), "<br>", ";"), "</br>", ";"),
                                [](std::string_view valor) { return valor; });
}

std::string ApagarDeclaracaoXml(std::string_view texto) { return ApagarDeclaracaoXml(texto, false); }

std::string ApagarDeclaracaoXml(std::string_view texto, bool todas)
{
    std::string saida;
    for (;;) {
        const auto inicio = texto.find("<?");
        const auto fim = inicio == std::string_view::npos ? inicio : texto.find("?>", inicio);
        if (fim == std::string_view::npos)
            return saida.append(texto);
        saida.append(texto.substr(0, inicio));
        texto.remove_prefix(fim + 2);
        if (!todas)
            return saida.append(texto);
    }
}

std::string ExtrairDeclaracaoXml(std::string_view texto)
{
    const auto inicio = texto.find("<?");
    const auto fim = inicio == std::string_view::npos ? inicio : texto.find("?>", inicio);
    return fim == std::string_view::npos ? std::string{} : std::string(texto.substr(inicio, fim + 2 - inicio));
}

std::string RetirarDeclaracoesXml(std::string_view texto)
{
    std::string saida;
    std::size_t copiado = 0, posicao = 0;
    for (;;) {
        const auto declaracao = texto.find("<?xml", posicao);
        if (declaracao == std::string_view::npos)
            break;
        const auto cdata = texto.substr(0, declaracao).find(InicioCData, posicao);
        if (cdata != std::string_view::npos) {
            const auto fim = texto.find("]]>", cdata);
            if (fim == std::string_view::npos)
                break;
            posicao = fim + 3;
            continue;
        }
        const auto fim = texto.find("?>", declaracao);
        if (fim == std::string_view::npos)
            break;
        posicao = fim + 2;
        if (!EhBranco(texto[declaracao + 5])) // "<?xml-stylesheet" may stay
            continue;
        saida.append(texto.substr(copiado, declaracao - copiado));
        copiado = posicao;
    }
    return saida.append(texto.substr(copiado));
}

std::string GarantirXmlUTF8(std::string_view texto)
{
    const std::string_view aparado = SemEspacosAoRedor(texto);
    if (!aparado.starts_with('<'))
        return std::string(texto);
    const std::string inicio = MinusculasAscii(aparado.substr(0, 50));
    const auto encoding = inicio.find("encoding");
    if (encoding != std::string::npos && inicio.find("utf-8", encoding) != std::string::npos)
        return std::string(texto);
    return std::string(DeclaracaoUtf8) + ApagarDeclaracaoXml(aparado);
}

std::string ConverterXmlParaUTF8(std::string_view texto)
{
    if (TextoEhJson(texto))
        return std::string(texto);
    const std::string semDeclaracao = ApagarDeclaracaoXml(texto);
    return TemMarcacaoXml(semDeclaracao) ? std::string(DeclaracaoUtf8) + semDeclaracao : semDeclaracao;
}

bool TemMarcacaoXml(std::string_view texto)
{
    return texto.find('<') != std::string_view::npos && texto.find('>') != std::string_view::npos;
}

bool TextoEhJson(std::string_view texto)
{
    texto = SemEspacosAoRedor(Comeco(texto));
    return (texto.starts_with('{') && texto.ends_with('}')) || (texto.starts_with('[') && texto.ends_with(']'));
}

bool TextoEhPDF(std::string_view texto) { return texto.find("%PDF-") != std::string_view::npos; }

bool XmlBemFormado(std::string_view conteudo)
{
    if (conteudo.size() > INT_MAX - 16)
        return false;
    const std::string documento = "<a>" + RetirarDeclaracoesXml(conteudo) + "</a>";
    xmlParserCtxt *leitor = xmlCreateMemoryParserCtxt(documento.data(), static_cast<int>(documento.size()));
    if (!leitor)
        return false;
    // No handlers: the parser only checks.
    std::memset(leitor->sax, 0, sizeof *leitor->sax);
    leitor->sax->initialized = XML_SAX2_MAGIC;
    xmlCtxtUseOptions(leitor, XML_PARSE_NONET | XML_PARSE_HUGE | XML_PARSE_NOERROR | XML_PARSE_NOWARNING);
    xmlParseDocument(leitor);
    const bool bemFormado = leitor->wellFormed == 1;
    if (leitor->myDoc)
        xmlFreeDoc(leitor->myDoc);
    xmlFreeParserCtxt(leitor);
    return bemFormado;
}

std::string ListaDeMensagem(std::string_view texto, std::string_view codigo, std::string_view raiz)
{
    return "<" + std::string(raiz) + "><ListaMensagemRetorno><MensagemRetorno>" + Elemento("Codigo", codigo) +
           Elemento("Mensagem", texto) + "<Correcao></Correcao></MensagemRetorno></ListaMensagemRetorno></" +
           std::string(raiz) + ">";
}

std::string MensagemDaPagina(std::string_view trecho)
{
    std::string texto(trecho);
    if (const std::string xml = ConverterEntidadesXml(LimparQuebrasDeLinha(GrupoXml("p", texto))); XmlBemFormado(xml)) {
        TXmlDocument documento;
        documento.LoadFromXml(xml);
        texto = documento.Root().Content();
    }
    return Aparar(texto).empty() ? "<html/>" : ListaDeMensagem(texto);
}

std::string ConteudoDoElemento(std::string_view texto, std::string_view nome, bool comTags, bool aceitarPrefixo,
                               bool ignorarCaixa)
{
    if (nome.empty())
        return {};
    const std::string busca = ignorarCaixa ? MinusculasAscii(texto) : std::string{};
    const std::string_view onde = ignorarCaixa ? std::string_view(busca) : texto;
    const std::string procurado = ignorarCaixa ? MinusculasAscii(nome) : std::string(nome);
    std::size_t inicio, conteudo, fimConteudo, fim;
    bool achado = AcharPorNome(onde, procurado, inicio, conteudo, fimConteudo, fim);
    if (!achado && aceitarPrefixo) {
        const std::string comPrefixo = ":" + procurado;
        for (auto p = onde.find(comPrefixo); !achado && p != std::string_view::npos; p = onde.find(comPrefixo, p + 1)) {
            std::size_t i = p;
            while (i > 0 && EhDeNome(onde[i - 1]))
                --i;
            if (i > 0 && i < p && onde[i - 1] == '<')
                achado = AcharPorNome(onde, std::string(onde.substr(i, p - i)) + comPrefixo, inicio, conteudo,
                                      fimConteudo, fim);
        }
    }
    if (!achado)
        return {};
    return std::string(comTags ? texto.substr(inicio, fim - inicio) : texto.substr(conteudo, fimConteudo - conteudo));
}

std::string ConteudoDaRaiz(std::string_view xml)
{
    TElemento raiz;
    return AcharElemento(xml, {}, raiz) ? std::string(raiz.Conteudo(xml)) : std::string{};
}

std::string Reembrulhar(std::string_view texto, std::string_view nome, std::string_view atributos)
{
    TElemento e;
    if (!AcharElemento(texto, nome, e))
        return std::string(texto);
    std::string saida = "<" + std::string(nome);
    if (!atributos.empty())
        saida.append(" ").append(atributos);
    return saida.append(">").append(e.Conteudo(texto)).append("</").append(nome).append(">");
}

std::string InserirNoElemento(std::string_view texto, std::string_view nome, std::string_view parte, bool noFim)
{
    TElemento e;
    if (!AcharElemento(texto, nome, e))
        return std::string(texto);
    std::string saida(texto);
    if (e.Abre.Vazia)
        return saida.replace(e.Abre.Fim - 2, 2, ">" + std::string(parte) + "</" + std::string(e.Abre.Nome) + ">");
    return saida.insert(noFim ? e.FimConteudo : e.Abre.Fim, parte);
}

std::string RemoverElemento(std::string_view texto, std::string_view nome)
{
    TElemento e;
    std::string saida(texto);
    if (AcharElemento(texto, nome, e))
        saida.erase(e.Abre.Inicio, e.Fim - e.Abre.Inicio);
    return saida;
}

std::string InserirAntes(std::string_view texto, std::string_view marca, std::string_view parte)
{
    std::string saida(texto);
    const auto posicao = marca.empty() ? std::string::npos : saida.find(marca);
    if (posicao != std::string::npos)
        saida.insert(posicao, parte);
    return saida;
}

std::string TextoEntre(std::string_view texto, std::string_view inicio, std::string_view fim)
{
    const auto i = texto.find(inicio);
    if (i == std::string_view::npos)
        return {};
    texto.remove_prefix(i + inicio.size());
    const auto f = texto.find(fim);
    return f == std::string_view::npos ? std::string{} : std::string(texto.substr(0, f));
}

std::string ObterIdElemento(std::string_view xml, std::string_view elemento, std::string_view atributo)
{
    if (atributo.empty()) // a system whose documents have no identifiers
        return {};
    // A whole name: "infDPS" must not match "infDPSxx", nor "Id" the end of another attribute.
    std::size_t posicao = 0;
    if (!elemento.empty()) {
        const std::string abre = "<" + std::string(elemento);
        do {
            posicao = xml.find(abre, posicao);
            if (posicao == std::string_view::npos)
                return {};
            posicao += abre.size();
        } while (posicao < xml.size() && EhDeNome(xml[posicao]));
    }
    const std::string procurado = std::string(atributo) + "=";
    auto achado = xml.find(procurado, posicao);
    while (achado != std::string_view::npos && achado > 0 && EhDeNome(xml[achado - 1]))
        achado = xml.find(procurado, achado + 1);
    if (achado == std::string_view::npos)
        return {};
    const auto inicio = xml.find('"', achado);
    if (inicio == std::string_view::npos)
        throw EDFeException("Não encontrei inicio do URI: aspas inicial");
    const auto fim = xml.find('"', inicio + 1);
    if (fim == std::string_view::npos)
        throw EDFeException("Não encontrei inicio do URI: aspas final");
    return std::string(xml.substr(inicio + 1, fim - inicio - 1));
}

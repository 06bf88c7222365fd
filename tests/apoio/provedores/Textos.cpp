#include "tests/apoio/provedores/Textos.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "tests/apoio/provedores/Ensaio.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>

namespace fs = std::filesystem;

namespace {

constexpr auto Nenhum = std::string::npos;
const std::string AbreLacuna = "\x01<", FechaLacuna = ">\x01";

// ---------------------------------------------------------------- filters

std::string Hexadecimal(const std::string &bytes)
{
    std::string texto;
    for (const unsigned char c : bytes)
        texto += {"0123456789abcdef"[c >> 4], "0123456789abcdef"[c & 15]};
    return texto;
}

std::string OpenSsl(std::vector<std::string> comando, const std::string &bytes)
{
    const TPastaTemporaria &pasta = Bancada().Pasta;
    const std::string saida = pasta.Caminho() + "/saida";
    comando.insert(comando.begin(), "openssl");
    comando.insert(comando.end(), {"-out", saida});
    if (comando[1] == "enc")
        comando.push_back("-in");
    comando.push_back(pasta.Gravar("entrada", bytes));
    if (const TSaidaPrograma resultado = Rodar(comando); resultado.Codigo != 0)
        throw std::runtime_error("openssl: " + resultado.Texto);
    return LerTudo(saida);
}

// ECB, key and text filled with zeros.
std::string Aes(std::string chave, std::string bytes)
{
    chave.resize(chave.size() <= 16 ? 16 : chave.size() <= 24 ? 24 : 32);
    bytes.resize((bytes.size() + 15) / 16 * 16);
    return OpenSsl({"enc", "-aes-" + std::to_string(chave.size() * 8) + "-ecb", "-nopad", "-K", Hexadecimal(chave)},
                   bytes);
}

class TExpansao {
public:
    TExpansao(const TCaso &caso, const TVariaveis &prontas) : FCaso(caso), FProntas(prontas) {}

    std::string Texto(std::string texto, const fs::path &pasta) const
    {
        static const std::regex Referencia(R"(\{((?:[a-z][a-z0-9]*:)*)(=|\??[\w./-]+\}))");
        for (std::size_t abre = 0; (abre = texto.find('{', abre)) != Nenhum;) {
            std::smatch m;
            if (!std::regex_search(texto.cbegin() + std::ptrdiff_t(abre), texto.cend(), m, Referencia,
                                   std::regex_constants::match_continuous)) {
                ++abre; // of a JSON text
                continue;
            }
            const std::vector<std::string> filtros = Dividir(m.str(1), ':');
            const std::size_t dentro = abre + std::size_t(m.length());
            const bool literal = m[2] == "=";
            const std::size_t fim = literal ? FimDasChaves(texto, dentro) : dentro;
            std::string valor = literal ? Texto(texto.substr(dentro, fim - dentro - 1), pasta)
                                        : Nome(m.str(2).substr(0, m.str(2).size() - 1), pasta);
            for (auto filtro = filtros.rbegin(); filtro != filtros.rend(); ++filtro)
                if (!filtro->empty())
                    valor = Filtrar(*filtro, valor);
            texto.replace(abre, fim - abre, valor);
            abre += valor.size();
        }
        return texto;
    }

private:
    static std::size_t FimDasChaves(const std::string &texto, std::size_t i)
    {
        for (int abertas = 1; abertas > 0; ++i) {
            if (i == texto.size())
                throw std::runtime_error("a brace is not closed");
            abertas += (texto[i] == '{') - (texto[i] == '}');
        }
        return i;
    }

    std::string Emitente(const std::string &campo) const
    {
        for (const TCaso::TChave &c : FCaso.Campos("Emitente"))
            if (c.Nome == campo)
                return c.Valor;
        return {};
    }

    std::string Nome(const std::string &nome, const fs::path &pasta) const
    {
        static const TVariaveis Credenciais{{"usuario", "WSUser"},
                                            {"senha", "WSSenha"},
                                            {"frase", "WSFraseSecr"},
                                            {"chave", "WSChaveAcesso"},
                                            {"autorizacao", "WSChaveAutoriz"}};
        static const TVariaveis Fixas{{"cr", "\r"}, {"lf", "\n"}, {"tab", "\t"}};
        if (nome == "..." || nome.starts_with('?'))
            return Lacuna(nome == "..." ? "" : nome.substr(1));
        if (FProntas.contains(nome))
            return FProntas.at(nome);
        if (const auto variavel = FCaso.Todas("{" + nome + "}"); !variavel.empty())
            return Texto(variavel.back().Valor, variavel.back().Pasta);
        if (Credenciais.contains(nome))
            return Emitente(Credenciais.at(nome));
        if (Fixas.contains(nome))
            return Fixas.at(nome);
        if (nome == "servidor")
            return Bancada().Servico.Endereco();
        const fs::path arquivo = pasta / nome;
        if (!fs::is_regular_file(arquivo))
            throw std::runtime_error("{" + nome + "} is neither a variable nor a file");
        std::string conteudo = LerTudo(arquivo.string());
        if (conteudo.ends_with('\n'))
            conteudo.pop_back();
        return Texto(conteudo, arquivo.parent_path());
    }

    std::string Filtrar(const std::string &filtro, std::string texto) const
    {
        if (filtro == "texto")
            return Trocar(Trocar(Trocar(texto, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
        if (filtro == "cdata")
            return "<![CDATA[" + texto + "]]>";
        if (filtro == "json")
            return texto = TextoJson(texto), texto.substr(1, texto.size() - 2);
        if (filtro == "url")
            return CodificarUrl(texto);
        if (filtro == "base64")
            return CodificarBase64(texto);
        if (filtro == "gzip")
            return CompactarGZip(texto);
        if (filtro == "hex")
            return Hexadecimal(texto);
        if (filtro == "ansi")
            return ParaAnsi(texto);
        if (filtro == "crlf")
            return Trocar(texto, "\n", "\r\n");
        if (filtro == "maiusculas")
            return Maiusculas(texto);
        if (filtro == "minusculas")
            return Minusculas(texto);
        if (filtro == "visiveis")
            return std::erase_if(texto, [](unsigned char c) { return c < 33 || c > 126; }), texto;
        if (filtro == "brancos" || filtro == "zeros")
            return std::string(std::stoul(texto), filtro == "zeros" ? '0' : ' ');
        if (filtro == "hoje")
            return DataParaTexto(TDataHora::Agora(), texto);
        if (filtro == "md5" || filtro == "sha1" || filtro == "sha256" || filtro == "sha512")
            return OpenSsl({"dgst", "-" + filtro, "-binary"}, texto);
        if (filtro == "aes")
            return Aes(ParaAnsi(Emitente("WSChaveAutoriz")), texto);
        throw std::runtime_error("there is no filter " + filtro);
    }

    const TCaso &FCaso;
    const TVariaveis &FProntas;
};

// ---------------------------------------------------------------- comparing

// The two texts around the place where they part, which is marked.
std::string LadoALado(const std::string &esperado, const std::string &texto, std::size_t inicio)
{
    const std::string_view real = std::string_view(texto).substr(inicio);
    std::size_t igual = std::size_t(std::ranges::mismatch(esperado, real).in1 - esperado.begin());
    while (igual > 0 && (esperado[igual] & 0xC0) == 0x80)
        --igual;
    const auto trecho = [&](std::string_view t) {
        const std::size_t antes = std::min<std::size_t>(igual, 70);
        const std::string parte = std::string(t.substr(igual - antes, antes)) + "▶" + std::string(t.substr(igual, 200));
        return Trocar(Trocar(parte, "\r", "{cr}"), "\n", "{lf}");
    };
    return "\n  expected: " + trecho(esperado) + "\n     found: " + trecho(real);
}

// Where the longest beginning of a part stands.
std::size_t MaisParecido(std::string parte, const std::string &texto, std::size_t desde)
{
    while (texto.find(parte, desde) == Nenhum)
        parte.pop_back();
    return texto.find(parte, desde);
}

TDiferenca Casar(std::string esperado, const std::string &texto, std::size_t &desde, bool inteiro, TVariaveis *achados)
{
    std::string lacuna;
    for (bool primeira = true, ultima = false; !ultima; primeira = false) {
        const std::size_t abre = esperado.find(AbreLacuna);
        const std::string parte = esperado.substr(0, abre);
        ultima = abre == Nenhum;
        std::size_t onde = texto.find(parte, desde);
        if (inteiro && primeira && (onde != 0 || (ultima && parte != texto)))
            return LadoALado(parte, texto, 0);
        if (onde == Nenhum && texto.find(parte) != Nenhum)
            return "\n  stands earlier than expected: " + parte;
        if (onde == Nenhum)
            return LadoALado(parte, texto, MaisParecido(parte, texto, desde));
        if (inteiro && ultima && !texto.ends_with(parte))
            return LadoALado(parte, texto, texto.rfind(parte));
        if (inteiro && ultima)
            onde = texto.size() - parte.size();
        if (achados && !lacuna.empty())
            (*achados)[lacuna] = texto.substr(desde, onde - desde);
        desde = onde + parte.size();
        if (!ultima) {
            lacuna = TextoEntre(esperado.substr(abre), AbreLacuna, FechaLacuna);
            esperado.erase(0, abre + Lacuna(lacuna).size());
        }
    }
    return {};
}

} // namespace

std::string Expandir(const TCaso &caso, const TCaso::TChave &chave, const TVariaveis &prontas)
{
    try {
        return TExpansao(caso, prontas).Texto(chave.Valor, chave.Pasta);
    } catch (const std::exception &e) {
        throw std::runtime_error(chave.Origem + ": " + chave.Nome + ": " + e.what());
    }
}

std::string Lacuna(const std::string &nome) { return AbreLacuna + nome + FechaLacuna; }

TDiferenca Comparar(const std::string &esperado, const std::string &texto, TVariaveis *achados)
{
    std::size_t desde = 0;
    return Casar(esperado, texto, desde, true, achados);
}

TDiferenca Procurar(const std::string &esperado, const std::string &texto, std::size_t &desde, TVariaveis *achados)
{
    return Casar(esperado, texto, desde, false, achados);
}

// ---------------------------------------------------------------- elements

std::vector<std::string> ElementosDoTexto(const std::string &texto, const std::string &nome)
{
    std::vector<std::string> elementos;
    std::size_t inicio = 0;
    int abertos = 0;
    for (std::size_t abre = texto.find('<'); abre != Nenhum; abre = texto.find('<', abre + 1)) {
        const std::size_t fecha = texto.find('>', abre);
        if (fecha == Nenhum)
            break;
        const bool final = texto[abre + 1] == '/';
        const std::size_t letra = abre + 1 + final;
        const std::string tag = texto.substr(letra, texto.find_first_of(" \t\r\n/>", letra) - letra);
        if ((tag != nome && !tag.ends_with(":" + nome)) || (final && abertos == 0))
            continue;
        if (abertos == 0)
            inicio = abre;
        abertos += final ? -1 : texto[fecha - 1] != '/';
        if (abertos == 0)
            elementos.push_back(texto.substr(inicio, fecha + 1 - inicio));
    }
    return elementos;
}

std::string SemElementos(std::string texto, const std::vector<std::string> &nomes)
{
    for (const std::string &lista : nomes)
        for (const std::string &nome : Dividir(lista, ','))
            for (const std::string &elemento : ElementosDoTexto(texto, Aparar(nome)))
                texto = Trocar(texto, elemento, "");
    return texto;
}

std::string NomeDaRaiz(const std::string &texto)
{
    const std::string xml = Aparar(ApagarDeclaracaoXml(texto));
    if (!xml.starts_with('<'))
        return {};
    const std::string nome = xml.substr(1, xml.find_first_of(" \t\r\n/>") - 1);
    return nome.substr(nome.find(':') + 1);
}

// ---------------------------------------------------------------- failures

void Falhar(const TCaso &caso, const TCaso::TChave &chave, const std::string &mensagem)
{
    const std::string onde = chave.Origem.empty() ? caso.Sistema : chave.Origem;
    ADD_FAILURE_AT(onde.c_str(), -1) << "[" << caso.Nome << "] " << chave.Nome << ": " << mensagem;
}

void FalharSe(const TCaso &caso, const TCaso::TChave &chave, const TDiferenca &diferenca)
{
    if (diferenca)
        Falhar(caso, chave, *diferenca);
}

TCaso::TChave ChaveOu(const TCaso &caso, const std::string &nome, const std::string &padrao)
{
    return caso.Tem(nome) ? caso.Todas(nome).back() : TCaso::TChave{nome, padrao};
}

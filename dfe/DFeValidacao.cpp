#include "dfe/DFeSSL.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeErrosXml.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

#include <libxml/parser.h>
#include <libxml/uri.h>
#include <libxml/xmlIO.h>
#include <libxml/xmlschemas.h>

namespace {

// Schema files are read under names of this form, so that blanks and accents in the folder's path do no harm.
constexpr std::string_view Esquema = "esquema:/";

// Where the schema that this thread compiles comes from, null otherwise.
struct TOrigem {
    std::string Pasta;
    TLerSchema Ler;

    // Nothing when there is no such file.
    std::optional<std::string> Conteudo(const std::string &arquivo) const
    {
        if (Ler) {
            const std::string_view texto = Ler(Pasta.empty() ? arquivo : Pasta + "/" + arquivo);
            return texto.empty() ? std::nullopt : std::optional<std::string>(texto);
        }
        const std::string caminho = JuntarCaminho(Pasta, arquivo);
        return ArquivoExiste(caminho) ? std::optional<std::string>(LerArquivo(caminho)) : std::nullopt;
    }
};
thread_local const TOrigem *OrigemDoSchema = nullptr;

// Some publishers write patterns of another dialect: "^" and "$" as anchors, which XML Schema takes as plain
// characters, and "(?:", which it does not know.
std::string CorrigirPadrao(std::string_view padrao)
{
    std::string retorno;
    bool classe = false;
    for (size_t i = 0; i < padrao.size(); ++i) {
        const char c = padrao[i];
        if (c == '\\' && i + 1 < padrao.size()) {
            retorno.append(padrao, i++, 2);
            continue;
        }
        if (!classe) {
            const bool inicio = retorno.empty() || retorno.back() == '(' || retorno.back() == '|';
            const bool fim = i + 1 == padrao.size() || padrao[i + 1] == ')' || padrao[i + 1] == '|';
            if ((c == '^' && inicio) || (c == '$' && fim)) {
                continue;
            }
            if (padrao.substr(i, 3) == "(?:") {
                retorno += c;
                i += 2;
                continue;
            }
        }
        classe = c == '[' || (classe && c != ']');
        retorno += c;
    }
    return retorno;
}

std::string CorrigirPadroes(std::string_view schema)
{
    std::string retorno;
    size_t copiado = 0;
    for (size_t i = schema.find("pattern"); i != schema.npos; i = schema.find("pattern", i + 1)) {
        const size_t valor = schema.find("value", i);
        const size_t abre = schema.find_first_of("\"'", i);
        if (i == 0 || (schema[i - 1] != '<' && schema[i - 1] != ':') || valor > abre || abre > schema.find('>', i)) {
            continue;
        }
        const size_t fecha = schema.find(schema[abre], abre + 1);
        if (fecha == schema.npos) {
            break;
        }
        retorno.append(schema, copiado, abre + 1 - copiado);
        retorno += CorrigirPadrao(schema.substr(abre + 1, fecha - abre - 1));
        copiado = fecha;
    }
    return retorno.append(schema, copiado);
}

struct TLeitura {
    std::string Conteudo;
    size_t Posicao = 0;
};

int AceitaNome(const char *nome)
{
    const std::string_view texto = nome;
    return OrigemDoSchema && (texto.starts_with(Esquema) || texto.starts_with("http://") ||
                              texto.starts_with("https://") || texto.starts_with("ftp://"));
}

// Also serves imports that name an address: nothing comes from the network, the file of that name beside the schema
// takes its place.
void *Abrir(const char *nome)
{
    std::string_view texto = nome;
    texto.remove_prefix(texto.starts_with(Esquema) ? Esquema.size() : texto.rfind('/') + 1);
    try {
        char *literal = xmlURIUnescapeString(texto.data(), int(texto.size()), nullptr);
        const std::string arquivo = literal ? literal : std::string(texto);
        xmlFree(literal);
        const std::optional<std::string> conteudo = arquivo.empty() ? std::nullopt : OrigemDoSchema->Conteudo(arquivo);
        return conteudo ? new TLeitura{CorrigirPadroes(*conteudo)} : nullptr;
    } catch (const std::exception &) {
        return nullptr; // the compiler reports the missing part
    }
}

int Ler(void *contexto, char *destino, int tamanho)
{
    auto *leitura = static_cast<TLeitura *>(contexto);
    const size_t n = leitura->Conteudo.copy(destino, size_t(tamanho), leitura->Posicao);
    leitura->Posicao += n;
    return int(n);
}

int Fechar(void *contexto)
{
    delete static_cast<TLeitura *>(contexto);
    return 0;
}

void Trocar(std::string &texto, std::string_view de, std::string_view para)
{
    for (size_t i = texto.find(de); i != texto.npos; i = texto.find(de, i + para.size())) {
        texto.replace(i, de.size(), para);
    }
}

// The validator speaks English and writes the namespace before every name.
std::string Traduzir(std::string texto)
{
    static constexpr std::pair<std::string_view, std::string_view> partes[] = {
        {"Element '", "Elemento '"},
        {", attribute '", ", atributo '"},
        {"The attribute '", "O atributo '"},
        {"' is required but missing.", "' é obrigatório e não foi informado."},
        {"' is not allowed.", "' não é permitido."},
        {"This element is not expected.", "Este elemento não é esperado aqui."},
        {"Missing child element(s).", "Faltam elementos."},
        {"Expected is one of ( ", "Esperado um destes: ( "},
        {"Expected is ( ", "Esperado: ( "},
        {"The value '", "O valor '"},
        {"' is not accepted by the pattern '", "' não segue o padrão '"},
        {"' is not an element of the set ", "' não está entre os valores aceitos: "},
        {"' has a length of '", "' tem tamanho '"},
        {"'; this exceeds the allowed maximum length of '", "', acima do máximo de '"},
        {"'; this underruns the allowed minimum length of '", "', abaixo do mínimo de '"},
        {"'; this differs from the allowed length of '", "', diferente de '"},
        {"' of the facet 'pattern' is not a valid regular expression.", "' não é um padrão válido."},
        {"' is not a valid value of the local atomic type.", "' não é um valor válido."},
        {"' is not a valid value of the atomic type '", "' não é um valor válido do tipo '"},
        {"Failed to parse the XML resource 'esquema:/", "Não foi possível ler o arquivo '"},
        {"No matching global declaration available for the validation root.", "O schema não descreve este documento."},
    };
    for (size_t abre = texto.find('{'); abre != texto.npos; abre = texto.find('{', abre + 1)) {
        const size_t fecha = texto.find('}', abre);
        // A figure in braces belongs to a pattern.
        if (fecha != texto.npos && texto.find(':', abre) < fecha) {
            texto.erase(abre, fecha + 1 - abre);
        }
    }
    for (const auto &[de, para] : partes) {
        Trocar(texto, de, para);
    }
    while (!texto.empty() && texto.back() == '\n') {
        texto.pop_back();
    }
    return texto;
}

void GuardarErro(void *lista, const xmlError *erro)
{
    if (erro->level < XML_ERR_ERROR || !erro->message) {
        return;
    }
    auto *texto = static_cast<std::string *>(lista);
    const std::string linha = Traduzir(erro->message);
    if (texto->find(linha) == texto->npos) {
        *texto += (texto->empty() ? "" : "\n") + linha;
    }
}

struct TSchema {
    std::filesystem::file_time_type Alterado;
    std::shared_ptr<xmlSchema> Compilado; // null when it does not compile
    std::string Erro;
};

TSchema Compilar(const std::filesystem::path &caminho, TLerSchema ler)
{
    static const bool registrado = [] {
        xmlInitParser(); // the library's own readers first: the last one registered is asked first
        xmlRegisterDefaultInputCallbacks();
        return xmlRegisterInputCallbacks(AceitaNome, Abrir, Ler, Fechar) >= 0;
    }();
    TSchema schema;
    if (!registrado) {
        schema.Erro = "leitor de schemas indisponível";
        return schema;
    }
    const auto utf8 = [](const std::filesystem::path &p) {
        const std::u8string texto = p.u8string();
        return std::string(texto.begin(), texto.end());
    };
    const TOrigem origem{utf8(caminho.parent_path()), ler};
    const std::string arquivo = utf8(caminho.filename());
    xmlChar *escapado = xmlURIEscapeStr(reinterpret_cast<const xmlChar *>(arquivo.c_str()), nullptr);
    const std::string nome = std::string(Esquema) + reinterpret_cast<char *>(escapado);
    xmlFree(escapado);

    struct TCompilacao {
        explicit TCompilacao(const TOrigem *o) { OrigemDoSchema = o; }
        ~TCompilacao() { OrigemDoSchema = nullptr; }
        TErrosXml Erros; // of patterns; the schema's own error follows them
    } const emAndamento(&origem);
    const std::unique_ptr<xmlSchemaParserCtxt, void (*)(xmlSchemaParserCtxt *)> ctx(
        xmlSchemaNewParserCtxt(nome.c_str()), xmlSchemaFreeParserCtxt);
    xmlSchemaSetParserStructuredErrors(
        ctx.get(), [](void *lista, xmlError *erro) { GuardarErro(lista, erro); }, &schema.Erro);
    schema.Compilado = std::shared_ptr<xmlSchema>(xmlSchemaParse(ctx.get()), xmlSchemaFree);
    return schema;
}

// Each schema is compiled once in a run, again only when its file changes.
TSchema ObterSchema(const std::filesystem::path &caminho, TLerSchema ler)
{
    static std::mutex trava;
    static std::map<std::pair<std::filesystem::path, TLerSchema>, TSchema> schemas;
    const std::lock_guard guarda(trava);
    std::error_code erro;
    const auto alterado = ler ? std::filesystem::file_time_type() : std::filesystem::last_write_time(caminho, erro);
    const auto i = schemas.find({caminho, ler});
    if (i != schemas.end() && i->second.Alterado == alterado) {
        return i->second;
    }
    TSchema schema = Compilar(caminho, ler);
    schema.Alterado = alterado;
    return schemas[{caminho, ler}] = std::move(schema);
}

} // namespace

bool TDFeSSL::Validar(const std::string &xml, const std::string &arquivoSchema, std::string &mensagem,
                      TSituacaoSchema *situacao, TLerSchema ler) const
{
    TSituacaoSchema ignorada;
    TSituacaoSchema &resultado = situacao ? *situacao : ignorada;
    mensagem.clear();

    const std::filesystem::path caminho(std::u8string(arquivoSchema.begin(), arquivoSchema.end()));
    std::error_code erro;
    if (ler ? ler(arquivoSchema).empty() : !std::filesystem::is_regular_file(caminho, erro)) {
        resultado = ssAusente;
        mensagem = "O arquivo de schema " + arquivoSchema + " não foi encontrado.";
        return false;
    }
    const TSchema schema = ObterSchema(caminho, ler);
    if (!schema.Compilado) {
        resultado = ssInvalido;
        mensagem = "O arquivo de schema " + arquivoSchema + " não pôde ser usado: " + schema.Erro;
        return false;
    }
    resultado = ssUsado;

    const std::unique_ptr<xmlParserCtxt, void (*)(xmlParserCtxt *)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
    const std::unique_ptr<xmlDoc, void (*)(xmlDoc *)> doc(
        xmlCtxtReadMemory(parser.get(), xml.data(), int(xml.size()), nullptr, nullptr,
                          XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_IGNORE_ENC |
                              XML_PARSE_COMPACT),
        xmlFreeDoc);
    if (!doc) {
        mensagem = "O documento não é um XML válido";
        if (parser->lastError.message) {
            mensagem += ": " + Traduzir(parser->lastError.message);
        }
        return false;
    }
    const std::unique_ptr<xmlSchemaValidCtxt, void (*)(xmlSchemaValidCtxt *)> validador(
        xmlSchemaNewValidCtxt(schema.Compilado.get()), xmlSchemaFreeValidCtxt);
    xmlSchemaSetValidStructuredErrors(
        validador.get(), [](void *lista, xmlError *e) { GuardarErro(lista, e); }, &mensagem);
    const int retorno = xmlSchemaValidateDoc(validador.get(), doc.get());
    if (retorno != 0 && mensagem.empty()) {
        mensagem = "O documento não pôde ser validado.";
    }
    return retorno == 0;
}

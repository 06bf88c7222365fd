#include "dfe/DFeJson.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <climits>

namespace {

const TJsonValor Nulo;

constexpr std::size_t NiveisMaximos = 200;

} // namespace

// Takes the parser's events. The number's own text is kept, so that nothing of it is lost.
struct TLeitorJson {
    using json = nlohmann::json;

    TJsonValor Raiz;
    std::vector<TJsonValor *> Abertos;
    std::string Chave;
    std::string Erro;

    TJsonValor *Colocar(TJsonValor valor)
    {
        if (Abertos.empty()) {
            Raiz = std::move(valor);
            return &Raiz;
        }
        TJsonValor &pai = *Abertos.back();
        if (pai.EhLista())
            return &pai.FItens.emplace_back(std::move(valor));
        return &pai.FMembros.emplace_back(std::move(Chave), std::move(valor)).second;
    }
    bool Folha(TJsonValor::TTipo tipo, std::string texto)
    {
        TJsonValor *valor = Colocar({});
        valor->FTipo = tipo;
        valor->FTexto = std::move(texto);
        return true;
    }
    bool Abrir(TJsonValor valor)
    {
        Abertos.push_back(Colocar(std::move(valor)));
        if (Abertos.size() <= NiveisMaximos)
            return true;
        Erro = "estrutura com níveis demais";
        return false;
    }
    bool Fechar()
    {
        Abertos.pop_back();
        return true;
    }

    bool null() { return Folha(TJsonValor::TTipo::Nulo, {}); }
    bool boolean(bool valor) { return Folha(TJsonValor::TTipo::Logico, valor ? "true" : "false"); }
    bool number_integer(json::number_integer_t valor)
    {
        return Folha(TJsonValor::TTipo::Numero, std::to_string(valor));
    }
    bool number_unsigned(json::number_unsigned_t valor)
    {
        return Folha(TJsonValor::TTipo::Numero, std::to_string(valor));
    }
    bool number_float(json::number_float_t, const std::string &literal)
    {
        return Folha(TJsonValor::TTipo::Numero, literal);
    }
    bool string(std::string &valor) { return Folha(TJsonValor::TTipo::Texto, std::move(valor)); }
    bool binary(json::binary_t &) { return false; }
    bool start_object(std::size_t) { return Abrir(TJsonValor::Objeto()); }
    bool key(std::string &valor)
    {
        Chave = std::move(valor);
        return true;
    }
    bool end_object() { return Fechar(); }
    bool start_array(std::size_t) { return Abrir(TJsonValor::Lista()); }
    bool end_array() { return Fechar(); }
    bool parse_error(std::size_t posicao, const std::string &, const nlohmann::detail::exception &)
    {
        Erro = "erro na posição " + std::to_string(posicao);
        return false;
    }
};

namespace {

bool Ler(std::string_view texto, TJsonValor &valor, std::string &erro)
{
    TLeitorJson leitor;
    const std::string convertido = Utf8Valido(texto) ? std::string{} : DeBytes(texto);
    if (!convertido.empty())
        texto = convertido;
    const bool ok = nlohmann::json::sax_parse(texto.begin(), texto.end(), &leitor);
    valor = ok ? std::move(leitor.Raiz) : TJsonValor{};
    erro = std::move(leitor.Erro);
    return ok;
}

} // namespace

TJsonValor::TJsonValor(double valor) : FTipo(TTipo::Numero), FTexto(NumeroParaTexto(valor)) {}

TJsonValor TJsonValor::Objeto()
{
    TJsonValor valor;
    valor.FTipo = TTipo::Objeto;
    return valor;
}

TJsonValor TJsonValor::Lista()
{
    TJsonValor valor;
    valor.FTipo = TTipo::Lista;
    return valor;
}

TJsonValor TJsonValor::Ler(std::string_view texto)
{
    TJsonValor valor;
    std::string erro;
    if (!::Ler(texto, valor, erro))
        throw EDFeException("JSON inválido: " + erro);
    return valor;
}

bool TJsonValor::TentarLer(std::string_view texto, TJsonValor &valor)
{
    std::string erro;
    return ::Ler(texto, valor, erro);
}

const TJsonValor &TJsonValor::operator[](std::string_view nome) const
{
    // Of a repeated name the last one counts.
    const auto achado =
        std::find_if(FMembros.rbegin(), FMembros.rend(), [&](const TMembro &m) { return m.first == nome; });
    return achado == FMembros.rend() ? Nulo : achado->second;
}

const TJsonValor &TJsonValor::operator[](std::size_t indice) const
{
    return indice < FItens.size() ? FItens[indice] : Nulo;
}

bool TJsonValor::Tem(std::string_view nome) const
{
    return std::any_of(FMembros.begin(), FMembros.end(), [&](const TMembro &m) { return m.first == nome; });
}

std::string TJsonValor::Texto() const { return FTexto; }

int TJsonValor::Inteiro() const
{
    const std::int64_t valor = Inteiro64();
    return valor >= INT_MIN && valor <= INT_MAX ? static_cast<int>(valor) : 0;
}

std::int64_t TJsonValor::Inteiro64() const
{
    if (FTipo == TTipo::Logico)
        return Logico() ? 1 : 0;
    const double decimal = TextoParaDecimal(FTexto);
    // 5.0 is an integer too; beyond 15 figures a double is not exact.
    return TextoParaInteiro(FTexto, decimal > -1e15 && decimal < 1e15 ? static_cast<std::int64_t>(decimal) : 0);
}

double TJsonValor::Decimal() const { return TextoParaDecimal(FTexto); }
bool TJsonValor::Logico() const { return FTexto == "1" || IgualSemCaixa(FTexto, "true"); }
TDataHora TJsonValor::DataHora() const { return TextoParaData(FTexto, "yyyy-mm-dd"); }
TDataHora TJsonValor::DataHoraDiaPrimeiro() const { return TextoParaData(FTexto, "dd-mm-yyyy"); }

TJsonValor &TJsonValor::Definir(std::string_view nome, TJsonValor valor)
{
    if (FTipo == TTipo::Nulo)
        FTipo = TTipo::Objeto;
    if (FTipo != TTipo::Objeto)
        throw EDFeException(Formatar("Membro \"%s\" fora de um objeto JSON", {nome}));
    for (auto &[chave, atual] : FMembros)
        if (chave == nome) {
            atual = std::move(valor);
            return *this;
        }
    FMembros.emplace_back(nome, std::move(valor));
    return *this;
}

TJsonValor &TJsonValor::Adicionar(TJsonValor valor)
{
    if (FTipo == TTipo::Nulo)
        FTipo = TTipo::Lista;
    if (FTipo != TTipo::Lista)
        throw EDFeException("Elemento fora de uma lista JSON");
    FItens.push_back(std::move(valor));
    return *this;
}

std::string TextoJson(std::string_view texto)
{
    constexpr char Hexa[] = "0123456789abcdef";
    std::string saida = "\"";
    saida.reserve(texto.size() + 2);
    for (const char c : texto) {
        switch (c) {
        case '"':
            saida += "\\\"";
            break;
        case '\\':
            saida += "\\\\";
            break;
        case '\n':
            saida += "\\n";
            break;
        case '\r':
            saida += "\\r";
            break;
        case '\t':
            saida += "\\t";
            break;
        default:
            if (static_cast<unsigned char>(c) < 0x20)
                saida += {'\\', 'u', '0', '0', Hexa[c >> 4], Hexa[c & 15]};
            else
                saida += c;
        }
    }
    return saida += '"';
}

void TJsonValor::Escrever(std::string &saida) const
{
    const char *separador = "";
    switch (FTipo) {
    case TTipo::Nulo:
        saida += "null";
        break;
    case TTipo::Logico:
    case TTipo::Numero:
        saida += FTexto;
        break;
    case TTipo::Texto:
        saida += TextoJson(FTexto);
        break;
    case TTipo::Lista:
        saida += '[';
        for (const auto &item : FItens) {
            saida += std::exchange(separador, ",");
            item.Escrever(saida);
        }
        saida += ']';
        break;
    case TTipo::Objeto:
        saida += '{';
        for (const auto &[nome, valor] : FMembros) {
            saida += std::exchange(separador, ",");
            saida += TextoJson(nome) + ":";
            valor.Escrever(saida);
        }
        saida += '}';
        break;
    }
}

std::string TJsonValor::Json() const
{
    std::string saida;
    Escrever(saida);
    return saida;
}

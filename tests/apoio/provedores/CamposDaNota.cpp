#include "tests/apoio/provedores/CamposDaNota.h"

#include "dfe/DFeTexto.h"

#include <algorithm>
#include <stdexcept>

namespace {

// Nomes of each enumeration and ParaCadaMembro of each record, made of the model's headers by campos.py.
#include "MembrosDaNota.inc"

template <class T> constexpr bool EhLista = false;
template <class T> constexpr bool EhLista<TColecao<T>> = true;
template <class T> constexpr bool EhRegistro =
    std::is_class_v<T> && !std::is_same_v<T, std::string> && !std::is_same_v<T, TDataHora>;

template <class T> std::string ParaTexto(const T &valor)
{
    if constexpr (std::is_enum_v<T>)
        return std::string(Nomes(valor).at(static_cast<std::size_t>(valor)));
    else if constexpr (std::is_same_v<T, bool>)
        return valor ? "true" : "false";
    else if constexpr (std::is_arithmetic_v<T>)
        return NumeroParaTexto(Arredondar(static_cast<double>(valor), 8));
    else if constexpr (std::is_same_v<T, TDataHora>)
        return Trocar(DataParaTexto(valor, valor == valor.SomenteData() ? "yyyy-mm-dd" : "yyyy-mm-dd hh:nn:ss"), " ",
                      "T");
    else
        return valor;
}

template <class T> T DeTexto(const std::string &texto)
{
    T valor{};
    if constexpr (std::is_enum_v<T>) {
        const std::vector<std::string_view> nomes = Nomes(valor);
        if (const auto nome = std::ranges::find(nomes, texto); nome != nomes.end())
            valor = static_cast<T>(nome - nomes.begin());
    } else if constexpr (std::is_same_v<T, bool>)
        valor = texto == "true";
    else if constexpr (std::is_arithmetic_v<T>)
        valor = static_cast<T>(TextoParaDecimal(texto));
    else if constexpr (std::is_same_v<T, TDataHora>)
        valor = TextoParaData(texto);
    else
        valor = texto;
    if (ParaTexto(valor) != texto && !(std::is_same_v<T, double> && texto.starts_with(ParaTexto(valor))))
        throw std::runtime_error("cannot hold " + texto);
    return valor;
}

template <class T> void Listar(const T &valor, const T &inicial, const std::string &caminho, TCampos &campos)
{
    if constexpr (EhLista<T>) {
        for (std::size_t i = 0; i < valor.Count(); ++i)
            Listar(valor.Items[i], {}, caminho + "#" + std::to_string(i + 1), campos);
    } else if constexpr (EhRegistro<T>) {
        ParaCadaMembro(static_cast<T *>(nullptr), [&](const char *nome, auto membro) {
            Listar(valor.*membro, inicial.*membro, caminho.empty() ? nome : caminho + "." + nome, campos);
        });
    } else {
        campos.push_back({caminho, Citar(ParaTexto(valor)), valor == inicial});
    }
}

// resto: what is left of the path, with the "." or "#" in front.
template <class T> void Definir(T &campo, const T &inicial, std::string_view resto, const std::string &valor)
{
    if (resto.empty() && valor.empty()) {
        campo = inicial;
        return;
    }
    const std::size_t fim = std::min(resto.find_first_of(".#", 1), resto.size());
    const std::string_view passo = resto.substr(0, fim);
    resto.remove_prefix(fim);
    bool existe = false;
    if constexpr (EhLista<T>) {
        const auto n = static_cast<std::size_t>(passo.starts_with('#') ? TextoParaInteiro(passo.substr(1)) : 0);
        existe = n >= 1 && n <= campo.Count() + 1;
        if (existe && n > campo.Count())
            campo.New();
        if (existe && resto.empty() && valor.empty())
            campo.Items.erase(campo.begin() + static_cast<std::ptrdiff_t>(n - 1));
        else if (existe)
            Definir(campo.Items[n - 1], {}, resto, valor);
    } else if constexpr (EhRegistro<T>) {
        ParaCadaMembro(&campo, [&](const char *nome, auto membro) {
            if (passo.starts_with('.') && passo.substr(1) == nome) {
                existe = true;
                Definir(campo.*membro, inicial.*membro, resto, valor);
            }
        });
    } else if (passo.empty()) {
        existe = true;
        campo = DeTexto<T>(SemAspas(valor));
    }
    if (!existe)
        throw std::runtime_error("is no field of the invoice");
}

void Achatar(const TArvore &nos, const std::string &pai, TCampos &campos)
{
    for (const TNo &no : nos)
        if (no.Grupo)
            Achatar(no.Filhos, pai + no.Nome + ".", campos);
        else
            campos.push_back({pai + no.Nome, no.Valor});
}

// A group with a single child becomes a part of its path.
void Encurtar(TArvore &nos)
{
    for (TNo &no : nos) {
        Encurtar(no.Filhos);
        if (no.Filhos.size() == 1) {
            TNo filho = std::move(no.Filhos[0]);
            filho.Nome = no.Nome + "." + filho.Nome;
            no = std::move(filho);
        }
    }
}

} // namespace

TCampos CamposDaNota(const TNFSe &nota)
{
    TCampos campos;
    Listar(nota, TNFSe(), "", campos);
    return campos;
}

void DefinirCampo(TNFSe &nota, const TCampo &campo)
{
    try {
        Definir(nota, TNFSe(), "." + campo.Caminho, campo.Valor);
    } catch (const std::runtime_error &e) {
        throw std::runtime_error(campo.Caminho + " " + e.what());
    }
}

TCampos CamposDaArvore(const TArvore &arvore)
{
    TCampos campos;
    Achatar(arvore, "", campos);
    return campos;
}

TArvore ArvoreDosCampos(const TCampos &campos)
{
    TArvore arvore;
    for (const TCampo &campo : campos) {
        TArvore *nos = &arvore;
        const std::vector<std::string> passos = Dividir(campo.Caminho, '.');
        for (std::size_t i = 0; i + 1 < passos.size(); ++i) {
            auto grupo = std::ranges::find_if(*nos, [&](const TNo &no) { return no.Grupo && no.Nome == passos[i]; });
            if (grupo == nos->end())
                grupo = nos->insert(grupo, {passos[i], "", true});
            nos = &grupo->Filhos;
        }
        nos->push_back({passos.back(), campo.Valor});
    }
    Encurtar(arvore);
    return arvore;
}

bool DentroDe(const std::string &caminho, const std::string &grupo)
{
    return caminho.starts_with(grupo) &&
           (caminho.size() == grupo.size() || caminho[grupo.size()] == '.' || caminho[grupo.size()] == '#');
}

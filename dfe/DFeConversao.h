#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// One row of a code table. A table serves both directions.
template <class T> struct TCodigo {
    T Valor;
    std::string_view Texto;
    std::string_view Descricao = {}; // as printed, in the tables of a provider
};

bool MesmoCodigo(std::string_view a, std::string_view b); // ignores case
[[noreturn]] void ErroDeCodigo(std::string_view tipo, std::string_view texto);

// Text of the last row with the value; empty when there is none.
template <class T> std::string EnumeradoParaTexto(T valor, std::span<const std::type_identity_t<TCodigo<T>>> tabela)
{
    for (std::size_t i = tabela.size(); i-- > 0;)
        if (tabela[i].Valor == valor)
            return std::string(tabela[i].Texto);
    return {};
}

// First row with the text, in any case. Without one, ok is false and the result is the first value of the table.
template <class T> T TextoParaEnumerado(bool &ok, std::string_view texto, std::span<const TCodigo<T>> tabela)
{
    for (const auto &codigo : tabela)
        if (MesmoCodigo(codigo.Texto, texto)) {
            ok = true;
            return codigo.Valor;
        }
    ok = false;
    return tabela.empty() ? T{} : tabela[0].Valor;
}

template <class T, std::size_t N> T TextoParaEnumerado(bool &ok, std::string_view texto, const TCodigo<T> (&tabela)[N])
{
    return TextoParaEnumerado(ok, texto, std::span<const TCodigo<T>>(tabela));
}

// Exact match; a text outside the table raises "Valor string inválido para <tipo>: <texto>".
template <class T, std::size_t N>
T TextoParaEnumeradoEstrito(std::string_view texto, const TCodigo<T> (&tabela)[N], std::string_view tipo)
{
    for (const auto &codigo : tabela)
        if (codigo.Texto == texto)
            return codigo.Valor;
    ErroDeCodigo(tipo, texto);
}

enum class TIndicador { tiSim, tiNao };
using enum TIndicador;

enum class TtpEnteGov {
    tcgNenhum,
    tcgUniao,
    tcgEstados,
    tcgDistritoFederal,
    tcgMunicipios,
    tcgConsorcioPublico,
    tcgComiteGestorIBS
};
using enum TtpEnteGov;

enum class TCSTIBSCBS {
    cstNenhum,
    cst000,
    cst010,
    cst011,
    cst200,
    cst220,
    cst221,
    cst222,
    cst400,
    cst410,
    cst510,
    cst515,
    cst550,
    cst620,
    cst800,
    cst810,
    cst811,
    cst820,
    cst830
};
using enum TCSTIBSCBS;

enum class TcCredPres { cpNenhum, cp01, cp02, cp03, cp04, cp05, cp06, cp07, cp08, cp09, cp10, cp11, cp12, cp13 };
using enum TcCredPres;

// The forms with ok never raise; they are the ones for answers of a service.
std::string IndicadorParaTexto(TIndicador valor);
TIndicador TextoParaIndicador(std::string_view texto);
TIndicador TextoParaIndicador(bool &ok, std::string_view texto);
std::string EnteGovParaTexto(TtpEnteGov valor);
TtpEnteGov TextoParaEnteGov(std::string_view texto);
TtpEnteGov TextoParaEnteGov(bool &ok, std::string_view texto);
std::string CSTIBSCBSParaTexto(TCSTIBSCBS valor);
TCSTIBSCBS TextoParaCSTIBSCBS(std::string_view texto);
TCSTIBSCBS TextoParaCSTIBSCBS(bool &ok, std::string_view texto);
std::string CredPresParaTexto(TcCredPres valor);
TcCredPres TextoParaCredPres(std::string_view texto);
TcCredPres TextoParaCredPres(bool &ok, std::string_view texto);

#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

// A local date and time to the millisecond. The value never filled counts as "none" and writes as an empty text.
class TDataHora {
public:
    constexpr TDataHora() = default;

    // A date that does not exist gives "none".
    static TDataHora De(int ano, int mes, int dia, int hora = 0, int minuto = 0, int segundo = 0, int ms = 0);
    static TDataHora DeHora(int hora, int minuto, int segundo = 0, int ms = 0); // a time without date
    static TDataHora Agora();
    static TDataHora Hoje();

    constexpr bool Vazia() const { return Valor == 0; }
    int Ano() const;
    int Mes() const;
    int Dia() const;
    int Hora() const;
    int Minuto() const;
    int Segundo() const;
    int Milissegundo() const;
    int DiaDoAno() const;

    // "None" stays none.
    TDataHora SomarDias(int dias) const;
    TDataHora SomarSegundos(std::int64_t segundos) const;
    TDataHora SomenteData() const;

    constexpr auto operator<=>(const TDataHora &) const = default;

private:
    explicit constexpr TDataHora(std::int64_t ms) : Valor(ms) {}
    // Milliseconds since the beginning of 30/12/1899, the day that a time without date belongs to.
    std::int64_t Valor = 0;
};

// Pattern of yyyy (yy), mm, dd, hh, nn, ss, zzz in any case; "mm" after "hh" are minutes. "None" gives an empty text.
std::string DataParaTexto(TDataHora data, std::string_view formato);

// "." "-" "/" are equal, "T" is a blank, the time may be missing, fractions of a second and an offset are ignored.
// Without a pattern the year comes first when the text begins with four figures, else the day. A date of 1900 or
// earlier is none.
TDataHora TextoParaData(std::string_view texto, std::string_view formato = {}, TDataHora padrao = {});

// Where the UTC offset of document times comes from.
enum class TOrigemFuso { fusoSistema, fusoPorUF, fusoFixo };
using enum TOrigemFuso;

struct TFusoHorario {
    TOrigemFuso Origem = fusoSistema;
    std::string Texto; // such as "-03:00", for fusoFixo
};

// The time zone that documents are written in, shared by the whole program.
const TFusoHorario &FusoHorarioAtual();
void DefinirFusoHorario(TFusoHorario fuso);

// yyyy-mm-ddThh:nn:ss-03:00 of a date and time of this machine. The instant stays the same in whatever zone it is told.
std::string DataHoraComFuso(TDataHora data, std::string_view uf, bool sempreDaUF = false);
// The date and time alone, moved to the same zone.
TDataHora DataHoraNaUF(TDataHora data, std::string_view uf);

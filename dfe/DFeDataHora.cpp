#include "dfe/DFeDataHora.h"

#include "dfe/DFeTexto.h"

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <utility>

namespace {

using namespace std::chrono;

constexpr std::int64_t MsPorDia = 86'400'000;
constexpr sys_days Origem = sys_days{year{1899} / 12 / 30};

std::int64_t DiasDesdeOrigem(std::int64_t ms) { return ms >= 0 ? ms / MsPorDia : -((-ms + MsPorDia - 1) / MsPorDia); }

year_month_day Calendario(std::int64_t ms) { return year_month_day{Origem + days{DiasDesdeOrigem(ms)}}; }

std::int64_t MsDoDia(std::int64_t ms) { return ms - DiasDesdeOrigem(ms) * MsPorDia; }

bool EhNumeral(char c) { return c >= '0' && c <= '9'; }

char Minuscula(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

// Reads figures from the front of a text.
struct TLeitor {
    std::string_view Texto;

    bool Fim() const { return Texto.empty(); }
    char Atual() const { return Texto.empty() ? '\0' : Texto.front(); }
    void Avancar(std::size_t n = 1) { Texto.remove_prefix(n); }
    std::size_t Numerais() const
    {
        std::size_t n = 0;
        while (n < Texto.size() && EhNumeral(Texto[n]))
            ++n;
        return n;
    }
    bool Inteiro(std::size_t minimo, std::size_t maximo, int &valor)
    {
        const std::size_t n = std::min(Numerais(), maximo);
        if (n < minimo)
            return false;
        valor = 0;
        for (std::size_t i = 0; i < n; ++i)
            valor = valor * 10 + (Texto[i] - '0');
        Avancar(n);
        return true;
    }
    void Brancos()
    {
        while (Atual() == ' ')
            Avancar();
    }
};

struct THora {
    int Hora = 0, Minuto = 0, Segundo = 0, Ms = 0;
};

// The end of the text, perhaps after an offset, which is ignored.
bool LerFimComDeslocamento(TLeitor &l)
{
    l.Brancos();
    if (Minuscula(l.Atual()) == 'z') {
        l.Avancar();
    } else if (l.Atual() == '+' || l.Atual() == '-') {
        l.Avancar();
        int ignorado;
        if (!l.Inteiro(1, 2, ignorado))
            return false;
        if (l.Atual() == ':')
            l.Avancar();
        l.Inteiro(2, 2, ignorado);
    }
    return l.Fim();
}

// hh:nn, hh:nn:ss, hhnn or hhnnss, then fractions of any length and an offset.
bool LerHora(TLeitor &l, THora &hora)
{
    const bool junta = l.Numerais() >= 4;
    if (!l.Inteiro(junta ? 2 : 1, 2, hora.Hora))
        return false;
    if (!junta) {
        if (l.Atual() != ':')
            return false;
        l.Avancar();
    }
    if (!l.Inteiro(2, 2, hora.Minuto))
        return false;
    if (l.Atual() == ':' || (junta && EhNumeral(l.Atual()))) {
        if (l.Atual() == ':')
            l.Avancar();
        if (!l.Inteiro(2, 2, hora.Segundo))
            return false;
        if ((l.Atual() == '.' || l.Atual() == ',') && l.Texto.size() > 1 && EhNumeral(l.Texto[1])) {
            l.Avancar();
            int escala = 100;
            for (; EhNumeral(l.Atual()); l.Avancar(), escala /= 10)
                hora.Ms += (l.Atual() - '0') * escala;
        }
    }
    if (hora.Segundo == 60) // a leap second
        hora.Segundo = 59;
    return LerFimComDeslocamento(l) && hora.Hora < 24 && hora.Minuto < 60 && hora.Segundo < 60;
}

// The order of the date's fields in a pattern, such as "dmy"; empty for a time alone.
std::string OrdemDoFormato(std::string_view formato)
{
    std::string ordem;
    for (char c : formato) {
        c = Minuscula(c);
        if (c == 'h' || c == 'n')
            break;
        if ((c == 'y' || c == 'm' || c == 'd') && ordem.find(c) == std::string::npos)
            ordem += c;
    }
    return ordem;
}

TDataHora LerPorOrdem(std::string_view texto, std::string_view ordem)
{
    TLeitor l{texto};
    int ano = 0, mes = 1, dia = 1;
    if (!ordem.empty()) {
        const std::size_t numerais = l.Numerais();
        const bool junta = numerais >= 6;
        if (numerais == 6 && ordem == "ymd")
            ordem = "ym";
        else if (numerais == 4 && ordem.size() == 3) // only a year has four figures
            ordem = "ymd";
        for (std::size_t i = 0; i < ordem.size(); ++i) {
            if (i > 0 && !junta) {
                if (l.Atual() != '-' && l.Atual() != '/' && l.Atual() != '.')
                    return {};
                l.Avancar();
            }
            const char campo = ordem[i];
            const bool lido = campo == 'y'   ? l.Inteiro(4, 4, ano)
                              : campo == 'm' ? l.Inteiro(junta ? 2 : 1, 2, mes)
                                             : l.Inteiro(junta ? 2 : 1, 2, dia);
            if (!lido)
                return {};
        }
        if (ano <= 1900) // what services write where they have no date
            return {};
        // A date alone may carry an offset too: 2024-05-31-03:00.
        if (Minuscula(l.Atual()) == 't')
            l.Avancar();
        else if (l.Atual() != ' ' && !EhNumeral(l.Atual()))
            return LerFimComDeslocamento(l) ? TDataHora::De(ano, mes, dia) : TDataHora{};
        l.Brancos();
    }
    THora hora;
    if (!l.Fim() && !LerHora(l, hora))
        return {};
    if (ordem.empty())
        return TDataHora::DeHora(hora.Hora, hora.Minuto, hora.Segundo, hora.Ms);
    return TDataHora::De(ano, mes, dia, hora.Hora, hora.Minuto, hora.Segundo, hora.Ms);
}

// Minutes that the machine's clock is ahead of UTC at a local time.
int DeslocamentoDaMaquina(TDataHora data)
{
    std::tm local{};
    local.tm_year = data.Ano() - 1900;
    local.tm_mon = data.Mes() - 1;
    local.tm_mday = data.Dia();
    local.tm_hour = data.Hora();
    local.tm_min = data.Minuto();
    local.tm_sec = data.Segundo();
    local.tm_isdst = -1;
    const std::time_t utc = std::mktime(&local);
    if (utc == std::time_t{-1})
        return -180;
    const auto lido = sys_days{year{local.tm_year + 1900} / (local.tm_mon + 1) / local.tm_mday} + hours{local.tm_hour} +
                      minutes{local.tm_min} + seconds{local.tm_sec};
    return static_cast<int>((lido.time_since_epoch().count() - static_cast<std::int64_t>(utc)) / 60);
}

// Daylight-saving periods since NFS-e exist: first day, first day after. Brazil has had none since 2019.
constexpr std::pair<int, int> HorariosDeVerao[] = {
    {20081019, 20090215}, {20091018, 20100221}, {20101017, 20110220}, {20111016, 20120226},
    {20121021, 20130217}, {20131020, 20140216}, {20141019, 20150222}, {20151018, 20160221},
    {20161016, 20170219}, {20171015, 20180218}, {20181104, 20190217},
};

bool UmaDe(std::string_view uf, std::string_view lista)
{
    return uf.size() == 2 && lista.find(uf) != std::string_view::npos;
}

int DeslocamentoDaUF(std::string_view uf, TDataHora data)
{
    std::string sigla = Maiusculas(SemEspacosAoRedor(uf));
    if (sigla.empty() || sigla == "90" || sigla == "91")
        sigla = "DF";
    int minutos = sigla == "AC" ? -300 : UmaDe(sigla, "AM RR RO MT MS") ? -240 : -180;
    if (UmaDe(sigla, "MT MS GO MG ES RJ SP PR SC RS DF")) {
        const int dia = data.Ano() * 10000 + data.Mes() * 100 + data.Dia();
        for (const auto &[inicio, fim] : HorariosDeVerao)
            if (dia >= inicio && dia < fim)
                minutos += 60;
    }
    return minutos;
}

std::string TextoDoDeslocamento(int minutos)
{
    const int modulo = std::abs(minutos);
    return (minutos < 0 ? "-" : "+") + ZerosAEsquerda(modulo / 60, 2) + ":" + ZerosAEsquerda(modulo % 60, 2);
}

// "-03:00" and its short forms; the machine's own when the text is none.
int LerDeslocamento(std::string_view texto, int daMaquina)
{
    TLeitor l{SemEspacosAoRedor(texto)};
    if (Minuscula(l.Atual()) == 'z' && l.Texto.size() == 1)
        return 0;
    const bool negativo = l.Atual() == '-';
    if (negativo || l.Atual() == '+')
        l.Avancar();
    int horas = 0, minutos = 0;
    if (!l.Inteiro(1, 2, horas))
        return daMaquina;
    if (l.Atual() == ':')
        l.Avancar();
    l.Inteiro(2, 2, minutos);
    if (!l.Fim() || horas > 14 || minutos > 59)
        return daMaquina;
    return (negativo ? -1 : 1) * (horas * 60 + minutos);
}

struct TNoFuso {
    TDataHora Data;
    int Deslocamento;
};

TNoFuso MoverParaFuso(TDataHora data, std::string_view uf, bool sempreDaUF)
{
    const int daMaquina = DeslocamentoDaMaquina(data);
    int destino = daMaquina;
    if (sempreDaUF || FusoHorarioAtual().Origem == fusoPorUF)
        destino = DeslocamentoDaUF(uf, data);
    else if (FusoHorarioAtual().Origem == fusoFixo)
        destino = LerDeslocamento(FusoHorarioAtual().Texto, daMaquina);
    return {data.SomarSegundos((destino - daMaquina) * 60), destino};
}

TFusoHorario &Fuso()
{
    static TFusoHorario fuso;
    return fuso;
}

} // namespace

TDataHora TDataHora::De(int ano, int mes, int dia, int hora, int minuto, int segundo, int ms)
{
    if (ano < 1 || ano > 9999 || mes < 1 || mes > 12 || dia < 1 || dia > 31)
        return {};
    const year_month_day data = year{ano} / mes / dia;
    if (!data.ok() || hora < 0 || hora > 23 || minuto < 0 || minuto > 59 || segundo < 0 || segundo > 59 || ms < 0 ||
        ms > 999)
        return {};
    return TDataHora((sys_days{data} - Origem).count() * MsPorDia +
                     ((hora * 60 + minuto) * 60 + segundo) * std::int64_t{1000} + ms);
}

TDataHora TDataHora::DeHora(int hora, int minuto, int segundo, int ms)
{
    return De(1899, 12, 30, hora, minuto, segundo, ms);
}

TDataHora TDataHora::Agora()
{
    const auto agora = system_clock::now();
    const std::time_t segundos = system_clock::to_time_t(floor<seconds>(agora));
    const auto ms = duration_cast<milliseconds>(agora - floor<seconds>(agora)).count();
    std::tm local{};
#ifdef _WIN32
    localtime_s(&local, &segundos);
#else
    localtime_r(&segundos, &local);
#endif
    return De(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
              std::min(local.tm_sec, 59), static_cast<int>(ms));
}

TDataHora TDataHora::Hoje() { return Agora().SomenteData(); }

int TDataHora::Ano() const { return Vazia() ? 0 : static_cast<int>(Calendario(Valor).year()); }
int TDataHora::Mes() const { return Vazia() ? 0 : static_cast<int>(unsigned(Calendario(Valor).month())); }
int TDataHora::Dia() const { return Vazia() ? 0 : static_cast<int>(unsigned(Calendario(Valor).day())); }
int TDataHora::Hora() const { return static_cast<int>(MsDoDia(Valor) / 3'600'000); }
int TDataHora::Minuto() const { return static_cast<int>(MsDoDia(Valor) / 60'000 % 60); }
int TDataHora::Segundo() const { return static_cast<int>(MsDoDia(Valor) / 1000 % 60); }
int TDataHora::Milissegundo() const { return static_cast<int>(MsDoDia(Valor) % 1000); }

int TDataHora::DiaDoAno() const
{
    if (Vazia())
        return 0;
    const auto data = Calendario(Valor);
    return static_cast<int>((sys_days{data} - sys_days{data.year() / 1 / 1}).count()) + 1;
}

TDataHora TDataHora::SomarDias(int dias) const { return Vazia() ? *this : TDataHora(Valor + dias * MsPorDia); }
TDataHora TDataHora::SomarSegundos(std::int64_t segundos) const
{
    return Vazia() ? *this : TDataHora(Valor + segundos * 1000);
}
TDataHora TDataHora::SomenteData() const { return TDataHora(DiasDesdeOrigem(Valor) * MsPorDia); }

std::string DataParaTexto(TDataHora data, std::string_view formato)
{
    std::string saida;
    if (data.Vazia())
        return saida;
    char anterior = '\0';
    for (std::size_t i = 0; i < formato.size();) {
        const char c = Minuscula(formato[i]);
        std::size_t n = 1;
        while (i + n < formato.size() && Minuscula(formato[i + n]) == c)
            ++n;
        i += n;
        const auto numero = [&](int valor) {
            saida += ZerosAEsquerda(valor, n);
            anterior = c;
        };
        if (c == 'y' && n == 2)
            numero(data.Ano() % 100);
        else if (c == 'y' && n == 4)
            numero(data.Ano());
        else if (c == 'm' && n == 2)
            numero(anterior == 'h' ? data.Minuto() : data.Mes());
        else if (c == 'd' && n == 2)
            numero(data.Dia());
        else if (c == 'h' && n == 2)
            numero(data.Hora());
        else if (c == 'n' && n == 2)
            numero(data.Minuto());
        else if (c == 's' && n == 2)
            numero(data.Segundo());
        else if (c == 'z' && n == 3)
            numero(data.Milissegundo());
        else
            saida.append(formato.substr(i - n, n));
    }
    return saida;
}

TDataHora TextoParaData(std::string_view texto, std::string_view formato, TDataHora padrao)
{
    texto = SemEspacosAoRedor(texto);
    if (texto.empty())
        return padrao;
    std::string ordem;
    if (formato.empty())
        ordem = TLeitor{texto}.Numerais() >= 4 ? "ymd" : "dmy";
    else
        ordem = OrdemDoFormato(formato);
    const TDataHora data = LerPorOrdem(texto, ordem);
    return data.Vazia() ? padrao : data;
}

const TFusoHorario &FusoHorarioAtual() { return Fuso(); }
void DefinirFusoHorario(TFusoHorario fuso) { Fuso() = std::move(fuso); }

std::string DataHoraComFuso(TDataHora data, std::string_view uf, bool sempreDaUF)
{
    if (data.Vazia())
        return {};
    const TNoFuso movida = MoverParaFuso(data, uf, sempreDaUF);
    return DataParaTexto(movida.Data, "yyyy-mm-ddThh:nn:ss") + TextoDoDeslocamento(movida.Deslocamento);
}

TDataHora DataHoraNaUF(TDataHora data, std::string_view uf)
{
    return data.Vazia() ? data : MoverParaFuso(data, uf, false).Data;
}

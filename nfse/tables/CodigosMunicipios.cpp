#include "nfse/tables/CodigosMunicipios.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <iterator>

namespace {

struct TPar {
    std::int32_t IBGE;
    std::int16_t TOM;
};

// Sorted by IBGE code, so the cities of a state stand together.
constexpr TPar Pares[] = {
#include "CodigosMunicipios.inc"
};

constexpr bool Ordenados()
{
    for (std::size_t i = 1; i < std::size(Pares); ++i) {
        if (Pares[i - 1].IBGE >= Pares[i].IBGE)
            return false;
    }
    return true;
}
static_assert(Ordenados());

// First pair of each state, by the first two digits of the IBGE code; one entry more ends the last state.
constexpr int EstadoDe(std::int32_t ibge) { return ibge / 100000; }
constexpr auto InicioDoEstado = [] {
    std::array<std::int16_t, 101> inicio{};
    std::size_t i = 0;
    for (int estado = 0; estado <= 100; ++estado) {
        while (i < std::size(Pares) && EstadoDe(Pares[i].IBGE) < estado)
            ++i;
        inicio[estado] = static_cast<std::int16_t>(i);
    }
    return inicio;
}();

constexpr std::int16_t MaiorTOM =
    std::max_element(std::begin(Pares), std::end(Pares), [](TPar a, TPar b) { return a.TOM < b.TOM; })->TOM;

constexpr auto IBGEPorTOM = [] {
    std::array<std::int32_t, MaiorTOM + 1> indice{};
    indice.fill(-1);
    for (const TPar &par : Pares)
        indice[par.TOM] = par.IBGE;
    return indice;
}();

} // namespace

std::string CodIBGEToCodTOM(std::int32_t codigo)
{
    if (codigo >= 1 && codigo <= 9999)
        return std::to_string(codigo);
    if (codigo < 0 || EstadoDe(codigo) >= 100)
        return {};

    const TPar *fim = Pares + InicioDoEstado[EstadoDe(codigo) + 1];
    const TPar *par = std::lower_bound(Pares + InicioDoEstado[EstadoDe(codigo)], fim, codigo,
                                       [](const TPar &p, std::int32_t ibge) { return p.IBGE < ibge; });
    if (par == fim || par->IBGE != codigo)
        return {};

    std::string tom(4, '0');
    for (int i = 3, resto = par->TOM; i >= 0; --i, resto /= 10)
        tom[i] = static_cast<char>('0' + resto % 10);
    return tom;
}

std::string CodIBGEToCodTOM(std::string_view codigo)
{
    codigo.remove_prefix(std::min(codigo.find_first_not_of(' '), codigo.size()));
    std::int32_t ibge = 0; // stays so when the text is no number
    std::from_chars(codigo.data(), codigo.data() + codigo.size(), ibge);
    return CodIBGEToCodTOM(ibge);
}

std::string CodTOMToCodIBGE(std::string_view codigo)
{
    codigo.remove_prefix(std::min(codigo.find_first_not_of(' '), codigo.size()));
    std::int64_t tom = -1;
    const auto [fim, erro] = std::from_chars(codigo.data(), codigo.data() + codigo.size(), tom);
    if (erro != std::errc() || fim != codigo.data() + codigo.size() || tom < 0 || tom > MaiorTOM)
        return "-1";
    return std::to_string(IBGEPorTOM[static_cast<std::size_t>(tom)]);
}

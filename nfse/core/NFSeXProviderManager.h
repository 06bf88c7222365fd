#pragma once

#include "nfse/model/NFSeXConversao.h"

#include <memory>
#include <optional>
#include <span>

class TGeralConfNFSe;
class TNFSeX;
class TNFSeXProvider;

using TCriadorDeProvedor = std::unique_ptr<TNFSeXProvider> (*)(TNFSeX &);

// In a row of the table: the class serves every version, or both makers of the layout.
inline constexpr std::nullopt_t Qualquer = std::nullopt;

struct TLinhaDeProvedor {
    TnfseProvedor Provedor;
    std::optional<TVersaoNFSe> Versao;
    std::optional<bool> APIPropria;
    TCriadorDeProvedor Criar;

    // Of the rows that serve a city the highest wins: one for the national layout, then one with a version.
    constexpr int Precedencia() const { return (APIPropria.value_or(false) ? 2 : 0) + (Versao ? 1 : 0); }
};

// Knows the provider classes by the table that the program hands over at start.
class TNFSeXProviderManager {
public:
    static void Registrar(std::span<const TLinhaDeProvedor> tabela);
    // The row that serves the configured city; nullptr when the table has none.
    static const TLinhaDeProvedor *LinhaDaCidade(const TGeralConfNFSe &geral);
    // The configured city's provider, set up; nullptr when the table has none.
    static std::unique_ptr<TNFSeXProvider> GetProvider(TNFSeX &componente);
};

// Defined in NFSeXProviderCom.h; each provider's source instantiates it for its class.
template <class T> std::unique_ptr<TNFSeXProvider> Criar(TNFSeX &componente);

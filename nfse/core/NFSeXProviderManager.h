#pragma once

#include "nfse/model/NFSeXConversao.h"

#include <memory>
#include <optional>
#include <span>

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
};

// Knows the provider classes by the table that the program hands over at start.
class TNFSeXProviderManager {
public:
    static void Registrar(std::span<const TLinhaDeProvedor> tabela);
    // The configured city's provider, set up; nullptr when the table has none. The first matching row wins.
    static std::unique_ptr<TNFSeXProvider> GetProvider(TNFSeX &componente);
};

// Defined in NFSeXProviderCom.h; each provider's source instantiates it for its class.
template <class T> std::unique_ptr<TNFSeXProvider> Criar(TNFSeX &componente);

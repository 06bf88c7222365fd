#include "nfse/core/NFSeXProviderManager.h"

#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"

#include <vector>

namespace {

std::vector<TLinhaDeProvedor> &Tabela()
{
    static std::vector<TLinhaDeProvedor> tabela;
    return tabela;
}

} // namespace

void TNFSeXProviderManager::Registrar(std::span<const TLinhaDeProvedor> tabela)
{
    Tabela().assign(tabela.begin(), tabela.end());
}

const TLinhaDeProvedor *TNFSeXProviderManager::LinhaDaCidade(const TGeralConfNFSe &geral)
{
    const TLinhaDeProvedor *melhor = nullptr;
    for (const TLinhaDeProvedor &linha : Tabela())
        if (linha.Provedor == geral.Provedor() && linha.APIPropria.value_or(geral.APIPropria()) == geral.APIPropria() &&
            linha.Versao.value_or(geral.Versao()) == geral.Versao() &&
            (!melhor || linha.Precedencia() > melhor->Precedencia()))
            melhor = &linha;
    return melhor;
}

std::unique_ptr<TNFSeXProvider> TNFSeXProviderManager::GetProvider(TNFSeX &componente)
{
    const TLinhaDeProvedor *linha = LinhaDaCidade(componente.Configuracoes.Geral);
    return linha ? linha->Criar(componente) : nullptr;
}

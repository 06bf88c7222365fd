// Which row of the provider table serves a city.

#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

int Escolhida = 0;

template <int Linha> std::unique_ptr<TNFSeXProvider> Anotar(TNFSeX &)
{
    Escolhida = Linha;
    return nullptr;
}

TEST(TabelaDeProvedores, AOrdemDasLinhasNaoImporta)
{
    const TLinhaDeProvedor linhas[] = {{proBetha, Qualquer, Qualquer, Anotar<1>},
                                       {proBetha, ve100, Qualquer, Anotar<2>},
                                       {proBetha, Qualquer, true, Anotar<3>},
                                       {proBetha, ve101, true, Anotar<4>}};
    const std::pair<std::string, int> casos[] = {{"Versao=2.02", 1},
                                                 {"Versao=1.00", 2},
                                                 {"Versao=1.00\nParams=APIPropria:", 3},
                                                 {"Versao=1.01\nParams=APIPropria:", 4}};
    for (const auto &[cidade, esperada] : casos) {
        TNFSeX componente;
        componente.Configuracoes.Geral.AoSelecionarCidade = nullptr;
        componente.Configuracoes.WebServices.Params = "[3550308]\nProvedor=Betha\n" + cidade;
        componente.Configuracoes.Geral.SetCodigoMunicipio(3550308);
        int ordem[] = {0, 1, 2, 3};
        do {
            const TLinhaDeProvedor tabela[] = {linhas[ordem[0]], linhas[ordem[1]], linhas[ordem[2]], linhas[ordem[3]]};
            TNFSeXProviderManager::Registrar(tabela);
            Escolhida = 0;
            TNFSeXProviderManager::GetProvider(componente);
            ASSERT_EQ(Escolhida, esperada) << cidade;
        } while (std::ranges::next_permutation(ordem).found);
    }
}

TEST(TabelaDeProvedores, NenhumaLinhaEmpataComOutra)
{
    const auto cruzam = [](const auto &a, const auto &b) { return !a || !b || *a == *b; };
    const std::span<const TLinhaDeProvedor> tabela = Provedores();
    for (auto a = tabela.begin(); a != tabela.end(); ++a)
        for (auto b = a + 1; b != tabela.end(); ++b)
            EXPECT_FALSE(a->Provedor == b->Provedor && cruzam(a->Versao, b->Versao) &&
                         cruzam(a->APIPropria, b->APIPropria) && a->Precedencia() == b->Precedencia())
                << "two rows serve the same cities of " << ProvedorToStr(a->Provedor);
}

} // namespace

#pragma once

#include "dfe/DFeConversao.h"
#include "nfse/model/NFSeXConversao.h"

#include <optional>
#include <tuple>

// The code tables that a provider has in place of the standard ones. The type of the values says which one it is:
//
//     constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snSim, "S", "Sim"}, {snNao, "N", "Não"}};
//     Codigos.Usar(CodigosSimNao);
//
// A value is written as its last row. Without the third column the standard descriptions stay.
class TCodigosDoProvedor {
public:
    template <class T> using TTabela = std::span<const TCodigo<T>>;

    template <class T, std::size_t N> void Usar(const TCodigo<T> (&tabela)[N])
    {
        std::get<TTabela<T>>(FTabelas) = tabela;
    }
    template <class T, std::size_t N> void Usar(const TCodigo<T> (&&)[N]) = delete; // only referred to

    // Value and description; an unlisted value keeps the standard one. The codes are the same everywhere.
    TTabela<TnfseNaturezaOperacao> DescricoesDaNatureza;

    template <class T, std::size_t N> TTabela<T> Ou(const TCodigo<T> (&padrao)[N]) const
    {
        const TTabela<T> propria = std::get<TTabela<T>>(FTabelas);
        return propria.empty() ? TTabela<T>(padrao) : propria;
    }

    // Nothing when the provider has no descriptions of its own; "" for a value that they leave out.
    template <class T> std::optional<std::string> Descricao(T valor) const
    {
        std::optional<std::string> descricao;
        for (const TCodigo<T> &linha : std::get<TTabela<T>>(FTabelas))
            if (!linha.Descricao.empty()) {
                if (linha.Valor == valor)
                    return std::string(linha.Descricao);
                descricao.emplace();
            }
        return descricao;
    }

private:
    std::tuple<TTabela<TnfseSimNao>, TTabela<TnfseSimNaoOpc>, TTabela<TStatusRPS>, TTabela<TTipoRPS>,
               TTabela<TnfseSituacaoTributaria>, TTabela<TnfseExigibilidadeISS>, TTabela<TnfseResponsavelRetencao>,
               TTabela<TnfseRegimeEspecialTributacao>, TTabela<TnfseCondicaoPagamento>, TTabela<TTipoPessoa>,
               TTabela<TSituacaoTrib>, TTabela<TTributacao>, TTabela<TTipoTributacaoRPS>, TTabela<TTipoDeducao>,
               TTabela<TDeducaoPor>, TTabela<TtpDedRed>, TTabela<TSituacaoLoteRps>>
        FTabelas;
};

#include "nfse/model/ItensDaDiscriminacao.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"

#include <algorithm>

namespace {

using TItem = TItemServicoCollectionItem;

struct TChaveDoItem {
    std::string_view Nome;
    std::string TItem::*Texto;
    double TItem::*Valor;
};

constexpr TChaveDoItem Chaves[] = {
    {"Descricao", &TItem::Descricao, nullptr},
    {"ItemListaServico", &TItem::ItemListaServico, nullptr},
    {"Quantidade", nullptr, &TItem::Quantidade},
    {"ValorUnitario", nullptr, &TItem::ValorUnitario},
    {"ValorTotal", nullptr, &TItem::ValorTotal},
    {"BaseCalculo", nullptr, &TItem::BaseCalculo},
    {"Aliquota", nullptr, &TItem::Aliquota},
    {"ValorIss", nullptr, &TItem::ValorISS},
    {"ValorDeducoes", nullptr, &TItem::ValorDeducoes},
    {"DescontoIncondicionado", nullptr, &TItem::DescontoIncondicionado},
};

// "" for what is left out.
std::string ValorDaChave(const TItem &item, const TChaveDoItem &chave)
{
    if (chave.Texto)
        return item.*chave.Texto;
    return item.*chave.Valor == 0 ? std::string() : NumeroParaTexto(item.*chave.Valor);
}

bool Atribuir(TItem &item, std::string_view nome, const std::string &valor)
{
    for (const TChaveDoItem &chave : Chaves)
        if (IgualSemCaixa(chave.Nome, nome)) {
            if (chave.Texto)
                item.*chave.Texto = valor;
            else
                item.*chave.Valor = TextoParaDecimal(valor);
            return true;
        }
    return false;
}

TItemServicoCollection LerJson(const std::string &texto)
{
    TItemServicoCollection itens;
    const std::size_t inicio = texto.find('['), fim = texto.rfind(']');
    TJsonValor lista;
    if (fim < inicio || !TJsonValor::TentarLer(std::string_view(texto).substr(inicio, fim - inicio + 1), lista))
        return itens;
    for (const TJsonValor &objeto : lista) {
        TItem item;
        bool achou = false;
        for (const auto &[nome, valor] : objeto.Membros())
            achou |= Atribuir(item, nome, valor.Texto());
        if (achou)
            itens.New() = std::move(item);
    }
    return itens;
}

TItemServicoCollection LerTabulados(const std::string &texto)
{
    TItemServicoCollection itens;
    std::size_t posicao = 0;
    while ((posicao = texto.find("[[", posicao)) != std::string::npos) {
        const std::size_t fim = texto.find("]]", posicao);
        if (fim == std::string::npos)
            break;
        TItem item;
        bool achou = false;
        std::string_view pares = std::string_view(texto).substr(posicao + 2, fim - posicao - 2);
        while (!pares.empty()) {
            const std::string_view par = pares.substr(0, pares.find("]["));
            pares.remove_prefix(std::min(pares.size(), par.size() + 2));
            if (const std::size_t igual = par.find('='); igual != std::string_view::npos)
                achou |= Atribuir(item, SemEspacosAoRedor(par.substr(0, igual)), std::string(par.substr(igual + 1)));
        }
        if (achou)
            itens.New() = std::move(item);
        posicao = fim + 2;
    }
    return itens;
}

} // namespace

std::string ItensTabulados(const TItemServicoCollection &itens)
{
    std::string texto = "{";
    for (const TItem &item : itens) {
        texto += '[';
        for (const TChaveDoItem &chave : Chaves) {
            std::string valor = ValorDaChave(item, chave);
            if (valor.empty())
                continue;
            std::replace_if(
                valor.begin(), valor.end(), [](char c) { return c == '[' || c == '{'; }, '(');
            std::replace_if(
                valor.begin(), valor.end(), [](char c) { return c == ']' || c == '}'; }, ')');
            texto.append("[").append(chave.Nome).append("=").append(valor).append("]");
        }
        texto += ']';
    }
    return texto + "}";
}

std::string ItensEmJson(const TItemServicoCollection &itens)
{
    TJsonValor lista = TJsonValor::Lista();
    for (const TItem &item : itens) {
        TJsonValor objeto = TJsonValor::Objeto();
        for (const TChaveDoItem &chave : Chaves)
            if (const std::string valor = ValorDaChave(item, chave); !valor.empty())
                objeto.Definir(chave.Nome, valor);
        lista.Adicionar(std::move(objeto));
    }
    return lista.Json();
}

TItemServicoCollection LerItens(const std::string &texto)
{
    for (const char c : {'[', ']', '{', '}'})
        if (texto.find(c) == std::string::npos)
            return {};
    return texto.find("\":") != std::string::npos ? LerJson(texto) : LerTabulados(texto);
}

#include "nfse/model/NFSeXTabelas.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXParametros.h"

#include <unordered_map>

extern const std::string_view DadosListaServicos; // lines "figures description"

namespace {

const std::unordered_map<std::string_view, std::string_view> &ListaServicos()
{
    static const auto lista = [] {
        std::unordered_map<std::string_view, std::string_view> itens;
        std::string_view resto = DadosListaServicos;
        while (!resto.empty()) {
            const std::string_view linha = resto.substr(0, resto.find('\n'));
            resto.remove_prefix(std::min(resto.size(), linha.size() + 1));
            if (const std::size_t espaco = linha.find(' '); espaco != std::string_view::npos)
                itens.emplace(linha.substr(0, espaco), linha.substr(espaco + 1));
        }
        return itens;
    }();
    return lista;
}

} // namespace

std::string ObterNomeMunicipioUF(const TIni *municipios, std::string_view codigoIBGE, std::string &uf)
{
    uf.clear();
    const std::string_view codigo = SemEspacosAoRedor(codigoIBGE);
    if (!municipios || codigo.empty() || codigo.find_first_not_of("0123456789") != std::string_view::npos)
        return {}; // the table also has sections that are no municipalities
    uf = municipios->LerTexto(codigo, "UF");
    return municipios->LerTexto(codigo, "Nome");
}

std::string CodigoDoItem(std::string_view codigo)
{
    std::string numeros = SoNumeros(codigo);
    if (numeros.size() == 1 || numeros.size() == 3)
        numeros.insert(0, 1, '0');
    return numeros;
}

std::string ItemListaServicoDescricao(const TConfigGeral &configuracao, std::string_view codigo)
{
    if (configuracao.TabServicosExt)
        return ObterDescricaoServico(codigo);
    const auto item = ListaServicos().find(CodigoDoItem(codigo));
    return item == ListaServicos().end() ? std::string() : std::string(item->second);
}

const char *LetraDoTipoDePessoa(TTipoPessoa tipo) { return tipo == tpPF ? "F" : tipo == tpPJforaPais ? "E" : "J"; }

std::string CodigoDeArea(std::string_view telefone)
{
    // Eleven figures are a mobile number, unless the area code has a zero in front.
    const bool comZero = telefone.size() > 10 && telefone.starts_with('0');
    const std::size_t numero = telefone.size() - comZero;
    return std::string(telefone.substr(0, numero == 10 || numero == 11 ? 2 + comZero : 0));
}

std::string ExpandirLink(std::string_view modelo,
                         std::initializer_list<std::pair<std::string_view, std::string_view>> valores)
{
    std::string link;
    while (!modelo.empty()) {
        if (modelo.front() == '%')
            if (const std::size_t fim = modelo.find('%', 1); fim != std::string_view::npos) {
                const std::string_view nome = modelo.substr(1, fim - 1);
                const auto *valor = valores.begin();
                while (valor != valores.end() && !IgualSemCaixa(valor->first, nome))
                    ++valor;
                if (valor != valores.end()) {
                    link += CodificarUrl(valor->second);
                    modelo.remove_prefix(fim + 1);
                    continue;
                }
            }
        link += modelo.front();
        modelo.remove_prefix(1);
    }
    return link;
}

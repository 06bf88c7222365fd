#include "app/dados/Vendas.h"

#include "app/dados/Campos.h"

namespace {

const TCampos<TVenda> &campos_cupom()
{
    using T = TVenda;
    static const TCampos<T> campos = {
        {"numero", &T::numero},
        {"osnumero", &T::osnumero},
        {"data", &T::data},
        {"hora", &T::hora},
        {"codigo", &T::codigo},
        {"servicos", &T::servicos},
        {"desconto", &T::desconto},
        {"total", &T::total},
        {"atendente", &T::atendente},
        {"vendedor", &T::vendedor},
        {"marca", &T::marca},
        {"chave_compra", &T::chave_compra},
        {"c.nome", &T::nome, TModo::SoLeitura},
        {"a.nome", &T::nomeatendente, TModo::SoLeitura},
        {"v.nome", &T::nomevendedor, TModo::SoLeitura},
    };
    return campos;
}

const QString DeCupom = "from cupom n left join cliente c on c.codigo=n.codigo "
                        "left join funcion a on a.codigo=n.atendente left join funcion v on v.codigo=n.vendedor ";

} // namespace

std::vector<int> listar_chaves_vendas(TBanco &banco, const TFiltro_venda &filtro)
{
    QStringList onde;
    QVariantList valores;
    const auto juntar = [&](bool dado, const QString &parte, const QVariant &valor) {
        if (!dado)
            return;
        onde << parte;
        valores << valor;
    };
    juntar(filtro.inicio.isValid(), "n.data>=?", filtro.inicio);
    juntar(filtro.fim.isValid(), "n.data<=?", filtro.fim);
    juntar(filtro.codigo > 0, "n.codigo=?", filtro.codigo);
    juntar(filtro.atendente > 0, "n.atendente=?", filtro.atendente);
    juntar(filtro.vendedor > 0, "n.vendedor=?", filtro.vendedor);
    std::vector<int> chaves;
    banco.Consultar("select n.numero from cupom n " + (onde.isEmpty() ? "" : "where " + onde.join(" and ") + " ") +
                        "order by n.numero",
                    valores, [&](const QSqlQuery &linha) { chaves.push_back(linha.value(0).toInt()); });
    return chaves;
}

std::vector<TVenda> listar_vendas(TBanco &banco, const std::vector<int> &chaves)
{
    return selecionar_chaves(banco, campos_cupom(), "n", DeCupom, "n.numero", &TVenda::numero, chaves);
}

std::optional<TVenda> ler_venda(TBanco &banco, int numero)
{
    return selecionar_um(banco, campos_cupom(), "n", DeCupom + "where n.numero=?", {numero});
}

std::vector<TVenda_linha> listar_linhas_venda(TBanco &banco, int numero)
{
    using T = TVenda_linha;
    static const TCampos<T> campos = {
        {"id", &T::id},       {"numero", &T::numero},     {"codigo", &T::codigo},       {"descricao", &T::descricao},
        {"valor", &T::valor}, {"desconto", &T::desconto}, {"vlliquido", &T::vlliquido}, {"qtde", &T::qtde},
    };
    return selecionar(banco, campos, "", "from cupom3 where numero=? order by id", {numero});
}

void marcar_venda(TBanco &banco, int numero, bool marca)
{
    banco.Executar("update cupom set marca=? where numero=?", {marca, numero});
}

void desmarcar_vendas(TBanco &banco) { banco.Executar("update cupom set marca=false where marca is true"); }

std::optional<TOrdem_servico> ler_ordem_servico(TBanco &banco, int numero)
{
    using T = TOrdem_servico;
    static const TCampos<T> campos = {{"numero", &T::numero}, {"id1", &T::id1}, {"id2", &T::id2}, {"id5", &T::id5}};
    return selecionar_um(banco, campos, "", "from os where numero=?", {numero});
}

#include "app/dados/Cadastros.h"

#include "app/dados/Campos.h"
#include "app/geral/Palavras.h"
#include "app/geral/Textos.h"
#include <algorithm>

namespace {

const TCampos<TCidade> CamposCidade = {{"id", &TCidade::id},
                                       {"codigouf", &TCidade::codigouf},
                                       {"uf", &TCidade::uf},
                                       {"codigo", &TCidade::codigo},
                                       {"cidade", &TCidade::cidade}};

const TCampos<TServico_cadastro> &campos_servico()
{
    using T = TServico_cadastro;
    static const TCampos<T> campos = {
        {"codigo", &T::codigo},         {"descricao", &T::descricao}, {"valor", &T::valor},
        {"grupo", &T::grupo},           {"subgrupo", &T::subgrupo},   {"codigo_servico", &T::codigo_servico},
        {"codigo_nbs", &T::codigo_nbs}, {"descnbs", &T::descnbs},     {"cnae", &T::cnae},
        {"codtribmun", &T::codtribmun}, {"aliquota", &T::aliquota},
    };
    return campos;
}

const TCampos<TFuncionario> CamposFuncionario = {{"codigo", &TFuncionario::codigo}, {"nome", &TFuncionario::nome}};
const TCampos<TCodigo_descricao> CamposCodigo = {{"codigo", &TCodigo_descricao::codigo},
                                                 {"descricao", &TCodigo_descricao::descricao}};

// Short registers are searched and sorted here, alike for both databases.
template <class T, class F> void filtrar(std::vector<T> &registros, const QString &busca, F textos)
{
    const QStringList palavras = separar_palavras(busca);
    if (palavras.isEmpty())
        return;
    std::erase_if(registros, [&](const T &registro) {
        const QStringList lista = textos(registro);
        return std::none_of(lista.begin(), lista.end(),
                            [&](const QString &texto) { return contem_palavras(sem_acentos(texto), palavras); });
    });
}

template <class T, class F> void ordenar(std::vector<T> &registros, F texto)
{
    std::vector<std::pair<QString, T>> pares;
    pares.reserve(registros.size());
    for (T &registro : registros)
        pares.emplace_back(sem_acentos(texto(registro)), std::move(registro));
    std::stable_sort(pares.begin(), pares.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
    for (std::size_t i = 0; i < pares.size(); ++i)
        registros[i] = std::move(pares[i].second);
}

std::vector<TCodigo_descricao> listar_codigos(TBanco &banco, const QString &tabela, const QString &busca,
                                              TOrdem_codigo ordem)
{
    auto codigos = selecionar(banco, CamposCodigo, "", "from " + tabela + " order by codigo");
    filtrar(codigos, busca, [](const TCodigo_descricao &c) { return QStringList{c.descricao, c.codigo}; });
    if (ordem == TOrdem_codigo::Descricao)
        ordenar(codigos, [](const TCodigo_descricao &c) { return c.descricao; });
    return codigos;
}

} // namespace

// ---- Cities ----

std::vector<TCidade> listar_cidades(TBanco &banco, const QString &busca)
{
    auto cidades = selecionar(banco, CamposCidade, "", "from cidades order by cidade_busca,uf");
    filtrar(cidades, busca, [](const TCidade &c) { return QStringList{c.cidade}; });
    return cidades;
}

std::vector<TCidade> cidades_de_nome(TBanco &banco, const QString &nome)
{
    return selecionar(banco, CamposCidade, "", "from cidades where cidade_busca=? order by uf", {sem_acentos(nome)});
}

bool cidade_repetida(TBanco &banco, const QString &nome) { return cidades_de_nome(banco, nome).size() > 1; }

int id_cidade_por_nome(TBanco &banco, const QString &nome, const QString &uf)
{
    const QVariant id = banco.Valor("select id from cidades where cidade_busca=? and uf=?",
                                    {sem_acentos(nome), uf.trimmed().toUpper()});
    return id.isNull() ? -1 : id.toInt();
}

QString cidade_uf_por_id(TBanco &banco, const QString &id)
{
    const std::optional<TCidade> cidade = ler_cidade(banco, id);
    return cidade ? cidade->cidade + cidade->uf : QString();
}

std::optional<TCidade> ler_cidade(TBanco &banco, const QString &id)
{
    return selecionar_um(banco, CamposCidade, "", "from cidades where id=?", {id.trimmed()});
}

// ---- Services ----

std::vector<TServico_cadastro> listar_servicos(TBanco &banco, const QString &busca, TOrdem_servico_cadastro ordem)
{
    auto servicos = selecionar(banco, campos_servico(), "", "from servicos order by codigo");
    filtrar(servicos, busca, [](const TServico_cadastro &s) { return QStringList{s.descricao, s.grupo, s.subgrupo}; });
    if (ordem == TOrdem_servico_cadastro::Descricao)
        ordenar(servicos, [](const TServico_cadastro &s) { return s.descricao; });
    else if (ordem == TOrdem_servico_cadastro::Grupo)
        ordenar(servicos, [](const TServico_cadastro &s) { return s.grupo + "\t" + s.subgrupo; });
    return servicos;
}

bool ha_servicos(TBanco &banco) { return banco.Valor("select exists (select 1 from servicos)").toBool(); }

std::optional<TServico_cadastro> ler_servico(TBanco &banco, int codigo)
{
    return selecionar_um(banco, campos_servico(), "", "from servicos where codigo=?", {codigo});
}

void gravar_servico(TBanco &banco, TServico_cadastro &servico, const TServico_cadastro *lido)
{
    if (servico.codigo == 0)
        servico.codigo = inserir(banco, "servicos", campos_servico(), servico, "codigo");
    else if (!atualizar<TServico_cadastro>(banco, "servicos", campos_servico(), servico, lido, "codigo=?",
                                           {servico.codigo}))
        throw EBancoDados("O serviço " + QString::number(servico.codigo) + " não está mais no cadastro.");
}

void excluir_servico(TBanco &banco, int codigo) { banco.Executar("delete from servicos where codigo=?", {codigo}); }

// ---- Employees ----

std::vector<TFuncionario> listar_funcionarios(TBanco &banco)
{
    auto funcionarios = selecionar(banco, CamposFuncionario, "", "from funcion order by codigo");
    ordenar(funcionarios, [](const TFuncionario &f) { return f.nome; });
    return funcionarios;
}

std::optional<TFuncionario> ler_funcionario(TBanco &banco, int codigo)
{
    return selecionar_um(banco, CamposFuncionario, "", "from funcion where codigo=?", {codigo});
}

bool funcionario_existe(TBanco &banco, const QString &codigo)
{
    return ler_funcionario(banco, codigo.trimmed().toInt()).has_value();
}

// ---- NBS and national service codes ----

std::vector<TCodigo_descricao> listar_nbs(TBanco &banco, const QString &busca, TOrdem_codigo ordem)
{
    return listar_codigos(banco, "nbs", busca, ordem);
}
std::optional<TCodigo_descricao> ler_nbs(TBanco &banco, const QString &codigo)
{
    return selecionar_um(banco, CamposCodigo, "", "from nbs where codigo=?", {codigo.trimmed()});
}
std::vector<TCodigo_descricao> listar_classemo(TBanco &banco, const QString &busca, TOrdem_codigo ordem)
{
    return listar_codigos(banco, "classemo", busca, ordem);
}
std::optional<TCodigo_descricao> ler_classemo(TBanco &banco, const QString &codigo)
{
    return selecionar_um(banco, CamposCodigo, "", "from classemo where codigo=?", {codigo.trimmed()});
}

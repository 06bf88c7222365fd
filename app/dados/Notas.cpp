#include "app/dados/Notas.h"

#include "app/dados/Campos.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "dfe/DFeTexto.h"
#include <utility>

namespace {

constexpr char EmDuvida[] = "exists (select 1 from envio e where e.numero=n.numero)"; // of the archive row n

// Taker (t) and intermediary (i), looked up from the customers.
template <class T> TCampos<T> com_partes(TCampos<T> campos)
{
    const auto ler = TModo::SoLeitura;
    const TCampos<T> partes = {
        {"t.cnpj", &T::cnpj, ler},
        {"t.ie", &T::ie, ler},
        {"t.nome", &T::nome, ler},
        {"t.fone", &T::telefone, ler},
        {"t.cep", &T::cep, ler},
        {"t.endereco", &T::endereco, ler},
        {"t.numero", &T::nro, ler},
        {"t.complemento", &T::complemento, ler},
        {"t.bairro", &T::bairro, ler},
        {"t.cidade", &T::cidade, ler},
        {"t.uf", &T::uf, ler},
        {"t.email", &T::email, ler},
        {"i.cnpj", &T::cnpj_intermediario, ler},
        {"i.ie", &T::ie_intermediario, ler},
        {"i.nome", &T::nome_intermediario, ler},
        {"i.fone", &T::telefone_intermediario, ler},
        {"i.cep", &T::cep_intermediario, ler},
        {"i.endereco", &T::endereco_intermediario, ler},
        {"i.numero", &T::nro_intermediario, ler},
        {"i.complemento", &T::complemento_intermediario, ler},
        {"i.bairro", &T::bairro_intermediario, ler},
        {"i.cidade", &T::cidade_intermediario, ler},
        {"i.uf", &T::uf_intermediario, ler},
        {"i.email", &T::email_intermediario, ler},
    };
    campos.insert(campos.end(), partes.begin(), partes.end());
    return campos;
}

const TCampos<TRascunho> &campos_nfse()
{
    using T = TRascunho;
    static const TCampos<T> campos = com_partes<T>({
        {"numero", &T::numero},
        {"serie", &T::serie},
        {"data_emissao", &T::data_emissao},
        {"BaseCalculo", &T::BaseCalculo},
        {"Aliquota", &T::Aliquota},
        {"ValorISS", &T::ValorISS},
        {"ValorIssRetido", &T::ValorIssRetido},
        {"ValorLiquidoNfse", &T::ValorLiquidoNfse},
        {"intermediario_codigo", &T::intermediario_codigo, TModo::Codigo},
        {"documento_numero", &T::documento_numero},
        {"tomador_codigo", &T::tomador_codigo, TModo::Codigo},
        {"valorservicos", &T::valorservicos},
        {"nNf", &T::nNf},
        {"numero_lote", &T::numero_lote},
        {"valordeducoes", &T::valordeducoes},
        {"aliquotapis", &T::aliquotapis},
        {"aliquotacofins", &T::aliquotacofins},
        {"valorinss", &T::valorinss},
        {"valorir", &T::valorir},
        {"valorcsll", &T::valorcsll},
        {"outrasretencoes", &T::outrasretencoes},
        {"outras_infos", &T::outras_infos},
    });
    return campos;
}

// What the lines of a draft and of an archive row have alike.
template <class T> TCampos<T> com_a_linha(TCampos<T> campos)
{
    const TCampos<T> linha = {
        {"id", &T::id},
        {"numero", &T::numero},
        {"codigo", &T::codigo, TModo::Codigo},
        {"codigo_servico", &T::codigo_servico},
        {"codigo_nbs", &T::codigo_nbs},
        {"descricao", &T::descricao},
        {"codigo_tribmunicipio", &T::codigo_tribmunicipio},
        {"idcidade", &T::idcidade},
        {"valorservicos", &T::valorservicos},
        {"ValorDeducoes", &T::ValorDeducoes},
        {"DescontoIncondicionado", &T::DescontoIncondicionado},
        {"DescontoCondicionado", &T::DescontoCondicionado},
        {"valor_servico", &T::valor_servico},
        {"qtde", &T::qtde},
        {"cnae", &T::cnae},
        {"aliquota", &T::aliquota},
    };
    campos.insert(campos.end(), linha.begin(), linha.end());
    return campos;
}

const TCampos<TNota_linha> &campos_anfse1()
{
    static const TCampos<TNota_linha> campos = com_a_linha<TNota_linha>({});
    return campos;
}

const TCampos<TRascunho_linha> &campos_nfse1()
{
    using T = TRascunho_linha;
    static const TCampos<T> campos = com_a_linha<T>({
        {"Discriminacao", &T::Discriminacao},
        {"outrasretencoes", &T::outrasretencoes},
        {"valorinss", &T::valorinss},
        {"valorir", &T::valorir},
        {"valorcsll", &T::valorcsll},
        {"c.descricao", &T::desccodserv, TModo::SoLeitura},
    });
    return campos;
}

const TCampos<TNota_arquivada> &campos_anfse()
{
    using T = TNota_arquivada;
    static const TCampos<T> campos = com_partes<T>({
        {"numero", &T::numero},
        {"ambiente", &T::ambiente},
        {"serie", &T::serie},
        {"data_emissao", &T::data_emissao},
        {"BaseCalculo", &T::BaseCalculo},
        {"Aliquota", &T::Aliquota},
        {"ValorISS", &T::ValorISS},
        {"ValorIssRetido", &T::ValorIssRetido},
        {"ValorLiquidoNfse", &T::ValorLiquidoNfse},
        {"tomador_codigo", &T::tomador_codigo, TModo::Codigo},
        {"intermediario_codigo", &T::intermediario_codigo, TModo::Codigo},
        {"documento_numero", &T::documento_numero},
        {"valorservicos", &T::valorservicos},
        {"nNf", &T::nNf},
        {"enviada", &T::enviada},
        {"numero_lote", &T::numero_lote},
        {"chnfs", &T::chnfs},
        {"chdps", &T::chdps},
        {"arquivo_xml_antes_de_enviar", &T::arquivo_xml_antes_de_enviar},
        {"arquivo_xml_enviado", &T::arquivo_xml_enviado},
        {"cancelada", &T::cancelada},
        {"Arquivo_XML_Cancelamento", &T::Arquivo_XML_Cancelamento},
        {"sem_documento", &T::sem_documento},
        {EmDuvida, &T::em_duvida, TModo::SoLeitura},
        {"t.email_nfe", &T::email_nfe, TModo::SoLeitura},
    });
    return campos;
}

const TCampos<TEnvio> &campos_envio()
{
    using T = TEnvio;
    static const TCampos<T> campos = {
        {"id", &T::id},
        {"numero", &T::numero},
        {"rascunho", &T::rascunho, TModo::Codigo},
        {"momento", &T::momento},
        {"dps", &T::dps},
        {"tomador_codigo", &T::tomador_codigo, TModo::Codigo},
        {"intermediario_codigo", &T::intermediario_codigo, TModo::Codigo},
        {"valorservicos", &T::valorservicos},
        {"BaseCalculo", &T::BaseCalculo},
        {"Aliquota", &T::Aliquota},
        {"ValorISS", &T::ValorISS},
        {"ValorIssRetido", &T::ValorIssRetido},
        {"ValorLiquidoNfse", &T::ValorLiquidoNfse},
        {"detalhes", &T::detalhes},
    };
    return campos;
}

// The lines of an archive row (anfse1) or of a sending (envio1).
std::vector<TNota_linha> listar_linhas(TBanco &banco, const QString &tabela, int numero)
{
    return selecionar(banco, campos_anfse1(), "l", "from " + tabela + " l where l.numero=? order by l.id", {numero});
}

void gravar_linhas(TBanco &banco, const QString &tabela, int numero, const std::vector<TNota_linha> &linhas)
{
    banco.Executar("delete from " + tabela + " where numero=?", {numero});
    for (TNota_linha linha : linhas) {
        linha.numero = numero;
        inserir(banco, tabela, campos_anfse1(), linha, "id");
    }
}

const QString DeNfse = "from nfse n left join cliente t on t.codigo=n.tomador_codigo "
                       "left join cliente i on i.codigo=n.intermediario_codigo ";
const QString DeAnfse = "from anfse n left join cliente t on t.codigo=n.tomador_codigo "
                        "left join cliente i on i.codigo=n.intermediario_codigo ";

} // namespace

// ---- Drafts ----

std::vector<TRascunho> listar_nfse(TBanco &banco)
{
    return selecionar(banco, campos_nfse(), "n", DeNfse + "order by n.numero");
}

std::optional<TRascunho> ler_nfse(TBanco &banco, int numero)
{
    return selecionar_um(banco, campos_nfse(), "n", DeNfse + "where n.numero=?", {numero});
}

std::vector<TRascunho_linha> listar_nfse1(TBanco &banco, int numero)
{
    return selecionar(banco, campos_nfse1(), "l",
                      "from nfse1 l left join classemo c on c.codigo=l.codigo_servico where l.numero=? order by l.id",
                      {numero});
}

int localizar_nfse(TBanco &banco, const QString &serie, const QString &documento_numero)
{
    if (documento_numero.isEmpty())
        return 0;
    return banco.Valor("select numero from nfse where documento_numero=? and serie=?", {documento_numero, serie})
        .toInt();
}

void totalizar(TRascunho &rascunho, const std::vector<TRascunho_linha> &linhas)
{
    double servicos = 0, condicionado = 0, incondicionado = 0;
    rascunho.valordeducoes = rascunho.valorinss = rascunho.valorir = rascunho.valorcsll = 0;
    rascunho.outrasretencoes = 0;
    for (const TRascunho_linha &linha : linhas) {
        servicos += linha.vl_total();
        condicionado += linha.vl_desconto_condicionado();
        incondicionado += linha.vl_desconto_incondicionado();
        rascunho.valordeducoes += linha.ValorDeducoes;
        rascunho.valorinss += linha.valorinss;
        rascunho.valorir += linha.valorir;
        rascunho.valorcsll += linha.valorcsll;
        rascunho.outrasretencoes += linha.outrasretencoes;
    }
    rascunho.valorservicos = Arredondar(servicos);
    rascunho.BaseCalculo = Arredondar(servicos - rascunho.valordeducoes - incondicionado);
    rascunho.ValorISS = Arredondar(rascunho.Aliquota * rascunho.BaseCalculo / 100);
    // PIS and COFINS by rate are the company's own debt: the taker pays them as part of the price.
    rascunho.ValorLiquidoNfse =
        Arredondar(servicos - rascunho.valorinss - rascunho.valorir - rascunho.valorcsll - rascunho.outrasretencoes -
                   rascunho.ValorIssRetido - incondicionado - condicionado);
}

int nova_nfse(TBanco &banco)
{
    TTransacao transacao(banco);
    const TConfig_nf config = ler_confignf(banco);
    TRascunho rascunho;
    rascunho.serie = config.serie_da_dps();
    rascunho.data_emissao = QDate::currentDate();
    if (config.NFSE_Reservar_Numero)
        rascunho.documento_numero = QString::number(proximo_dps(banco));
    const int numero = inserir(banco, "nfse", campos_nfse(), rascunho, "numero");
    transacao.Commit();
    return numero;
}

void gravar_nfse(TBanco &banco, TRascunho &rascunho, std::vector<TRascunho_linha> &linhas)
{
    TRascunho novo = rascunho;
    std::vector<TRascunho_linha> novas = linhas;
    totalizar(novo, novas);

    TTransacao transacao(banco);
    if (novo.numero == 0)
        novo.numero = inserir(banco, "nfse", campos_nfse(), novo, "numero");
    else if (!atualizar<TRascunho>(banco, "nfse", campos_nfse(), novo, nullptr, "numero=?", {novo.numero}))
        throw EBancoDados(NotaSumiu);
    banco.Executar("delete from nfse1 where numero=?", {novo.numero});
    for (TRascunho_linha &linha : novas) {
        linha.numero = novo.numero;
        linha.valorservicos = linha.vl_liquido_total();
        linha.id = inserir(banco, "nfse1", campos_nfse1(), linha, "id");
    }
    transacao.Commit();
    // Only now: after a failure the caller's records are as they were and can be saved again.
    rascunho = std::move(novo);
    linhas = std::move(novas);
}

void excluir_nfse(TBanco &banco, int numero)
{
    TTransacao transacao(banco);
    banco.Executar("delete from nfse1 where numero=?", {numero});
    banco.Executar("delete from nfse where numero=?", {numero});
    transacao.Commit();
}

void totalizar_nfse(TBanco &banco, int numero)
{
    TTransacao transacao(banco);
    const std::optional<TRascunho> lido = ler_nfse(banco, numero);
    if (!lido)
        throw EBancoDados(NotaSumiu);
    TRascunho novo = *lido;
    totalizar(novo, listar_nfse1(banco, numero));
    atualizar(banco, "nfse", campos_nfse(), novo, &*lido, "numero=?", {numero});
    transacao.Commit();
}

// ---- Archive ----

namespace {

struct TOnde {
    QString sql;
    QVariantList valores;
};

// What the operator typed, as the content of a "like" pattern with "!" as its escape.
QString literal_like(QString texto) { return texto.replace("!", "!!").replace("%", "!%").replace("_", "!_"); }

TOnde montar_onde(const TFiltro_anfse &filtro)
{
    QStringList partes;
    QVariantList valores;
    const auto juntar = [&](const QString &parte, const QVariant &valor) {
        partes << parte;
        valores << valor;
    };
    if (filtro.inicio.isValid())
        juntar("n.data_emissao>=?", filtro.inicio);
    if (filtro.fim.isValid())
        juntar("n.data_emissao<=?", filtro.fim);
    if (filtro.ambiente)
        juntar("n.ambiente=?", *filtro.ambiente);
    switch (filtro.situacao) {
    case TSituacao_filtro::Canceladas:
        partes << "n.cancelada is true";
        break;
    case TSituacao_filtro::Enviadas:
        partes << "n.enviada is true and n.cancelada is not true";
        break;
    case TSituacao_filtro::NaoEnviadas:
        partes << "n.enviada is not true";
        break;
    case TSituacao_filtro::Todas:
        break;
    }
    if (filtro.tomador_codigo > 0) {
        juntar("n.tomador_codigo=?", filtro.tomador_codigo);
    } else {
        // Within the customers, so that their few matches lead to the invoices.
        QStringList cliente;
        const auto conter = [&](const QString &coluna, const QString &texto) {
            if (texto.isEmpty())
                return;
            cliente << coluna + " like ? escape '!'";
            valores << "%" + literal_like(texto) + "%";
        };
        conter("nome_busca", sem_acentos(filtro.nome));
        conter("documento_busca", so_documento(filtro.cnpj));
        conter("replace(replace(replace(upper(ie),'.',''),'-',''),'/','')", so_documento(filtro.ie));
        if (!cliente.isEmpty())
            partes << "n.tomador_codigo in (select codigo from cliente where " + cliente.join(" and ") + ")";
    }
    return {partes.isEmpty() ? QString() : "where " + partes.join(" and ") + " ", valores};
}

QString ordenar(TOrdem_anfse ordem)
{
    switch (ordem) {
    case TOrdem_anfse::NumeroNFSe:
        return "order by n.nNf,n.numero";
    case TOrdem_anfse::DataEmissao:
        return "order by n.data_emissao,n.numero";
    case TOrdem_anfse::NumeroDPS: // a text of numerals: the shorter one is the lower number
        return "order by length(n.documento_numero),n.documento_numero,n.numero";
    case TOrdem_anfse::Natural:
        break;
    }
    return "order by n.numero";
}

} // namespace

std::vector<int> listar_chaves_anfse(TBanco &banco, const TFiltro_anfse &filtro, TOrdem_anfse ordem)
{
    completar_busca_clientes(banco);
    const TOnde onde = montar_onde(filtro);
    std::vector<int> chaves;
    banco.Consultar("select n.numero from anfse n " + onde.sql + ordenar(ordem), onde.valores,
                    [&](const QSqlQuery &linha) { chaves.push_back(linha.value(0).toInt()); });
    return chaves;
}

std::vector<TNota_arquivada> listar_anfse(TBanco &banco, const std::vector<int> &chaves)
{
    return selecionar_chaves(banco, campos_anfse(), "n", DeAnfse, "n.numero", &TNota_arquivada::numero, chaves);
}

void percorrer_anfse(TBanco &banco, const std::vector<int> &chaves,
                     const std::function<void(const TNota_arquivada &, int)> &funcao)
{
    constexpr std::size_t Lote = 64;
    for (std::size_t i = 0; i < chaves.size(); i += Lote) {
        const auto inicio = chaves.begin() + std::ptrdiff_t(i);
        const auto fim = chaves.begin() + std::ptrdiff_t(std::min(i + Lote, chaves.size()));
        std::size_t posicao = i;
        for (const TNota_arquivada &nota : listar_anfse(banco, std::vector<int>(inicio, fim)))
            funcao(nota, int(++posicao));
    }
}

TTotais_anfse totalizar_anfse(TBanco &banco, const TFiltro_anfse &filtro)
{
    const TOnde onde = montar_onde(filtro);
    TTotais_anfse totais;
    // The rates of an invoice weigh as the values of its lines do.
    const QString valor = "coalesce(nullif(l.qtde,0),1)*l.valor_servico";
    const QString aliquota = "(select coalesce(sum(" + valor + "*l.aliquota)/nullif(sum(" + valor +
                             "),0),max(l.aliquota)) from anfse1 l where l.numero=n.numero)";
    banco.Consultar(
        "select count(*),sum(n.valorservicos),sum(n.valorservicos*" + aliquota +
            "),count(case when n.enviada is true and n.cancelada is true then 1 end),"
            "count(case when n.enviada is not true then 1 end),count(case when n.enviada is not true then case when " +
            EmDuvida + " then 1 end end) from anfse n " + onde.sql,
        onde.valores, [&](const QSqlQuery &linha) {
            totais.notas = linha.value(0).toInt();
            totais.servicos = Arredondar(linha.value(1).toDouble());
            totais.imposto = Arredondar(linha.value(2).toDouble() / 100);
            totais.canceladas = linha.value(3).toInt();
            totais.em_duvida = linha.value(5).toInt();
            totais.nao_enviadas = linha.value(4).toInt() - totais.em_duvida;
        });
    return totais;
}

int localizar_anfse_nNf(TBanco &banco, const TFiltro_anfse &filtro, TOrdem_anfse ordem, const QString &algarismos)
{
    const qint64 numero = so_numeros(algarismos).left(15).toLongLong();
    if (numero <= 0)
        return 0;
    // 12, 120 to 129, 1200 to 1299 ...: ranges that the index serves.
    QStringList faixas;
    qint64 de = numero, ate = numero;
    while (ate < 1'000'000'000'000'000) {
        faixas << "n.nNf between " + QString::number(de) + " and " + QString::number(ate);
        de *= 10;
        ate = ate * 10 + 9;
    }
    TOnde onde = montar_onde(filtro);
    onde.sql += (onde.sql.isEmpty() ? "where (" : "and (") + faixas.join(" or ") + ") ";
    return banco.Valor("select n.numero from anfse n " + onde.sql + ordenar(ordem) + " limit 1", onde.valores).toInt();
}

std::optional<TNota_arquivada> ler_anfse(TBanco &banco, int numero)
{
    return selecionar_um(banco, campos_anfse(), "n", DeAnfse + "where n.numero=?", {numero});
}

std::vector<TNota_linha> listar_anfse1(TBanco &banco, int numero) { return listar_linhas(banco, "anfse1", numero); }

std::optional<TNota_arquivada> localizar_anfse(TBanco &banco, int ambiente, const QString &serie,
                                               const QString &documento_numero)
{
    return selecionar_um(banco, campos_anfse(), "n",
                         DeAnfse + "where n.documento_numero=? and n.serie=? and n.ambiente=?",
                         {documento_numero, serie, ambiente});
}

void gravar_anfse(TBanco &banco, TNota_arquivada &nota, const std::vector<TNota_linha> *linhas)
{
    TTransacao transacao(banco);
    int numero = nota.numero;
    if (numero == 0) {
        TNota_arquivada nova = nota;
        nova.numero = numero = proximo_movimento(banco);
        inserir(banco, "anfse", campos_anfse(), nova);
    } else if (!atualizar<TNota_arquivada>(banco, "anfse", campos_anfse(), nota, nullptr, "numero=?", {numero})) {
        throw EBancoDados("A nota " + QString::number(numero) + " não está mais no arquivo de notas.");
    }
    if (linhas)
        gravar_linhas(banco, "anfse1", numero, *linhas);
    transacao.Commit();
    nota.numero = numero;
}

std::vector<TNota_linha> linhas_para_arquivo(const std::vector<TRascunho_linha> &linhas)
{
    return {linhas.begin(), linhas.end()};
}

void marcar_cancelada(TBanco &banco, int numero, const QString &arquivo_xml_cancelamento)
{
    banco.Executar("update anfse set cancelada=true,Arquivo_XML_Cancelamento=? where numero=?",
                   {arquivo_xml_cancelamento, numero});
}

void concluir_anfse(TBanco &banco, TNota_arquivada &nota, int rascunho, const std::vector<TNota_linha> *linhas)
{
    TTransacao transacao(banco);
    const bool antes = std::exchange(nota.enviada, true);
    try {
        // Another workstation may have cancelled it while this one asked the service.
        if (const std::optional<TNota_arquivada> atual = ler_anfse(banco, nota.numero)) {
            nota.cancelada = atual->cancelada;
            nota.Arquivo_XML_Cancelamento = atual->Arquivo_XML_Cancelamento;
        }
        gravar_anfse(banco, nota, linhas);
        excluir_envios(banco, listar_envios(banco, nota.numero));
        if (rascunho != 0)
            excluir_nfse(banco, rascunho);
        transacao.Commit();
    } catch (...) {
        nota.enviada = antes;
        throw;
    }
    nota.em_duvida = false;
}

std::vector<TNota_arquivada> listar_anfse_sem_documento(TBanco &banco)
{
    return selecionar(banco, campos_anfse(), "n", DeAnfse + "where n.sem_documento order by n.numero");
}

// ---- Sendings without an answer ----

TEnvio envio_da_anfse(TBanco &banco, const TNota_arquivada &nota, int rascunho)
{
    TEnvio envio;
    envio.partes_e_valores() = nota;
    envio.numero = nota.numero;
    envio.rascunho = rascunho;
    envio.linhas = listar_anfse1(banco, nota.numero);
    return envio;
}

void inserir_envio(TBanco &banco, TEnvio &envio)
{
    TTransacao transacao(banco);
    const int id = inserir(banco, "envio", campos_envio(), envio, "id");
    gravar_linhas(banco, "envio1", id, envio.linhas);
    transacao.Commit();
    envio.id = id;
}

void gravar_dps_do_envio(TBanco &banco, const TEnvio &envio)
{
    banco.Executar("update envio set dps=? where id=?", {envio.dps, envio.id});
}

void excluir_envios(TBanco &banco, const std::vector<TEnvio> &envios)
{
    TTransacao transacao(banco);
    for (const TEnvio &envio : envios) {
        banco.Executar("delete from envio1 where numero=?", {envio.id});
        banco.Executar("delete from envio where id=?", {envio.id});
    }
    transacao.Commit();
}

std::vector<TEnvio> listar_envios(TBanco &banco, int numero)
{
    std::vector<TEnvio> envios =
        selecionar(banco, campos_envio(), "e", "from envio e where e.numero=? order by e.id desc", {numero});
    for (TEnvio &envio : envios)
        envio.linhas = listar_linhas(banco, "envio1", envio.id);
    return envios;
}

namespace {

// Rows with a sending (e) that meets the condition, which may also name the row (a).
std::vector<TNota_arquivada> duvidas_onde(TBanco &banco, const QString &condicao, const QVariantList &valores = {})
{
    return selecionar(banco, campos_anfse(), "n",
                      DeAnfse +
                          "where n.numero in (select e.numero from envio e cross join anfse a "
                          "where a.numero=e.numero and (" +
                          condicao + ")) order by n.numero",
                      valores);
}

} // namespace

std::vector<TNota_arquivada> listar_duvidas(TBanco &banco) { return duvidas_onde(banco, "true"); }

std::vector<TNota_arquivada> listar_duvidas(TBanco &banco, const TRascunho &rascunho)
{
    return duvidas_onde(banco, "e.rascunho=? or (a.documento_numero=? and a.serie=?)",
                        {rascunho.numero, rascunho.documento_numero, rascunho.serie});
}

std::vector<TNota_arquivada> listar_duvidas_sem_rascunho(TBanco &banco)
{
    return duvidas_onde(banco, "not exists (select 1 from nfse r where r.numero=e.rascunho)");
}

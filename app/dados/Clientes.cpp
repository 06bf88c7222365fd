#include "app/dados/Clientes.h"

#include "app/dados/Campos.h"
#include "app/dados/Contadores.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Palavras.h"
#include "app/geral/Textos.h"
#include <QHash>
#include <QMap>
#include <algorithm>

namespace {

const TCampos<TCliente> &campos_cliente()
{
    using T = TCliente;
    static const TCampos<T> campos = {
        {"codigo", &T::codigo},
        {"id", &T::id},
        {"nome", &T::nome},
        {"fantasia", &T::fantasia},
        {"endereco", &T::endereco},
        {"numero", &T::numero},
        {"complemento", &T::complemento},
        {"bairro", &T::bairro},
        {"cep", &T::cep},
        {"cidade", &T::cidade},
        {"uf", &T::uf},
        {"fone", &T::fone},
        {"email", &T::email},
        {"email_nfe", &T::email_nfe},
        {"email_financeiro", &T::email_financeiro},
        {"contato", &T::contato},
        {"pagina", &T::pagina},
        {"cnpj", &T::cnpj},
        {"ie", &T::ie},
        {"im", &T::im},
        {"dtnascim", &T::dtnascim},
        {"pai", &T::pai},
        {"mae", &T::mae},
        {"conjuge", &T::conjuge},
        {"referencia", &T::referencia},
        {"naturalidade", &T::naturalidade},
        {"limite", &T::limite},
        {"limitar", &T::limitar},
        {"cliente", &T::cliente},
        {"fornecedor", &T::fornecedor},
        {"bloqueio", &T::bloqueio},
        {"alerta", &T::alerta},
        {"datacadastro", &T::datacadastro},
        {"servico_codigo", &T::servico_codigo, TModo::Codigo},
        {"servico_cobrar_taxa", &T::servico_cobrar_taxa},
        {"codigo_representante", &T::codigo_representante, TModo::Codigo},
        {"data_alteracao", &T::data_alteracao},
        {"hora_alteracao", &T::hora_alteracao},
        {"obs", &T::obs},
        {"profissao", &T::profissao},
        {"s.descricao", &T::servico_descricao, TModo::SoLeitura},
        {"s.valor", &T::servico_valor, TModo::SoLeitura},
        {"f.nome", &T::nome_representante, TModo::SoLeitura},
    };
    return campos;
}

const QString DeCliente = "from cliente c left join servicos s on s.codigo=c.servico_codigo "
                          "left join funcion f on f.codigo=c.codigo_representante";

// The column texto_busca holds these fields, normalised, each behind a mark of its own. The first seven are searched by
// words. The database watches the same columns: see vigiar_textos.
constexpr QString TCliente::*CamposBusca[] = {
    &TCliente::nome,      &TCliente::fantasia,
    &TCliente::cidade,    &TCliente::bairro,
    &TCliente::contato,   &TCliente::referencia,
    &TCliente::endereco,  &TCliente::uf,
    &TCliente::profissao, &TCliente::email,
    &TCliente::fone,      &TCliente::obs,
    &TCliente::email_nfe, &TCliente::email_financeiro,
    &TCliente::pagina,    &TCliente::cnpj,
    &TCliente::ie,        &TCliente::im,
    &TCliente::pai,       &TCliente::mae,
    &TCliente::conjuge,   &TCliente::naturalidade,
};
constexpr int CamposPorPalavra = 7;

// A character that no text has.
QChar marca_do_campo(int campo) { return QChar(0xE000 + campo); }

int numero_do_campo(QString TCliente::*campo)
{
    return int(std::find(std::begin(CamposBusca), std::end(CamposBusca), campo) - std::begin(CamposBusca));
}

QString varias(const QString &marcas, qsizetype vezes) { return (marcas + ",").repeated(int(vezes) - 1) + marcas; }

void gravar_busca(TBanco &banco, const std::vector<TCliente> &clientes)
{
    QVariantList codigos, colunas_busca, palavras;
    for (const TCliente &cliente : clientes) {
        QString texto;
        QMap<QString, int> campos_da_palavra;
        for (int i = 0; i < int(std::size(CamposBusca)); ++i) {
            const QString campo = sem_acentos(cliente.*CamposBusca[i]);
            texto += marca_do_campo(i) + campo;
            if (i < CamposPorPalavra) {
                for (const QString &palavra : separar_palavras(campo))
                    campos_da_palavra[palavra] |= 1 << i;
            }
        }
        const QString documento = so_documento(cliente.cnpj);
        texto += marca_do_campo(int(std::size(CamposBusca))) + documento;
        codigos << cliente.codigo;
        colunas_busca << cliente.codigo << sem_acentos(cliente.nome) << documento << texto;
        for (auto i = campos_da_palavra.cbegin(); i != campos_da_palavra.cend(); ++i)
            palavras << i.key() << cliente.codigo << i.value();
    }
    banco.Executar("update cliente set nome_busca=v.column2,documento_busca=v.column3,texto_busca=v.column4 from "
                   "(values " +
                       varias("(cast(? as integer),?,?,?)", codigos.size()) + ") as v where cliente.codigo=v.column1",
                   colunas_busca);
    banco.Executar("delete from cliente_palavras where codigo in (" + varias("?", codigos.size()) + ")", codigos);
    constexpr int PorVez = 100 * 3;
    for (int i = 0; i < palavras.size(); i += PorVez) {
        const QVariantList parte = palavras.mid(i, PorVez);
        banco.Executar("insert into cliente_palavras (palavra,codigo,campos) values " +
                           varias("(?,?,?)", parte.size() / 3),
                       parte);
    }
}

} // namespace

std::vector<int> clientes_com_palavras(TBanco &banco, const QString &texto)
{
    // The longest word leaves the fewest rows.
    QStringList palavras = separar_palavras(texto);
    std::stable_sort(palavras.begin(), palavras.end(),
                     [](const auto &a, const auto &b) { return a.size() > b.size(); });

    using TAchado = std::pair<int, int>; // code, fields
    std::vector<TAchado> achados;
    for (qsizetype i = 0; i < palavras.size(); ++i) {
        QString sql = "select codigo,campos from cliente_palavras where palavra>=? and palavra<?";
        QVariantList valores = {palavras[i], fim_do_prefixo(palavras[i])};
        if (i > 0) {
            sql += " and codigo in (select codigo from cliente_palavras where palavra>=? and palavra<?)";
            valores << palavras[0] << fim_do_prefixo(palavras[0]);
        }
        std::vector<TAchado> lidos;
        banco.Consultar(sql, valores, [&](const QSqlQuery &linha) {
            lidos.emplace_back(linha.value(0).toInt(), linha.value(1).toInt());
        });
        std::sort(lidos.begin(), lidos.end());
        // Several words of a customer may begin alike.
        std::size_t fim = 0;
        for (const TAchado &lido : lidos) {
            if (fim > 0 && lidos[fim - 1].first == lido.first)
                lidos[fim - 1].second |= lido.second;
            else
                lidos[fim++] = lido;
        }
        lidos.resize(fim);
        if (i == 0) {
            achados = std::move(lidos);
            continue;
        }
        std::vector<TAchado> comuns;
        auto outro = lidos.cbegin();
        for (const TAchado &achado : achados) {
            while (outro != lidos.cend() && outro->first < achado.first)
                ++outro;
            if (outro != lidos.cend() && outro->first == achado.first && (outro->second & achado.second) != 0)
                comuns.emplace_back(achado.first, outro->second & achado.second);
        }
        achados = std::move(comuns);
    }
    std::vector<int> codigos;
    codigos.reserve(achados.size());
    for (const TAchado &achado : achados)
        codigos.push_back(achado.first);
    return codigos;
}

std::vector<int> listar_chaves_clientes(TBanco &banco, const TFiltro_cliente &filtro, TOrdem_cliente ordem)
{
    completar_busca_clientes(banco);
    QStringList onde;
    QVariantList valores;

    const bool por_palavras = !separar_palavras(filtro.palavras).isEmpty();
    std::vector<int> com_palavras;
    if (por_palavras) {
        com_palavras = clientes_com_palavras(banco, filtro.palavras);
        if (com_palavras.empty())
            return {};
        if (com_palavras.size() <= 500) {
            onde << "c.codigo in (" + varias("?", qsizetype(com_palavras.size())) + ")";
            for (const int codigo : com_palavras)
                valores << codigo;
        }
    }
    const QString nome = sem_acentos(filtro.nome);
    if (!nome.isEmpty()) {
        onde << "c.nome_busca>=? and c.nome_busca<?";
        valores << nome << fim_do_prefixo(nome);
    }

    bool todas_as_linhas = false;
    const auto contem = [&](QString texto) {
        onde << "c.texto_busca like ? escape '!'";
        valores << "%" + texto.replace("!", "!!").replace("%", "!%").replace("_", "!_") + "%";
        todas_as_linhas = true;
    };
    const auto comeca = [&](const QString &digitado, QString TCliente::*campo) {
        if (const QString texto = sem_acentos(digitado); !texto.isEmpty())
            contem(marca_do_campo(numero_do_campo(campo)) + texto);
    };
    comeca(filtro.fantasia, &TCliente::fantasia);
    comeca(filtro.bairro, &TCliente::bairro);
    comeca(filtro.cidade, &TCliente::cidade);
    comeca(filtro.uf, &TCliente::uf);
    comeca(filtro.profissao, &TCliente::profissao);

    // The database finds the text in any field; which one it is, is looked at here.
    std::vector<std::pair<int, QString>> testes;
    const auto contem_no_campo = [&](const QString &digitado, QString TCliente::*campo) {
        if (const QString texto = sem_acentos(digitado); !texto.isEmpty()) {
            contem(texto);
            testes.emplace_back(numero_do_campo(campo), texto);
        }
    };
    contem_no_campo(filtro.contato, &TCliente::contato);
    contem_no_campo(filtro.email, &TCliente::email);
    contem_no_campo(filtro.fone, &TCliente::fone);
    contem_no_campo(filtro.obs, &TCliente::obs);
    if (const QString expressao = sem_acentos(filtro.expressao); !expressao.isEmpty())
        contem(expressao);

    const auto marcar = [&](const QString &coluna, TSim_nao_todos escolha) {
        if (escolha != TSim_nao_todos::Todos)
            onde << coluna + (escolha == TSim_nao_todos::Sim ? " is true" : " is not true");
    };
    marcar("c.cliente", filtro.clientes);
    marcar("c.fornecedor", filtro.fornecedores);

    QString sql = testes.empty() ? "select c.codigo from cliente c" : "select c.codigo,c.texto_busca from cliente c";
    if (!onde.isEmpty())
        sql += " where " + onde.join(" and ");
    static const QHash<TOrdem_cliente, QString> colunas_ordem = {{TOrdem_cliente::Nome, "c.nome_busca"},
                                                                 {TOrdem_cliente::Cnpj, "c.documento_busca"},
                                                                 {TOrdem_cliente::Ie, "c.ie"}};
    sql += " order by ";
    if (ordem != TOrdem_cliente::Codigo) {
        const QString coluna = colunas_ordem[ordem];
        // An expression has no index: SQLite would follow it to each row, all over the file, to save sorting a few.
        sql += (todas_as_linhas ? "coalesce(" + coluna + ",'')" : coluna) + ",";
    }
    sql += "c.codigo";

    std::vector<int> chaves;
    banco.Consultar(sql, valores, [&](const QSqlQuery &linha) {
        const int codigo = linha.value(0).toInt();
        if (por_palavras && !std::binary_search(com_palavras.begin(), com_palavras.end(), codigo))
            return;
        if (!testes.empty()) {
            const QString textos = linha.value(1).toString();
            for (const auto &[campo, texto] : testes) {
                const auto inicio = textos.indexOf(marca_do_campo(campo)),
                           fim = textos.indexOf(marca_do_campo(campo + 1));
                const auto achado = textos.indexOf(texto, inicio);
                if (achado < 0 || achado > fim)
                    return;
            }
        }
        chaves.push_back(codigo);
    });
    return chaves;
}

std::vector<TCliente> listar_clientes(TBanco &banco, const std::vector<int> &chaves)
{
    return selecionar_chaves(banco, campos_cliente(), "c", DeCliente, "c.codigo", &TCliente::codigo, chaves);
}

std::optional<TCliente> ler_cliente(TBanco &banco, int codigo)
{
    return selecionar_um(banco, campos_cliente(), "c", DeCliente + " where c.codigo=?", {codigo});
}

int localizar_cliente_nome(TBanco &banco, const QString &inicio)
{
    const QString nome = sem_acentos(inicio);
    if (nome.isEmpty())
        return 0;
    completar_busca_clientes(banco);
    return banco
        .Valor("select codigo from cliente where nome_busca>=? and nome_busca<? order by nome_busca,codigo limit 1",
               {nome, fim_do_prefixo(nome)})
        .toInt();
}

int localizar_cliente(TBanco &banco, const QString &codigo_ou_documento)
{
    const QString documento = so_documento(codigo_ou_documento);
    // A CPF can look like a code; a code is never that long.
    if (documento.size() == 11 || documento.size() == 14)
        return cnpj_de_outro_cliente(banco, 0, documento);
    bool numero = false;
    const int codigo = codigo_ou_documento.trimmed().toInt(&numero);
    return numero && codigo > 0 ? banco.Valor("select codigo from cliente where codigo=?", {codigo}).toInt() : 0;
}

int cnpj_de_outro_cliente(TBanco &banco, int codigo, const QString &cnpj)
{
    const QString documento = so_documento(cnpj);
    if (documento.isEmpty())
        return 0;
    completar_busca_clientes(banco);
    return banco
        .Valor("select codigo from cliente where documento_busca=? and codigo<>? order by codigo limit 1",
               {documento, codigo})
        .toInt();
}

QString id_cliente(int filial, int codigo)
{
    const QString id = "54" + zeros_esquerda(filial, 2) + zeros_esquerda(codigo, 8);
    return id + digito_ean13(id);
}

int inserir_cliente(TBanco &banco, TCliente &cliente)
{
    TCliente novo = cliente;
    TTransacao transacao(banco);
    if (novo.codigo == 0)
        novo.codigo = proximo_cliente_sequencial(banco);
    if (novo.id.isEmpty())
        novo.id = id_cliente(banco.Valor("select filial from sistema").toInt(), novo.codigo);
    if (!novo.datacadastro.isValid())
        novo.datacadastro = QDate::currentDate();
    novo.data_alteracao = QDate::currentDate();
    novo.hora_alteracao = QTime::currentTime();
    inserir(banco, "cliente", campos_cliente(), novo);
    gravar_busca(banco, {novo});
    transacao.Commit();
    cliente = std::move(novo);
    return cliente.codigo;
}

void gravar_cliente(TBanco &banco, const TCliente &novo, const TCliente &lido)
{
    TCliente gravado = novo;
    TTransacao transacao(banco);
    if (gravado.id.isEmpty())
        gravado.id = id_cliente(banco.Valor("select filial from sistema").toInt(), lido.codigo);
    gravado.codigo = lido.codigo;
    gravado.data_alteracao = QDate::currentDate();
    gravado.hora_alteracao = QTime::currentTime();
    if (!atualizar(banco, "cliente", campos_cliente(), gravado, &lido, "codigo=?", {lido.codigo}))
        throw EBancoDados("O cliente " + QString::number(lido.codigo) + " não está mais no cadastro.");
    // The other fields may hold what another workstation saved meanwhile.
    gravar_busca(banco, {*ler_cliente(banco, lido.codigo)});
    transacao.Commit();
}

namespace {

// What the operator does not type.
bool automatico(const TCampo<TCliente> &campo)
{
    const QString coluna = campo.coluna;
    return campo.modo == TModo::SoLeitura || coluna == "codigo" || coluna == "id" || coluna == "datacadastro" ||
           coluna == "data_alteracao" || coluna == "hora_alteracao" || coluna == "obs";
}

QString mostrar(const QVariant &valor)
{
    switch (valor.typeId()) {
    case QMetaType::Bool:
        return valor.toBool() ? "sim" : "não";
    case QMetaType::Double:
        return formatar_numero(valor.toDouble(), 2);
    case QMetaType::QDate:
        return data_para_texto(valor.toDate());
    default:
        return valor.toString();
    }
}

} // namespace

std::vector<TConflito_cliente> conflitos_cliente(TBanco &banco, const TCliente &novo, const TCliente &lido)
{
    std::vector<TConflito_cliente> conflitos;
    const std::optional<TCliente> gravado = ler_cliente(banco, lido.codigo);
    if (!gravado)
        return conflitos;
    for (const TCampo<TCliente> &campo : campos_cliente()) {
        const QVariant antes = valor_do_campo(lido, campo), la = valor_do_campo(*gravado, campo),
                       aqui = valor_do_campo(novo, campo);
        if (!automatico(campo) && la != antes && aqui != antes && la != aqui)
            conflitos.push_back({campo.coluna, mostrar(la), mostrar(aqui)});
    }
    return conflitos;
}

TCliente completar_cliente(const TCliente &registrado, const TCliente &formulario, const TCliente &inicial)
{
    TCliente completo = registrado;
    for (const TCampo<TCliente> &campo : campos_cliente()) {
        if (automatico(campo))
            continue;
        std::visit(
            [&](auto membro) {
                const auto &valor = formulario.*membro;
                using V = std::decay_t<decltype(valor)>;
                if (valor != inicial.*membro && (std::is_same_v<V, bool> || valor != V{}))
                    completo.*membro = valor;
            },
            campo.membro);
    }
    return completo;
}

void completar_busca_clientes(TBanco &banco)
{
    std::vector<int> chaves;
    banco.Consultar("select codigo from cliente where nome_busca is null", {},
                    [&](const QSqlQuery &linha) { chaves.push_back(linha.value(0).toInt()); });
    constexpr std::size_t PorVez = 50, PorTransacao = 100 * PorVez;
    for (std::size_t i = 0; i < chaves.size();) {
        TTransacao transacao(banco);
        for (const std::size_t fim = std::min(i + PorTransacao, chaves.size()); i < fim; i += PorVez)
            gravar_busca(banco, listar_clientes(banco, {chaves.begin() + long(i),
                                                        chaves.begin() + long(std::min(i + PorVez, chaves.size()))}));
        transacao.Commit();
    }
}

// ---- Contacts and pictures ----

namespace {

const TCampos<TCliente_contato> &campos_contato()
{
    using T = TCliente_contato;
    static const TCampos<T> campos = {{"id", &T::id},
                                      {"codigo", &T::codigo},
                                      {"nome", &T::nome},
                                      {"descricao", &T::descricao},
                                      {"telefone", &T::telefone},
                                      {"email", &T::email}};
    return campos;
}

const TCampos<TCliente_imagem> &campos_imagem()
{
    using T = TCliente_imagem;
    static const TCampos<T> campos = {
        {"id", &T::id}, {"codigo", &T::codigo}, {"descricao", &T::descricao}, {"arquivo", &T::arquivo}};
    return campos;
}

// With a key the row is changed, without one it is new and gets its key.
template <class T> void gravar_detalhe(TBanco &banco, const QString &tabela, const TCampos<T> &campos, T &registro,
                                       const T *lido = nullptr)
{
    if (registro.id == 0)
        registro.id = inserir(banco, tabela, campos, registro, "id");
    else if (!atualizar<T>(banco, tabela, campos, registro, lido, "id=?", {registro.id}))
        throw EBancoDados("O registro foi excluído em outra janela ou estação.");
}

} // namespace

std::vector<TCliente_contato> listar_contatos(TBanco &banco, int codigo)
{
    return selecionar(banco, campos_contato(), "", "from cliente1 where codigo=? order by id", {codigo});
}
void gravar_contato(TBanco &banco, TCliente_contato &contato, const TCliente_contato *lido)
{
    gravar_detalhe(banco, "cliente1", campos_contato(), contato, lido);
}
void excluir_contato(TBanco &banco, int id) { banco.Executar("delete from cliente1 where id=?", {id}); }

std::vector<TCliente_imagem> listar_imagens(TBanco &banco, int codigo)
{
    return selecionar(banco, campos_imagem(), "", "from cliente2 where codigo=? order by id", {codigo});
}
void gravar_imagem(TBanco &banco, TCliente_imagem &imagem)
{
    gravar_detalhe(banco, "cliente2", campos_imagem(), imagem);
}
void excluir_imagem(TBanco &banco, int id) { banco.Executar("delete from cliente2 where id=?", {id}); }

#include "app/Clientes.h"

#include "app/Campos.h"
#include "app/Documentos.h"
#include "app/Geral.h"
#include "app/Notas.h"
#include "app/Palavras.h"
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

// The column texto_busca holds these fields, normalised, one a line. The first seven are searched by words.
constexpr QString TCliente::*CamposBusca[] = {
    &TCliente::nome,         &TCliente::fantasia,
    &TCliente::cidade,       &TCliente::bairro,
    &TCliente::contato,      &TCliente::referencia,
    &TCliente::endereco,     &TCliente::uf,
    &TCliente::profissao,    &TCliente::email,
    &TCliente::fone,         &TCliente::obs,
    &TCliente::email_nfe,    &TCliente::email_financeiro,
    &TCliente::pagina,       &TCliente::cnpj,
    &TCliente::ie,           &TCliente::im,
    &TCliente::pai,          &TCliente::mae,
    &TCliente::conjuge,      &TCliente::referencia,
    &TCliente::naturalidade,
};
constexpr int CamposPorPalavra = 7;

int linha_da_busca(QString TCliente::*campo)
{
    return int(std::find(std::begin(CamposBusca), std::end(CamposBusca), campo) - std::begin(CamposBusca));
}

void gravar_busca(TBanco &banco, const TCliente &cliente)
{
    QStringList textos, palavras;
    for (const auto campo : CamposBusca)
        textos << sem_acentos(cliente.*campo);
    for (int i = 0; i < CamposPorPalavra; ++i)
        palavras << separar_palavras(textos[i]);
    palavras.removeDuplicates();
    textos << so_documento(cliente.cnpj);

    banco.Executar("update cliente set nome_busca=?,documento_busca=?,texto_busca=? where codigo=?",
                   {textos[0], so_documento(cliente.cnpj), textos.join("\n"), cliente.codigo});
    banco.Executar("delete from cliente_palavras where codigo=?", {cliente.codigo});
    if (palavras.isEmpty())
        return;
    QVariantList valores;
    for (const QString &palavra : palavras)
        valores << palavra << cliente.codigo;
    banco.Executar("insert into cliente_palavras (palavra,codigo) values " +
                       QString("(?,?),").repeated(int(palavras.size()) - 1) + "(?,?)",
                   valores);
}

QString padrao_like(QString texto)
{
    return "%" + texto.replace("!", "!!").replace("%", "!%").replace("_", "!_") + "%";
}

} // namespace

std::vector<int> listar_chaves_clientes(TBanco &banco, const TFiltro_cliente &filtro, TOrdem_cliente ordem)
{
    QStringList onde;
    QVariantList valores;
    const auto prefixo = [&](const QString &coluna, const QString &texto) {
        valores << texto << fim_do_prefixo(texto);
        return coluna + ">=? and " + coluna + "<?";
    };

    QStringList palavras = separar_palavras(filtro.palavras);
    if (!palavras.isEmpty()) {
        // The longest word leaves the fewest rows, which are then looked at one by one.
        const QString maior = *std::max_element(palavras.begin(), palavras.end(),
                                                [](const auto &a, const auto &b) { return a.size() < b.size(); });
        onde << "c.codigo in (select codigo from cliente_palavras where " + prefixo("palavra", maior) + ")";
        if (palavras.size() == 1)
            palavras.clear();
    }
    const QString nome = sem_acentos(filtro.nome);
    if (!nome.isEmpty())
        onde << prefixo("c.nome_busca", nome);

    struct TTeste {
        int linha;
        bool inicio;
        QString texto;
    };
    std::vector<TTeste> testes;
    const auto testar = [&](const QString &digitado, QString TCliente::*campo, bool inicio) {
        const QString texto = sem_acentos(digitado);
        if (texto.isEmpty())
            return;
        onde << "c.texto_busca like ? escape '!'";
        valores << padrao_like(texto);
        if (campo)
            testes.push_back({linha_da_busca(campo), inicio, texto});
    };
    testar(filtro.fantasia, &TCliente::fantasia, true);
    testar(filtro.bairro, &TCliente::bairro, true);
    testar(filtro.cidade, &TCliente::cidade, true);
    testar(filtro.uf, &TCliente::uf, true);
    testar(filtro.profissao, &TCliente::profissao, true);
    testar(filtro.contato, &TCliente::contato, false);
    testar(filtro.email, &TCliente::email, false);
    testar(filtro.fone, &TCliente::fone, false);
    testar(filtro.obs, &TCliente::obs, false);
    testar(filtro.expressao, nullptr, false);

    const auto marcar = [&](const QString &coluna, TSim_nao_todos escolha) {
        if (escolha != TSim_nao_todos::Todos)
            onde << coluna + (escolha == TSim_nao_todos::Sim ? " is true" : " is not true");
    };
    marcar("c.cliente", filtro.clientes);
    marcar("c.fornecedor", filtro.fornecedores);

    const bool examinar = !palavras.isEmpty() || !testes.empty();
    QString sql = examinar ? "select c.codigo,c.texto_busca from cliente c" : "select c.codigo from cliente c";
    if (!onde.isEmpty())
        sql += " where " + onde.join(" and ");
    switch (ordem) {
    case TOrdem_cliente::Codigo:
        sql += " order by c.codigo";
        break;
    case TOrdem_cliente::Nome:
        sql += " order by c.nome_busca,c.codigo";
        break;
    case TOrdem_cliente::Cnpj:
        sql += " order by c.documento_busca,c.codigo";
        break;
    case TOrdem_cliente::Ie:
        sql += " order by c.ie,c.codigo";
        break;
    }

    std::vector<int> chaves;
    banco.Consultar(sql, valores, [&](const QSqlQuery &linha) {
        if (examinar) {
            const QStringList textos = linha.value(1).toString().split('\n');
            for (const TTeste &teste : testes) {
                const QString texto = textos.value(teste.linha);
                if (teste.inicio ? !texto.startsWith(teste.texto) : !texto.contains(teste.texto))
                    return;
            }
            if (!palavras.isEmpty() &&
                std::none_of(textos.begin(), textos.begin() + std::min<qsizetype>(CamposPorPalavra, textos.size()),
                             [&](const QString &texto) { return contem_palavras(texto, palavras); }))
                return;
        }
        chaves.push_back(linha.value(0).toInt());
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
        return banco.Valor("select codigo from cliente where documento_busca=? order by codigo limit 1", {documento})
            .toInt();
    bool numero = false;
    const int codigo = codigo_ou_documento.trimmed().toInt(&numero);
    return numero && codigo > 0 ? banco.Valor("select codigo from cliente where codigo=?", {codigo}).toInt() : 0;
}

int cnpj_de_outro_cliente(TBanco &banco, int codigo, const QString &cnpj)
{
    const QString documento = so_documento(cnpj);
    if (documento.isEmpty())
        return 0;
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
    gravar_busca(banco, novo);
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
    gravar_busca(banco, *ler_cliente(banco, lido.codigo));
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
    const QString sql = "select codigo from cliente where nome_busca is null limit 1000";
    for (;;) {
        std::vector<int> chaves;
        banco.Consultar(sql, {}, [&](const QSqlQuery &linha) { chaves.push_back(linha.value(0).toInt()); });
        if (chaves.empty())
            return;
        TTransacao transacao(banco);
        for (const TCliente &cliente : listar_clientes(banco, chaves))
            gravar_busca(banco, cliente);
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
template <class T> void gravar_detalhe(TBanco &banco, const QString &tabela, const TCampos<T> &campos, T &registro)
{
    if (registro.id == 0)
        registro.id = inserir(banco, tabela, campos, registro, "id");
    else if (!atualizar<T>(banco, tabela, campos, registro, nullptr, "id=?", {registro.id}))
        throw EBancoDados("O registro foi excluído em outra janela ou estação.");
}

} // namespace

std::vector<TCliente_contato> listar_contatos(TBanco &banco, int codigo)
{
    return selecionar(banco, campos_contato(), "", "from cliente1 where codigo=? order by id", {codigo});
}
void gravar_contato(TBanco &banco, TCliente_contato &contato)
{
    gravar_detalhe(banco, "cliente1", campos_contato(), contato);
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

#include "app/screens/servicos/Servicos.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "app/screens/buscas/Buscas.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Mensagens.h"
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>
#include <QTableView>
#include <QVBoxLayout>

namespace {

QLabel *novo_apoio(const QString &nome)
{
    auto *rotulo = new QLabel;
    rotulo->setObjectName(nome);
    rotulo->setWordWrap(true);
    rotulo->setTextFormat(Qt::PlainText);
    rotulo->setMinimumWidth(520);
    QFont fonte = rotulo->font();
    fonte.setItalic(true);
    rotulo->setFont(fonte);
    return rotulo;
}

} // namespace

Tfrmservicos::Tfrmservicos(Tdm &dm, TOperador &operador, QWidget *pai)
    : TJanela("Cadastro de Serviços", pai), Dm(dm), Operador(operador)
{
    setObjectName("frmservicos");
    resize(900, 520);

    Paginas = new QStackedWidget;
    Paginas->addWidget(montar_lista());
    Paginas->addWidget(montar_ficha());
    (new QVBoxLayout(this))->addWidget(Paginas);

    edtcodigo_servico->AoSair = edtcodigo_nbs->AoSair = [this] { descrever_codigos(); };
    // ENTER and the double click of the list are those of the button that edits.
    connect(dbgridservicos, &QTableView::activated, btalterar, [this] { btalterar->click(); });
    folgar_rotulos(*this);
    listar(0);
    dbgridservicos->setFocus();
}

QWidget *Tfrmservicos::montar_lista()
{
    using T = TServico_cadastro;
    Modelo = new TModelo<T>({
        {"Código", [](const T &r) { return r.codigo; }, 70},
        {"Descrição do Serviço", [](const T &r) { return r.descricao; }, 390},
        {"Valor R$", [](const T &r) { return r.valor; }, 100},
        {"Aliq. %", [](const T &r) { return r.aliquota; }, 70},
        {"Cód. Serv.", [](const T &r) { return r.codigo_servico; }, 90},
        {"Código NBS", [](const T &r) { return r.codigo_nbs; }, 110},
    });
    dbgridservicos = nova_grade("dbgridservicos", Modelo);
    Modelo->setParent(dbgridservicos);
    guardar_grade(dbgridservicos, "gridcadservicos.cnf");
    Vazio = new QLabel("Nenhum serviço cadastrado. Tecle INS para cadastrar o primeiro.");
    Vazio->setAlignment(Qt::AlignCenter);

    auto *lista = new QWidget;
    auto *caixa = new QVBoxLayout(lista);
    caixa->addWidget(Vazio);
    caixa->addWidget(dbgridservicos, 1);
    auto *botoes = new QHBoxLayout;
    botoes->addWidget(btnovo = botao("btnovo", "INS - Novo", Qt::Key_Insert, [this] { novo(); }));
    botoes->addWidget(btalterar = botao("btalterar", "ENTER - Alterar", {}, [this] { alterar(); }));
    botoes->addWidget(btapagar = botao("btapagar", "DEL - Apagar", Qt::Key_Delete, [this] { apagar(); }));
    botoes->addStretch();
    botoes->addWidget(btvolta = botao("btvolta", "ESC - Voltar", {}, [this] { reject(); }));
    caixa->addLayout(botoes);
    return lista;
}

QWidget *Tfrmservicos::montar_ficha()
{
    auto *ficha = new QWidget;
    auto *caixa = new QVBoxLayout(ficha);
    auto *campos = new QFormLayout;
    campos->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    const auto campo = [&](const QString &rotulo, auto *edit, int largura) {
        edit->setFixedWidth(largura);
        campos->addRow(rotulo, edit);
        return edit;
    };
    edtdescricao = campo("&Descrição do Serviço", new TEdit("edtdescricao", TLetras::Linhas), 520);
    edtvalor = campo("&Valor R$", new TEditValor("edtvalor", Operador, 2, 5), 160);
    // ENTER goes on from a known code and searches for any other.
    const auto codigo = [&](const QString &rotulo, TEdit *edit, const QString &nome, auto ler, auto buscar) {
        edit->setFixedWidth(160);
        const auto abrir = [this, edit, buscar] {
            if (const std::optional<TCodigo_descricao> escolhido = buscar(this, edit->text()))
                edit->setText(escolhido->codigo);
            descrever_codigos();
            edit->setFocus();
        };
        QPushButton *procurar = botao(nome, "...", {}, abrir);
        procurar->setFixedWidth(44);
        procurar->setFocusPolicy(Qt::ClickFocus);
        auto *linha = new QHBoxLayout;
        linha->addWidget(edit);
        linha->addWidget(procurar);
        linha->addStretch();
        campos->addRow(rotulo, linha);
        if (auto *texto = qobject_cast<QLabel *>(campos->labelForField(linha)))
            texto->setBuddy(edit);
        edit->AoEntrar = [this, edit, ler, abrir] {
            if (!ler(Dm.banco(), edit->text()))
                abrir();
            if (ler(Dm.banco(), edit->text()))
                focusNextChild();
        };
        return edit;
    };
    edtcodigo_servico = codigo("Código na lista &nacional", new TEdit("edtcodigo_servico", TLetras::Algarismos, 6),
                               "btbuscaclassemo", ler_classemo, buscar_classemo);
    campos->addRow("", desccodserv = novo_apoio("desccodserv"));
    edtcodigo_nbs =
        codigo("Código N&BS", new TEdit("edtcodigo_nbs", TLetras::Algarismos, 9), "btbuscanbs", ler_nbs, buscar_nbs);
    campos->addRow("", descnbs = novo_apoio("descnbs"));
    edtaliquota = campo("&Alíquota %", new TEditValor("edtaliquota", Operador, 2, 8), 160);
    edtcodtribmun = campo("Cód. Trib. &Municipal", new TEdit("edtcodtribmun", TLetras::Algarismos, 3), 160);
    edtcnae = campo("&CNAE", new TEdit("edtcnae", TLetras::Maiusculas, 12), 160);
    edtgrupo = campo("&Grupo", new TEdit("edtgrupo", TLetras::Maiusculas, 30), 300);
    edtsubgrupo = campo("S&ubgrupo", new TEdit("edtsubgrupo", TLetras::Maiusculas, 30), 300);
    caixa->addLayout(campos);
    caixa->addStretch();
    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(btsalvar = botao("btsalvar", "&Salvar", {}, [this] { salvar(); }));
    botoes->addWidget(btcancela = botao("btcancela", "ESC - Cancelar", {}, [this] { reject(); }));
    caixa->addLayout(botoes);
    btcancela->setFocusPolicy(Qt::TabFocus); // a click on it does not leave the field, whose text may be refused
    return ficha;
}

void Tfrmservicos::listar(int codigo_atual)
{
    Modelo->definir(listar_servicos(Dm.banco()));
    const auto &servicos = Modelo->registros();
    Vazio->setVisible(servicos.empty());
    btalterar->setEnabled(!servicos.empty());
    btapagar->setEnabled(!servicos.empty());
    const auto atual = std::find_if(servicos.begin(), servicos.end(),
                                    [=](const TServico_cadastro &s) { return s.codigo == codigo_atual; });
    selecionar_linha(dbgridservicos, atual == servicos.end() ? 0 : int(atual - servicos.begin()));
}

void Tfrmservicos::mostrar_lista()
{
    Paginas->setCurrentIndex(0);
    dbgridservicos->setFocus();
}

void Tfrmservicos::editar(const TServico_cadastro &servico)
{
    Atual = servico;
    edtdescricao->setText(servico.descricao);
    edtvalor->definir(servico.valor);
    edtcodigo_servico->setText(servico.codigo_servico);
    edtcodigo_nbs->setText(servico.codigo_nbs);
    edtaliquota->definir(servico.aliquota);
    edtcodtribmun->mostrar(servico.codtribmun);
    edtcnae->setText(servico.cnae);
    edtgrupo->setText(servico.grupo);
    edtsubgrupo->setText(servico.subgrupo);
    descrever_codigos();
    Alteracoes.guardar(*Paginas);
    Paginas->setCurrentIndex(1);
    edtdescricao->setFocus();
    edtdescricao->selectAll();
}

void Tfrmservicos::descrever_codigos()
{
    const auto descrever = [](QLabel *rotulo, const TEdit *edit, const std::optional<TCodigo_descricao> &codigo) {
        rotulo->setText(edit->text().isEmpty() ? QString()
                        : codigo               ? codigo->descricao
                                               : "Este código não está na tabela.");
    };
    descrever(desccodserv, edtcodigo_servico, ler_classemo(Dm.banco(), edtcodigo_servico->text()));
    descrever(descnbs, edtcodigo_nbs, ler_nbs(Dm.banco(), edtcodigo_nbs->text()));
}

void Tfrmservicos::novo() { editar({}); }

void Tfrmservicos::alterar()
{
    const TServico_cadastro *atual = Modelo->registro(linha_atual(dbgridservicos));
    if (!atual)
        return;
    if (const auto servico = ler_servico(Dm.banco(), atual->codigo))
        editar(*servico);
    else
        listar(0); // removed by another workstation
}

void Tfrmservicos::apagar()
{
    const int linha = linha_atual(dbgridservicos);
    const TServico_cadastro *atual = Modelo->registro(linha);
    if (!atual)
        return;
    Operador.bip();
    if (!Operador.alerta("O cadastro selecionado será excluído ?!", 1))
        return;
    excluir_servico(Dm.banco(), atual->codigo);
    listar(0);
    selecionar_linha(dbgridservicos, linha);
}

void Tfrmservicos::salvar()
{
    const auto recusar = [&](TEdit *edit, const QString &texto) {
        Operador.bip();
        Operador.alerta(texto);
        edit->setFocus();
    };
    if (!edtvalor->conferir() || !edtaliquota->conferir())
        return;
    if (edtdescricao->text().trimmed().isEmpty())
        return recusar(edtdescricao, "Informe a descrição do serviço.");
    // They go into every invoice of this service, which would be refused.
    if (!ler_classemo(Dm.banco(), edtcodigo_servico->text()))
        return recusar(edtcodigo_servico, "Informe um código da lista nacional de serviços, de 6 algarismos.");
    if (edtcodigo_nbs->text().size() != 9 || !ler_nbs(Dm.banco(), edtcodigo_nbs->text()))
        return recusar(edtcodigo_nbs, "Informe um código NBS de 9 algarismos.");
    const QString municipal = edtcodtribmun->text().trimmed();
    if (!municipal.isEmpty() && (municipal.size() != 3 || so_numeros(municipal) != municipal))
        return recusar(edtcodtribmun, "O código de tributação municipal tem 3 algarismos. Sem ele, deixe o campo "
                                      "vazio.");

    descrever_codigos(); // of a code that was typed last
    TServico_cadastro servico = Atual;
    servico.descricao = edtdescricao->text().trimmed();
    servico.valor = edtvalor->valor();
    servico.codigo_servico = edtcodigo_servico->text();
    servico.codigo_nbs = edtcodigo_nbs->text();
    servico.descnbs = descnbs->text();
    servico.aliquota = edtaliquota->valor();
    servico.codtribmun = municipal;
    servico.cnae = edtcnae->text().trimmed();
    servico.grupo = edtgrupo->text().trimmed();
    servico.subgrupo = edtsubgrupo->text().trimmed();
    gravar_servico(Dm.banco(), servico, &Atual);
    listar(servico.codigo);
    mostrar_lista();
}

void Tfrmservicos::reject()
{
    if (Paginas->currentIndex() == 0)
        TJanela::reject();
    else if (Alteracoes.abandonar(Operador))
        mostrar_lista();
}

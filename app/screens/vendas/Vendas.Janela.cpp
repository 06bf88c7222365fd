#include "app/screens/vendas/Vendas.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "app/screens/buscas/Buscas.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/vendas/Vendas.Acoes.h"
#include "app/screens/vendas/Vendas.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStyledItemDelegate>
#include <QTableView>
#include <QVBoxLayout>

namespace {

const QColor CorMarcada(0x87, 0xce, 0xeb);
const QColor CorComChave(255, 140, 0);

// A coloured sale keeps its colour when it is selected; bold white letters show which one it is.
class TPintor : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

protected:
    void initStyleOption(QStyleOptionViewItem *opcao, const QModelIndex &indice) const override
    {
        QStyledItemDelegate::initStyleOption(opcao, indice);
        if (!(opcao->state & QStyle::State_Selected))
            return;
        if (opcao->backgroundBrush.color() == CorComChave) {
            opcao->palette.setColor(QPalette::Highlight, CorComChave);
            opcao->font.setBold(true);
        }
    }
};

} // namespace

int carregar_receita(TOperador &operador, QWidget *pai, int rascunho)
{
    Tfrmbuscareceita janela(operador, pai, rascunho);
    janela.exec();
    return janela.carregado();
}

Tfrmbuscareceita::Tfrmbuscareceita(TOperador &operador, QWidget *pai, int rascunho)
    : TJanela("Receitas Realizadas", pai), Operador(operador), Rascunho(rascunho)
{
    setObjectName("frmbuscareceita");
    Vendas = new TModelo_paginado<TVenda>(
        {
            {"Nro.", [](const TVenda &v) { return v.numero; }, 70},
            {"Nro. OS", [](const TVenda &v) { return v.osnumero ? QVariant(v.osnumero) : QVariant(); }, 70},
            {"Data", [](const TVenda &v) { return v.data; }, 90},
            {"Hora", [](const TVenda &v) { return v.hora.toString("HH:mm"); }, 55},
            {"Código", [](const TVenda &v) { return v.codigo; }, 65},
            {"Nome do Cliente", [](const TVenda &v) { return v.nome; }, 270},
            {"Total R$", [](const TVenda &v) { return v.servicos; }, 90},
            {"Descontos %", [](const TVenda &v) { return v.vl_descontos_geral(); }, 95},
            {"Líquido R$", [](const TVenda &v) { return v.total; }, 90},
            {"Atendente", [](const TVenda &v) { return v.nomeatendente; }, 100},
            {"Vendedor", [](const TVenda &v) { return v.nomevendedor; }, 100},
        },
        [](const std::vector<int> &chaves) { return listar_vendas(dm().banco(), chaves); }, this);
    Vendas->fundo = [](const TVenda &v) {
        return !v.chave_compra.isEmpty() ? CorComChave : v.marca ? CorMarcada : QColor();
    };
    Servicos = new TModelo<TVenda_linha>(
        {
            {"Código", [](const TVenda_linha &l) { return l.codigo; }, 80},
            {"Descrição", [](const TVenda_linha &l) { return l.descricao; }, 560},
            {"Valor R$", [](const TVenda_linha &l) { return l.valor; }, 110},
            {"Desconto R$", [](const TVenda_linha &l) { return l.desconto; }, 110},
            {"Líquido R$", [](const TVenda_linha &l) { return l.vlliquido; }, 110},
            {"Qtde", [](const TVenda_linha &l) { return l.qtde; }, 80},
            {"Total R$", [](const TVenda_linha &l) { return l.total_liquido(); }, 110},
        },
        this);

    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(novo_titulo("Receitas"));
    auto *filtro = new QGridLayout;
    filtro->setHorizontalSpacing(8);
    const auto campo = [&](int coluna, const char *rotulo, const char *nome, TLetras letras, int algarismos) {
        auto *edit = new TEdit(nome, letras);
        if (algarismos > 0)
            edit->setFixedWidth(edit->fontMetrics().horizontalAdvance('0') * algarismos);
        rotular(filtro, 0, coluna, rotulo, edit);
        return edit;
    };
    const auto nome_ao_lado = [&](int coluna, const char *rotulo, const char *nome) {
        TEdit *edit = campo(coluna, rotulo, nome, TLetras::Livres, 0);
        edit->setEnabled(false);
        filtro->setColumnStretch(coluna, coluna == 4 ? 2 : 1);
        return edit;
    };
    edtdti = campo(0, "Dt.Inicial", "edtdti", TLetras::Data, 12);
    edtdtf = campo(1, "Dt.Final", "edtdtf", TLetras::Data, 12);
    edtcodigo = campo(2, "Cliente", "edtcodigo", TLetras::Maiusculas, 11);
    btbuscacli = botao("btbuscacli", "...", {}, [this] { escolher_cliente(); });
    filtro->addWidget(btbuscacli, 1, 3);
    edtnome = nome_ao_lado(4, "Nome do Cliente", "edtnome");
    edtatendente = campo(5, "Atendente", "edtatendente", TLetras::Algarismos, 9);
    edtnomeatendente = nome_ao_lado(6, "Nome do Atendente", "edtnomeatendente");
    edtvendedor = campo(7, "Vendedor", "edtvendedor", TLetras::Algarismos, 9);
    edtnomevendedor = nome_ao_lado(8, "Nome do Vendedor", "edtnomevendedor");
    btaplicar = botao("btaplicar", "&Aplicar", {}, [this] { aplicar(); });
    filtro->addWidget(btaplicar, 1, 9);
    caixa->addLayout(filtro);

    dbgridcupom = nova_grade("dbgridcupom", Vendas, this);
    dbgridcupom->setItemDelegate(new TPintor(dbgridcupom));
    caixa->addWidget(dbgridcupom, 3);
    Vazio = new QLabel;
    Vazio->setObjectName("vazio");
    Vazio->setAlignment(Qt::AlignCenter);
    (new QVBoxLayout(dbgridcupom->viewport()))->addWidget(Vazio);
    caixa->addWidget(novo_titulo("Serviços da Receita"));
    DBGridprodvenda = nova_grade("DBGridprodvenda", Servicos, this);
    DBGridprodvenda->setFocusPolicy(Qt::NoFocus);
    caixa->addWidget(DBGridprodvenda, 1);

    auto *botoes = new QHBoxLayout;
    botoes->addWidget(btok = botao("btok", "ENTER - Carregar receita selecionada", {}, [this] { carregar(); }));
    botoes->addWidget(new QLabel("ESPAÇO - Marcar (azul)    F3 - Desmarcar todas    Laranja: já tem documento fiscal"));
    botoes->addStretch();
    botoes->addWidget(btvolta = botao("btvolta", "ESC - Voltar", {}, [this] { reject(); }));
    caixa->addLayout(botoes);
    resize(1200, 640);

    for (TEdit *edit : {edtdti, edtdtf, edtcodigo, edtatendente, edtvendedor}) {
        edit->AoSair = [this] { acertar_datas(); };
        edit->installEventFilter(this);
    }
    edtcodigo->AoEntrar = [this] { procurar_cliente(); };
    edtatendente->AoEntrar = [this] {
        procurar_funcionario(edtatendente, edtnomeatendente, edtvendedor,
                             "O atendente solicitado não foi encontrado !");
    };
    edtvendedor->AoEntrar = [this] {
        procurar_funcionario(edtvendedor, edtnomevendedor, btaplicar, "O vendedor solicitado não foi encontrado !");
    };
    // A name stands beside its own code only.
    for (const auto &[codigo, nome] :
         {std::pair{edtcodigo, edtnome}, {edtatendente, edtnomeatendente}, {edtvendedor, edtnomevendedor}})
        connect(codigo, &QLineEdit::textEdited, nome, &QLineEdit::clear);
    dbgridcupom->installEventFilter(this);
    connect(dbgridcupom->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
            [this] { proteger([this] { mostrar_servicos(); }); });
    connect(dbgridcupom, &QTableView::doubleClicked, btok, [this] { btok->click(); });
    guardar_grade(dbgridcupom, "gridvendabuscareceitanfse.cnf");
    guardar_grade(DBGridprodvenda, "gridservvendabuscareceitanfse.cnf");
    folgar_rotulos(*this);
    dbgridcupom->setFocus();
}

void Tfrmbuscareceita::ao_abrir() { listar(); }

const TVenda *Tfrmbuscareceita::atual() const { return Vendas->registro(linha_atual(dbgridcupom)); }

void Tfrmbuscareceita::listar(int numero)
{
    Vendas->definir_chaves(listar_chaves_vendas(dm().banco(), Filtro));
    const int linha = numero ? Vendas->linha_da_chave(numero) : -1;
    selecionar_linha(dbgridcupom, linha < 0 ? Vendas->rowCount() - 1 : linha);
    Vazio->setText(Vendas->rowCount() > 0 ? "" : "Nenhuma receita neste filtro.");
    btok->setEnabled(Vendas->rowCount() > 0);
    mostrar_servicos();
}

void Tfrmbuscareceita::mostrar_servicos()
{
    const TVenda *venda = atual();
    Servicos->definir(venda ? listar_linhas_venda(dm().banco(), venda->numero) : std::vector<TVenda_linha>());
}

// ---------------------------------------------------------------- filter

void Tfrmbuscareceita::acertar_datas()
{
    if (!data_valida(edtdti->text()))
        edtdti->setText(primeiro_dia_mes());
    if (!data_valida(edtdtf->text()))
        edtdtf->setText(ultimo_dia_mes());
}

void Tfrmbuscareceita::aplicar()
{
    acertar_datas();
    Filtro.inicio = texto_para_data(edtdti->text());
    Filtro.fim = texto_para_data(edtdtf->text());
    // A code that was typed without ENTER counts too, also as a document.
    Filtro.codigo = edtcodigo->text().isEmpty() ? 0 : localizar_cliente(dm().banco(), edtcodigo->text());
    if (!edtcodigo->text().isEmpty() && Filtro.codigo == 0) {
        procurar_cliente();
        return;
    }
    Filtro.atendente = edtatendente->text().toInt();
    Filtro.vendedor = edtvendedor->text().toInt();
    listar();
    dbgridcupom->setFocus();
}

void Tfrmbuscareceita::procurar_cliente()
{
    const QString texto = edtcodigo->text().trimmed();
    if (texto.isEmpty()) {
        edtnome->clear();
        edtatendente->setFocus();
        return;
    }
    const int codigo = texto == "0" ? buscar_cliente(this) : localizar_cliente(dm().banco(), texto);
    if (const auto cliente = ler_cliente(dm().banco(), codigo)) {
        edtcodigo->setText(QString::number(codigo));
        edtnome->setText(cliente->nome);
        edtnome->setCursorPosition(0); // a long name shows its beginning
        edtatendente->setFocus();
        return;
    }
    if (texto != "0") { // else the operator left the search
        Operador.bip();
        Operador.alerta("O cliente solicitado não foi encontrado !", 0);
    }
    edtcodigo->clear();
    edtnome->clear();
    edtcodigo->setFocus();
}

void Tfrmbuscareceita::escolher_cliente()
{
    const auto cliente = ler_cliente(dm().banco(), buscar_cliente(this));
    if (cliente) {
        edtcodigo->setText(QString::number(cliente->codigo));
        edtnome->setText(cliente->nome);
        edtnome->setCursorPosition(0); // a long name shows its beginning
    }
    (cliente ? edtatendente : edtcodigo)->setFocus();
}

void Tfrmbuscareceita::procurar_funcionario(TEdit *codigo, TEdit *nome, QWidget *proximo, const QString &nao_encontrado)
{
    if (codigo->text().isEmpty()) {
        nome->clear();
        proximo->setFocus();
        return;
    }
    const int digitado = codigo->text().toInt();
    const auto funcionario = digitado == 0 ? buscar_funcionario(this) : ler_funcionario(dm().banco(), digitado);
    if (funcionario) {
        codigo->setText(QString::number(funcionario->codigo));
        nome->setText(funcionario->nome);
        proximo->setFocus();
        return;
    }
    if (digitado != 0) {
        Operador.bip();
        Operador.alerta(nao_encontrado, 0);
    }
    codigo->clear();
    nome->clear();
    codigo->setFocus();
}

// ---------------------------------------------------------------- sales

void Tfrmbuscareceita::marcar()
{
    const TVenda *venda = atual();
    if (!venda) {
        Operador.bip();
        Operador.alerta("Não tem receita selecionada !!", 0);
        return;
    }
    marcar_venda(dm().banco(), venda->numero, !venda->marca);
    Vendas->atualizar();
}

void Tfrmbuscareceita::desmarcar()
{
    desmarcar_vendas(dm().banco());
    listar();
}

void Tfrmbuscareceita::carregar()
{
    const TVenda *venda = atual();
    if (!venda)
        return;
    Carregado = carregar_venda(dm().banco(), Operador, venda->numero, Rascunho);
    if (Carregado != 0)
        accept();
}

bool Tfrmbuscareceita::eventFilter(QObject *objeto, QEvent *evento)
{
    if (evento->type() != QEvent::KeyPress)
        return TJanela::eventFilter(objeto, evento);
    const int digitada = static_cast<QKeyEvent *>(evento)->key();
    if (objeto != dbgridcupom) {
        // In this window Up goes on and Down goes back.
        if (digitada != Qt::Key_Up && digitada != Qt::Key_Down)
            return false;
        focusNextPrevChild(digitada == Qt::Key_Up);
        return true;
    }
    switch (digitada) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        btok->click();
        return true;
    case Qt::Key_Space:
        proteger([this] { marcar(); });
        return true;
    case Qt::Key_F3:
        proteger([this] { desmarcar(); });
        return true;
    default:
        return false;
    }
}

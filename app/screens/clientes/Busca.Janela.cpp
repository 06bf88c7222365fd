#include "app/screens/clientes/Busca.Janela.h"

#include "app/dados/Dm.h"
#include "app/geral/Palavras.h"
#include "app/screens/clientes/Busca.Acoes.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/clientes/Cadastro.h"
#include "app/screens/clientes/Filtro.Janela.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"

#include <QButtonGroup>
#include <QFile>
#include <QGridLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QTableView>
#include <QVBoxLayout>
#include <unordered_set>

int buscar_cliente(QWidget *pai, int codigo, const QString &para)
{
    Tfrmbuscacli janela(pai);
    if (!para.isEmpty()) {
        auto *titulo = janela.findChild<QLabel *>("titulo");
        titulo->setText(titulo->text() + " - " + para);
        janela.setWindowTitle(janela.windowTitle() + " - " + para);
    }
    janela.consulta = true;
    janela.codigo = codigo;
    janela.exec();
    return janela.escolhido();
}

Tfrmbuscacli::Tfrmbuscacli(QWidget *pai, TOperador *operador)
    : TJanela("Pesquisa no Cadastro de Clientes", pai), Operador(operador ? *operador : Tela)
{
    setObjectName("frmbuscacli");
    Clientes = new TModelo_paginado<TCliente>(
        {
            {"Código", [](const TCliente &c) { return c.codigo; }, 80},
            {"CPF / CNPJ", [](const TCliente &c) { return c.cnpj; }, 165},
            {"Nome do Cliente", [](const TCliente &c) { return c.nome; }, 480},
            {"Telefone(s)", [](const TCliente &c) { return c.fone; }, 200},
        },
        [](const std::vector<int> &chaves) { return listar_clientes(dm().banco(), chaves); }, this);

    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(novo_titulo("Cadastro de Clientes / Fornecedores"));

    auto *alto = new QHBoxLayout;
    alto->setSpacing(16);
    edtbusca = new QLineEdit;
    edtbusca->setObjectName("edtbusca");
    edtbusca->setEnabled(false); // the list has the focus and passes on what is typed
    edtbusca->setPlaceholderText("Digite o começo do nome, ou * e palavras de qualquer parte");
    auto *busca = new QVBoxLayout;
    busca->setSpacing(6);
    busca->addWidget(new QLabel("Procurar por (F12 - Limpar )"), 1, Qt::AlignBottom);
    busca->addWidget(edtbusca);
    alto->addLayout(busca, 1);
    auto *ordenacao = new QGroupBox("Ordenação");
    auto *linha_ordem = new QHBoxLayout(ordenacao);
    rgc = new QButtonGroup(this);
    rgc->setObjectName("rgc");
    for (const char *texto : {"F7 - Código", "F8 - Nome", "F9 - CPF / CNPJ", "F10 - RG / Insc. Est."}) {
        auto *opcao = new QRadioButton(texto);
        rgc->addButton(opcao, int(rgc->buttons().size()));
        linha_ordem->addWidget(opcao);
    }
    rgc->button(int(TOrdem_cliente::Nome))->setChecked(true);
    alto->addWidget(ordenacao);
    caixa->addLayout(alto);

    dbgridforn = nova_grade("dbgridforn", Clientes, this);
    dbgridforn->horizontalHeader()->setStretchLastSection(true);
    dbgridforn->installEventFilter(this);
    caixa->addWidget(dbgridforn, 1);
    Vazio = new QLabel;
    Vazio->setObjectName("vazio");
    Vazio->setAlignment(Qt::AlignCenter);
    Vazio->setWordWrap(true);
    (new QVBoxLayout(dbgridforn->viewport()))->addWidget(Vazio);

    auto *ficha = new QGridLayout;
    ficha->setHorizontalSpacing(8);
    const auto campo = [&](int linha, int coluna, int colunas, const char *rotulo) {
        auto *edit = new QLineEdit;
        edit->setReadOnly(true);
        edit->setFocusPolicy(Qt::NoFocus);
        QPalette cores = edit->palette();
        cores.setColor(QPalette::Base, cores.color(QPalette::AlternateBase));
        edit->setPalette(cores);
        rotular(ficha, linha, coluna, rotulo, edit, colunas);
        return edit;
    };
    using T = TCliente;
    Codigo = campo(0, 0, 1, "Código");
    Campos = {
        {campo(0, 1, 4, "Nome"), &T::nome},
        {campo(0, 5, 4, "Nome Fantasia"), &T::fantasia},
        {campo(0, 9, 3, "CPF / CNPJ"), &T::cnpj},
        {campo(1, 0, 5, "Endereço"), &T::endereco},
        {campo(1, 5, 1, "Nro."), &T::numero},
        {campo(1, 6, 3, "Complemento"), &T::complemento},
        {campo(1, 9, 3, "RG / Insc. Est."), &T::ie},
        {campo(2, 0, 3, "Bairro"), &T::bairro},
        {campo(2, 3, 1, "CEP"), &T::cep},
        {campo(2, 4, 4, "Cidade"), &T::cidade},
        {campo(2, 8, 1, "UF"), &T::uf},
        {campo(2, 9, 3, "Telefone(s)"), &T::fone},
    };
    for (int coluna = 0; coluna < 12; ++coluna)
        ficha->setColumnStretch(coluna, 1);
    caixa->addLayout(ficha);

    auto *botoes = new QHBoxLayout;
    const auto novo = [&](QPushButton *&destino, const char *nome, const char *texto, const QKeySequence &tecla,
                          const std::function<void()> &acao) {
        destino = botao(nome, texto, tecla, [this, acao] {
            acao();
            dbgridforn->setFocus();
        });
        botoes->addWidget(destino);
    };
    novo(btok, "btok", "ENTER - Ok", {}, [this] { confirmar(); });
    novo(btnovo, "btnovo", "INS - Novo", Qt::Key_Insert, [this] { cadastrar(0); });
    novo(btalterar, "btalterar", "F2 - Alterar", Qt::Key_F2, [this] { cadastrar(atual()); });
    novo(btfiltrar, "btfiltrar", "F10 - Filtragem", Qt::Key_F10, [this] { filtrar(); });
    novo(btdesfiltrar, "btdesfiltrar", "F11 - Desfiltrar", Qt::Key_F11, [this] { digitar({}); });
    novo(btimportar, "btimportar", "Importar de XML NFe", {}, [this] { importar(); });
    botoes->addStretch();
    novo(btvolta, "btvolta", "ESC - Voltar", {}, [this] { reject(); });
    caixa->addLayout(botoes);
    resize(1080, 640);

    // F10 filters, whatever the last item of the order says.
    for (const auto &[tecla_ordem, ordem] : {std::pair{Qt::Key_F7, TOrdem_cliente::Codigo},
                                             {Qt::Key_F8, TOrdem_cliente::Nome},
                                             {Qt::Key_F9, TOrdem_cliente::Cnpj}})
        tecla(tecla_ordem, [opcao = rgc->button(int(ordem))] { opcao->click(); });
    tecla(Qt::Key_F12, [this] { digitar({}); });
    connect(rgc, &QButtonGroup::idClicked, this, [this] {
        Todos.clear();
        proteger([this] { listar(atual()); });
        dbgridforn->setFocus();
    });
    connect(dbgridforn->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
            [this] { proteger([this] { mostrar_cliente(); }); });
    connect(dbgridforn, &QTableView::doubleClicked, btok, [this] { btok->click(); });
    guardar_grade(dbgridforn, "gridbuscacli.cnf");
    folgar_rotulos(*this);
    dbgridforn->setFocus();
}

void Tfrmbuscacli::ao_abrir()
{
    btalterar->setVisible(consulta);
    if (!consulta)
        btok->setText("ENTER - Alterar");
    listar(codigo);
}

int Tfrmbuscacli::atual() const
{
    const int linha = linha_atual(dbgridforn);
    return linha < 0 ? 0 : Clientes->chaves()[std::size_t(linha)];
}

std::vector<int> Tfrmbuscacli::ler_chaves()
{
    const auto ordem = static_cast<TOrdem_cliente>(rgc->checkedId());
    if (Lista == TLista::Filtrada)
        return listar_chaves_clientes(dm().banco(), filtro, ordem);
    if (Lista == TLista::Todos)
        return Todos = listar_chaves_clientes(dm().banco(), {}, ordem);
    // While words are typed, the order is that of the whole list, which is here already.
    const std::vector<int> achados = clientes_com_palavras(dm().banco(), filtro.palavras);
    std::vector<int> chaves;
    for (const bool reler : {false, true}) {
        if (reler)
            Todos = listar_chaves_clientes(dm().banco(), {}, ordem);
        chaves.clear();
        for (const int chave : Todos) {
            if (std::binary_search(achados.begin(), achados.end(), chave))
                chaves.push_back(chave);
        }
        if (chaves.size() == achados.size()) // else one was registered meanwhile
            break;
    }
    return chaves;
}

void Tfrmbuscacli::listar(int codigo_atual)
{
    Clientes->definir_chaves(ler_chaves());
    selecionar_linha(dbgridforn, Clientes->linha_da_chave(codigo_atual));
    mostrar_cliente();
    QString texto;
    if (Clientes->chaves().empty())
        texto = Lista == TLista::Todos ? "Nenhum cliente cadastrado." +
                                             QString(btnovo->isVisible() ? " Tecle INS para fazer o primeiro." : "")
                                       : "Nenhum cliente encontrado. Tecle F11 para ver todos.";
    Vazio->setText(texto);
}

void Tfrmbuscacli::mostrar(const TFiltro_cliente &novo, TLista lista, int codigo_atual)
{
    filtro = novo;
    Lista = lista;
    listar(codigo_atual);
}

// ---------------------------------------------------------------- search

void Tfrmbuscacli::digitar(const QString &texto)
{
    edtbusca->setText(texto);
    procurar();
}

void Tfrmbuscacli::procurar()
{
    const QString texto = edtbusca->text();
    if (separar_palavras(texto).isEmpty()) {
        // Nothing to search for: all customers, and the same one stays selected.
        mostrar({}, TLista::Todos, atual());
        return;
    }
    // A name that begins so is only selected; else the list shrinks to those that have the words.
    const int achado =
        Lista == TLista::Filtrada ? localizar_na_lista(texto) : localizar_cliente_nome(dm().banco(), texto);
    if (achado == 0)
        mostrar({.palavras = texto}, TLista::Palavras);
    else if (const int linha = Clientes->linha_da_chave(achado); Lista != TLista::Palavras && linha >= 0)
        selecionar_linha(dbgridforn, linha);
    else // also one that another workstation just registered
        mostrar({}, TLista::Todos, achado);
}

int Tfrmbuscacli::localizar_na_lista(const QString &inicio_nome) const
{
    const std::vector<int> achados = listar_chaves_clientes(dm().banco(), {.nome = inicio_nome}, TOrdem_cliente::Nome);
    const std::unordered_set<int> listados(Clientes->chaves().begin(), Clientes->chaves().end());
    const auto i = std::find_if(achados.begin(), achados.end(), [&](int c) { return listados.count(c) > 0; });
    return i == achados.end() ? 0 : *i;
}

void Tfrmbuscacli::mostrar_cliente()
{
    const TCliente *cliente = Clientes->registro(linha_atual(dbgridforn));
    Codigo->setText(cliente ? QString::number(cliente->codigo) : QString());
    for (const auto &[campo, membro] : Campos) {
        campo->setText(cliente ? cliente->*membro : QString());
        campo->setCursorPosition(0);
    }
    btok->setEnabled(cliente != nullptr);
    btalterar->setEnabled(cliente != nullptr);
}

bool Tfrmbuscacli::eventFilter(QObject *objeto, QEvent *evento)
{
    if (objeto != dbgridforn || evento->type() != QEvent::KeyPress)
        return TJanela::eventFilter(objeto, evento);
    const auto *tecla_digitada = static_cast<QKeyEvent *>(evento);
    const QString texto = tecla_digitada->text(), busca = edtbusca->text();
    if (tecla_digitada->key() == Qt::Key_Return || tecla_digitada->key() == Qt::Key_Enter)
        btok->click();
    else if (tecla_digitada->key() == Qt::Key_Backspace)
        proteger([&] {
            if (!busca.isEmpty())
                digitar(busca.chopped(1));
        });
    else if (!texto.isEmpty() && texto[0].isPrint() &&
             !(tecla_digitada->modifiers() & (Qt::ControlModifier | Qt::AltModifier)))
        proteger([&] { digitar(busca + texto.toUpper()); });
    else
        return false;
    return true;
}

// ---------------------------------------------------------------- buttons

void Tfrmbuscacli::confirmar()
{
    if (!consulta) {
        cadastrar(atual());
        return;
    }
    Escolhido = atual();
    if (Escolhido != 0)
        accept();
}

void Tfrmbuscacli::cadastrar(int cliente)
{
    if (const int gravado = cadastrar_cliente(this, cliente)) {
        listar(gravado);
        // A new one that the present list leaves out is shown all the same.
        if (atual() != gravado) {
            edtbusca->clear();
            mostrar({}, TLista::Todos, gravado);
        }
    }
}

void Tfrmbuscacli::filtrar()
{
    Tfrmfiltro janela(this);
    janela.exec();
    if (janela.escolhido()) {
        edtbusca->clear();
        mostrar(*janela.escolhido(), TLista::Filtrada, atual());
    }
}

void Tfrmbuscacli::importar()
{
    const QString caminho = escolher_arquivo_abrir();
    if (caminho.isEmpty())
        return;
    QFile arquivo(caminho);
    if (!arquivo.open(QIODevice::ReadOnly))
        throw std::runtime_error(("Não foi possível ler " + caminho + ": " + arquivo.errorString()).toStdString());
    const int registrado = importar_emitente_nfe(dm().banco(), Operador, arquivo.readAll().toStdString());
    edtbusca->clear();
    mostrar({}, TLista::Todos, registrado);
}

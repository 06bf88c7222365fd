#include "app/screens/buscas/Buscas.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "app/screens/buscas/Buscas.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QTableView>
#include <QVBoxLayout>

// ---------------------------------------------------------------- what all have

TBusca::TBusca(const QString &nome, const QString &titulo, QAbstractTableModel *modelo, QWidget *pai)
    : TJanela(titulo, pai), grade(nova_grade("grade", modelo, this)),
      edtbusca(new TEdit("edtbusca", TLetras::Maiusculas, 0, this)), Vazio(new QLabel(grade->viewport()))
{
    setObjectName(nome);
    modelo->setParent(this);
}

void TBusca::montar(const QStringList &ordens, const QString &vazio, const QString &voltar)
{
    auto *caixa = new QVBoxLayout(this);
    auto *alto = new QHBoxLayout;
    if (!ordens.isEmpty()) {
        rgc = new TOpcoes("rgc", "Ordenação", ordens, int(ordens.size()), this);
        for (QRadioButton *opcao : rgc->findChildren<QRadioButton *>())
            opcao->setFocusPolicy(Qt::NoFocus); // typing stays with the list
        rgc->definir(1);
        rgc->AoMudar = [this] { ordenar(rgc->indice()); };
        for (int i = 0; i < ordens.size(); ++i)
            tecla(Qt::Key_F7 + i, [this, i] { ordenar(i); });
        alto->addWidget(rgc);
    }
    if (!edtbusca->isHidden()) {
        edtbusca->setEnabled(false); // only the list's typing fills it
        edtbusca->setPlaceholderText("Digite para procurar");
        auto *busca = new QVBoxLayout;
        busca->setContentsMargins(0, 0, 0, rgc ? 8 : 0);
        busca->addWidget(new QLabel("Procurar por", this));
        busca->addWidget(edtbusca);
        alto->addLayout(busca, 1);
    }
    caixa->addLayout(alto);
    caixa->addWidget(grade, 1);

    Vazio->setText(vazio);
    Vazio->setAlignment(Qt::AlignCenter);
    Vazio->setWordWrap(true);
    (new QVBoxLayout(grade->viewport()))->addWidget(Vazio);

    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(botao("btok", "ENTER - Ok", {}, [this] { accept(); }));
    botoes->addWidget(botao("btcancela", voltar, {}, [this] { reject(); }));
    caixa->addLayout(botoes);

    grade->installEventFilter(this);
    connect(grade, &QTableView::doubleClicked, this, [this] { accept(); });
    connect(edtbusca, &QLineEdit::textChanged, this, [this] {
        if (isVisible())
            proteger([this] { buscar(); });
    });
    grade->setFocus();
}

void TBusca::ao_abrir()
{
    relistar({});
    if (!edtbusca->text().isEmpty())
        buscar();
}

void TBusca::relistar(const QString &busca)
{
    const QAbstractItemModel &linhas = *grade->model();
    const QVariant codigo = linhas.index(linha_atual(grade), 0).data();
    Parcial = !busca.isEmpty();
    listar(busca);
    Vazio->setVisible(linhas.rowCount() == 0);
    int linha = linhas.rowCount() - 1;
    while (linha > 0 && linhas.index(linha, 0).data() != codigo)
        --linha;
    selecionar_linha(grade, linha);
}

int TBusca::ordem() const { return rgc ? rgc->indice() : 0; }

void TBusca::ordenar(int ordem)
{
    rgc->definir(ordem);
    relistar(Parcial ? edtbusca->text() : QString());
}

void TBusca::buscar()
{
    const QString texto = edtbusca->text();
    const QString inicio = sem_acentos(texto);
    if (Parcial)
        relistar({});
    if (inicio.isEmpty())
        return;
    for (int linha = 0; linha < grade->model()->rowCount(); ++linha) {
        if (sem_acentos(inicio_da_linha(linha)).startsWith(inicio))
            return selecionar_linha(grade, linha);
    }
    relistar(texto);
}

bool TBusca::eventFilter(QObject *objeto, QEvent *evento)
{
    if (objeto != grade || evento->type() != QEvent::KeyPress)
        return TJanela::eventFilter(objeto, evento);
    const auto *tecla = static_cast<QKeyEvent *>(evento);
    if (tecla->key() == Qt::Key_Return || tecla->key() == Qt::Key_Enter) {
        accept();
        return true;
    }
    if (edtbusca->isHidden())
        return false;
    if (tecla->key() == Qt::Key_Backspace) {
        edtbusca->backspace();
        return true;
    }
    const QString texto = tecla->text().toUpper();
    const bool comando = tecla->modifiers() & (Qt::ControlModifier | Qt::AltModifier);
    if (comando || texto.size() != 1 || !texto[0].isPrint())
        return false;
    if (aceita(texto[0]))
        edtbusca->setText(edtbusca->text() + texto);
    return true;
}

// ---------------------------------------------------------------- cities

Tfrmbuscacidades::Tfrmbuscacidades(QWidget *pai)
    : TBusca_de("frmbuscacidades", "Pesquisa municípios",
                {
                    {"Código", [](const TCidade &c) { return c.id; }, 90},
                    {"Cidade", [](const TCidade &c) { return c.cidade; }, 380},
                    {"UF", [](const TCidade &c) { return c.uf; }, 50},
                },
                pai)
{
    montar({}, "Nenhum município com este nome.");
    resize(600, 480);
}

void Tfrmbuscacidades::listar(const QString &busca)
{
    // The opener's name counts until something is typed.
    const QString nome = std::exchange(filtro, {});
    Modelo->definir(nome.isEmpty() ? listar_cidades(dm().banco(), busca) : cidades_de_nome(dm().banco(), nome));
    Parcial = Parcial || !nome.isEmpty();
}

QString Tfrmbuscacidades::inicio_da_linha(int linha) const { return Modelo->registro(linha)->cidade; }

bool Tfrmbuscacidades::aceita(QChar letra) const
{
    return letra.isLetter() || letra == ' ' || letra == '\'' || letra == '-';
}

// ---------------------------------------------------------------- services

Tfrmbuscaserv::Tfrmbuscaserv(QWidget *pai)
    : TBusca_de("frmbuscaserv", "Pesquisa em Serviços",
                {
                    {"Código", [](const TServico_cadastro &s) { return s.codigo; }, 70},
                    {"Descrição do Serviço", [](const TServico_cadastro &s) { return s.descricao; }, 380},
                    {"Valor R$", [](const TServico_cadastro &s) { return s.valor; }, 100},
                    {"Grupo", [](const TServico_cadastro &s) { return s.grupo; }, 150},
                    {"Subgrupo", [](const TServico_cadastro &s) { return s.subgrupo; }, 150},
                },
                pai)
{
    montar({"F7 - Código", "F8 - Descrição", "F9 - Grupo / Subgrupo"},
           "Nenhum serviço encontrado.\n\nNovos serviços são cadastrados em \"Serviços\", na janela principal.",
           "Voltar");
    tecla(Qt::Key_F12, [this] { edtbusca->clear(); });
    edtbusca->setPlaceholderText("Digite para procurar (F12 - Limpar)");
    resize(940, 520);
    guardar_grade(grade, "gridbuscaservf.cnf");
}

void Tfrmbuscaserv::listar(const QString &busca)
{
    Modelo->definir(listar_servicos(dm().banco(), busca, TOrdem_servico_cadastro(ordem())));
}

QString Tfrmbuscaserv::inicio_da_linha(int linha) const { return Modelo->registro(linha)->descricao; }

// ---------------------------------------------------------------- employees

Tfrmbuscafunc::Tfrmbuscafunc(QWidget *pai)
    : TBusca_de("frmbuscafunc", "Cadastro de Funcionários",
                {
                    {"Código", [](const TFuncionario &f) { return f.codigo; }, 90},
                    {"Nome do Funcionário", [](const TFuncionario &f) { return f.nome; }, 380},
                },
                pai)
{
    edtbusca->hide();
    montar({}, "Nenhum funcionário cadastrado.");
    resize(560, 440);
}

void Tfrmbuscafunc::ao_abrir()
{
    TBusca::ao_abrir();
    grade->setCurrentIndex(grade->model()->index(0, 1)); // the list itself finds what is typed in this column
}

void Tfrmbuscafunc::listar(const QString &) { Modelo->definir(listar_funcionarios(dm().banco())); }

QString Tfrmbuscafunc::inicio_da_linha(int linha) const { return Modelo->registro(linha)->nome; }

// ---------------------------------------------------------------- national tables

TBusca_codigos::TBusca_codigos(const QString &nome, const QString &titulo, const QString &coluna, TLer ler,
                               QWidget *pai)
    : TBusca_de(nome, titulo,
                {
                    {"Código", [](const TCodigo_descricao &c) { return c.codigo; }, 100},
                    {coluna, [](const TCodigo_descricao &c) { return c.descricao; }, 800},
                },
                pai),
      Ler(ler)
{
    montar({"F7 - Código", "F8 - Descrição"}, "Nenhum código com este texto.");
    resize(960, 560);
}

void TBusca_codigos::listar(const QString &busca) { Modelo->definir(Ler(busca, ordem() == 0)); }

QString TBusca_codigos::inicio_da_linha(int linha) const
{
    const TCodigo_descricao &c = *Modelo->registro(linha);
    return ordem() == 0 ? c.codigo : c.descricao;
}

Tfrmnbs::Tfrmnbs(QWidget *pai)
    : TBusca_codigos(
          "frmnbs", "Nomenclatura brasileira de serviços", "Descrição do código NBS",
          [](const QString &busca, bool por_codigo) {
              return listar_nbs(dm().banco(), busca, por_codigo ? TOrdem_codigo::Codigo : TOrdem_codigo::Descricao);
          },
          pai)
{
}

Tfrmclassemo::Tfrmclassemo(QWidget *pai)
    : TBusca_codigos(
          "frmclassemo", "Classe de serviços", "Descrição da Classificação do Serviço",
          [](const QString &busca, bool por_codigo) {
              return listar_classemo(dm().banco(), busca,
                                     por_codigo ? TOrdem_codigo::Codigo : TOrdem_codigo::Descricao);
          },
          pai)
{
}

// ---------------------------------------------------------------- for the openers

std::optional<TCidade> buscar_cidade(QWidget *pai, const QString &nome)
{
    Tfrmbuscacidades janela(pai);
    janela.filtro = nome;
    return janela.escolher();
}

std::optional<TServico_cadastro> buscar_servico(QWidget *pai) { return Tfrmbuscaserv(pai).escolher(); }

std::optional<TFuncionario> buscar_funcionario(QWidget *pai) { return Tfrmbuscafunc(pai).escolher(); }

std::optional<TCodigo_descricao> buscar_nbs(QWidget *pai, const QString &inicio)
{
    Tfrmnbs janela(pai);
    janela.edtbusca->setText(inicio);
    return janela.escolher();
}

std::optional<TCodigo_descricao> buscar_classemo(QWidget *pai, const QString &inicio)
{
    Tfrmclassemo janela(pai);
    janela.edtbusca->setText(inicio);
    return janela.escolher();
}

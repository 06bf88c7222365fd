#include "app/screens/clientes/Filtro.Janela.h"

#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include <QButtonGroup>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QVBoxLayout>

namespace {

struct TItem {
    const char *texto;
    Qt::Key tecla;
};

// Each item has a key that works wherever the focus is.
QButtonGroup *novo_grupo(Tfrmfiltro *janela, QVBoxLayout *caixa, const QString &nome, const QString &titulo,
                         const std::vector<TItem> &itens)
{
    auto *quadro = new QGroupBox(titulo);
    auto *linha = new QHBoxLayout(quadro);
    auto *grupo = new QButtonGroup(janela);
    grupo->setObjectName(nome);
    for (const TItem &item : itens) {
        auto *opcao = new QRadioButton(item.texto);
        grupo->addButton(opcao, int(grupo->buttons().size()));
        linha->addWidget(opcao);
        janela->tecla(item.tecla, [opcao] { opcao->setChecked(true); });
    }
    linha->addStretch();
    grupo->buttons().last()->setChecked(true);
    caixa->addWidget(quadro);
    return grupo;
}

TSim_nao_todos escolha(const QButtonGroup *grupo) { return static_cast<TSim_nao_todos>(grupo->checkedId()); }

} // namespace

Tfrmfiltro::Tfrmfiltro(QWidget *pai) : TJanela("Filtragem de Cadastros", pai)
{
    setObjectName("frmfiltro");
    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(novo_titulo("Filtragem de Cliente / Fornecedor"));

    auto *campos = new QGridLayout;
    campos->setHorizontalSpacing(12);
    const auto campo = [&](int linha, int coluna, int colunas, const QString &rotulo, const char *nome,
                           TLetras letras) {
        auto *edit = new TEdit(nome, letras);
        rotular(campos, linha, coluna, rotulo, edit, colunas);
        return edit;
    };
    edtnome = campo(0, 0, 2, "Nome/Razão Social", "edtnome", TLetras::Maiusculas);
    edtfantasia = campo(0, 2, 2, "Nome Fantasia", "edtfantasia", TLetras::Maiusculas);
    edtbairro = campo(1, 0, 1, "Bairro", "edtbairro", TLetras::Maiusculas);
    edtcidade = campo(1, 1, 2, "Cidade", "edtcidade", TLetras::Maiusculas);
    edtuf = campo(1, 3, 1, "UF", "edtuf", TLetras::Maiusculas);
    edtemail = campo(2, 0, 2, "E-mail", "edtemail", TLetras::Minusculas);
    edtfone = campo(2, 2, 2, "Telefone", "edtfone", TLetras::Maiusculas);
    edtprofissao = campo(3, 0, 2, "Profissão / Atividade", "edtprofissao", TLetras::Minusculas);
    edtcontato = campo(3, 2, 2, "Contato", "edtcontato", TLetras::Minusculas);
    edtobs = campo(4, 0, 4, "Observação", "edtobs", TLetras::Maiusculas);
    edtbusca = campo(5, 0, 4, "Expressão contida em um ou mais campos do cadastro", "edtbusca", TLetras::Maiusculas);
    for (int coluna = 0; coluna < 4; ++coluna)
        campos->setColumnStretch(coluna, 1);
    caixa->addLayout(campos);

    rgcli = novo_grupo(this, caixa, "rgcli", "Cadastro de Clientes",
                       {{"F2 - Clientes", Qt::Key_F2}, {"F3 - Não clientes", Qt::Key_F3}, {"F5 - Todos", Qt::Key_F5}});
    rgforn = novo_grupo(
        this, caixa, "rgforn", "Cadastro de Fornecedores",
        {{"F6 - Fornecedores", Qt::Key_F6}, {"F7 - Não fornecedores", Qt::Key_F7}, {"F8 - Todos", Qt::Key_F8}});

    auto *botoes = new QHBoxLayout;
    botoes->addWidget(botao("btaplicar", "&Aplicar", {}, [this] { aplicar(); }));
    botoes->addWidget(botao("btlimpar", "&Limpar", {}, [this] {
        Escolhido = TFiltro_cliente();
        accept();
    }));
    botoes->addStretch();
    botoes->addWidget(botao("btvolta", "ESC - Voltar", {}, [this] { reject(); }));
    caixa->addLayout(botoes);
    folgar_rotulos(*this);
    resize(760, sizeHint().height());
    edtnome->setFocus();
}

void Tfrmfiltro::aplicar()
{
    TFiltro_cliente novo;
    novo.nome = edtnome->text();
    novo.fantasia = edtfantasia->text();
    novo.bairro = edtbairro->text();
    novo.cidade = edtcidade->text();
    novo.uf = edtuf->text();
    novo.email = edtemail->text();
    novo.fone = edtfone->text();
    novo.profissao = edtprofissao->text();
    novo.contato = edtcontato->text();
    novo.obs = edtobs->text();
    novo.expressao = edtbusca->text();
    novo.clientes = escolha(rgcli);
    novo.fornecedores = escolha(rgforn);
    Escolhido = novo;
    accept();
}

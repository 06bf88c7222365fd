#include "app/screens/principal/Principal.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Conferencia.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Pendencias.h"
#include "app/emissao/Transmissao.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Textos.h"
#include "app/screens/clientes/Busca.Janela.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Espera.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/configuracoes/Configuracoes.Janela.h"
#include "app/screens/configuracoes/Rede.Janela.h"
#include "app/screens/editor/Editor.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/gerenciador/Gerenciador.Janela.h"
#include "app/screens/servicos/Servicos.Janela.h"
#include "app/screens/vendas/Vendas.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QPushButton>
#include <QStackedLayout>
#include <QTableView>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr char CorDoTitulo[] = "white";
constexpr char CorEmTransmissao[] = "yellow";

void pintar_titulo(QLabel *titulo, const QString &texto, const QString &cor)
{
    titulo->setText(texto);
    titulo->setStyleSheet("QLabel { background: #1f3b5c; border-radius: 4px; padding: 8px 12px; color: " + cor + "; }");
    titulo->setProperty("cor", cor);
    titulo->repaint();
}

// The title tells what is being done and is itself again on every way out.
class TTitulo_em_curso {
public:
    explicit TTitulo_em_curso(QLabel *titulo)
        : Titulo(titulo), Texto(titulo->text()), Cor(titulo->property("cor").toString())
    {
    }
    ~TTitulo_em_curso() { pintar_titulo(Titulo, Texto, Cor); }
    TTitulo_em_curso(const TTitulo_em_curso &) = delete;
    TTitulo_em_curso &operator=(const TTitulo_em_curso &) = delete;

    void mostrar(const QString &etapa) { pintar_titulo(Titulo, etapa, CorEmTransmissao); }

private:
    QLabel *Titulo;
    QString Texto, Cor;
};

// While one lives, the clock leaves the window alone.
class TOcupada {
public:
    explicit TOcupada(int &contador) : Contador(contador) { ++Contador; }
    ~TOcupada() { --Contador; }
    TOcupada(const TOcupada &) = delete;
    TOcupada &operator=(const TOcupada &) = delete;

private:
    int &Contador;
};

} // namespace

Tfrmprinc::Tfrmprinc(TOperador *operador)
    : TJanela("NFS-e " + QApplication::applicationVersion()), Operador(operador ? *operador : Tela)
{
    setObjectName("frmprinc");
    setModal(false);
    setWindowFlags(Qt::Window);

    Rascunhos = new TModelo<TRascunho>(
        {
            {"Número", [](const TRascunho &r) { return r.documento_numero; }, 80},
            {"Série", [](const TRascunho &r) { return r.serie; }, 60},
            {"Data", [](const TRascunho &r) { return r.data_emissao; }, 95},
            {"Cliente", [](const TRascunho &r) { return r.nome; }, 300},
            {"CPF/CNPJ", [](const TRascunho &r) { return r.cnpj; }, 155},
            {"Valor dos serviços", [](const TRascunho &r) { return r.valorservicos; }, 140},
            {"Valor líquido", [](const TRascunho &r) { return r.ValorLiquidoNfse; }, 115},
        },
        this);
    Servicos = new TModelo<TRascunho_linha>(
        {
            {"Serviço", [](const TRascunho_linha &l) { return l.codigo_servico; }, 90},
            {"Descrição", [](const TRascunho_linha &l) { return l.descricao; }, 400},
            {"Quantidade", [](const TRascunho_linha &l) { return l.qtde; }, 95, 5},
            {"Valor unitário", [](const TRascunho_linha &l) { return l.valor_servico; }, 115, 5},
            {"Total", [](const TRascunho_linha &l) { return l.vl_total(); }, 115},
            {"Total líquido", [](const TRascunho_linha &l) { return l.vl_liquido_total(); }, 115},
        },
        this);
    dbgridprod = nova_grade("dbgridprod", Rascunhos, this);
    dbgridservicos = nova_grade("dbgridservicos", Servicos, this);
    dbgridservicos->setFocusPolicy(Qt::NoFocus);

    titulo = novo_titulo({}, this);
    pintar_titulo(titulo, "Notas a transmitir", CorDoTitulo);
    Empresa = new QLabel(this);
    Empresa->setObjectName("empresa");
    Empresa->setTextFormat(Qt::PlainText);

    Duvidas = new QLabel(this);
    Duvidas->setObjectName("duvidas");
    Duvidas->setTextFormat(Qt::PlainText);
    Duvidas->setWordWrap(true);
    Duvidas->setStyleSheet("QLabel { background: #fff3cd; color: #664d03; border-radius: 4px; padding: 6px 12px; }");
    Duvidas->hide();

    Vazio = new QLabel(this);
    Vazio->setObjectName("vazio");
    Vazio->setAlignment(Qt::AlignCenter);
    Vazio->setWordWrap(true);

    Botoes = new QVBoxLayout;
    Botoes->setSpacing(6);
    montar_botoes();
    Botoes->addStretch();

    auto *listas = new QWidget(this);
    auto *caixa_listas = new QVBoxLayout(listas);
    caixa_listas->setContentsMargins(0, 0, 0, 0);
    caixa_listas->addWidget(dbgridprod, 3);
    caixa_listas->addWidget(new QLabel("Serviços da nota selecionada", this));
    caixa_listas->addWidget(dbgridservicos, 1);
    Pilha = new QStackedLayout;
    Pilha->addWidget(listas);
    Pilha->addWidget(Vazio);

    auto *meio = new QHBoxLayout;
    meio->setSpacing(12);
    meio->addLayout(Pilha, 1);
    meio->addLayout(Botoes);
    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(titulo);
    caixa->addWidget(Empresa);
    caixa->addWidget(Duvidas);
    caixa->addLayout(meio, 1);
    resize(1180, 600);

    guardar_grade(dbgridprod, "nfsegridnfse.cnf");
    guardar_grade(dbgridservicos, "nfsegridnfse1.cnf");
    connect(dbgridprod->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
            [this] { proteger([this] { mostrar_servicos(); }); });
    // ENTER and the double click of the list are those of the button that edits.
    connect(dbgridprod, &QTableView::activated, this, [this] {
        if (auto *alterar = findChild<QPushButton *>("btalterar"))
            alterar->click();
    });

    Relogio = new QTimer(this);
    Relogio->setObjectName("relogio");
    connect(Relogio, &QTimer::timeout, this, [this] { marcar_tempo(); });
    dbgridprod->setFocus();
}

// One line for each window and operation, in the order of the screen. A null key: none.
void Tfrmprinc::montar_botoes()
{
    acao("btnovo", "INS - Fazer nova NFSe", Qt::Key_Insert, [this] {
        if (conferir_servicos())
            tentar_atualizar(editar_nfse(Operador, this));
    });
    acao("btalterar", "ENTER - Alterar NFSe", {}, [this] { editar_nfse(Operador, this, rascunho_atual()); });
    acao("btenviar", "F6 - Transmitir", Qt::Key_F6, [this] { btenviarClick(); });
    acao("btvisualizar", "F7 - Visualizar", Qt::Key_F7, [this] { btvisualizarClick(); });
    acao("btexcluir", "DEL - Excluir", Qt::Key_Delete, [this] { btexcluirClick(); });
    acao("btreceita", "F9 - Carregar receita", Qt::Key_F9,
         [this] { tentar_atualizar(carregar_receita(Operador, this, rascunho_atual())); });
    Botoes->addSpacing(16);
    acao("btemitidas", "F8 - NFSe's emitidas", Qt::Key_F8, [this] {
        Tfrmgerenciador janela(Operador, this);
        janela.exec();
        tentar_atualizar(janela.rascunho());
    });
    Botoes->addSpacing(16);
    acao("btclientes", "&Clientes", {}, [this] { Tfrmbuscacli(this, &Operador).exec(); });
    acao("btservicos", "&Serviços", {}, [this] { Tfrmservicos(dm(), Operador, this).exec(); });
    acao("btconfiguracoes", "C&onfigurações", {}, [this] { Tfrmconfiguracoes(dm(), Operador, this).exec(); });
}

QPushButton *Tfrmprinc::acao(const QString &nome, const QString &texto, const QKeySequence &tecla,
                             const std::function<void()> &ao_acionar)
{
    QPushButton *novo = botao(nome, texto, tecla, [this, ao_acionar] {
        if (!Iniciada)
            return;
        {
            const TOcupada ocupada(Ocupada);
            proteger(ao_acionar);
        }
        tentar_atualizar();
        dbgridprod->setFocus();
    });
    novo->setMinimumWidth(190);
    novo->setFocusPolicy(Qt::TabFocus);
    Botoes->addWidget(novo);
    return novo;
}

// ---------------------------------------------------------------- start

void Tfrmprinc::ao_abrir()
{
    // The window is painted before the databases are opened.
    QTimer::singleShot(0, this, [this] {
        proteger([this] { iniciar(); });
        // A server that goes away once the window works is only told of.
        if (!Iniciada)
            close();
    });
}

void Tfrmprinc::iniciar()
{
    const TOcupada ocupada(Ocupada);
    for (;;) {
        QString motivo;
        try {
            if (!dm().dbdados)
                dm().AbrirBanco();
            if (servidor_disponivel(dm(), &motivo))
                break;
        } catch (const std::exception &e) {
            motivo = e.what();
        }
        Operador.bip();
        const TPath path = dm().ler_path();
        if (path.banco_servidor.isEmpty() && path.arquivos_endereco.isEmpty() && path.dados.isEmpty()) {
            if (!Operador.alerta(motivo + "\n\nTentar de novo ?", 1))
                return;
        } else if (!corrigir_rede(dm(), motivo, this)) {
            return;
        }
        dm().dbdados.reset(); // the settings may name another one now
    }
    criar_pasta_das_notas(dm());
    ler_confnf(dm()); // writes the file that is missing
    Iniciada = true;
    atualizar();
    Relogio->start(9000);
    conferir_empresa();
    TTitulo_em_curso em_curso(titulo);
    em_curso.mostrar("Conferindo envios anteriores...");
    TPendencias(dm(), dmnfse(), Operador).concluir_pendencias();
    TConferencia(dm(), dmnfse(), Operador).conferir_duvidas();
    atualizar();
}

void Tfrmprinc::conferir_empresa()
{
    if (ler_sistema(dm().banco()).cnpj.isEmpty())
        Tfrmconfiguracoes(dm(), Operador, this).exec();
}

bool Tfrmprinc::conferir_servicos()
{
    if (!ha_servicos(dm().banco()) &&
        Operador.alerta("Nenhum serviço está cadastrado, e toda nota precisa de um. Cadastrar agora ?", 1))
        Tfrmservicos(dm(), Operador, this).exec();
    return ha_servicos(dm().banco());
}

void Tfrmprinc::closeEvent(QCloseEvent *evento) { evento->accept(); }

// ---------------------------------------------------------------- lists

void Tfrmprinc::atualizar(int rascunho)
{
    mostrar_empresa();
    mostrar_duvidas();
    const int atual = rascunho != 0 ? rascunho : rascunho_atual(), linha = linha_atual(dbgridprod);
    std::vector<TRascunho> lidos = listar_nfse(dm().banco());
    if (lidos != Rascunhos->registros()) {
        const auto i = std::find_if(lidos.begin(), lidos.end(), [&](const TRascunho &r) { return r.numero == atual; });
        const int posicao = i == lidos.end() ? std::max(linha, 0) : static_cast<int>(i - lidos.begin());
        Rascunhos->definir(std::move(lidos));
        selecionar_linha(dbgridprod, posicao);
    }
    mostrar_servicos();
    mostrar_vazio();
}

// A failure gets no box: after the one that told of an issued invoice it would read as if that had failed.
void Tfrmprinc::tentar_atualizar(int rascunho)
{
    try {
        atualizar(rascunho);
        Relogio->setInterval(9000);
    } catch (const std::exception &) {
        Relogio->setInterval(60000); // waiting for a server that is away stops the window
        Empresa->setText("Sem ligação com o banco de dados: a lista pode estar desatualizada");
    }
}

int Tfrmprinc::rascunho_atual() const
{
    const TRascunho *r = Rascunhos->registro(linha_atual(dbgridprod));
    return r ? r->numero : 0;
}

void Tfrmprinc::mostrar_servicos()
{
    const int numero = rascunho_atual();
    std::vector<TRascunho_linha> linhas;
    if (numero != 0)
        linhas = listar_nfse1(dm().banco(), numero);
    if (linhas != Servicos->registros())
        Servicos->definir(std::move(linhas));
}

void Tfrmprinc::mostrar_empresa()
{
    const TSistema empresa = ler_sistema(dm().banco());
    const bool teste = ler_confignf(dm().banco()).operacao == 0;
    QString texto = empresa.cnpj.isEmpty()
                        ? QString("Empresa ainda não cadastrada")
                        : (empresa.fantasia.isEmpty() ? empresa.razao : empresa.fantasia) + "  ·  " + empresa.cnpj;
    texto += teste ? "  ·  Ambiente de teste: as notas não têm valor" : "  ·  Ambiente de produção";
    Empresa->setText(texto);
}

void Tfrmprinc::mostrar_duvidas()
{
    constexpr std::size_t Mostradas = 3;
    TBanco &banco = dm().banco();
    std::vector<TNota_arquivada> duvidas = listar_duvidas(banco);
    // Some workstation is sending it just now, or has it open.
    std::erase_if(duvidas, [&](const TNota_arquivada &nota) {
        return std::ranges::any_of(listar_envios(banco, nota.numero), [&](const TEnvio &envio) {
            return TBloqueio::EmUso(banco, TObjeto_bloqueio::Rascunho, envio.rascunho);
        });
    });
    QStringList linhas{
        "Sem resposta do serviço: ainda não se sabe se estas notas foram emitidas. Não as faça de novo."};
    const int ambiente = ler_confignf(banco).ambiente();
    std::size_t na_lista = 0, fora_dela = 0; // of the issued invoices, as it opens
    for (std::size_t i = 0; i < duvidas.size(); ++i) {
        if (i < Mostradas)
            linhas << descrever(duvidas[i]);
        else
            ++(duvidas[i].ambiente == ambiente && duvidas[i].data_emissao >= inicio_da_lista() ? na_lista : fora_dela);
    }
    if (na_lista > 0)
        linhas << QString("e mais %1, com \"?\" em \"NFSe's emitidas\".").arg(na_lista);
    if (fora_dela > 0)
        linhas << QString("e mais %1 do outro ambiente ou de antes.").arg(fora_dela);
    Duvidas->setText(linhas.join('\n'));
    Duvidas->setVisible(!duvidas.empty());
}

void Tfrmprinc::mostrar_vazio()
{
    const bool vazia = Rascunhos->registros().empty();
    for (const char *nome : {"btenviar", "btvisualizar", "btexcluir", "btalterar"})
        if (auto *b = findChild<QPushButton *>(nome))
            b->setEnabled(!vazia);
    QString texto = "Nenhuma nota a transmitir.";
    if (ler_sistema(dm().banco()).cnpj.isEmpty())
        texto += "\n\nPara começar, informe os dados da empresa em Configurações.";
    else if (!ha_servicos(dm().banco()))
        texto += "\n\nPara fazer a primeira, cadastre em Serviços (Alt+S) um serviço que a empresa presta.";
    else
        texto += "\n\nPressione INS para fazer uma nova.";
    Vazio->setText(texto);
    // Hidden, the list had lost the focus.
    const bool voltou = !vazia && Pilha->currentIndex() == 1;
    Pilha->setCurrentIndex(vazia ? 1 : 0);
    if (voltou)
        dbgridprod->setFocus();
}

// Every 9 seconds: gives memory back and shows what other workstations changed.
void Tfrmprinc::marcar_tempo()
{
    if (Ocupada > 0 || QApplication::activeModalWidget())
        return;
    const TOcupada ocupada(Ocupada);
    liberar_memoria();
    const int atual = rascunho_atual();
    tentar_atualizar();
    // The next key was meant for the invoice that is gone, not for its neighbour.
    if (atual != 0 && rascunho_atual() != atual)
        dbgridprod->setCurrentIndex({});
}

// ---------------------------------------------------------------- actions

void Tfrmprinc::btenviarClick()
{
    const int rascunho = rascunho_atual();
    if (rascunho == 0)
        return;
    auto em_curso = std::make_unique<TTitulo_em_curso>(titulo);
    em_curso->mostrar("Transmitindo NFS-e...");
    TTransmissao transmissao(dm(), dmnfse(), Operador);
    transmissao.AoAvancar = [&](const QString &etapa) { em_curso->mostrar(etapa); };
    transmissao.AoAbrirEmail = [&](const TNota_arquivada &nota) {
        em_curso.reset();
        tentar_atualizar();
        abrir_email_nfse(nota, this, Operador);
    };
    transmissao.transmitir(rascunho);
    // Keys pressed meanwhile were meant for this invoice, not for the next one.
    descartar_entrada();
}

void Tfrmprinc::btvisualizarClick()
{
    if (const int rascunho = rascunho_atual(); rascunho != 0)
        TApresentacao(dm(), dmnfse(), Operador).visualizar(rascunho);
}

void Tfrmprinc::btexcluirClick()
{
    const int rascunho = rascunho_atual();
    if (rascunho == 0)
        return;
    TTitulo_em_curso em_curso(titulo);
    TConferencia conferencia(dm(), dmnfse(), Operador);
    conferencia.AoPerguntar = [&] { em_curso.mostrar("Conferindo envio anterior..."); };
    conferencia.excluir_rascunho(rascunho);
}

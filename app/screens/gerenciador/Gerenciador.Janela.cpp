#include "app/screens/gerenciador/Gerenciador.Janela.h"

#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "app/geral/Textos.h"
#include "app/screens/cancelamento/Cancelamento.Janela.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Espera.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"
#include "app/screens/email/Email.Janela.h"
#include "app/screens/gerenciador/Gerenciador.Relatorio.h"
#include "nfse/print/Visualizador.h"

#include <QElapsedTimer>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScopeGuard>
#include <QTableView>

namespace {

constexpr char SemCadastro[] = "O cadastro não foi encontrado !";

// A day that the month does not have means its last one.
QString corrigir_data(const QString &digitada, const QString &padrao)
{
    if (data_valida(digitada))
        return digitada;
    const QDate mes = texto_para_data("01" + digitada.trimmed().mid(2));
    return mes.isValid() ? data_para_texto(mes.addMonths(1).addDays(-1)) : padrao;
}

QVariant numero_ou_nada(qint64 numero) { return numero == 0 ? QVariant() : QVariant(numero); }

TEdit *novo_total(const QString &nome, QWidget *pai)
{
    auto *edit = new TEdit(nome, TLetras::Valor, 0, pai);
    edit->setReadOnly(true);
    edit->setFocusPolicy(Qt::NoFocus);
    edit->setMinimumWidth(110);
    return edit;
}

QString ressalva_dos_totais(const TTotais_anfse &totais)
{
    QStringList partes;
    for (const auto &[notas, uma, varias] : {std::tuple{totais.canceladas, "nota cancelada", "notas canceladas"},
                                             {totais.nao_enviadas, "nota não enviada", "notas não enviadas"},
                                             {totais.em_duvida, "nota em dúvida (?)", "notas em dúvida (?)"}}) {
        if (notas > 0)
            partes << QString("%1 %2").arg(notas).arg(notas == 1 ? uma : varias);
    }
    if (partes.isEmpty())
        return {};
    const QString ultima = partes.takeLast();
    return "Os totais incluem " + partes.join(", ") + (partes.isEmpty() ? "" : " e ") + ultima + ".";
}

} // namespace

Tfrmgerenciador::Tfrmgerenciador(TOperador &operador, QWidget *pai)
    : TJanela("Notas Fiscais Emitidas", pai), Operador(operador), Acoes(dm(), dmnfse(), operador)
{
    setObjectName("frmgerenciador");
    criar_modelos();
    // In the order of the tab key.
    QLayout *filtro = montar_filtro();
    QLayout *opcoes = montar_opcoes();
    QLayout *totais = montar_totais();
    dbgridnf = nova_grade("dbgridnf", Notas, this);
    dbgridnf->installEventFilter(this);
    DBGridprodnf = nova_grade("DBGridprodnf", Servicos, this);
    DBGridprodnf->setFocusPolicy(Qt::NoFocus);
    Situacao = new QLabel(this);
    Situacao->setObjectName("situacao");
    Situacao->setTextFormat(Qt::PlainText);
    Ressalva = new QLabel(this);
    Ressalva->setObjectName("ressalva");
    Ressalva->setAlignment(Qt::AlignRight);
    Ressalva->setStyleSheet("color: #9a3412;");
    // The list must not jump when the line comes and goes.
    Ressalva->setFixedHeight(Ressalva->fontMetrics().height() + 2);
    QSizePolicy lugar = Ressalva->sizePolicy();
    lugar.setRetainSizeWhenHidden(true);
    Ressalva->setSizePolicy(lugar);
    QLayout *botoes = montar_botoes();

    auto *listas = new QVBoxLayout;
    listas->addLayout(totais);
    listas->addWidget(Ressalva);
    listas->addWidget(dbgridnf, 3);
    listas->addWidget(DBGridprodnf, 1);
    listas->addWidget(Situacao);
    auto *meio = new QHBoxLayout;
    meio->setSpacing(12);
    meio->addLayout(listas, 1);
    meio->addLayout(botoes);
    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(novo_titulo("Notas Fiscais de Serviço Emitidas", this));
    caixa->addLayout(filtro);
    caixa->addLayout(opcoes);
    caixa->addLayout(meio, 1);
    folgar_rotulos(*this);
    resize(1240, 680);

    guardar_grade(dbgridnf, "nfsegridnfseemit.cnf");
    guardar_grade(DBGridprodnf, "nfsegridnfseemitserv.cnf");
    connect(dbgridnf->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
            [this] { proteger([this] { mostrar_servicos(); }); });
}

void Tfrmgerenciador::criar_modelos()
{
    using T = TNota_arquivada;
    Notas = new TModelo_paginado<T>(
        {
            {"Enviada", [](const T &n) { return n.statusenviada(); }, 50},
            {"Cancelamento", [](const T &n) { return n.statuscancelada(); }, 92},
            {"DPS. Nro.", [](const T &n) { return n.documento_numero; }, 62},
            {"NFS Nro.", [](const T &n) { return numero_ou_nada(n.nNf); }, 64},
            {"Dt.Emissão", [](const T &n) { return n.data_emissao; }, 84},
            {"Serviços R$", [](const T &n) { return n.valorservicos; }, 96},
            {"Total R$", [](const T &n) { return n.ValorLiquidoNfse; }, 96},
            {"CNPJ Dest.", [](const T &n) { return n.cnpj; }, 142},
            {"Nome Destinatário", [](const T &n) { return n.nome; }, 350},
            {"Cidade", [](const T &n) { return n.cidade; }, 120},
            {"UF", [](const T &n) { return n.uf; }, 36},
            {"enviada", [](const T &n) { return n.enviada; }, 62},
        },
        [](const std::vector<int> &chaves) { return listar_anfse(dm().banco(), chaves); }, this);
    Notas->cor = [](const T &n) { return n.cancelada ? QColor(0x6b, 0x72, 0x80) : QColor(); };
    Servicos = new TModelo<TNota_linha>(
        {
            {"Código", [](const TNota_linha &l) { return numero_ou_nada(l.codigo); }, 70},
            {"Descrição do Serviço", [](const TNota_linha &l) { return l.descricao; }, 400},
            {"Qtde", [](const TNota_linha &l) { return l.qtde; }, 70, 5},
            {"Valor", [](const TNota_linha &l) { return l.valor_servico; }, 100, 5},
            {"Desconto Incond. %", [](const TNota_linha &l) { return l.DescontoIncondicionado; }, 150},
            {"Desconto Cond. %", [](const TNota_linha &l) { return l.DescontoCondicionado; }, 136},
        },
        this);
}

QLayout *Tfrmgerenciador::montar_filtro()
{
    auto *filtro = new QGridLayout;
    filtro->setHorizontalSpacing(8);
    const auto campo = [&](int coluna, const QString &rotulo, const QString &nome, TLetras letras, int tamanho) {
        auto *edit = new TEdit(nome, letras, tamanho, this);
        edit->AoSair = [this] { conferir_datas(); };
        edit->installEventFilter(this);
        rotular(filtro, 0, coluna, rotulo, edit);
        return edit;
    };
    edtdti = campo(0, "Dt. Início", "edtdti", TLetras::Data, 10);
    edtdtf = campo(1, "Dt. Fim", "edtdtf", TLetras::Data, 10);
    edtcodigo = campo(2, "Destinatário", "edtcodigo", TLetras::Maiusculas, 20);
    edtcodigo->AoEntrar = [this] { localizar_tomador(); };
    auto *btbuscacli = botao("btbuscacli", "...", {}, [this] { escolher_tomador(); });
    btbuscacli->setFocusPolicy(Qt::ClickFocus);
    btbuscacli->setFixedWidth(34);
    btbuscacli->setStyleSheet("padding: 4px 0;");
    filtro->addWidget(btbuscacli, 1, 3);
    edtnome = campo(4, "Nome / Razão social do cliente / Destinatário", "edtnome", TLetras::Maiusculas, 30);
    edtcnpj = campo(5, "CNPJ / CPF", "edtcnpj", TLetras::Maiusculas, 20);
    edtie = campo(6, "Insc. Estadual", "edtie", TLetras::Maiusculas, 20);
    for (TEdit *curto : {edtdti, edtdtf})
        curto->setFixedWidth(96);
    edtcodigo->setFixedWidth(110);
    filtro->setColumnStretch(4, 3);
    filtro->setColumnStretch(5, 2);
    filtro->setColumnStretch(6, 1);
    return filtro;
}

QLayout *Tfrmgerenciador::montar_opcoes()
{
    rgstatus = new TOpcoes("rgstatus", "Situação", {"Canceladas", "Enviadas", "Não enviadas", "Todas"}, 4, this);
    rgstatus->definir(int(TSituacao_filtro::Todas));
    auto *btaplicar = botao("btaplicar", "&Aplicar", {}, [this] { btaplicarClick(); });
    rgordem = new TOpcoes("rgordem", "Ordenação", {"Seq.natural", "NFSe Número", "Dt.Emissão", "DPS. Número"}, 4, this);
    rgordem->definir(int(TOrdem_anfse::DataEmissao));
    rgordem->AoMudar = [this] { listar(nota_atual()); };
    auto *opcoes = new QHBoxLayout;
    opcoes->setSpacing(12);
    opcoes->addWidget(rgstatus);
    opcoes->addWidget(btaplicar, 0, Qt::AlignBottom);
    opcoes->addWidget(rgordem);
    opcoes->addStretch();
    return opcoes;
}

QLayout *Tfrmgerenciador::montar_totais()
{
    edtbusca = new TEdit("edtbusca", TLetras::Algarismos, 6, this);
    edtbusca->setFixedWidth(90);
    edtbusca->AoEntrar = [this] { dbgridnf->setFocus(); };
    edtbusca->installEventFilter(this);
    connect(edtbusca, &QLineEdit::textChanged, this, [this] { proteger([this] { procurar_nota(); }); });
    edtvlserv = novo_total("edtvlserv", this);
    edtvlaliquota = novo_total("edtvlaliquota", this);
    auto *totais = new QHBoxLayout;
    totais->setSpacing(8);
    const auto ao_lado = [&](const QString &rotulo, TEdit *edit) {
        auto *texto = new QLabel(rotulo, this);
        texto->setBuddy(edit);
        totais->addWidget(texto);
        totais->addWidget(edit);
    };
    ao_lado("Procurar NF. ", edtbusca);
    totais->addStretch();
    ao_lado("Valor dos serviços R$", edtvlserv);
    totais->addSpacing(12);
    ao_lado("Valor do Imposto (pela alíquota) R$", edtvlaliquota);
    return totais;
}

QLayout *Tfrmgerenciador::montar_botoes()
{
    auto *botoes = new QVBoxLayout;
    botoes->setSpacing(6);
    for (QPushButton *b : {
             acao("btdanfe", "CTRL+P - DANFE", Qt::CTRL | Qt::Key_P, [this](int nota) { Acoes.imprimir(nota); }),
             acao("btconsultar", "F7 - Consultar NFe", Qt::Key_F7, [this](int nota) { Acoes.consultar(nota); }),
             acao("btcancelar", "CTRL+C - Cancelar/Inutilizar", {}, [this](int nota) { cancelar(nota); }),
             acao("btexportar", "E - Exportar XML", {}, [this](int nota) { exportar(nota); }),
             acao("btexportartodas", "X - Exportar arquivos XML", {}, [this](int) { exportar_todas(); }),
             acao("btlistagem", "F5 - Listagem", {}, [this](int) { imprimir_listagem(); }),
             acao("btemail", "F6 - E-mail para destinatário", Qt::Key_F6, [this](int nota) { enviar_email(nota); }),
             acao("btcontabilidade", "Enviar XMLs p/ contabilidade", {}, [this](int) { enviar_para_contabilidade(); }),
             acao("btreimprimir", "Reimprimir cancelamento", {},
                  [this](int nota) { Acoes.imprimir_cancelamento(nota); }),
             acao("btrefazer", "Refazer esta NFe", {}, [this](int nota) { refazer(nota); }),
         })
        botoes->addWidget(b);
    botoes->addStretch();
    botoes->addWidget(botao("btvolta", "ESC - Voltar", {}, [this] { reject(); }));
    return botoes;
}

QPushButton *Tfrmgerenciador::acao(const QString &nome, const QString &texto, const QKeySequence &tecla,
                                   const std::function<void(int)> &ao_acionar)
{
    QPushButton *novo = botao(nome, texto, tecla, [this, ao_acionar] {
        proteger([&] { ao_acionar(nota_atual()); });
        dbgridnf->setFocus();
        atualizar();
    });
    novo->setFocusPolicy(Qt::TabFocus);
    return novo;
}

// ---------------------------------------------------------------- list

QDate inicio_da_lista()
{
    const QDate hoje = QDate::currentDate();
    return {hoje.year(), std::max(1, hoje.month() - 1), 1};
}

void Tfrmgerenciador::ao_abrir()
{
    edtdti->setText(data_para_texto(inicio_da_lista()));
    edtdtf->setText(ultimo_dia_mes());
    btaplicarClick();
}

void Tfrmgerenciador::conferir_datas()
{
    edtdti->setText(corrigir_data(edtdti->text(), primeiro_dia_mes()));
    edtdtf->setText(corrigir_data(edtdtf->text(), ultimo_dia_mes()));
}

TFiltro_anfse Tfrmgerenciador::ler_filtro()
{
    conferir_datas();
    TFiltro_anfse filtro;
    filtro.inicio = texto_para_data(edtdti->text());
    filtro.fim = texto_para_data(edtdtf->text());
    filtro.situacao = TSituacao_filtro(rgstatus->indice());
    filtro.ambiente = ler_confignf(dm().banco()).ambiente();
    if (const QString codigo = edtcodigo->text().trimmed(); !codigo.isEmpty()) {
        filtro.tomador_codigo = localizar_cliente(dm().banco(), codigo);
        if (filtro.tomador_codigo == 0)
            throw std::runtime_error(SemCadastro);
    }
    filtro.nome = edtnome->text().trimmed();
    filtro.cnpj = edtcnpj->text().trimmed();
    filtro.ie = edtie->text().trimmed();
    return filtro;
}

void Tfrmgerenciador::btaplicarClick()
{
    Filtro = ler_filtro();
    edtbusca->clear();
    listar(0);
    mostrar_totais(totalizar_anfse(dm().banco(), Filtro));
    dbgridnf->setFocus();
}

void Tfrmgerenciador::atualizar()
{
    Notas->atualizar();
    if (const TTotais_anfse totais = totalizar_anfse(dm().banco(), Filtro); totais != Totais) {
        listar(nota_atual());
        mostrar_totais(totais);
    }
}

void Tfrmgerenciador::mostrar_totais(const TTotais_anfse &totais)
{
    Totais = totais;
    Ressalva->setText(ressalva_dos_totais(totais));
    Ressalva->setHidden(Ressalva->text().isEmpty());
    edtvlserv->setText(formatar_valor(totais.servicos).trimmed());
    edtvlaliquota->setText(formatar_valor(totais.imposto).trimmed());
    QString texto = totais.notas == 0   ? QString("Nenhuma nota neste período e situação: mude o filtro e aplique.")
                    : totais.notas == 1 ? QString("1 nota")
                                        : QString("%1 notas").arg(totais.notas);
    if (Filtro.ambiente == 0)
        texto += "  ·  Ambiente de teste";
    Situacao->setText(texto);
}

void Tfrmgerenciador::listar(int chave)
{
    Notas->definir_chaves(listar_chaves_anfse(dm().banco(), Filtro, TOrdem_anfse(rgordem->indice())));
    const int linha = Notas->linha_da_chave(chave);
    selecionar_linha(dbgridnf, linha < 0 ? Notas->rowCount() - 1 : linha);
    mostrar_servicos();
}

int Tfrmgerenciador::nota_atual() const
{
    const int linha = linha_atual(dbgridnf);
    return linha < 0 ? 0 : Notas->chaves()[std::size_t(linha)];
}

void Tfrmgerenciador::mostrar_servicos()
{
    const int nota = nota_atual();
    Servicos->definir(nota == 0 ? std::vector<TNota_linha>() : listar_anfse1(dm().banco(), nota));
}

void Tfrmgerenciador::procurar_nota()
{
    if (edtbusca->text().isEmpty())
        return;
    const int chave = localizar_anfse_nNf(dm().banco(), Filtro, TOrdem_anfse(rgordem->indice()), edtbusca->text());
    if (const int linha = Notas->linha_da_chave(chave); linha >= 0)
        selecionar_linha(dbgridnf, linha);
}

// ---------------------------------------------------------------- taker of the filter

void Tfrmgerenciador::localizar_tomador()
{
    const QString texto = edtcodigo->text().trimmed();
    if (texto == "*" || texto == "0")
        return escolher_tomador();
    if (!texto.isEmpty()) {
        const auto cliente = ler_cliente(dm().banco(), localizar_cliente(dm().banco(), texto));
        if (!cliente) {
            Operador.bip();
            Operador.alerta(SemCadastro);
            edtcodigo->clear();
            edtnome->clear();
            return;
        }
        edtcodigo->setText(QString::number(cliente->codigo));
        edtnome->setText(cliente->nome);
    }
    edtnome->setFocus();
}

void Tfrmgerenciador::escolher_tomador()
{
    const auto cliente = ler_cliente(dm().banco(), buscar_cliente(this));
    edtcodigo->setText(cliente ? QString::number(cliente->codigo) : QString());
    edtnome->setText(cliente ? cliente->nome : QString());
    (cliente ? edtnome : edtcodigo)->setFocus();
}

// ---------------------------------------------------------------- keys

bool Tfrmgerenciador::eventFilter(QObject *objeto, QEvent *evento)
{
    if (evento->type() == QEvent::KeyPress) {
        const auto &tecla = static_cast<const QKeyEvent &>(*evento);
        if (objeto == dbgridnf ? tecla_na_grade(tecla) : tecla_no_filtro(objeto, tecla))
            return true;
    }
    return TJanela::eventFilter(objeto, evento);
}

bool Tfrmgerenciador::tecla_na_grade(const QKeyEvent &evento)
{
    const auto clicar = [this](const char *nome) {
        findChild<QPushButton *>(nome)->click();
        return true;
    };
    const QString texto = evento.text();
    if (evento.modifiers() & Qt::ControlModifier)
        return evento.key() == Qt::Key_C && clicar("btcancelar");
    if (evento.modifiers() & Qt::AltModifier)
        return false;
    switch (evento.key()) {
    case Qt::Key_E:
        return clicar("btexportar");
    case Qt::Key_X:
        return clicar("btexportartodas");
    case Qt::Key_F5:
        return clicar("btlistagem");
    case Qt::Key_F10:
        edtdti->setFocus();
        edtdti->selectAll();
        return true;
    case Qt::Key_Backspace:
        edtbusca->end(false);
        edtbusca->backspace();
        return true;
    default:
        if (texto.size() != 1 || texto[0] < '0' || texto[0] > '9')
            return false;
        if (edtbusca->text().size() < edtbusca->maxLength())
            edtbusca->setText(edtbusca->text() + texto);
        return true;
    }
}

bool Tfrmgerenciador::tecla_no_filtro(QObject *campo, const QKeyEvent &evento)
{
    if (evento.key() == Qt::Key_Escape) {
        dbgridnf->setFocus();
        return true;
    }
    if (campo == edtbusca)
        return false;
    for (const auto &[tecla, situacao] :
         {std::pair{Qt::Key_F2, TSituacao_filtro::Canceladas}, std::pair{Qt::Key_F3, TSituacao_filtro::Enviadas},
          std::pair{Qt::Key_F5, TSituacao_filtro::NaoEnviadas}})
        if (evento.key() == tecla) {
            rgstatus->definir(int(situacao));
            return true;
        }
    return false;
}

// ---------------------------------------------------------------- actions

void Tfrmgerenciador::demorar(const std::function<void()> &trabalho)
{
    Tfrmaviso aviso(this, "Aguarde !!!", "");
    aviso.Mostrar();
    QElapsedTimer pintado;
    Acoes.AoAvancar = [&](const QString &etapa, int feito, int total) {
        if (pintado.isValid() && pintado.elapsed() < 100)
            return;
        pintado.start();
        aviso.Aviso->setText(etapa);
        aviso.avisar->setText(QString("%1 de %2").arg(feito).arg(total));
        repintar_sem_entrada();
    };
    const auto ao_sair = qScopeGuard([this] { Acoes.AoAvancar = {}; });
    trabalho();
    descartar_entrada();
}

void Tfrmgerenciador::cancelar(int nota)
{
    switch (Acoes.escolher_anulacao(nota)) {
    case TAcoes_gerenciador::TAnular::Nada:
        break;
    case TAcoes_gerenciador::TAnular::Cancelar:
        Tfrmcancelanfe(Operador, nota, this).exec();
        break;
    case TAcoes_gerenciador::TAnular::Inutilizar:
        Tfrmanular janela(Operador, this);
        if (const auto lida = ler_anfse(dm().banco(), nota); lida && lida->nNf != 0)
            janela.edtnumero->setText(QString::number(lida->nNf));
        janela.exec();
        break;
    }
}

void Tfrmgerenciador::exportar(int nota)
{
    const auto lida = ler_anfse(dm().banco(), nota);
    if (!lida || lida->arquivo_xml_enviado.isEmpty()) {
        Situacao->setText("Esta nota não foi emitida: não há XML para exportar.");
        return;
    }
    const QString arquivo = escolher_arquivo_salvar(QString("nfse-%1.xml").arg(lida->nNf), "Arquivos XML|*.xml");
    if (!arquivo.isEmpty() && Acoes.exportar(nota, arquivo))
        Situacao->setText("XML gravado em " + arquivo);
}

void Tfrmgerenciador::exportar_todas()
{
    const QString pasta = escolher_pasta({});
    if (pasta.isEmpty())
        return;
    int gravadas = 0;
    demorar([&] { gravadas = Acoes.exportar_todas(Notas->chaves(), pasta); });
    Situacao->setText(QString("%1 arquivos XML gravados em %2").arg(gravadas).arg(pasta));
}

void Tfrmgerenciador::enviar_para_contabilidade()
{
    conferir_datas();
    const QDate inicio = texto_para_data(edtdti->text()), fim = texto_para_data(edtdtf->text());
    QString arquivo;
    demorar([&] { arquivo = Acoes.arquivar_para_contabilidade(inicio, fim); });
    if (arquivo.isEmpty())
        return;
    Situacao->setText("Arquivo para a contabilidade: " + arquivo);
    const TSistema empresa = ler_sistema(dm().banco());
    Tfrmemailnfce email(this, Operador);
    email.arquivos_anexo = {arquivo};
    email.assunto = "Arquivos XML de NFSe - " + empresa.cnpj + " " + empresa.razao;
    email.tipo_de_email = 3;
    email.painel->setText("ENVIO DE ARQUIVOS XML DE NFSe p/CONTABILIDADE");
    email.exec();
}

void Tfrmgerenciador::enviar_email(int nota)
{
    const auto lida = ler_anfse(dm().banco(), nota);
    if (lida && !lida->arquivo_xml_enviado.isEmpty())
        abrir_email_nfse(*lida, this, Operador);
    else
        Situacao->setText("Esta nota não foi emitida: não há o que enviar.");
}

void Tfrmgerenciador::refazer(int nota)
{
    if (const int copia = Acoes.refazer(nota); copia != 0) {
        Rascunho = copia;
        Situacao->setText("A cópia está na lista de notas a transmitir.");
    }
}

void Tfrmgerenciador::imprimir_listagem()
{
    atualizar();
    const TImpressao impressao =
        montar_listagem({.empresa = ler_sistema(dm().banco()),
                         .logo = QImage(dm().caminho("logo.bmp")),
                         .titulo = "LISTA DE NOTAS FISCAIS DE SERVIÇO - De " + data_para_texto(Filtro.inicio) + " a " +
                                   data_para_texto(Filtro.fim),
                         .servicos = edtvlserv->text(),
                         .icms = edtvlaliquota->text(),
                         .ressalva = Ressalva->text(),
                         .teste = Filtro.ambiente == 0},
                        dm().banco(), Notas->chaves());
    if (dm().ler_path().nfe_preview)
        TVisualizador(impressao, this).exec();
    else
        ImprimirNaImpressora({}, impressao);
}

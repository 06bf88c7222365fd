#include "app/screens/editor/Editor.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ServicosPublicos.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "app/screens/buscas/Buscas.h"
#include "app/screens/clientes/Busca.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"
#include "app/screens/editor/Editor.h"

#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QThreadPool>

int editar_nfse(TOperador &operador, QWidget *pai, int rascunho)
{
    TEdicao edicao(dm(), dmnfse(), operador);
    if (rascunho == 0)
        edicao.novo();
    else if (!edicao.abrir(rascunho))
        return 0;
    Tfrmedtnfse janela(edicao, operador, pai);
    return janela.exec() == QDialog::Accepted ? edicao.rascunho.numero : 0;
}

namespace {

// How taker and intermediary share the width.
constexpr std::pair<int, int> ColunasDaParte[] = {{0, 3}, {1, 4}, {2, 3}, {3, 2}, {4, 4}, {5, 4}, {6, 5}, {7, 1}};

QString texto_do_codigo(int codigo) { return codigo == 0 ? QString() : QString::number(codigo); }

// A long text shows its beginning; one that cannot be scrolled, all of it under the mouse.
void mostrar_inicio(TEdit *campo, const QString &texto)
{
    campo->mostrar(texto);
    campo->setToolTip(campo->isEnabled() ? QString() : texto);
}

// What is typed next replaces the text, as after the tab key.
template <class T> void ir_para(T *campo)
{
    campo->setFocus();
    campo->selectAll();
}

} // namespace

// ---------------------------------------------------------------- layout

Tfrmedtnfse::Tfrmedtnfse(TEdicao &edicao, TOperador &operador, QWidget *pai)
    : TJanela("Edição de Nota Fiscal de Serviço", pai), Edicao(edicao), Operador(operador)
{
    setObjectName("frmedtnfse");
    auto *conteudo = new QWidget(this);
    auto *caixa = new QVBoxLayout(conteudo);
    caixa->setContentsMargins(0, 0, 0, 0);
    caixa->setSpacing(4);
    caixa->addWidget(montar_nota());
    caixa->addWidget(montar_tomador());
    caixa->addLayout(Partes = new QBoxLayout(QBoxLayout::TopToBottom));
    Partes->addWidget(montar_intermediario());
    Partes->addWidget(montar_outras_infos(), 1, Qt::AlignBottom);
    caixa->addWidget(montar_servico(), 1);
    for (QGroupBox *grupo : conteudo->findChildren<QGroupBox *>())
        grupo->layout()->setContentsMargins(9, 3, 9, 6);

    auto *botoes = new QHBoxLayout;
    auto *dica =
        new QLabel("ENTER num código vazio procura no cadastro; no do intermediário, * procura.  F2 reinicia o "
                   "número.  F4 procura a cidade.",
                   this);
    botoes->addWidget(dica);
    botoes->addStretch();
    botoes->addWidget(btsalvanf = botao("btsalvanf", "&Salvar", {}, [this] {
                          if (salvar_nfse())
                              accept();
                      }));
    botoes->addWidget(btcancela = botao("btcancela", "ESC - Voltar", {}, [this] { reject(); }));
    btcancela->setFocusPolicy(Qt::TabFocus); // a click on it does not leave the field, whose text may be refused
    auto *tudo = new QVBoxLayout(this);
    tudo->addWidget(rolar(conteudo));
    tudo->addLayout(botoes);
    ordenar_campos();
    resize(1180, 690);
}

TEdit *Tfrmedtnfse::edit(const QString &nome, int tamanho)
{
    return new TEdit(nome, TLetras::Maiusculas, tamanho, this);
}

TEdit *Tfrmedtnfse::mostrador(const QString &nome)
{
    auto *novo = new TEdit(nome, TLetras::Livres, 0, this);
    novo->setEnabled(false);
    QPalette cores = novo->palette();
    cores.setColor(QPalette::Disabled, QPalette::Text, cores.color(QPalette::Active, QPalette::Text));
    cores.setColor(QPalette::Disabled, QPalette::Base, QColor(0xe9, 0xed, 0xf2));
    novo->setPalette(cores);
    return novo;
}

TEditValor *Tfrmedtnfse::valor(const QString &nome, double TRascunho_linha::*membro, int decimais, int decimais_maximos)
{
    auto *novo = new TEditValor(nome, Operador, decimais, decimais_maximos, this);
    novo->AoSair = [this] { recalcular(); };
    Valores.emplace_back(novo, membro);
    return novo;
}

// The end of a long pasted text is out of sight: nobody would notice that it was cut.
void Tfrmedtnfse::avisar_corte(int tamanho)
{
    Operador.bip();
    Operador.alerta(
        QString("Este campo leva até %1 caracteres. O que passou disso ficou de fora: confira o fim do texto.")
            .arg(tamanho));
}

// A field with its "..." button, which the keyboard reaches by ENTER in the field or by a key.
QWidget *Tfrmedtnfse::com_busca(TEdit *campo, const QString &nome, const QString &dica, const QKeySequence &atalho,
                                const std::function<void()> &acao)
{
    auto *par = new QWidget(this);
    auto *caixa = new QHBoxLayout(par);
    caixa->setContentsMargins(0, 0, 0, 0);
    caixa->setSpacing(2);
    caixa->addWidget(campo);
    QPushButton *procurar = botao(nome, "...", atalho, acao);
    procurar->setToolTip(dica);
    procurar->setFocusPolicy(Qt::NoFocus);
    procurar->setStyleSheet("padding: 3px 6px;");
    caixa->addWidget(procurar);
    return par;
}

QWidget *Tfrmedtnfse::montar_nota()
{
    auto *quadro = new QWidget(this);
    auto *g = new QGridLayout(quadro);
    g->setContentsMargins(10, 0, 10, 0);
    edtnumero = edit("edtnumero", 14);
    edtnumero->setReadOnly(true);
    edtnumero->setPlaceholderText("ao transmitir");
    edtdtemissao = new TEdit("edtdtemissao", TLetras::Data, 10, this);
    edtdtemissao->AoSair = [this] {
        if (!data_valida(edtdtemissao->text()))
            edtdtemissao->setText(data_para_texto(QDate::currentDate()));
    };
    rotular(g, 0, 0, "DPS Nro.",
            com_busca(edtnumero, "btnumero", "Reiniciar o número (F2)", Qt::Key_F2, [this] { btnumeroClick(); }));
    rotular(g, 0, 1, "Dt.Emissão", edtdtemissao);
    g->addWidget(new QLabel("A nota sai com a data e a competência do dia do envio."), 1, 2);
    g->setColumnStretch(2, 1);
    return quadro;
}

QWidget *Tfrmedtnfse::montar_tomador()
{
    auto *quadro = new QGroupBox("Tomador", this);
    auto *g = new QGridLayout(quadro);
    g->setVerticalSpacing(2);
    // Also takes a CPF or CNPJ, which may have letters.
    edtcodigo = edit("edtcodigo", 18);
    edtcodigo->AoEntrar = [this] { procurar_parte(Tomador, edtcodigo, edtcnpj_intermediario); };
    Tomador = {"Tomador", edtcodigo, {}, &TRascunho::tomador_codigo};
    edtcodigo->AoSair = [this] { conferir_parte(Tomador); };
    const auto campo = [&](int linha, int coluna, const QString &rotulo, const QString &nome, QString TCliente::*membro,
                           int colunas = 1) {
        TEdit *novo = mostrador(nome);
        rotular(g, linha, coluna, rotulo, novo, colunas);
        Tomador.campos.emplace_back(novo, membro);
    };
    rotular(g, 0, 0, "Código",
            com_busca(edtcodigo, "buscacli", "Procurar o cliente", {}, [this] { buscar_parte(Tomador); }));
    campo(0, 1, "CPF / CNPJ", "edtcnpj", &TCliente::cnpj);
    campo(0, 2, "Insc. Estadual", "edtie", &TCliente::ie);
    campo(0, 3, "Nome", "edtnome", &TCliente::nome, 2);
    campo(0, 5, "Telefone", "edtfone", &TCliente::fone);
    campo(0, 6, "E-mail", "edtemail", &TCliente::email, 2);
    campo(1, 0, "CEP", "edtcep", &TCliente::cep);
    campo(1, 1, "Endereço", "edtendereco", &TCliente::endereco, 2);
    campo(1, 3, "Nro.", "edtnro", &TCliente::numero);
    campo(1, 4, "Complemento", "edtcomplemento", &TCliente::complemento);
    campo(1, 5, "Bairro", "edtbairro", &TCliente::bairro);
    campo(1, 6, "Cidade", "edtcidadecliente", &TCliente::cidade);
    campo(1, 7, "UF", "edtufcliente", &TCliente::uf);
    for (const auto &[coluna, parte] : ColunasDaParte)
        g->setColumnStretch(coluna, parte);
    return quadro;
}

QWidget *Tfrmedtnfse::montar_intermediario()
{
    QuadroIntermediario = new QGroupBox("Intermediário", this);
    auto *g = new QGridLayout(QuadroIntermediario);
    g->setVerticalSpacing(2);
    edtcodigo_intermediario = edit("edtcodigo_intermediario", 18);
    edtcodigo_intermediario->AoEntrar = [this] {
        procurar_parte(Intermediario, edtcodigo_intermediario, edtoutrasinfos);
    };
    edtcodigo_intermediario->AoSair = [this] { conferir_parte(Intermediario); };
    edtcnpj_intermediario = edit("edtcnpj_intermediario", 20);
    edtcnpj_intermediario->setPlaceholderText("se houver");
    edtcnpj_intermediario->AoEntrar = [this] { procurar_parte(Intermediario, edtcnpj_intermediario, edtoutrasinfos); };
    edtcnpj_intermediario->AoSair = [this] {
        const QString digitado = edtcnpj_intermediario->text();
        const int codigo = digitado == CnpjMostrado ? 0 : localizar_cliente(dm().banco(), digitado);
        if (codigo != 0 || (digitado.isEmpty() && !CnpjMostrado.isEmpty()))
            definir_parte(Intermediario, codigo);
    };
    Intermediario = {"Intermediário",
                     edtcodigo_intermediario,
                     {{edtcnpj_intermediario, &TCliente::cnpj}},
                     &TRascunho::intermediario_codigo};
    const auto campo = [&](int linha, int coluna, const QString &rotulo, const QString &nome, QString TCliente::*membro,
                           int colunas = 1) {
        TEdit *novo = mostrador(nome);
        rotular(g, linha, coluna, rotulo, novo, colunas);
        Intermediario.campos.emplace_back(novo, membro);
    };
    rotular(g, 0, 0, "Código",
            com_busca(edtcodigo_intermediario, "btbusca_intermediario", "Procurar o intermediário", {},
                      [this] { buscar_parte(Intermediario); }));
    rotular(g, 0, 1, "CPF / CNPJ", edtcnpj_intermediario);
    campo(0, 2, "Insc. Estadual", "edtie_intermediario", &TCliente::ie);
    campo(0, 3, "Nome", "edtnome_intermediario", &TCliente::nome, 3);
    campo(0, 6, "E-mail", "edtemail_intermediario", &TCliente::email, 2);
    campo(1, 0, "Endereço", "edtendereco_intermediario", &TCliente::endereco, 3);
    campo(1, 3, "Nro.", "edtnro_intermediario", &TCliente::numero);
    campo(1, 4, "Complemento", "edtcomplemento_intermediario", &TCliente::complemento);
    campo(1, 5, "Bairro", "edtbairro_intermediario", &TCliente::bairro);
    campo(1, 6, "Cidade", "edtcidade_intermediario", &TCliente::cidade);
    campo(1, 7, "UF", "edtuf_intermediario", &TCliente::uf);
    return QuadroIntermediario;
}

QWidget *Tfrmedtnfse::montar_outras_infos()
{
    auto *quadro = new QWidget(this);
    auto *g = new QGridLayout(quadro);
    g->setContentsMargins(10, 0, 10, 0);
    g->setVerticalSpacing(2);
    edtoutrasinfos = new TEdit("edtoutrasinfos", TLetras::Linhas, 180, this);
    connect(
        edtoutrasinfos, &QLineEdit::inputRejected, this, [this] { avisar_corte(edtoutrasinfos->maxLength()); },
        Qt::QueuedConnection);
    rotular(g, 0, 0, "Outras Informações", edtoutrasinfos);
    return quadro;
}

QWidget *Tfrmedtnfse::montar_servico()
{
    Servico = new QGroupBox("Serviço", this);
    auto *g = new QGridLayout(Servico);
    g->setVerticalSpacing(2);
    using L = TRascunho_linha;
    const auto texto = [&](const QString &nome, TLetras letras, int tamanho, QString L::*membro) {
        auto *novo = new TEdit(nome, letras, tamanho, this);
        Textos.emplace_back(novo, membro);
        return novo;
    };
    edtcodigo_serv = new TEdit("edtcodigo_serv", TLetras::Algarismos, 9, this);
    edtcodigo_serv->AoEntrar = [this] { servico_por_codigo(); };
    edtcodigo_serv->AoSair = [this] { aceitar_servico_digitado(); };
    edtcodserv = texto("edtcodserv", TLetras::Algarismos, 6, &L::codigo_servico);
    edtcodserv->AoEntrar = [this] { btnbuscaclassemoClick(); };
    edtdesccodserv = mostrador("edtdesccodserv");
    rotular(g, 0, 0, "Serviço",
            com_busca(edtcodigo_serv, "btbusca", "Procurar no cadastro de serviços", {}, [this] { btbuscaClick(); }));
    rotular(g, 0, 1, "Cód. Serv.",
            com_busca(edtcodserv, "btnbuscaclassemo", "Procurar na lista nacional de serviços", {},
                      [this] { btnbuscaclassemoClick(); }));
    rotular(g, 0, 2, "Descrição do Código de Serviço", edtdesccodserv, 7);

    edtqtde = valor("edtqtde", &L::qtde, 2, 5);
    edtqtde->AoSair = [this] {
        if (edtqtde->valor() == 0)
            edtqtde->definir(1);
        recalcular();
    };
    edtvalor = valor("edtvalor", &L::valor_servico, 2, 5);
    edttotal = mostrador("edttotal");
    edtdescontopincond = valor("edtdescontopincond", &L::DescontoIncondicionado, 2, 8);
    edtvldescontoincond = mostrador("edtvldescontoincond");
    edtdescontopcond = valor("edtdescontopcond", &L::DescontoCondicionado, 2, 8);
    edtvldescontocond = mostrador("edtvldescontocond");
    edtdeducoes = mostrador("edtdeducoes");
    edtliquido = mostrador("edtliquido");
    int coluna = 0;
    for (const auto &[rotulo, campo] :
         std::initializer_list<std::pair<const char *, TEdit *>>{{"Qtde", edtqtde},
                                                                 {"Valor R$", edtvalor},
                                                                 {"Total R$", edttotal},
                                                                 {"Desconto I. %", edtdescontopincond},
                                                                 {"Desconto I. R$", edtvldescontoincond},
                                                                 {"Desconto C. %", edtdescontopcond},
                                                                 {"Desconto C. R$", edtvldescontocond},
                                                                 {"Deduções R$", edtdeducoes},
                                                                 {"Líquido R$", edtliquido}}) {
        campo->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        rotular(g, 1, coluna, rotulo, campo);
        g->setColumnStretch(coluna++, 1);
    }

    cbcnae = new QComboBox(this);
    cbcnae->setObjectName("cbcnae");
    cbcnae->setEditable(true);
    cbcnae->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    cbcnae->installEventFilter(this);
    edtcodtribmun = texto("edtcodtribmun", TLetras::Maiusculas, 20, &L::codigo_tribmunicipio);
    edtcodnbs = texto("edtcodnbs", TLetras::Algarismos, 9, &L::codigo_nbs);
    edtcodnbs->AoEntrar = [this] { btbuscanbsClick(); };
    edtcodserv->AoSair = edtcodnbs->AoSair = [this] { descrever_codigos(); };
    edtdescnbs = mostrador("edtdescnbs");
    rotular(g, 2, 0, "CNAE", cbcnae, 3);
    rotular(g, 2, 3, "Cód.Trib. Municipal", edtcodtribmun);
    rotular(g, 2, 4, "Código NBS",
            com_busca(edtcodnbs, "btbuscanbs", "Procurar na lista de códigos NBS", {}, [this] { btbuscanbsClick(); }));
    rotular(g, 2, 5, "Descrição do código NBS", edtdescnbs, 4);

    edtdescricao = new TTexto("edtdescricao", TamanhoDescricao, this);
    edtdescricao->AoEncher = [this] { avisar_corte(TamanhoDescricao); };
    edtcidade = edit("edtcidade", 40);
    edtuf = edit("edtuf", 2);
    edtaliq = valor("edtaliq", &L::aliquota, 2, 8);
    // The description takes the room that the window has; the fields after it stand at its side.
    rotular(g, 3, 0, "Descrição do Serviço", edtdescricao, 7);
    g->addWidget(edtdescricao, 7, 0, 4, 7);
    rotular(
        g, 3, 7, "Cidade",
        com_busca(edtcidade, "btbuscacidade", "Procurar a cidade (F4)", Qt::Key_F4, [this] { btbuscacidadeClick(); }),
        2);
    rotular(g, 4, 7, "UF", edtuf);
    rotular(g, 4, 8, "Aliq. %", edtaliq);
    edtdescricao->setMinimumHeight(edtdescricao->fontMetrics().lineSpacing() * 2);
    g->setRowStretch(10, 1);

    tecla(Qt::Key_PageUp, [this] { ir_para_linha(-1); });
    tecla(Qt::Key_PageDown, [this] { ir_para_linha(1); });
    return Servico;
}

void Tfrmedtnfse::ordenar_campos()
{
    QWidget *anterior = nullptr;
    for (QWidget *campo : std::initializer_list<QWidget *>{edtnumero,
                                                           edtdtemissao,
                                                           edtcodigo,
                                                           edtcodigo_intermediario,
                                                           edtcnpj_intermediario,
                                                           edtoutrasinfos,
                                                           edtcodigo_serv,
                                                           edtcodserv,
                                                           edtqtde,
                                                           edtvalor,
                                                           edtdescontopincond,
                                                           edtdescontopcond,
                                                           cbcnae,
                                                           edtcodtribmun,
                                                           edtcodnbs,
                                                           edtdescricao,
                                                           edtcidade,
                                                           edtuf,
                                                           edtaliq,
                                                           btsalvanf,
                                                           btcancela}) {
        if (anterior)
            setTabOrder(anterior, campo);
        anterior = campo;
    }
}

// ---------------------------------------------------------------- opening

void Tfrmedtnfse::ao_abrir()
{
    const TRascunho &r = Edicao.rascunho;
    edtnumero->setText(r.documento_numero);
    edtdtemissao->setText(data_para_texto(r.data_emissao));
    mostrar_inicio(edtoutrasinfos, r.outras_infos);
    mostrar_parte(Tomador);
    mostrar_parte(Intermediario);
    mostrar_linha();
    consultar_cnae();
    Alteracoes.guardar(*this);
    ir_para(r.numero == 0 ? edtnumero : edtdtemissao);
}

// The company's activities, as the public register has them: asked once in a run, beside the operator's work.
void Tfrmedtnfse::consultar_cnae()
{
    static QString consultado;
    static QStringList atividades;
    const QString cnpj = ler_sistema(dm().banco()).cnpj, servico = ler_confignf(dm().banco()).endereco_cnpj;
    if (cnpj.isEmpty() || servico.isEmpty())
        return;
    static const auto preencher = [](QComboBox *lista) {
        const QString escolhido = lista->currentText();
        lista->clear();
        lista->addItems(atividades);
        lista->setCurrentText(escolhido);
    };
    if (cnpj == consultado)
        return preencher(cbcnae);
    QThreadPool::globalInstance()->start(
        [=, pasta = dm().caminho("certificados"), lista = QPointer<QComboBox>(cbcnae)] {
            const TEmpresa empresa = consultar_empresa(servico, pasta, cnpj);
            if (!empresa.encontrada)
                return;
            QMetaObject::invokeMethod(qApp, [=] {
                consultado = cnpj;
                atividades = QStringList(empresa.cnae1) + empresa.cnae2;
                atividades.removeAll(QString());
                if (lista)
                    preencher(lista);
            });
        });
}

bool Tfrmedtnfse::eventFilter(QObject *objeto, QEvent *evento)
{
    if (objeto == cbcnae && evento->type() == QEvent::KeyPress) {
        const int tecla = static_cast<QKeyEvent *>(evento)->key();
        const bool vazia = cbcnae->count() == 0; // else the arrows choose
        if (tecla == Qt::Key_Return || tecla == Qt::Key_Enter || (vazia && tecla == Qt::Key_Down))
            return focusNextChild();
        if (vazia && tecla == Qt::Key_Up)
            return focusPreviousChild();
    }
    return TJanela::eventFilter(objeto, evento);
}

// ---------------------------------------------------------------- taker and intermediary

void Tfrmedtnfse::mostrar_parte(const TParte &parte, bool com_codigo)
{
    const int codigo = Edicao.rascunho.*parte.membro;
    if (com_codigo)
        parte.codigo->setText(texto_do_codigo(codigo));
    TCliente cliente = codigo == 0 ? TCliente() : ler_cliente(dm().banco(), codigo).value_or(TCliente());
    if (so_documento(cliente.cnpj).size() == 11)
        cliente.ie.clear();
    cliente.email = email_das_notas(cliente);
    for (const auto &[campo, membro] : parte.campos)
        mostrar_inicio(campo, cliente.*membro);
    if (&parte != &Intermediario)
        return;
    CnpjMostrado = edtcnpj_intermediario->text();
    mostrar_intermediario(codigo != 0);
}

// While there is none, the room of what only shows is the description's.
void Tfrmedtnfse::mostrar_intermediario(bool ha)
{
    for (QLabel *rotulo : QuadroIntermediario->findChildren<QLabel *>()) {
        if (rotulo->buddy()->isEnabled())
            continue;
        rotulo->setVisible(ha);
        rotulo->buddy()->setVisible(ha);
    }
    for (const auto &[coluna, parte] : ColunasDaParte)
        static_cast<QGridLayout *>(QuadroIntermediario->layout())->setColumnStretch(coluna, ha ? parte : 0);
    Partes->setDirection(ha ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // Beside the group, its field stands in line with those of the group.
    edtoutrasinfos->parentWidget()->layout()->setContentsMargins(10, 0, 10, ha ? 0 : 7);
}

void Tfrmedtnfse::definir_parte(const TParte &parte, int codigo)
{
    Edicao.rascunho.*parte.membro = codigo;
    mostrar_parte(parte);
}

// A code that was typed and left without ENTER: the fields below never show someone else.
void Tfrmedtnfse::conferir_parte(const TParte &parte)
{
    const QString digitado = parte.codigo->text();
    if (digitado == texto_do_codigo(Edicao.rascunho.*parte.membro))
        return;
    const int codigo = localizar_cliente(dm().banco(), digitado);
    Edicao.rascunho.*parte.membro = codigo;
    mostrar_parte(parte, codigo != 0);
}

// ENTER in a code or document. Few invoices have an intermediary, and none by mistake: its empty field searches
// nothing.
void Tfrmedtnfse::procurar_parte(const TParte &parte, TEdit *campo, TEdit *proximo)
{
    const QString digitado = campo->text().trimmed();
    if (digitado.isEmpty() && &parte == &Intermediario) {
        focusNextChild();
        return;
    }
    const bool escolher = digitado.isEmpty() || digitado == "*" || digitado == "0";
    const int codigo = escolher ? escolher_cliente(parte) : localizar_cliente(dm().banco(), digitado);
    if (codigo != 0 || !escolher)
        definir_parte(parte, codigo);
    else if (!digitado.isEmpty())
        mostrar_parte(parte); // the operator left the search
    if (codigo != 0)
        ir_para(proximo);
    else if (!escolher)
        recusar("O cliente solicitado não foi encontrado !", campo);
}

int Tfrmedtnfse::escolher_cliente(const TParte &parte)
{
    return buscar_cliente(this, localizar_cliente(dm().banco(), parte.codigo->text()),
                          QString(parte.nome) + " da nota");
}

void Tfrmedtnfse::buscar_parte(const TParte &parte)
{
    if (const int codigo = escolher_cliente(parte); codigo != 0)
        definir_parte(parte, codigo);
}

// ---------------------------------------------------------------- service

void Tfrmedtnfse::mostrar_linha()
{
    const TRascunho_linha &l = linha();
    edtcodigo_serv->setText(texto_do_codigo(l.codigo));
    for (const auto &[campo, membro] : Textos)
        mostrar_inicio(campo, l.*membro);
    edtdescricao->mostrar(l.descricao);
    cbcnae->setCurrentText(l.cnae);
    const TCidade cidade = ler_cidade(dm().banco(), l.idcidade).value_or(TCidade());
    edtcidade->mostrar(cidade.cidade);
    edtuf->setText(cidade.uf);
    descrever_codigos();
    for (const auto &[campo, membro] : Valores)
        campo->definir(l.*membro);
    if (l.qtde == 0)
        edtqtde->definir(1);
    mostrar_totais();
}

bool Tfrmedtnfse::conferir_valores()
{
    return std::all_of(Valores.begin(), Valores.end(), [](const auto &valor) { return valor.first->conferir(); });
}

// The line has the service whose code is on the screen.
bool Tfrmedtnfse::conferir_servico()
{
    aceitar_servico_digitado();
    if (linha().codigo != 0 && edtcodigo_serv->text().toInt() == linha().codigo)
        return true;
    return recusar("O serviço solicitado não foi encontrado !", edtcodigo_serv);
}

bool Tfrmedtnfse::conferir_cidade()
{
    const QString cidade = edtcidade->text().trimmed(), uf = edtuf->text().trimmed();
    if (cidade.isEmpty() || id_cidade_por_nome(dm().banco(), cidade, uf) > 0)
        return true;
    return recusar("A cidade \"" + cidade + "\" não existe em \"" + uf + "\". Confira o nome e a UF.", edtcidade);
}

void Tfrmedtnfse::colher_linha()
{
    TRascunho_linha &l = linha();
    for (const auto &[campo, membro] : Textos) {
        if (campo->text() != l.*membro)
            l.*membro = campo->text().trimmed();
    }
    if (edtdescricao->text() != l.descricao)
        l.descricao = edtdescricao->text().trimmed();
    for (const auto &[campo, membro] : Valores)
        l.*membro = campo->valor();
    l.cnae = cbcnae->currentText().trimmed();
    const TCidade cidade = ler_cidade(dm().banco(), l.idcidade).value_or(TCidade());
    if (edtcidade->text() != cidade.cidade || edtuf->text() != cidade.uf)
        l.idcidade = QString::number(id_cidade_por_nome(dm().banco(), edtcidade->text(), edtuf->text()));
}

void Tfrmedtnfse::mostrar_totais()
{
    const TRascunho_linha &l = linha();
    for (const auto &[campo, valor] : {std::pair{edttotal, l.vl_total()},
                                       {edtvldescontoincond, l.vl_desconto_incondicionado()},
                                       {edtvldescontocond, l.vl_desconto_condicionado()},
                                       {edtdeducoes, l.ValorDeducoes},
                                       {edtliquido, l.vl_liquido_total()}})
        campo->setText(formatar_numero(valor, 2));
    if (Edicao.linhas.size() == 1)
        return Servico->setTitle("Serviço");
    double total = 0;
    for (const TRascunho_linha &outra : Edicao.linhas)
        total += outra.vl_liquido_total();
    Servico->setTitle(QString("Serviço %1 de %2  (PgUp / PgDn)   ·   Total líquido da nota: R$ %3")
                          .arg(Atual + 1)
                          .arg(Edicao.linhas.size())
                          .arg(formatar_numero(total, 2)));
}

void Tfrmedtnfse::recalcular()
{
    colher_linha();
    mostrar_totais();
}

void Tfrmedtnfse::ir_para_linha(int passo)
{
    const auto nova = static_cast<std::ptrdiff_t>(Atual) + passo;
    if (nova < 0 || nova >= static_cast<std::ptrdiff_t>(Edicao.linhas.size()))
        return;
    if (!conferir_valores() || (!edtcodigo_serv->text().isEmpty() && !conferir_servico()) || !conferir_cidade())
        return;
    colher_linha();
    Alteracoes.trocar([&] {
        Atual = static_cast<std::size_t>(nova);
        mostrar_linha();
    });
    if (auto *campo = dynamic_cast<TEdit *>(focusWidget()))
        ir_para(campo);
    else if (edtdescricao->hasFocus())
        ir_para(edtdescricao);
}

void Tfrmedtnfse::descrever_codigos()
{
    const auto descrever = [](TEdit *campo, const std::optional<TCodigo_descricao> &codigo) {
        mostrar_inicio(campo, codigo ? codigo->descricao : QString());
    };
    descrever(edtdesccodserv, ler_classemo(dm().banco(), edtcodserv->text()));
    descrever(edtdescnbs, ler_nbs(dm().banco(), edtcodnbs->text()));
}

void Tfrmedtnfse::servico_por_codigo()
{
    if (edtcodigo_serv->text().isEmpty())
        btbuscaClick();
    else if (conferir_servico())
        ir_para(edtqtde);
}

void Tfrmedtnfse::aceitar_servico_digitado()
{
    const int codigo = edtcodigo_serv->text().toInt();
    if (codigo == linha().codigo) // the same service again must not undo what was typed for it
        return;
    if (const auto servico = ler_servico(dm().banco(), codigo))
        definir_servico(*servico);
}

void Tfrmedtnfse::definir_servico(const TServico_cadastro &servico)
{
    colher_linha();
    const QString cidade = edtcidade->text(), uf = edtuf->text();
    Edicao.usar_servico(linha(), servico);
    mostrar_linha();
    if (cidade.isEmpty())
        return;
    edtcidade->mostrar(cidade); // also one that the table does not have: saving tells
    edtuf->setText(uf);
}

void Tfrmedtnfse::btbuscaClick()
{
    if (!conferir_valores())
        return;
    if (const auto servico = buscar_servico(this)) {
        definir_servico(*servico);
        ir_para(edtqtde);
    }
}

void Tfrmedtnfse::btnbuscaclassemoClick()
{
    if (const auto codigo = buscar_classemo(this, edtcodserv->text())) {
        edtcodserv->setText(codigo->codigo);
        descrever_codigos();
        ir_para(edtqtde);
    }
}

void Tfrmedtnfse::btbuscanbsClick()
{
    const auto codigo = buscar_nbs(this, edtcodnbs->text());
    if (!codigo)
        return;
    edtcodnbs->setText(codigo->codigo);
    descrever_codigos();
    if (codigo->codigo.size() < 9)
        recusar("Código explicativo, inválido para emissão da NFSe!", edtcodnbs);
    else
        ir_para(edtdescricao);
}

void Tfrmedtnfse::btbuscacidadeClick()
{
    if (const auto cidade = buscar_cidade(this)) {
        edtcidade->setText(cidade->cidade);
        edtuf->setText(cidade->uf);
    }
}

// ---------------------------------------------------------------- number and saving

void Tfrmedtnfse::btnumeroClick()
{
    if (Edicao.reiniciar_numero() == TEdicao::TNumero::Emitida)
        return done(Rejected);
    edtnumero->setText(Edicao.rascunho.documento_numero);
}

bool Tfrmedtnfse::recusar(const QString &texto, TEdit *campo)
{
    Operador.bip();
    Operador.alerta(texto);
    ir_para(campo);
    return false;
}

void Tfrmedtnfse::reject()
{
    if (Alteracoes.abandonar(Operador))
        TJanela::reject();
}

bool Tfrmedtnfse::salvar_nfse()
{
    // Leaving these two fields would put today and 1 in their place; here nobody would see it.
    if (!edtdtemissao->text().isEmpty() && !data_valida(edtdtemissao->text()))
        return recusar("Esta data não existe. Escreva dia, mês e ano: dd/mm/aaaa.", edtdtemissao);
    if (!edtqtde->text().isEmpty() && ler_valor_digitado(edtqtde->text()) == 0)
        return recusar("A quantidade deve ser maior que zero.", edtqtde);
    if (!conferir_valores())
        return false;
    colher_linha();
    const TRascunho_linha antes = linha();
    TEdit::concluir_digitacao(*this);
    TRascunho &r = Edicao.rascunho;
    conferir_parte(Tomador);
    conferir_parte(Intermediario);
    if (r.tomador_codigo == 0 && !edtcodigo->text().isEmpty())
        return recusar("O cliente solicitado não foi encontrado !", edtcodigo);
    if (r.intermediario_codigo == 0 && !edtcodigo_intermediario->text().isEmpty())
        return recusar("O cliente solicitado não foi encontrado !", edtcodigo_intermediario);
    if (edtcnpj_intermediario->text() != CnpjMostrado)
        return recusar("O cliente solicitado não foi encontrado !", edtcnpj_intermediario);
    if (edtcodigo_serv->text().isEmpty()) {
        if (!ha_servicos(dm().banco()))
            return recusar("Nenhum serviço está cadastrado, e toda nota precisa de um. Cadastre-o em \"Serviços\", na "
                           "janela principal.",
                           edtcodigo_serv);
        if (edtcodnbs->text().isEmpty())
            recusar("Código de classificação (NBS) do serviço não informado!!", edtcodnbs);
        else if (edtcodserv->text().isEmpty())
            recusar("Código de item na lista não informado!!", edtcodserv);
        return recusar("Não é possível salvar, falta dados !!", edtcodigo_serv);
    }
    if (!conferir_servico())
        return false;
    // Another service may bring its own amount and description, which the operator has not seen yet.
    if (antes.codigo != 0 && antes.codigo != linha().codigo &&
        (antes.descricao != linha().descricao || antes.vl_total() != linha().vl_total()) &&
        !Operador.alerta(
            QString("Com o novo serviço, a linha passou a ser \"%1\", em %2, no total de R$ %3.\n\nSalvar assim ?")
                .arg(linha().descricao, edtcidade->text(), edttotal->text()),
            1))
        return false;
    if (!conferir_cidade())
        return false;
    if (const QString excesso = excesso_da_descricao(edtdescricao->text().trimmed()); !excesso.isEmpty()) {
        Operador.bip();
        Operador.alerta(excesso);
        edtdescricao->setFocus();
        edtdescricao->moveCursor(QTextCursor::End);
        return false;
    }

    colher_linha();
    r.data_emissao = data_valida(edtdtemissao->text()) ? texto_para_data(edtdtemissao->text()) : QDate::currentDate();
    if (edtoutrasinfos->text() != r.outras_infos)
        r.outras_infos = edtoutrasinfos->text().trimmed();
    Edicao.salvar();
    return true;
}

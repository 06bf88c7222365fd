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

QString texto_do_codigo(int codigo) { return codigo == 0 ? QString() : QString::number(codigo); }

// A long text shows its beginning; one that cannot be scrolled, all of it under the mouse.
void mostrar_inicio(TEdit *campo, const QString &texto)
{
    campo->mostrar(texto);
    campo->setToolTip(campo->isEnabled() ? QString() : texto);
}

// What is typed next replaces the text, as after the tab key.
void ir_para(TEdit *campo)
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
    auto *caixa = new QVBoxLayout(this);
    caixa->setSpacing(6);
    caixa->addWidget(montar_nota());
    caixa->addWidget(montar_tomador());
    caixa->addWidget(montar_intermediario());
    caixa->addWidget(montar_outras_infos());
    caixa->addWidget(montar_servico());
    caixa->addStretch();

    auto *botoes = new QHBoxLayout;
    auto *dica =
        new QLabel("ENTER num código procura no cadastro; a seta para baixo o deixa vazio.  F2 reinicia o número.  "
                   "F4 procura a cidade.",
                   this);
    botoes->addWidget(dica);
    botoes->addStretch();
    botoes->addWidget(btsalvanf = botao("btsalvanf", "&Salvar", {}, [this] {
                          if (salvar_nfse())
                              accept();
                      }));
    botoes->addWidget(btcancela = botao("btcancela", "ESC - Voltar", {}, [this] { reject(); }));
    btcancela->setFocusPolicy(Qt::TabFocus); // a click on it does not leave the field, whose text may be refused
    caixa->addLayout(botoes);
    ordenar_campos();
    resize(1180, 640);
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
void Tfrmedtnfse::avisar_quando_cheio(TEdit *campo)
{
    const auto avisar = [this, campo] {
        Operador.bip();
        Operador.alerta(
            QString("Este campo leva até %1 caracteres. O que passou disso ficou de fora: confira o fim do texto.")
                .arg(campo->maxLength()));
    };
    connect(campo, &QLineEdit::inputRejected, this, avisar, Qt::QueuedConnection);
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
    edtcodigo->AoEntrar = [this] { tomador_por_codigo(); };
    Tomador = {edtcodigo, {}, &TRascunho::tomador_codigo};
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
    for (const auto &[coluna, parte] : {std::pair{0, 3}, {1, 4}, {2, 3}, {3, 2}, {4, 4}, {5, 4}, {6, 5}, {7, 1}})
        g->setColumnStretch(coluna, parte);
    return quadro;
}

QWidget *Tfrmedtnfse::montar_intermediario()
{
    auto *quadro = new QGroupBox("Intermediário", this);
    auto *g = new QGridLayout(quadro);
    g->setVerticalSpacing(2);
    edtcodigo_intermediario = edit("edtcodigo_intermediario", 18);
    edtcodigo_intermediario->AoEntrar = [this] { procurar_intermediario(edtcodigo_intermediario); };
    edtcodigo_intermediario->AoSair = [this] { conferir_parte(Intermediario); };
    edtcnpj_intermediario = edit("edtcnpj_intermediario", 20);
    // ENTER opens the search here too: few invoices have an intermediary, and none by mistake.
    edtcnpj_intermediario->setPlaceholderText("se houver");
    edtcnpj_intermediario->AoEntrar = [this] { procurar_intermediario(edtcnpj_intermediario); };
    edtcnpj_intermediario->AoSair = [this] {
        const QString digitado = edtcnpj_intermediario->text();
        const int codigo = digitado == CnpjMostrado ? 0 : localizar_cliente(dm().banco(), digitado);
        if (codigo != 0 || (digitado.isEmpty() && !CnpjMostrado.isEmpty()))
            definir_parte(Intermediario, codigo);
    };
    Intermediario = {
        edtcodigo_intermediario, {{edtcnpj_intermediario, &TCliente::cnpj}}, &TRascunho::intermediario_codigo};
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
    for (const auto &[coluna, parte] : {std::pair{0, 3}, {1, 4}, {2, 3}, {3, 2}, {4, 4}, {5, 4}, {6, 5}, {7, 1}})
        g->setColumnStretch(coluna, parte);
    return quadro;
}

QWidget *Tfrmedtnfse::montar_outras_infos()
{
    auto *quadro = new QWidget(this);
    auto *g = new QGridLayout(quadro);
    g->setContentsMargins(10, 0, 10, 0);
    g->setVerticalSpacing(2);
    edtoutrasinfos = new TEdit("edtoutrasinfos", TLetras::Linhas, 180, this);
    avisar_quando_cheio(edtoutrasinfos);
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

    edtqtde = valor("edtqtde", &L::qtde, 3, 5);
    edtvalor = valor("edtvalor", &L::valor_servico, 5, 5);
    edttotal = mostrador("edttotal");
    edtdescontopincond = valor("edtdescontopincond", &L::DescontoIncondicionado, 3, 8);
    edtvldescontoincond = mostrador("edtvldescontoincond");
    edtdescontopcond = valor("edtdescontopcond", &L::DescontoCondicionado, 3, 8);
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

    edtdescricao = texto("edtdescricao", TLetras::Linhas, TamanhoDescricao, &L::descricao);
    avisar_quando_cheio(edtdescricao);
    edtcidade = edit("edtcidade", 40);
    edtuf = edit("edtuf", 2);
    edtaliq = valor("edtaliq", &L::aliquota, 3, 8);
    rotular(g, 3, 0, "Descrição do Serviço", edtdescricao, 9);
    rotular(
        g, 4, 0, "Cidade",
        com_busca(edtcidade, "btbuscacidade", "Procurar a cidade (F4)", Qt::Key_F4, [this] { btbuscacidadeClick(); }),
        3);
    rotular(g, 4, 3, "UF", edtuf);
    rotular(g, 4, 4, "Aliq. %", edtaliq);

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
    if (&parte == &Intermediario)
        CnpjMostrado = edtcnpj_intermediario->text();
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

void Tfrmedtnfse::tomador_por_codigo()
{
    const QString digitado = edtcodigo->text();
    const int codigo = digitado.isEmpty() ? buscar_cliente(this) : localizar_cliente(dm().banco(), digitado);
    if (codigo != 0) {
        definir_parte(Tomador, codigo);
        ir_para(edtcnpj_intermediario);
    } else if (!digitado.isEmpty()) {
        definir_parte(Tomador, 0);
        recusar("O cliente solicitado não foi encontrado !", edtcodigo);
    }
}

void Tfrmedtnfse::procurar_intermediario(TEdit *campo)
{
    const QString digitado = campo->text();
    const int codigo = digitado.isEmpty() ? buscar_cliente(this) : localizar_cliente(dm().banco(), digitado);
    if (codigo != 0 || !digitado.isEmpty())
        definir_parte(Intermediario, codigo);
    if (codigo == 0 && !digitado.isEmpty())
        recusar("O cliente solicitado não foi encontrado !", campo);
    else
        ir_para(edtoutrasinfos);
}

void Tfrmedtnfse::buscar_parte(const TParte &parte)
{
    if (const int codigo = buscar_cliente(this, localizar_cliente(dm().banco(), parte.codigo->text())); codigo != 0)
        definir_parte(parte, codigo);
}

// ---------------------------------------------------------------- service

void Tfrmedtnfse::mostrar_linha()
{
    const TRascunho_linha &l = linha();
    Servico->setTitle(Edicao.linhas.size() == 1
                          ? QString("Serviço")
                          : QString("Serviço %1 de %2  (PgUp / PgDn)").arg(Atual + 1).arg(Edicao.linhas.size()));
    edtcodigo_serv->setText(texto_do_codigo(l.codigo));
    for (const auto &[campo, membro] : Textos)
        mostrar_inicio(campo, l.*membro);
    cbcnae->setCurrentText(l.cnae);
    const TCidade cidade = ler_cidade(dm().banco(), l.idcidade).value_or(TCidade());
    edtcidade->mostrar(cidade.cidade);
    edtuf->setText(cidade.uf);
    descrever_codigos();
    for (const auto &[campo, membro] : Valores)
        campo->definir(l.*membro);
    recalcular();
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

void Tfrmedtnfse::colher_linha()
{
    TRascunho_linha &l = linha();
    for (const auto &[campo, membro] : Textos) {
        if (campo->text() != l.*membro)
            l.*membro = campo->text().trimmed();
    }
    if (edtqtde->valor() == 0)
        edtqtde->definir(1);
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
    edttotal->setText(formatar_numero(l.vl_total(), 2));
    edtvldescontoincond->setText(formatar_numero(l.vl_desconto_incondicionado(), 3));
    edtvldescontocond->setText(formatar_numero(l.vl_desconto_condicionado(), 3));
    edtdeducoes->setText(formatar_numero(l.ValorDeducoes, 3));
    edtliquido->setText(formatar_numero(l.vl_liquido_total(), 2));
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
    if (!conferir_valores() || (!edtcodigo_serv->text().isEmpty() && !conferir_servico()))
        return;
    colher_linha();
    Atual = static_cast<std::size_t>(nova);
    mostrar_linha();
    if (auto *campo = dynamic_cast<TEdit *>(focusWidget()))
        ir_para(campo);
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
    Edicao.usar_servico(linha(), servico);
    mostrar_linha();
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
        return reject();
    edtnumero->setText(Edicao.rascunho.documento_numero);
}

bool Tfrmedtnfse::recusar(const QString &texto, TEdit *campo)
{
    Operador.bip();
    Operador.alerta(texto);
    ir_para(campo);
    return false;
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
    const int servico_antes = linha().codigo;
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
    // Another service brings its own amount, description and city, which the operator has not seen yet.
    if (servico_antes != 0 && servico_antes != linha().codigo &&
        !Operador.alerta(
            QString("Com o novo serviço, a linha passou a ser \"%1\", em %2, no total de R$ %3.\n\nSalvar assim ?")
                .arg(linha().descricao, edtcidade->text(), edttotal->text()),
            1))
        return false;
    if (const QString excesso = excesso_da_descricao(edtdescricao->text().trimmed()); !excesso.isEmpty()) {
        recusar(excesso, edtdescricao);
        edtdescricao->end(false); // the next key must not replace the whole text
        return false;
    }

    colher_linha();
    r.data_emissao = data_valida(edtdtemissao->text()) ? texto_para_data(edtdtemissao->text()) : QDate::currentDate();
    if (edtoutrasinfos->text() != r.outras_infos)
        r.outras_infos = edtoutrasinfos->text().trimmed();
    Edicao.salvar();
    return true;
}

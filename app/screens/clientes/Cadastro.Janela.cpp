#include "app/screens/clientes/Cadastro.Janela.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/ServicosPublicos.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "app/screens/buscas/Buscas.h"
#include "app/screens/clientes/Cadastro.Acoes.h"
#include "app/screens/clientes/Cadastro.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/consultas/Consultas.h"
#include "app/screens/imagens/Imagens.Janela.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <stdexcept>

namespace {

constexpr char NaoEncontrado[] = "O cadastro solicitado não foi encontrado !";
constexpr char NaoEhDocumento[] = "O conteúdo digitado não é um CNPJ ou CPF válido !";

QWidget *com_botao(QWidget *campo, QPushButton *botao)
{
    auto *par = new QWidget;
    auto *caixa = new QHBoxLayout(par);
    caixa->setContentsMargins(0, 0, 0, 0);
    caixa->setSpacing(2);
    caixa->addWidget(campo, 1);
    caixa->addWidget(botao);
    par->setFocusProxy(campo);
    return par;
}

} // namespace

int cadastrar_cliente(QWidget *pai, int codigo)
{
    Tfrmcadcli janela(pai);
    janela.novo = codigo == 0;
    janela.codigo = codigo;
    janela.exec();
    return janela.gravado();
}

// ---------------------------------------------------------------- the window

Tfrmcadcli::Tfrmcadcli(QWidget *pai, TOperador &operador)
    : TJanela("Cadastro de Cliente / Fornecedor", pai), Operador(operador)
{
    setObjectName("frmcadcli");
    resize(1180, 670);
    auto *caixa = new QVBoxLayout(this);
    auto *alto = new QGridLayout;
    alto->addWidget(novo_titulo("Edição de cadastro de Cliente / Fornecedor"), 0, 0, 2, 1);
    alto->setColumnStretch(0, 1);
    edtcodigo = mostrar_campo(alto, 0, 1, "Código", "edtcodigo");
    edtidcli = mostrar_campo(alto, 0, 2, "Id", "edtidcli");
    caixa->addLayout(alto);
    auto *ficha = new QWidget(this);
    auto *grupos = new QVBoxLayout(ficha);
    grupos->setContentsMargins(0, 0, 0, 0);
    montar_ficha(grupos);
    caixa->addWidget(rolar(ficha));

    auto *embaixo = new QHBoxLayout;
    auto *notas = new QVBoxLayout;
    notas->setSpacing(2);
    notas->addWidget(new QLabel("Observações"));
    edtobs = new QPlainTextEdit;
    edtobs->setObjectName("edtobs");
    edtobs->setTabChangesFocus(true);
    notas->addWidget(edtobs);
    embaixo->addLayout(notas, 2);
    montar_paginas();
    embaixo->addWidget(pgc, 3);
    caixa->addLayout(embaixo, 1);

    auto *botoes = new QHBoxLayout;
    botoes->addWidget(botao("btsefaz", "Consultar CNPJ SEFA&Z", {}, [this] {
        TCadastro_cliente cadastro;
        consultar_cnpj_sefaz(edtcnpj->text(), edtuf->text(), cadastro, this, Operador);
        receber(cadastro);
    }));
    botoes->addWidget(botao("btrfb", "Consultar CNPJ &RFB", {}, [this] {
        TCadastro_cliente cadastro;
        consultar_cnpj_receita(edtcnpj->text(), cadastro, this, Operador);
        receber(cadastro);
    }));
    botoes->addStretch();
    btsalvar = botao("btsalvar", "&Salvar", {}, [this] { salvar(); });
    btcancelar = botao("btcancelar", "ESC - Cancelar", {}, [this] { reject(); });
    // A click leaves the focus in the field, whose text is then checked by the action itself.
    for (QPushButton *b : {btsalvar, btcancelar}) {
        b->setFocusPolicy(Qt::TabFocus);
        botoes->addWidget(b);
    }
    caixa->addLayout(botoes);

    const auto alternar = [this](const QKeySequence &sequencia, QCheckBox *escolha) {
        tecla(sequencia, [escolha] { escolha->toggle(); });
    };
    tecla(Qt::Key_F2, [this] { dbgridimagens->hasFocus() ? descrever_imagem() : cblimite->toggle(); });
    alternar(Qt::Key_F3, cbbloqueio);
    alternar(Qt::Key_F5, cbcliente);
    alternar(Qt::Key_F6, cbfornece);
    alternar(Qt::Key_F7, cbserv);
    alternar(Qt::CTRL | Qt::Key_A, cbalerta);
    guardar_grade(dbgridcli, "gridcontatoscadcli.cnf");
}

TEdit *Tfrmcadcli::campo(const QString &nome, TLetras letras, int tamanho, QString TCliente::*membro)
{
    auto *edit = new TEdit(nome, letras, tamanho);
    edit->installEventFilter(this);
    if (membro)
        Textos.emplace_back(edit, membro);
    return edit;
}

QPushButton *Tfrmcadcli::procurar(const QString &nome, const QString &dica, const std::function<void()> &acao)
{
    QPushButton *novo_botao = botao(nome, "...", {}, acao);
    novo_botao->setToolTip(dica);
    novo_botao->setFocusPolicy(Qt::TabFocus);
    novo_botao->setStyleSheet("padding: 2px 8px;");
    return novo_botao;
}

void Tfrmcadcli::montar_ficha(QVBoxLayout *caixa)
{
    using T = TCliente;
    constexpr auto Mai = TLetras::Maiusculas, Min = TLetras::Minusculas, Num = TLetras::Algarismos;
    QGridLayout *grade = nullptr;
    const auto grupo = [&](const char *titulo) {
        auto *quadro = new QGroupBox(titulo);
        caixa->addWidget(quadro);
        grade = new QGridLayout(quadro);
        grade->setVerticalSpacing(2);
        for (int coluna = 0; coluna < 24; ++coluna)
            grade->setColumnStretch(coluna, 1);
    };
    const auto por = [&](int linha, int coluna, int colunas, const char *rotulo, QWidget *widget) {
        rotular(grade, linha, coluna, rotulo, widget, colunas);
    };

    grupo("Nome, documento, endereço e e-mail"); // all that an invoice needs
    edtbuscacnpj = campo("edtbuscacnpj", Mai, 20, nullptr);
    edtbuscacnpj->AoEntrar = [this] { buscar_documento(); };
    edtbuscacnpj->AoSair = [this] { aproveitar_documento(); };
    por(0, 0, 5, "Procurar CNPJ / CPF",
        com_botao(edtbuscacnpj, procurar("btbuscacnpj", "Procurar cadastro", [this] { buscar_documento(); })));
    por(0, 5, 11, "Nome", edtnome = campo("edtnome", Mai, 80, &T::nome));
    por(0, 16, 8, "Nome fantasia / Apelido", edtfantasia = campo("edtfantasia", Mai, 60, &T::fantasia));

    edtcep = campo("edtcep", Mai, 9, &T::cep);
    edtcep->AoEntrar = [this] {
        consultar_endereco();
        edtendereco->setFocus();
    };
    por(1, 0, 4, "CEP", com_botao(edtcep, procurar("btcep", "Procurar o endereço", [this] { consultar_endereco(); })));
    por(1, 4, 9, "Endereço", edtendereco = campo("edtendereco", Mai, 50, &T::endereco));
    por(1, 13, 2, "Número", edtnumero = campo("edtnumero", Mai, 20, &T::numero));
    por(1, 15, 3, "Complemento", edtcomplemento = campo("edtcomplemento", Mai, 10, &T::complemento));
    por(1, 18, 6, "Bairro", edtbairro = campo("edtbairro", Mai, 30, &T::bairro));

    edtcidade = campo("edtcidade", Mai, 40, &T::cidade);
    edtcidade->AoEntrar = [this] { conferir_cidade(); };
    por(2, 0, 8, "Cidade", com_botao(edtcidade, procurar("btcidade", "Consulta cidade na base de dado local", [this] {
                                         escolher_cidade();
                                     })));
    por(2, 8, 2, "UF", edtuf = campo("edtuf", Mai, 2, &T::uf));
    por(2, 10, 5, "CNPJ / CPF", edtcnpj = campo("edtcnpj", Mai, 20, &T::cnpj));
    por(2, 15, 4, "RG/Insc.Estadual", edtie = campo("edtie", Mai, 20, &T::ie));
    por(2, 19, 5, "Telefone", edtfone = campo("edtfone", Mai, 40, &T::fone));
    edtcnpj->AoSair = [this] { conferir_documento(); };
    edtie->AoSair = [this] { conferir_ie(); };

    por(3, 0, 6, "Contato", edtcontato = campo("edtcontato", Mai, 40, &T::contato));
    por(3, 6, 6, "E-mail", edtemail = campo("edtemail", Min, 60, &T::email));
    por(3, 12, 6, "E-mail para receber XML da NFE", edtemailnfe = campo("edtemailnfe", Min, 60, &T::email_nfe));
    por(3, 18, 6, "E-mail de cobrança", edtemail_cobranca = campo("edtemail_cobranca", Min, 60, &T::email_financeiro));
    edtemail->AoSair = [this] {
        for (TEdit *copia : {edtemailnfe, edtemail_cobranca}) {
            if (copia->text().isEmpty())
                copia->setText(edtemail->text());
        }
    };

    grupo("Crédito, entrega e representante");
    por(0, 0, 6, "Referência", edtreferencia = campo("edtreferencia", Mai, 40, &T::referencia));
    por(0, 6, 6, "Página", edtpagina = campo("edtpagina", Min, 40, &T::pagina));
    por(0, 12, 3, "Data do cadastro", edtdtcad = campo("edtdtcad", TLetras::Data, 0, nullptr));
    edtdtcad->AoSair = [this] {
        if (!data_valida(edtdtcad->text()))
            edtdtcad->setText(data_para_texto(QDate::currentDate()));
    };
    edtcod_representante = campo("edtcod_representante", Num, 9, nullptr);
    edtcod_representante->AoEntrar = [this] { conferir_representante(); };
    por(0, 15, 3, "Representante",
        com_botao(edtcod_representante, procurar("btrepresentante", "Procurar funcionário", [this] {
                      if (const auto funcionario = buscar_funcionario(this)) {
                          edtcod_representante->setText(QString::number(funcionario->codigo));
                          edtnome_representante->setText(funcionario->nome);
                      }
                  })));
    edtnome_representante = mostrar_campo(grade, 0, 18, "Nome do representante", "edtnome_representante", 6);

    por(1, 0, 3, "Nascimento", edtdtnascim = campo("edtdtnascim", TLetras::Data, 0, nullptr));
    edtdtnascim->AoSair = [this] {
        if (!data_valida(edtdtnascim->text()))
            edtdtnascim->clear();
    };
    por(1, 3, 4, "Classificação", edtnaturalidade = campo("edtnaturalidade", Mai, 40, &T::naturalidade));
    por(1, 7, 4, "Profissão / Atividade", edtprofissao = campo("edtprofissao", Mai, 40, &T::profissao));
    por(1, 11, 3, "Limite de crédito", edtlimite = new TEditValor("edtlimite", Operador, 2, 2));
    edtlimite->installEventFilter(this);
    edtlimite->AoSair = [this] { cblimite->setChecked(edtlimite->valor() > 0); };
    edtservico = campo("edtservico", Num, 9, nullptr);
    edtservico->AoEntrar = [this] { conferir_servico(); };
    por(1, 14, 4, "Frete / Taxa de Tele entrega",
        com_botao(edtservico, procurar("btservico", "Procurar serviço", [this] {
                      if (const auto servico = buscar_servico(this))
                          mostrar_servico(*servico);
                  })));
    edtdescserv = mostrar_campo(grade, 1, 18, "Descrição do Serviço", "edtdescserv", 4);
    edtvalor = mostrar_campo(grade, 1, 22, "Valor R$", "edtvalor", 2);
    edtvalor->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // A name stands beside its own code only.
    for (const auto &[digitado, mostrado] :
         {std::pair{edtcod_representante, edtnome_representante}, {edtservico, edtdescserv}, {edtservico, edtvalor}})
        connect(digitado, &QLineEdit::textEdited, mostrado, &QLineEdit::clear);

    auto *escolhas = new QHBoxLayout;
    escolhas->setSpacing(18);
    const auto escolha = [&](const char *nome, const char *texto, bool T::*membro) {
        auto *nova = new QCheckBox(texto);
        nova->setObjectName(nome);
        Escolhas.emplace_back(nova, membro);
        nova->installEventFilter(this);
        escolhas->addWidget(nova);
        return nova;
    };
    cbserv = escolha("cbserv", "F7 - Adicionar taxa na venda.", &T::servico_cobrar_taxa);
    cblimite = escolha("cblimite", "F2 - Limitar crédito", &T::limitar);
    cbbloqueio = escolha("cbbloqueio", "F3 - Bloquear crédito", &T::bloqueio);
    cbcliente = escolha("cbcliente", "F5 - Cliente", &T::cliente);
    cbfornece = escolha("cbfornece", "F6 - Fornecedor", &T::fornecedor);
    cbalerta = escolha("cbalerta", "CTRL+A - Lembrete", &T::alerta);
    escolhas->addStretch();
    grade->addLayout(escolhas, 4, 0, 1, 24);
}

bool Tfrmcadcli::eventFilter(QObject *objeto, QEvent *evento)
{
    if (evento->type() == QEvent::ShortcutOverride) {
        // Edits keep CTRL+A for themselves, which without a text selects nothing.
        const auto *tecla_apertada = static_cast<QKeyEvent *>(evento);
        const auto *edit = qobject_cast<QLineEdit *>(objeto);
        if (tecla_apertada->key() == Qt::Key_A && tecla_apertada->modifiers() == Qt::ControlModifier && edit &&
            edit->text().isEmpty())
            return evento->ignore(), true;
    }
    if (evento->type() == QEvent::KeyPress && qobject_cast<QCheckBox *>(objeto)) {
        const int apertada = static_cast<QKeyEvent *>(evento)->key();
        if (apertada == Qt::Key_Return || apertada == Qt::Key_Enter || apertada == Qt::Key_Down)
            return focusNextChild();
    }
    if (evento->type() == QEvent::KeyPress && (objeto == dbgridcli || objeto == dbgridimagens)) {
        const bool contatos = objeto == dbgridcli;
        const auto fazer = [this](auto acao) {
            proteger([&] { (this->*acao)(); });
            return true;
        };
        switch (static_cast<QKeyEvent *>(evento)->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (!contatos)
                return fazer(&Tfrmcadcli::ver_imagem);
            editar_contato(false);
            return true;
        case Qt::Key_Insert:
            if (!contatos)
                return fazer(&Tfrmcadcli::nova_imagem);
            editar_contato(true);
            return true;
        case Qt::Key_Delete:
            return fazer(contatos ? &Tfrmcadcli::excluir_contato_atual : &Tfrmcadcli::excluir_imagem_atual);
        default:
            break;
        }
    }
    return TJanela::eventFilter(objeto, evento);
}

void Tfrmcadcli::ao_abrir()
{
    if (novo) {
        Inicial = {};
        Inicial.servico_cobrar_taxa = Inicial.cliente = Inicial.fornecedor = true;
        Inicial.datacadastro = QDate::currentDate();
        mostrar_cliente(Inicial);
        Alteracoes.guardar(*this, pgc);
        edtbuscacnpj->setFocus();
    } else {
        abrir_cliente(codigo);
        edtnome->setFocus();
        edtnome->selectAll();
    }
    mostrar_gravado();
}

void Tfrmcadcli::reject()
{
    if (pgc->isVisible() && pgc->currentIndex() == Contato) {
        if (AlteracoesContato.abandonar(Operador))
            pgc->setCurrentIndex(Contatos);
    } else if (Alteracoes.abandonar(Operador)) {
        TJanela::reject();
    }
}

// ---------------------------------------------------------------- record and form

void Tfrmcadcli::abrir_cliente(int cliente)
{
    const std::optional<TCliente> lido = ler_cliente(dm().banco(), cliente);
    if (!lido)
        throw std::runtime_error("O cliente " + std::to_string(cliente) + " não está mais no cadastro.");
    Lido = *lido;
    Empresa = so_documento(Lido.cnpj);
    novo = false;
    codigo = cliente;
    mostrar_cliente(Lido);
    // The file server may take long to answer; the rest can be read meanwhile.
    edtobs->clear();
    edtobs->setPlaceholderText("Lendo as observações...");
    const TObservacoes observacoes = ler_observacoes(dm(), Lido);
    if (observacoes.motivo.isEmpty())
        Lido.obs = observacoes.texto;
    edtobs->setReadOnly(!observacoes.motivo.isEmpty());
    edtobs->setPlaceholderText(
        observacoes.motivo.isEmpty() ? QString() : "Não foi possível ler as observações.\n" + observacoes.motivo);
    edtobs->setPlainText(observacoes.texto);
    Alteracoes.guardar(*this, pgc);
    Inicial = Lido;
    mostrar_gravado();
}

void Tfrmcadcli::mostrar_cliente(const TCliente &c)
{
    for (const auto &[edit, membro] : Textos)
        edit->mostrar(c.*membro);
    for (const auto &[escolha, membro] : Escolhas)
        escolha->setChecked(c.*membro);
    const auto numero = [](int valor) { return valor > 0 ? QString::number(valor) : QString(); };
    edtcodigo->setText(numero(c.codigo));
    edtidcli->setText(c.id);
    edtdtcad->setText(data_para_texto(c.datacadastro));
    edtdtnascim->setText(data_para_texto(c.dtnascim));
    edtlimite->definir(c.limite);
    edtservico->setText(numero(c.servico_codigo));
    edtdescserv->setText(c.servico_descricao);
    edtvalor->setText(formatar_numero(c.servico_valor, 2));
    edtcod_representante->setText(numero(c.codigo_representante));
    edtnome_representante->setText(c.nome_representante);
    if (!edtobs->isReadOnly())
        edtobs->setPlainText(c.obs);
}

TCliente Tfrmcadcli::ler_ficha() const
{
    TCliente c = Lido;
    for (const auto &[edit, membro] : Textos) {
        if (edit->text() != Inicial.*membro)
            c.*membro = edit->text().trimmed();
    }
    for (const auto &[escolha, membro] : Escolhas)
        c.*membro = escolha->isChecked();
    c.datacadastro = data_valida(edtdtcad->text()) ? texto_para_data(edtdtcad->text()) : QDate::currentDate();
    c.dtnascim = data_valida(edtdtnascim->text()) ? texto_para_data(edtdtnascim->text()) : QDate();
    c.limite = edtlimite->valor();
    // They have no field, and would stay with the company that took this one's place, in its invoices too.
    if (!Empresa.isEmpty() && !Lido.cnpj.isEmpty() && Empresa != so_documento(Lido.cnpj)) {
        for (QString TCliente::*sem_campo : {&TCliente::im, &TCliente::pai, &TCliente::mae, &TCliente::conjuge})
            (c.*sem_campo).clear();
    }
    c.servico_codigo = edtservico->text().toInt();
    c.codigo_representante = edtcod_representante->text().toInt();
    if (!edtobs->isReadOnly())
        c.obs = edtobs->toPlainText();
    return c;
}

void Tfrmcadcli::mostrar_gravado()
{
    pgc->setVisible(!novo);
    if (novo)
        return;
    listar_contatos_do_cliente();
    listar_imagens_do_cliente();
}

void Tfrmcadcli::receber(const TCadastro_cliente &c)
{
    if (c.cnpj.isEmpty())
        return;
    // Of another company nothing stays; of the same one, and of what was typed, all that the query does not know.
    const QString documento = so_documento(c.cnpj);
    const QString anterior = Empresa.isEmpty() && !c.nome.isEmpty() ? so_documento(edtcnpj->text()) : Empresa;
    const bool outra = !anterior.isEmpty() && anterior != documento;
    Empresa = c.nome.isEmpty() ? QString() : documento;
    if (outra) {
        for (const auto &[edit, membro] : Textos)
            edit->clear();
        edtdtnascim->clear();
    }
    const auto por = [](TEdit *edit, const QString &valor) {
        if (!valor.isEmpty())
            edit->mostrar(valor);
    };
    por(edtnome, c.nome);
    por(edtfantasia, c.fantasia);
    por(edtie, formatar_ie(c.ie, c.uf));
    por(edtfone, c.fone);
    por(edtemail, c.email);
    if (!c.endereco.isEmpty()) {
        for (const auto &[edit, valor] : {std::pair{edtcep, &c.cep},
                                          {edtendereco, &c.endereco},
                                          {edtnumero, &c.numero},
                                          {edtcomplemento, &c.complemento},
                                          {edtbairro, &c.bairro},
                                          {edtcidade, &c.cidade},
                                          {edtuf, &c.uf}})
            edit->mostrar(*valor);
    }
    edtcnpj->setText(formatar_documento(c.cnpj));
}

// ---------------------------------------------------------------- look-ups

void Tfrmcadcli::buscar_documento()
{
    const QString documento = so_documento(edtbuscacnpj->text());
    edtbuscacnpj->setText(documento);
    if (documento.isEmpty()) {
        edtnome->setFocus();
        return;
    }
    if (!documento_valido(documento))
        return recusar(edtbuscacnpj, NaoEhDocumento);
    const QString formatado = formatar_documento(documento);
    edtbuscacnpj->setText(formatado);
    if (const int cliente = localizar_cliente(dm().banco(), documento)) {
        abrir_cliente(cliente);
    } else {
        TCadastro_cliente cadastro;
        {
            const auto aviso = Operador.aviso("Consultando o CNPJ...", "Aguarde !");
            consultar_participante(dm(), documento, cadastro);
        }
        // A customer that is open keeps its invoices: it does not become another company unasked.
        if (!novo && !Lido.cnpj.isEmpty() &&
            !Operador.alerta("O documento não é do cliente aberto. Substituir os dados dele ?!", 1)) {
            edtbuscacnpj->clear();
            return;
        }
        cadastro.cnpj = formatado;
        if (novo || !cadastro.nome.isEmpty())
            receber(cadastro);
    }
    edtcnpj->setText(formatado);
    edtnome->setFocus();
}

// What was typed into the search and left without ENTER is the customer's document all the same.
bool Tfrmcadcli::aproveitar_documento()
{
    const QString digitado = edtbuscacnpj->text();
    if (digitado.trimmed().isEmpty() || !edtcnpj->text().trimmed().isEmpty())
        return true;
    if (so_documento(digitado).isEmpty() || !documento_valido(digitado)) {
        recusar(edtbuscacnpj, NaoEhDocumento);
        return false;
    }
    edtcnpj->setText(formatar_documento(digitado));
    return true;
}

void Tfrmcadcli::consultar_endereco()
{
    if (!cep_valido(edtcep->text()))
        return;
    TEndereco_cep endereco;
    {
        const auto aviso = Operador.aviso("Consultando o CEP...", "Aguarde !");
        consultar_cep(dm(), edtcep->text(), {}, endereco); // the customer may have moved to another state
    }
    if (!endereco.definido)
        return;
    // A code of a whole town has no street: what was typed stays.
    for (const auto &[edit, valor] : {std::pair{edtcep, &endereco.cep},
                                      {edtendereco, &endereco.logradouro},
                                      {edtnumero, &endereco.numero},
                                      {edtcomplemento, &endereco.complemento},
                                      {edtbairro, &endereco.bairro},
                                      {edtcidade, &endereco.cidade},
                                      {edtuf, &endereco.uf}}) {
        if (!valor->isEmpty())
            edit->mostrar(*valor);
    }
}

void Tfrmcadcli::conferir_cidade()
{
    const std::vector<TCidade> cidades = cidades_de_nome(dm().banco(), edtcidade->text());
    std::optional<TCidade> cidade;
    if (cidades.size() == 1)
        cidade = cidades.front();
    else if (cidades.size() > 1)
        cidade = buscar_cidade(this, edtcidade->text());
    if (cidade) {
        edtcidade->setText(cidade->cidade);
        edtuf->setText(cidade->uf);
    }
    (cidade ? edtcnpj : edtuf)->setFocus();
}

void Tfrmcadcli::escolher_cidade()
{
    if (const auto cidade = buscar_cidade(this)) {
        edtcidade->setText(cidade->cidade);
        edtuf->setText(cidade->uf);
    }
}

void Tfrmcadcli::mostrar_servico(const TServico_cadastro &servico)
{
    edtservico->setText(QString::number(servico.codigo));
    edtdescserv->setText(servico.descricao);
    edtvalor->setText(formatar_numero(servico.valor, 2));
}

void Tfrmcadcli::conferir_servico()
{
    if (edtservico->text().isEmpty()) {
        cbcliente->setFocus();
        return;
    }
    const int numero = edtservico->text().toInt();
    const auto servico = numero == 0 ? buscar_servico(this) : ler_servico(dm().banco(), numero);
    if (servico) {
        mostrar_servico(*servico);
        cbserv->setChecked(true);
        cbcliente->setFocus();
        return;
    }
    Operador.bip();
    Operador.alerta(NaoEncontrado);
    edtservico->clear();
    edtdescserv->clear();
    edtvalor->setText(formatar_numero(0, 2));
    cbserv->setChecked(false);
    cbcliente->setFocus();
}

void Tfrmcadcli::conferir_representante()
{
    if (edtcod_representante->text().isEmpty()) {
        edtdtnascim->setFocus();
        return;
    }
    const int numero = edtcod_representante->text().toInt();
    const auto funcionario = numero == 0 ? buscar_funcionario(this) : ler_funcionario(dm().banco(), numero);
    if (funcionario) {
        edtcod_representante->setText(QString::number(funcionario->codigo));
        edtnome_representante->setText(funcionario->nome);
        edtdtnascim->setFocus();
        return;
    }
    Operador.bip();
    Operador.alerta(NaoEncontrado);
    edtcod_representante->clear();
    edtnome_representante->clear();
    cbcliente->setFocus();
}

// ---------------------------------------------------------------- checks

void Tfrmcadcli::recusar(TEdit *edit, const QString &texto)
{
    edit->clear();
    Operador.bip();
    Operador.alerta(texto);
    edit->setFocus();
}

bool Tfrmcadcli::conferir_documento()
{
    const QString texto = edtcnpj->text();
    if (texto.trimmed().isEmpty())
        return true;
    if (!so_documento(texto).isEmpty() && documento_valido(texto)) {
        edtcnpj->setText(formatar_documento(texto));
        return true;
    }
    // What the register has already is not refused when something else is changed.
    if (texto == Lido.cnpj)
        return true;
    recusar(edtcnpj, "CNPJ / CPF inválido !!");
    return false;
}

bool Tfrmcadcli::conferir_ie()
{
    const QString ie = edtie->text(), uf = edtuf->text();
    // The identity card of a person has no such rules.
    if (ie.trimmed().isEmpty() || !cnpj_valido(edtcnpj->text()))
        return true;
    if (!uf.isEmpty() && ie_valida(ie, uf)) {
        edtie->setText(formatar_ie(ie, uf));
        return true;
    }
    if (ie == Lido.ie && uf == Lido.uf)
        return true;
    recusar(edtie, "Inscrição estadual inválida para a UF !");
    return false;
}

// ---------------------------------------------------------------- saving

void Tfrmcadcli::salvar()
{
    if (edtnome->text().trimmed().isEmpty())
        return recusar(edtnome, "Informe o nome do cliente.");
    if (!edtlimite->conferir() || !aproveitar_documento() || !conferir_documento() || !conferir_ie())
        return;
    TEdit::concluir_digitacao(*this);
    TCliente cliente = ler_ficha();
    if (const int outro = cnpj_de_outro_cliente(dm().banco(), cliente.codigo, cliente.cnpj)) {
        Operador.bip();
        if (!Operador.alerta("Cliente já cadastrado. Atualizar dados ?!", 1)) {
            edtnome->setFocus();
            return;
        }
        const TCliente formulario = cliente, inicial = Inicial;
        abrir_cliente(outro);
        cliente = completar_cliente(Lido, formulario, inicial);
        if (formulario.obs != inicial.obs && !edtobs->isReadOnly())
            cliente.obs = Lido.obs.isEmpty() ? formulario.obs : Lido.obs + "\n" + formulario.obs;
        mostrar_cliente(cliente);
    }
    if (!novo && !confirmar_alteracoes(dm(), Operador, cliente, Lido))
        return;

    const bool inserido = novo;
    const QString notas = Lido.obs;
    if (novo)
        inserir_cliente(dm().banco(), cliente);
    else
        gravar_cliente(dm().banco(), cliente, Lido);
    Gravado = cliente.codigo;
    const QString motivo = cliente.obs == notas ? QString() : gravar_observacoes(dm(), Gravado, cliente.obs);
    if (!motivo.isEmpty()) {
        // The rest is saved. The notes stay in the window, to be saved once more.
        Operador.bip();
        Operador.alerta_detalhe("O cadastro foi gravado, mas as observações não.", "* * *", {motivo});
        Lido = Inicial = *ler_cliente(dm().banco(), Gravado);
        Lido.obs = Inicial.obs = notas;
        novo = false;
        codigo = Gravado;
        edtcodigo->setText(QString::number(Gravado));
        edtidcli->setText(Lido.id);
        mostrar_gravado();
        edtobs->setFocus();
        return;
    }
    compartilhar_cliente(dm(), cliente);
    if (!inserido) {
        accept();
        return;
    }
    abrir_cliente(Gravado);
    mostrar_pagina(Contatos);
}

// ---------------------------------------------------------------- contacts

void Tfrmcadcli::montar_paginas()
{
    pgc = new QTabWidget;
    pgc->setObjectName("pgc");
    const auto pagina = [this](const QString &titulo) {
        auto *nova = new QWidget;
        auto *caixa = new QVBoxLayout(nova);
        caixa->setContentsMargins(6, 6, 6, 6);
        pgc->addTab(nova, titulo);
        return caixa;
    };
    const auto em_linha = [](QVBoxLayout *caixa, const std::vector<QPushButton *> &botoes) {
        auto *linha = new QHBoxLayout;
        for (QPushButton *b : botoes) {
            b->setFocusPolicy(Qt::TabFocus);
            linha->addWidget(b);
        }
        linha->addStretch();
        caixa->addLayout(linha);
    };

    using TC = TCliente_contato;
    ListaContatos = new TModelo<TC>({{"Nome do contato", [](const TC &c) { return c.nome; }, 220},
                                     {"Telefone", [](const TC &c) { return c.telefone; }, 110},
                                     {"Email", [](const TC &c) { return c.email; }, 190},
                                     {"Descrição", [](const TC &c) { return c.descricao; }, 140}},
                                    this);
    dbgridcli = nova_grade("dbgridcli", ListaContatos);
    QVBoxLayout *caixa = pagina("&Contatos");
    caixa->addWidget(dbgridcli);
    em_linha(caixa, {botao("btnovocontato", "INS - Novo", {}, [this] { editar_contato(true); }),
                     botao("btalterarcontato", "ENTER - Alterar", {}, [this] { editar_contato(false); }),
                     botao("btapagarcontato", "DEL - Apagar", {}, [this] { excluir_contato_atual(); })});

    caixa = pagina("Edição de Contato");
    auto *grade = new QGridLayout;
    rotular(grade, 0, 0, "Nome do contato", edtnomecontato = new TEdit("edtnomecontato", TLetras::Maiusculas, 80));
    rotular(grade, 0, 1, "Descrição", edtdescricaocontato = new TEdit("edtdescricaocontato", TLetras::Maiusculas, 40));
    rotular(grade, 1, 0, "Telefone", edtfonecontato = new TEdit("edtfonecontato", TLetras::Maiusculas, 15));
    rotular(grade, 1, 1, "Email", edtemailcontato = new TEdit("edtemailcontato", TLetras::Minusculas, 60));
    edtemailcontato->AoEntrar = [this] { salvar_contato(); };
    caixa->addLayout(grade);
    caixa->addStretch();
    em_linha(caixa, {botao("btsalvarcontato", "&Salvar", {}, [this] { salvar_contato(); }),
                     botao("btcancelarcontato", "ESC - Cancelar", {}, [this] { reject(); })});

    using TI = TCliente_imagem;
    ListaImagens = new TModelo<TI>({{"Descrição da imagem", [](const TI &i) { return i.descricao; }, 380},
                                    {"Nome do arquivo", [](const TI &i) { return i.arquivo; }, 240}},
                                   this);
    dbgridimagens = nova_grade("dbgridimagens", ListaImagens);
    caixa = pagina("&Imagens");
    caixa->addWidget(dbgridimagens);
    em_linha(caixa, {botao("btnovaimagem", "INS - Nova imagem", {}, [this] { nova_imagem(); }),
                     botao("btverimagem", "ENTER - Ver imagem", {}, [this] { ver_imagem(); }),
                     botao("btexportar", "&Exportar imagem", {}, [this] { exportar_imagem(); }),
                     botao("btdescricao", "F2 - Editar descrição", {}, [this] { descrever_imagem(); }),
                     botao("btapagarimagem", "DEL - Apagar imagem", {}, [this] { excluir_imagem_atual(); })});

    for (QTableView *lista : {dbgridcli, dbgridimagens})
        lista->installEventFilter(this);
    connect(dbgridcli, &QTableView::doubleClicked, this, [this] { editar_contato(false); });
    connect(dbgridimagens, &QTableView::doubleClicked, this, [this] { proteger([this] { ver_imagem(); }); });
    connect(pgc, &QTabWidget::currentChanged, this, [this](int atual) { proteger([&] { mostrar_pagina(atual); }); });
}

void Tfrmcadcli::mostrar_pagina(int pagina)
{
    btsalvar->setEnabled(pagina != Contato); // Alt+S is the contact's then
    if (pagina == Contato) {
        const TCliente_contato *atual = novocontato ? nullptr : ListaContatos->registro(linha_atual(dbgridcli));
        novocontato = !atual;
        const TCliente_contato contato = atual ? *atual : TCliente_contato();
        edtnomecontato->setText(contato.nome);
        edtdescricaocontato->setText(contato.descricao);
        edtfonecontato->setText(contato.telefone);
        edtemailcontato->setText(contato.email);
        AlteracoesContato.guardar(*pgc);
        edtnomecontato->setFocus();
        edtnomecontato->selectAll();
        return;
    }
    novocontato = false;
    if (pagina == Contatos) {
        listar_contatos_do_cliente(linha_atual(dbgridcli));
        dbgridcli->setFocus();
    } else {
        listar_imagens_do_cliente(linha_atual(dbgridimagens));
        dbgridimagens->setFocus();
    }
}

void Tfrmcadcli::listar_contatos_do_cliente(int linha)
{
    ListaContatos->definir(listar_contatos(dm().banco(), codigo));
    selecionar_linha(dbgridcli, linha);
}

void Tfrmcadcli::editar_contato(bool outro)
{
    novocontato = outro;
    pgc->setCurrentIndex(Contato);
}

void Tfrmcadcli::salvar_contato()
{
    if (edtnomecontato->text().trimmed().isEmpty() && edtfonecontato->text().trimmed().isEmpty()) {
        Operador.bip();
        Operador.alerta("Falta dados para salvar o registro !!");
        edtnomecontato->setFocus();
        return;
    }
    const TCliente_contato *atual = novocontato ? nullptr : ListaContatos->registro(linha_atual(dbgridcli));
    TCliente_contato contato = atual ? *atual : TCliente_contato();
    contato.codigo = codigo;
    contato.nome = edtnomecontato->text().trimmed();
    contato.descricao = edtdescricaocontato->text().trimmed();
    contato.telefone = edtfonecontato->text().trimmed();
    contato.email = edtemailcontato->text().trimmed();
    gravar_contato(dm().banco(), contato, atual);
    pgc->setCurrentIndex(Contatos);
}

void Tfrmcadcli::excluir_contato_atual()
{
    const int linha = linha_atual(dbgridcli);
    const TCliente_contato *contato = ListaContatos->registro(linha);
    if (!contato)
        return;
    Operador.bip();
    if (!Operador.alerta("O cadastro selecionado será excluído ?!", 1))
        return;
    excluir_contato(dm().banco(), contato->id);
    listar_contatos_do_cliente(linha);
}

// ---------------------------------------------------------------- pictures

void Tfrmcadcli::listar_imagens_do_cliente(int linha)
{
    ListaImagens->definir(listar_imagens(dm().banco(), codigo));
    selecionar_linha(dbgridimagens, linha);
}

void Tfrmcadcli::nova_imagem()
{
    if (Tfrmcaptura(this, Operador).exec() != QDialog::Accepted)
        return;
    guardar_foto(dm(), codigo, Tfrmcaptura::arquivo_foto());
    listar_imagens_do_cliente(ListaImagens->rowCount());
    descrever_imagem();
}

void Tfrmcadcli::ver_imagem()
{
    const TCliente_imagem *registro = ListaImagens->registro(linha_atual(dbgridimagens));
    if (!registro || registro->arquivo.isEmpty()) {
        Operador.bip();
        Operador.alerta("Não existe imagem para visualizar !");
        return;
    }
    QString motivo;
    const QImage imagem = ler_imagem_cliente(dm(), registro->arquivo, &motivo);
    if (imagem.isNull())
        throw std::runtime_error(motivo.toStdString());
    Tfrmimagem(registro->descricao + " " + registro->arquivo, imagem, this).exec();
}

void Tfrmcadcli::exportar_imagem()
{
    const TCliente_imagem *registro = ListaImagens->registro(linha_atual(dbgridimagens));
    if (!registro || registro->arquivo.isEmpty()) {
        Operador.bip();
        Operador.alerta("Não existe imagem para visualizar !");
        return;
    }
    const QString destino = escolher_arquivo_salvar(registro->arquivo, "Arquivos JPG|*.jpg");
    if (destino.isEmpty())
        return;
    TLeitura leitura{};
    QString motivo;
    const std::string bytes =
        ler_texto_servidor(dm(), pasta_dados(dm()) + "/imagens", registro->arquivo, &leitura, &motivo);
    if (leitura != TLeitura::Lido || !gravar_arquivo_texto(bytes, destino, &motivo))
        throw std::runtime_error(motivo.toStdString());
}

void Tfrmcadcli::descrever_imagem()
{
    const int linha = linha_atual(dbgridimagens);
    const TCliente_imagem *registro = ListaImagens->registro(linha);
    if (!registro)
        return;
    Tfrmedtfoto(*registro, this).exec();
    listar_imagens_do_cliente(linha);
}

void Tfrmcadcli::excluir_imagem_atual()
{
    const int linha = linha_atual(dbgridimagens);
    const TCliente_imagem *registro = ListaImagens->registro(linha);
    Operador.bip();
    if (!registro) {
        Operador.alerta("Não existe imagem para excluir !");
        return;
    }
    if (!Operador.alerta("A imagem selecionada será excluída ?!", 1))
        return;
    excluir_imagem(dm().banco(), registro->id);
    listar_imagens_do_cliente(linha);
}

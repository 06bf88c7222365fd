#include "app/screens/configuracoes/Configuracoes.Janela.h"

#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Email.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Mensagens.h"
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QLabel>
#include <QPrinterInfo>
#include <QPushButton>
#include <QScrollArea>
#include <QTabWidget>
#include <QVBoxLayout>

Tfrmconfiguracoes::Tfrmconfiguracoes(Tdm &dm, TOperador &operador, QWidget *pai)
    : TJanela("Configurações", pai), Dm(dm), Operador(operador), C(ler_configuracoes(dm))
{
    setObjectName("frmconfiguracoes");
    resize(860, 620);
    paginas = new QTabWidget;
    auto *caixa = new QVBoxLayout(this);
    caixa->addWidget(paginas);
    auto *botoes = new QHBoxLayout;
    botoes->addWidget(new QLabel("CTRL+TAB - próxima página"));
    botoes->addStretch();
    botoes->addWidget(btsalvar = botao("btsalvar", "&Salvar", {}, [this] { salvar(); }));
    botoes->addWidget(btvolta = botao("btvolta", "ESC - Voltar", {}, [this] { reject(); }));
    caixa->addLayout(botoes);

    montar_empresa();
    montar_nota();
    montar_certificado();
    montar_email();
    montar_vendas();
    montar_pastas();
    montar_rede();
    folgar_rotulos(*this);
    mostrar();
    Alteracoes.guardar(*paginas);
    findChild<QWidget *>("edtcnpj")->setFocus();

    // The pages' own keys do not get past a list that has the focus.
    for (const auto &[sequencia, passo] : {std::pair{QKeySequence::NextChild, 1}, {QKeySequence::PreviousChild, -1}})
        tecla(sequencia, [this, salto = passo] {
            paginas->setCurrentIndex((paginas->currentIndex() + salto + paginas->count()) % paginas->count());
        });
}

// ---- Building blocks ----

QFormLayout *Tfrmconfiguracoes::pagina(const QString &titulo)
{
    auto *conteudo = new QWidget;
    auto *formulario = new QFormLayout(conteudo);
    formulario->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    formulario->setContentsMargins(16, 16, 16, 16);
    auto *rolagem = new QScrollArea; // small screens
    rolagem->setWidgetResizable(true);
    rolagem->setFrameShape(QFrame::NoFrame);
    rolagem->setFocusPolicy(Qt::NoFocus);
    rolagem->setWidget(conteudo);
    paginas->addTab(rolagem, titulo);
    return formulario;
}

TEdit *Tfrmconfiguracoes::campo(QFormLayout *formulario, const QString &rotulo, const QString &nome, QString *valor,
                                TLetras letras, int largura, int tamanho)
{
    auto *edit = new TEdit(nome, letras, tamanho);
    edit->setFixedWidth(largura);
    formulario->addRow(rotulo, edit);
    Mostrar.push_back([=] {
        edit->setText(*valor);
        edit->setCursorPosition(0);
    });
    Colher.push_back([=] { *valor = edit->text().trimmed(); });
    return edit;
}

QLineEdit *Tfrmconfiguracoes::senha(QFormLayout *formulario, const QString &rotulo, const QString &nome,
                                    const char *segredo)
{
    auto *edit = new TEdit(nome, TLetras::Livres);
    edit->setEchoMode(QLineEdit::Password);
    edit->setMinimumWidth(240);
    // What is kept never comes back to the screen.
    if (!Dm.segredos.ler(segredo).isEmpty())
        edit->setPlaceholderText("guardada; digite para trocar");
    formulario->addRow(rotulo, edit);
    Colher.push_back([=, this] {
        C.senhas.remove(segredo);
        if (edit->isModified())
            C.senhas.insert(segredo, edit->text());
    });
    return edit;
}

void Tfrmconfiguracoes::opcao(QFormLayout *formulario, const QString &texto, const QString &nome, bool *valor)
{
    auto *caixa = new QCheckBox(texto);
    caixa->setObjectName(nome);
    formulario->addRow("", caixa);
    Mostrar.push_back([=] { caixa->setChecked(*valor); });
    Colher.push_back([=] { *valor = caixa->isChecked(); });
}

QComboBox *Tfrmconfiguracoes::lista(QFormLayout *formulario, const QString &rotulo, const QString &nome)
{
    auto *lista = new QComboBox;
    lista->setObjectName(nome);
    formulario->addRow(rotulo, lista);
    return lista;
}

void Tfrmconfiguracoes::escolher(QFormLayout *formulario, const QString &rotulo, const QString &nome, QString *valor,
                                 std::function<QString(const QString &)> dialogo)
{
    auto *edit = new TEdit(nome, TLetras::Livres);
    edit->setMinimumWidth(460);
    auto *procurar = new QPushButton("...");
    procurar->setObjectName("bt" + nome.mid(3));
    procurar->setAutoDefault(false);
    procurar->setMaximumWidth(40);
    auto *linha = new QHBoxLayout;
    linha->addWidget(edit);
    linha->addWidget(procurar);
    formulario->addRow(rotulo, linha);
    if (auto *texto = qobject_cast<QLabel *>(formulario->labelForField(linha)))
        texto->setBuddy(edit);
    Mostrar.push_back([=] { edit->setText(*valor); });
    Colher.push_back([=] { *valor = edit->text().trimmed(); });
    ao_clicar(procurar, [=] {
        const QString escolhido = dialogo(edit->text());
        if (!escolhido.isEmpty())
            edit->setText(escolhido);
    });
}

void Tfrmconfiguracoes::botao_da_pagina(QFormLayout *formulario, const QString &texto, const QString &nome,
                                        const std::function<void()> &acao)
{
    formulario->addRow("", botao(nome, texto, {}, [this, acao] {
                           colher();
                           acao();
                       }));
}

void Tfrmconfiguracoes::mostrar()
{
    PortaEmail = QString::number(C.config.smtp_porta);
    PortaBanco = QString::number(C.path.banco_porta);
    Filial = QString::number(C.sistema.filial);
    for (const auto &funcao : Mostrar)
        funcao();
}

void Tfrmconfiguracoes::colher()
{
    for (const auto &funcao : Colher)
        funcao();
    C.config.smtp_porta = PortaEmail.toInt();
    C.path.banco_porta = PortaBanco.toInt();
    C.sistema.filial = Filial.toInt();
}

// ---- Pages ----

void Tfrmconfiguracoes::montar_empresa()
{
    QFormLayout *f = pagina("Empresa");
    TSistema &s = C.sistema;
    TEdit *cnpj = campo(f, "&CNPJ", "edtcnpj", &s.cnpj, TLetras::Maiusculas, 200, 18);
    const auto consultar = [this] {
        QString motivo;
        {
            const auto aviso = Operador.aviso("Consultando o CNPJ...", "Aguarde !!!");
            if (preencher_pelo_cnpj(Dm, C, &motivo))
                motivo.clear();
        }
        mostrar();
        if (!motivo.isEmpty())
            Operador.avisar(motivo.section('\n', 0, 0), motivo.section('\n', 1));
    };
    botao_da_pagina(f, "&Preencher pelo CNPJ", "btconsultar_cnpj", consultar);
    campo(f, "&Razão social", "edtrazao", &s.razao, TLetras::Maiusculas, 520, 150);
    campo(f, "Nome &fantasia", "edtfantasia", &s.fantasia, TLetras::Maiusculas, 520, 100);
    campo(f, "Inscrição &municipal", "edtim", &s.im, TLetras::Maiusculas, 200, 15);
    campo(f, "&Inscrição estadual", "edtie", &s.ie, TLetras::Maiusculas, 200, 20);
    TEdit *cep = campo(f, "C&EP", "edtcep", &s.cep, TLetras::Livres, 120, 9);
    cep->AoSair = [this, cep] {
        if (cep->text() == C.sistema.cep)
            return;
        colher();
        if (preencher_pelo_cep(Dm, C.sistema))
            mostrar();
    };
    campo(f, "En&dereço", "edtendereco", &s.endereco, TLetras::Maiusculas, 520, 100);
    campo(f, "&Número", "edtnro", &s.nro, TLetras::Maiusculas, 120, 20);
    campo(f, "Comp&lemento", "edtcomplemento", &s.complemento, TLetras::Maiusculas, 300, 60);
    campo(f, "&Bairro", "edtbairro", &s.bairro, TLetras::Maiusculas, 300, 60);
    campo(f, "Cid&ade", "edtcidade", &s.cidade, TLetras::Maiusculas, 300, 40);
    campo(f, "&UF", "edtuf", &s.uf, TLetras::Maiusculas, 50, 2);
    campo(f, "&Telefone", "edttelefone", &s.telefone, TLetras::Livres, 200, 20);
    campo(f, "E-mail", "edtemail", &s.email, TLetras::Minusculas, 400, 80);
    campo(f, "CNPJ da prefeitura", "edtcnpjprefeitura", &s.cnpjprefeitura, TLetras::Maiusculas, 200, 18);
    campo(f, "Filial", "edtfilial", &Filial, TLetras::Algarismos, 50, 2)
        ->setToolTip("Entra no número de identificação dos novos clientes");
    cnpj->setToolTip("Com ou sem pontuação");
}

void Tfrmconfiguracoes::montar_nota()
{
    QFormLayout *f = pagina("Nota fiscal");
    QComboBox *ambiente = lista(f, "&Ambiente", "cbambiente");
    ambiente->addItem("Testes, sem valor fiscal", 0);
    ambiente->addItem("Produção", 1);
    Mostrar.push_back([=, this] { ambiente->setCurrentIndex(C.config.operacao == 0 ? 0 : 1); });
    Colher.push_back([=, this] { // other numbers mean production too and stay as they are
        if ((C.config.operacao == 0) != (ambiente->currentIndex() == 0))
            C.config.operacao = ambiente->currentData().toInt();
    });
    QComboBox *regime = lista(f, "&Regime tributário", "cbcrt");
    regime->addItem("(escolha)", 0);
    regime->addItem("Simples Nacional - ME/EPP", 1);
    regime->addItem("Não optante pelo Simples Nacional", 2);
    regime->addItem("Simples Nacional - MEI", 4);
    if (C.config.crt == 3)
        regime->addItem("Simples Nacional (3)", 3);
    Mostrar.push_back([=, this] { regime->setCurrentIndex(qMax(0, regime->findData(C.config.crt))); });
    Colher.push_back([=, this] { C.config.crt = regime->currentData().toInt(); });
    campo(f, "Séri&e da DPS", "edtserie_nfse", &C.config.nfse_serie, TLetras::Algarismos, 100, 5);
    campo(f, "&Próximo número da DPS", "edtproximo_dps", &C.proximo_dps, TLetras::Algarismos, 140, 9)
        ->setPlaceholderText("automático");
    opcao(f, "Reservar o &número ao criar a nota", "cbreservar", &C.config.NFSE_Reservar_Numero);
    opcao(f, "Informar &IBS e CBS (reforma tributária)", "cbreforma", &C.config.aliqfixasreformatrib2026);
}

void Tfrmconfiguracoes::montar_certificado()
{
    QFormLayout *f = pagina("Certificado");
    escolher(f, "&Arquivo do certificado (.pfx ou .p12)", "edtcertificado", &C.path.certificado_arquivo,
             [](const QString &atual) { return escolher_arquivo_abrir(atual, "Certificados|*.pfx *.p12|Todos|*"); });
    campo(f, "&Número de série (sem arquivo)", "edtserie", &C.config.serie, TLetras::Maiusculas, 360, 80);
    botao_da_pagina(f, "&Conferir certificado", "btconferir_certificado", [this] {
        Operador.alerta(conferir_certificado(C.path.certificado_arquivo, C.sistema.cnpj).texto);
    });
    f->addRow(
        new QLabel("A senha do certificado não é guardada: o programa a pede no primeiro uso e a esquece ao fechar."));
}

void Tfrmconfiguracoes::montar_email()
{
    QFormLayout *f = pagina("E-mail");
    TConfig_nf &c = C.config;
    opcao(f, "Enviar a nota ao cliente assim que &emitida", "cbsmtp_enviar", &c.smtp_enviar);
    campo(f, "Ser&vidor (SMTP)", "edtsmtp_servidor", &c.smtp_servidor, TLetras::Minusculas, 360);
    campo(f, "&Porta", "edtsmtp_porta", &PortaEmail, TLetras::Algarismos, 80, 5);
    QComboBox *seguranca = lista(f, "Se&gurança", "cbsmtp_seguranca");
    seguranca->addItems({"STARTTLS (porta 587)", "TLS (porta 465)", "Nenhuma (só em rede própria)"});
    Mostrar.push_back([=, this] { seguranca->setCurrentIndex(C.config.smtp_seguranca); });
    Colher.push_back([=, this] { C.config.smtp_seguranca = seguranca->currentIndex(); });
    campo(f, "&Usuário", "edtsmtp_usuario", &c.smtp_usuario, TLetras::Livres, 360);
    senha(f, "Sen&ha", "edtsmtp_senha", TSegredos::Email);
    campo(f, "&Remetente", "edtsmtp_remetente", &c.smtp_remetente, TLetras::Minusculas, 360)
        ->setPlaceholderText("o e-mail da empresa");
    campo(f, "&Cópia para", "edtsmtp_copia", &c.smtp_copia, TLetras::Minusculas, 360);
    botao_da_pagina(f, "Salvar e enviar e-mail de &teste", "bttestar_email", [this] {
        const QString para = C.config.smtp_remetente.isEmpty() ? C.sistema.email : C.config.smtp_remetente;
        const TProblema problema = conferir_configuracoes(Dm, C);
        if (!problema.texto.isEmpty()) {
            Operador.alerta(problema.texto);
            return;
        }
        if (!gravar_configuracoes(Dm, C, Operador))
            return;
        C = ler_configuracoes(Dm);
        Alteracoes.guardar(*paginas);
        QString motivo;
        bool enviado = false;
        {
            const auto aviso = Operador.aviso("Enviando e-mail de teste...", "Aguarde !!!");
            enviado = enviar_email(Dm, "Teste de e-mail", para, {}, {"O envio de e-mail está funcionando."}, &motivo);
        }
        Operador.alerta(enviado ? "E-mail enviado para " + para + "." : motivo);
    });
}

void Tfrmconfiguracoes::montar_vendas()
{
    QFormLayout *f = pagina("Vendas");
    TConfig_nf &c = C.config;
    opcao(f, "Juntar os serviços da receita no &primeiro item", "cbjuntar_primeiro", &c.nfse_juntarserv_primeiroitem);
    opcao(f, "Juntar os serviços da receita no serviço &abaixo", "cbjuntar_preconfig", &c.nfse_juntarserv_preconfig);
    opcao(f, "&Descontos só em produtos", "cbdesconto_so_prodos", &c.desconto_so_prodos);
    campo(f, "Código do ser&viço", "edtcodigoserv", &c.nfse_codigoserv_preconfig, TLetras::Algarismos, 120, 9);
    campo(f, "Código na lista &nacional", "edtcodigo_servico", &c.nfse_codigo_servico_preconfig, TLetras::Algarismos,
          120, 6);
    campo(f, "Código N&BS", "edtcodigo_nbs", &c.nfse_codigo_nbs_preconfig, TLetras::Algarismos, 120, 9);
    campo(f, "D&escrição", "edtdescricao", &c.nfse_descricao_preconfig, TLetras::Maiusculas, 460);
    campo(f, "Cód. Trib. &Municipal", "edtcod_tribmun", &c.nfse_cod_tribmun_preconfig, TLetras::Maiusculas, 120, 20);
    campo(f, "&CNAE", "edtcnae", &c.nfse_cnae, TLetras::Maiusculas, 120, 12);
    campo(f, "Cidade da p&restação (código IBGE)", "edtidcidade", &c.nfse_idcidade_preconfig, TLetras::Algarismos, 120,
          7)
        ->setPlaceholderText("a da empresa");
}

void Tfrmconfiguracoes::montar_pastas()
{
    QFormLayout *f = pagina("Pastas e impressora");
    TPath &p = C.path;
    QComboBox *impressora = lista(f, "&Impressora das notas", "cbimpressora");
    impressora->addItem("(padrão do sistema)", QString());
    for (const QString &nome : QPrinterInfo::availablePrinterNames())
        impressora->addItem(nome, nome);
    if (!p.NFse_Nome_Impressora.isEmpty() && impressora->findData(p.NFse_Nome_Impressora) < 0)
        impressora->addItem(p.NFse_Nome_Impressora + " (não encontrada)", p.NFse_Nome_Impressora);
    Mostrar.push_back(
        [=, this] { impressora->setCurrentIndex(qMax(0, impressora->findData(C.path.NFse_Nome_Impressora))); });
    Colher.push_back([=, this] { C.path.NFse_Nome_Impressora = impressora->currentData().toString(); });
    opcao(f, "&Mostrar a nota na tela antes de imprimir", "cbpreview", &p.nfse_preview);
    opcao(f, "Mostrar as &listagens na tela antes de imprimir", "cbpreview_listas", &p.nfe_preview);
    opcao(f, "Imprimir o &canhoto", "cbcanhoto", &p.nfse_imprimir_canhoto);
    escolher(f, "Pasta dos &XML", "edtpasta_xml", &p.NFSe_Pasta_xml, escolher_pasta);
    campo(f, "&Endereço da câmera", "edtcamera", &p.CAMERA_Host_IP, TLetras::Livres, 460, 100)
        ->setPlaceholderText("http://192.168.0.10/foto.jpg");
}

void Tfrmconfiguracoes::montar_rede()
{
    QFormLayout *f = pagina("Rede");
    TPath &p = C.path;
    auto *explicacao = new QLabel("Com o servidor vazio, os dados ficam só neste computador. Várias estações usam o "
                                  "mesmo banco PostgreSQL e o mesmo servidor de arquivos.");
    explicacao->setWordWrap(true);
    f->addRow(explicacao);
    campo(f, "Servidor do &banco de dados", "edtbanco_servidor", &p.banco_servidor, TLetras::Minusculas, 300)
        ->setPlaceholderText("(neste computador)");
    campo(f, "&Porta", "edtbanco_porta", &PortaBanco, TLetras::Algarismos, 80, 5);
    campo(f, "&Nome do banco", "edtbanco_nome", &p.banco_nome, TLetras::Livres, 200);
    campo(f, "&Usuário do banco", "edtbanco_usuario", &p.banco_usuario, TLetras::Livres, 200);
    senha(f, "Senh&a do banco", "edtbanco_senha", TSegredos::Banco);
    campo(f, "Servidor de a&rquivos (WebDAV)", "edtarquivos_endereco", &p.arquivos_endereco, TLetras::Livres, 460)
        ->setPlaceholderText("https://servidor/arquivos");
    campo(f, "Usuário dos arqui&vos", "edtarquivos_usuario", &p.arquivos_usuario, TLetras::Livres, 200);
    senha(f, "Senha &dos arquivos", "edtarquivos_senha", TSegredos::Arquivos);
    campo(f, "Pasta de dados &compartilhada", "edtdados", &p.dados, TLetras::Livres, 460);
    TConfig_nf &c = C.config;
    campo(f, "Consulta de C&EP", "edtendereco_cep", &c.endereco_cep, TLetras::Livres, 460);
    campo(f, "Consulta de CNP&J", "edtendereco_cnpj", &c.endereco_cnpj, TLetras::Livres, 460);
    campo(f, "Cadastro compartil&hado", "edtendereco_participante", &c.endereco_participante, TLetras::Livres, 460);
}

// ---- Saving ----

void Tfrmconfiguracoes::mostrar_pagina_de(QWidget *procurado)
{
    for (int i = 0; i < paginas->count(); ++i) {
        if (paginas->widget(i)->isAncestorOf(procurado))
            paginas->setCurrentIndex(i);
    }
    procurado->setFocus();
}

void Tfrmconfiguracoes::salvar()
{
    colher();
    const TProblema problema = conferir_configuracoes(Dm, C);
    if (!problema.texto.isEmpty()) {
        Operador.bip();
        Operador.alerta(problema.texto);
        if (auto *edit = findChild<QWidget *>(problema.campo))
            mostrar_pagina_de(edit);
        return;
    }
    const TProblema falta = falta_para_emitir(C);
    if (!falta.texto.isEmpty() && !Operador.alerta(falta.texto + " Salvar assim mesmo ?", 1))
        return mostrar_pagina_de(findChild<QWidget *>(falta.campo));
    if (gravar_configuracoes(Dm, C, Operador))
        accept();
}

void Tfrmconfiguracoes::reject()
{
    if (Alteracoes.abandonar(Operador))
        TJanela::reject();
}

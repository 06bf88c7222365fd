#include "app/screens/email/Email.Janela.h"

#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/emissao/Apresentacao.h"
#include "app/emissao/Dmnfse.h"
#include "app/externos/Email.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStackedWidget>

Tfrmemailnfce::Tfrmemailnfce(QWidget *pai, TOperador &operador) : TJanela("Envio de email", pai), Operador(operador)
{
    setObjectName("frmemailnfce");
    resize(820, 600);

    Destino = new QStackedWidget;
    auto *ficha = new QWidget;
    auto *campos = new QGridLayout(ficha);
    campos->setContentsMargins(0, 0, 0, 0);
    edtcodigo = mostrar_campo(campos, 0, 0, "Código", "edtcodigo");
    edtnome = mostrar_campo(campos, 0, 1, "Nome do Cliente / Fornecedor", "edtnome");
    edtfantasia = mostrar_campo(campos, 0, 2, "Nome Fantasia / Apelido", "edtfantasia");
    campos->setColumnStretch(0, 1);
    campos->setColumnStretch(1, 5);
    campos->setColumnStretch(2, 4);
    painel = new QLabel("ENVIO DE EMAIL");
    painel->setObjectName("painel");
    painel->setAlignment(Qt::AlignCenter);
    painel->setTextFormat(Qt::PlainText);
    painel->setStyleSheet("background: #1f3b5c; color: white; border-radius: 4px; font-weight: bold;");
    Destino->addWidget(ficha);
    Destino->addWidget(painel);
    Destino->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);

    edtemail = new TEdit("edtemail", TLetras::Minusculas, 60);
    edtassunto = new TEdit("edtassunto", TLetras::Livres, 200);
    edtassunto->AoEntrar = [this] { btenviarClick(); };
    cbsalvar = new QCheckBox("F2 - Salvar email no cadastro ( Somente para cliente cadastrado )");
    cbsalvar->setObjectName("cbsalvar");
    tecla(Qt::Key_F2, [this] {
        if (cbsalvar->isEnabled())
            cbsalvar->toggle();
    });
    edtcorpo = new QPlainTextEdit;
    edtcorpo->setObjectName("edtcorpo");
    edtcorpo->setTabChangesFocus(true);
    anexos = new QListWidget;
    anexos->setObjectName("anexos");
    anexos->setTextElideMode(Qt::ElideMiddle);
    anexos->setMaximumHeight(anexos->fontMetrics().height() * 6);

    auto *grade = new QGridLayout(this);
    grade->addWidget(Destino, 0, 0, 1, 2);
    rotular(grade, 1, 0, "Endereço de email", edtemail, 2);
    rotular(grade, 2, 0, "Assunto", edtassunto, 2);
    rotular(grade, 3, 0, "Mensagem", edtcorpo, 2);
    rotular(grade, 4, 0, "Anexos", anexos);
    grade->setRowStretch(7, 1);
    grade->setColumnStretch(0, 1);

    auto *lado = new QVBoxLayout;
    lado->addWidget(botao("btadicionar", "A&dicionar", {}, [this] { btadicionarClick(); }));
    lado->addWidget(botao("btremover", "&Remover", {}, [this] { btremoverClick(); }));
    lado->addStretch();
    grade->addLayout(lado, 9, 1);

    auto *botoes = new QHBoxLayout;
    botoes->addWidget(cbsalvar);
    botoes->addStretch();
    botoes->addWidget(botao("btenviar", "&Enviar", {}, [this] { btenviarClick(); }));
    botoes->addWidget(botao("btvolta", "ESC - Cancelar", {}, [this] { reject(); }));
    grade->addLayout(botoes, 10, 0, 1, 2);
}

void Tfrmemailnfce::ao_abrir()
{
    setWindowTitle("Envio de Email");
    anexos->addItems(arquivos_anexo);
    anexos->setCurrentRow(0);
    edtassunto->setText(assunto);
    Destino->setCurrentWidget(cliente.isEmpty() ? static_cast<QWidget *>(painel) : Destino->widget(0));
    edtemail->setFocus();
    if (!cliente.isEmpty())
        Cliente = ler_cliente(dm().banco(), cliente.toInt());
    // Sales without a name go to customer 1, whose address is nobody's.
    cbsalvar->setEnabled(Cliente && Cliente->codigo != 1);
    if (!Cliente) {
        edtemail->clear();
        return;
    }
    edtcodigo->setText(QString::number(Cliente->codigo));
    edtnome->setText(Cliente->nome);
    edtfantasia->setText(Cliente->fantasia);
    const QString endereco = email_das_notas(*Cliente);
    if (!endereco.isEmpty())
        edtemail->setText(endereco);
}

void Tfrmemailnfce::btenviarClick()
{
    if (edtemail->text().trimmed().isEmpty()) {
        Operador.bip();
        Operador.alerta("Não foi informado email do destinatário !!");
        edtemail->setFocus();
        return;
    }
    QStringList arquivos;
    for (int i = 0; i < anexos->count(); ++i)
        arquivos << anexos->item(i)->text();
    QString motivo;
    bool enviado = false;
    {
        const auto aviso = Operador.aviso("Enviando o email...", "Aguarde !");
        enviado = enviar_email(dm(), edtassunto->text(), edtemail->text(), arquivos,
                               edtcorpo->toPlainText().split('\n'), &motivo);
    }
    if (!enviado) {
        Operador.bip();
        Operador.alerta_detalhe("Não foi possível enviar o email !!!", "* * *", {motivo});
        edtemail->setFocus();
        return;
    }
    // Sent is sent: the window closes also when the address cannot be saved.
    accept();
    if (cbsalvar->isEnabled() && cbsalvar->isChecked()) {
        TCliente novo = *Cliente;
        novo.email_nfe = edtemail->text().trimmed();
        if (novo.email.isEmpty())
            novo.email = novo.email_nfe;
        gravar_cliente(dm().banco(), novo, *Cliente);
    }
}

void Tfrmemailnfce::btadicionarClick()
{
    const QString arquivo = escolher_arquivo_abrir();
    if (arquivo.isEmpty())
        return;
    anexos->addItem(arquivo);
    anexos->setCurrentRow(anexos->count() - 1);
}

void Tfrmemailnfce::btremoverClick()
{
    Operador.bip();
    if (anexos->count() == 0)
        Operador.alerta("A lista de anexos está vazia!");
    else if (Operador.alerta("O ítem do anexo será excluído ?!", 1))
        delete anexos->currentItem();
}

void abrir_email_nfse(const TNota_arquivada &nota, QWidget *pai, TOperador &operador)
{
    Tfrmemailnfce janela(pai, operador);
    janela.arquivos_anexo = TApresentacao(dm(), dmnfse(), operador).anexos_do_email(nota);
    janela.assunto = ler_sistema(dm().banco()).fantasia + " - NFSe ";
    if (nota.tomador_codigo > 0)
        janela.cliente = QString::number(nota.tomador_codigo);
    janela.edtemail->setText(nota.email);
    janela.exec();
}

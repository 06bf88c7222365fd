#include "app/screens/configuracoes/Rede.Janela.h"

#include "app/dados/Dm.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

Tfrmrede::Tfrmrede(Tdm &dm, const QString &motivo, QWidget *pai)
    : TJanela("Dados compartilhados", pai), Dm(dm), Path(dm.ler_path())
{
    setObjectName("frmrede");
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(20, 16, 20, 16);
    caixa->setSpacing(14);
    auto *texto = new QLabel(motivo);
    texto->setObjectName("motivo");
    texto->setTextFormat(Qt::PlainText);
    texto->setWordWrap(true);
    caixa->addWidget(texto);

    auto *campos = new QFormLayout;
    campos->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    const auto campo = [&](const QString &rotulo, const QString &nome, QString *valor, int largura) {
        auto *edit = new TEdit(nome, TLetras::Livres);
        edit->setFixedWidth(largura);
        edit->setText(*valor);
        campos->addRow(rotulo, edit);
        Campos.emplace_back(edit, valor);
        return edit;
    };
    const auto senha = [&](const QString &rotulo, const QString &nome, const char *segredo) {
        auto *edit = new TEdit(nome, TLetras::Livres);
        edit->setFixedWidth(240);
        edit->setEchoMode(QLineEdit::Password);
        if (!Dm.segredos.ler(segredo).isEmpty())
            edit->setPlaceholderText("guardada; digite para trocar");
        campos->addRow(rotulo, edit);
        Senhas.emplace_back(edit, segredo);
    };
    campo("Servidor do &banco de dados", "edtbanco_servidor", &Path.banco_servidor, 300)
        ->setPlaceholderText("(neste computador)");
    Porta = QString::number(Path.banco_porta);
    campo("&Porta", "edtbanco_porta", &Porta, 80);
    campo("&Nome do banco", "edtbanco_nome", &Path.banco_nome, 240);
    campo("&Usuário do banco", "edtbanco_usuario", &Path.banco_usuario, 240);
    senha("Senh&a do banco", "edtbanco_senha", TSegredos::Banco);
    campo("Servidor de a&rquivos (WebDAV)", "edtarquivos_endereco", &Path.arquivos_endereco, 420);
    campo("Usuário dos arqui&vos", "edtarquivos_usuario", &Path.arquivos_usuario, 240);
    senha("Senha &dos arquivos", "edtarquivos_senha", TSegredos::Arquivos);
    campo("Pasta de dados &compartilhada", "edtdados", &Path.dados, 420);
    caixa->addLayout(campos);

    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    auto *tentar = botao("bttentar", "&Tentar de novo", {}, [this] { salvar(); });
    botoes->addWidget(tentar);
    botoes->addWidget(botao("btsair", "ESC - Sair", {}, [this] { reject(); }));
    caixa->addLayout(botoes);
    folgar_rotulos(*this);
    tentar->setFocus(); // most often the server was only away for a moment
}

void Tfrmrede::salvar()
{
    for (const auto &[edit, valor] : Campos)
        *valor = edit->text().trimmed();
    Path.banco_porta = Porta.toInt();
    Dm.gravar_path(Path);
    for (const auto &[edit, segredo] : Senhas) {
        if (edit->isModified())
            Dm.segredos.gravar(segredo, edit->text());
    }
    accept();
}

bool corrigir_rede(Tdm &dm, const QString &motivo, QWidget *pai)
{
    return Tfrmrede(dm, motivo, pai).exec() == QDialog::Accepted;
}

#include "app/screens/comum/Senha.h"

#include "app/geral/Textos.h"

#include <QApplication>
#include <QFileInfo>
#include <QInputDialog>
#include <QLineEdit>

std::string pedir_senha_certificado(const std::string &arquivo)
{
    QInputDialog janela(QApplication::activeWindow());
    janela.setWindowTitle("Certificado digital");
    janela.setLabelText("Senha do certificado " + QFileInfo(q(arquivo)).fileName() + ":");
    janela.setTextEchoMode(QLineEdit::Password);
    janela.setOkButtonText("ENTER - OK");
    janela.setCancelButtonText("ESC - Voltar");
    janela.resize(440, janela.height());
    return janela.exec() == QDialog::Accepted ? janela.textValue().toStdString() : std::string();
}

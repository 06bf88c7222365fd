#include "app/screens/comum/Arquivos.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QStandardPaths>

namespace {

// "Arquivos XML|*.xml|Todos|*.*" as Qt writes it.
QString filtro_qt(const QString &filtro)
{
    const QStringList partes = filtro.split('|', Qt::SkipEmptyParts);
    QStringList filtros;
    for (int i = 0; i + 1 < partes.size(); i += 2)
        filtros << partes[i].section(" (", 0, 0) + " (" + QString(partes[i + 1]).replace(';', ' ') + ")";
    return filtros.join(";;");
}

QString caminho_inicial(const QString &nome)
{
    if (QFileInfo(nome).isAbsolute())
        return nome;
    QString mesa = QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    if (!QFileInfo::exists(mesa)) // not every system has one
        mesa = QDir::homePath();
    return nome.isEmpty() ? mesa : mesa + "/" + nome;
}

QString abrir(const QString &titulo, const QString &inicial, const QString &filtro)
{
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), titulo, caminho_inicial(inicial),
                                        filtro_qt(filtro));
}

} // namespace

QString escolher_pasta(const QString &inicial)
{
    return QFileDialog::getExistingDirectory(QApplication::activeWindow(), "Escolher pasta", caminho_inicial(inicial));
}

QString escolher_arquivo_abrir(const QString &inicial, const QString &filtro)
{
    return abrir("Abrir arquivo...", inicial, filtro);
}

QString escolher_imagem(const QString &inicial, const QString &filtro)
{
    return abrir("Abrir imagem...", inicial, filtro);
}

QString escolher_arquivo_salvar(const QString &inicial, const QString &filtro)
{
    QFileDialog janela(QApplication::activeWindow(), "Salvar arquivo...", {}, filtro_qt(filtro));
    janela.setAcceptMode(QFileDialog::AcceptSave);
    // Of a name typed without one, so that the question before a file is replaced is about the right file.
    janela.setDefaultSuffix(QFileInfo(inicial).suffix());
    janela.selectFile(caminho_inicial(inicial));
    return janela.exec() == QDialog::Accepted ? janela.selectedFiles().value(0) : QString();
}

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

} // namespace

QString escolher_pasta(const QString &inicial)
{
    return QFileDialog::getExistingDirectory(QApplication::activeWindow(), "Escolher pasta", caminho_inicial(inicial));
}

QString escolher_arquivo_abrir(const QString &)
{
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), "Abrir arquivo...", caminho_inicial({}));
}

QString escolher_arquivo_salvar(const QString &inicial, const QString &filtro)
{
    return QFileDialog::getSaveFileName(QApplication::activeWindow(), "Salvar arquivo...", caminho_inicial(inicial),
                                        filtro_qt(filtro));
}

QString escolher_imagem(const QString &inicial, const QString &filtro)
{
    return QFileDialog::getOpenFileName(QApplication::activeWindow(), "Abrir imagem...", caminho_inicial(inicial),
                                        filtro_qt(filtro));
}

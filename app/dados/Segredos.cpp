#include "app/dados/Segredos.h"

#include "app/geral/Textos.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeJson.h"
#include <QFile>

TSegredos::TSegredos(QString arquivo) : Arquivo(std::move(arquivo)) {}

QString TSegredos::ler(const QString &nome) const
{
    QFile arquivo(Arquivo);
    TJsonValor json;
    if (arquivo.open(QIODevice::ReadOnly))
        TJsonValor::TentarLer(arquivo.readAll().toStdString(), json);
    return q(json[nome.toStdString()].Texto());
}

void TSegredos::gravar(const QString &nome, const QString &valor)
{
    TJsonValor antigo, novo = TJsonValor::Objeto();
    QFile leitura(Arquivo);
    if (leitura.open(QIODevice::ReadOnly))
        TJsonValor::TentarLer(leitura.readAll().toStdString(), antigo);
    for (const auto &[chave, conteudo] : antigo.Membros()) {
        if (chave != nome.toStdString())
            novo.Definir(chave, conteudo);
    }
    if (!valor.isEmpty())
        novo.Definir(nome.toStdString(), valor.toStdString());
    leitura.close();
    GravarArquivo(Arquivo.toStdString(), novo.Json(), TAcessoArquivo::SoODono);
}

#include "app/externos/ArquivosServidor.h"

#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeHttp.h"
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QUrl>
#include <QUuid>

namespace {

void explicar(QString *motivo, const QString &texto)
{
    if (motivo)
        *motivo = texto;
}

// The parts of a folder and file name. False when one would lead out of the folder.
bool dividir(const QString &pasta, const QString &arquivo, QStringList &partes)
{
    partes = QString(pasta).replace('\\', '/').split('/', Qt::SkipEmptyParts);
    const bool nome_simples = !arquivo.isEmpty() && !arquivo.contains('/') && !arquivo.contains('\\');
    partes << arquivo;
    return nome_simples && !partes.contains("..") && !partes.contains(".");
}

QString caminho_local(const QString &pasta, const QString &arquivo)
{
    return QDir::cleanPath(QString(pasta).replace('\\', '/') + "/" + arquivo);
}

// ---- WebDAV ----

class TServidor_web {
public:
    TServidor_web(Tdm &dm, const TPath &path) : AoEsperar(dm.AoEsperar)
    {
        Modelo.Usuario = path.arquivos_usuario.toStdString();
        Modelo.Senha = dm.segredos.ler(TSegredos::Arquivos).toStdString();
        Modelo.PastaCertificados = dm.caminho("certificados").toStdString();
        Endereco = path.arquivos_endereco;
        while (Endereco.endsWith('/'))
            Endereco.chop(1);
    }

    QString Url(const QStringList &partes) const
    {
        QString url = Endereco;
        for (const QString &parte : partes)
            url += "/" + QString::fromLatin1(QUrl::toPercentEncoding(parte));
        return url;
    }

    // The status; 0 without an answer, with the reason in Motivo.
    int Pedir(const std::string &metodo, const QStringList &partes, const std::string &corpo = {},
              const TCabecalhosHttp &cabecalhos = {})
    {
        THttpPedido pedido = Modelo;
        pedido.Metodo = metodo;
        pedido.URL = Url(partes).toStdString();
        pedido.Cabecalhos = cabecalhos;
        pedido.Corpo = corpo;
        if (!corpo.empty())
            pedido.TipoConteudo = "application/octet-stream";
        try {
            Resposta = THttp::Enviar(pedido, AoEsperar);
        } catch (const EDFeException &erro) {
            Motivo = "O servidor de arquivos não respondeu: " + QString::fromUtf8(erro.what());
            return 0;
        }
        const int status = Resposta.Status;
        if (status == 401)
            Motivo = "O servidor de arquivos recusou o usuário \"" + q(Modelo.Usuario) +
                     "\" ou a senha dele. Confira os dois nas configurações.";
        else if (status == 403)
            Motivo = "O servidor de arquivos não permite a operação em " + Url(partes) + ".";
        else if (status == 507)
            Motivo = "Não há espaço no servidor de arquivos.";
        else
            Motivo = "O servidor de arquivos respondeu " + QString::number(status) + " para " + Url(partes) + ".";
        return status;
    }

    static bool Certo(int status) { return status >= 200 && status < 300; }

    bool Gravar(const QStringList &partes, const std::string &corpo)
    {
        QStringList provisorio = partes;
        provisorio.last() = "." + partes.last() + "." + QUuid::createUuid().toString(QUuid::Id128) + ".tmp";
        int status = Pedir("PUT", provisorio, corpo);
        if (status == 404 || status == 409) { // a folder is missing
            for (int n = 1; n < partes.size(); ++n)
                Pedir("MKCOL", partes.mid(0, n)); // 405: it is there
            status = Pedir("PUT", provisorio, corpo);
        }
        if (!Certo(status))
            return false;
        // A proxy or a full disk may have cut it.
        status = Pedir("GET", provisorio);
        if (!Certo(status) || Resposta.Corpo != corpo) {
            if (Certo(status))
                Motivo = "O servidor de arquivos guardou " + partes.last() + " com outro conteúdo.";
            const QString causa = Motivo;
            Pedir("DELETE", provisorio);
            Motivo = causa;
            return false;
        }
        if (Certo(Pedir("MOVE", provisorio, {}, {{"Destination", Url(partes).toStdString()}, {"Overwrite", "T"}})))
            return true;
        const QString causa = Motivo;
        Pedir("DELETE", provisorio);
        Motivo = causa;
        return false;
    }

    THttpResposta Resposta;
    QString Motivo;

private:
    std::function<void()> AoEsperar;
    THttpPedido Modelo;
    QString Endereco;
};

const QString NomeInvalido = QStringLiteral("Nome de arquivo inválido: ");

} // namespace

QString pasta_dados(Tdm &dm)
{
    const TPath path = dm.ler_path();
    const bool compartilhado = !path.arquivos_endereco.isEmpty() || !path.banco_servidor.isEmpty();
    if (compartilhado && (!path.dados.isEmpty() || !path.arquivos_endereco.isEmpty()))
        return path.dados;
    return dm.pasta();
}

QString pasta_nfse(Tdm &dm) { return pasta_dados(dm) + "/xml/nfse"; }

std::string ler_texto_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, TLeitura *leitura,
                               QString *motivo)
{
    const auto terminar = [&](TLeitura resultado, const QString &causa = {}) {
        if (leitura)
            *leitura = resultado;
        explicar(motivo, causa);
        return std::string();
    };
    QStringList partes;
    if (!dividir(pasta, arquivo, partes))
        return terminar(TLeitura::Falhou, NomeInvalido + arquivo);

    const TPath path = dm.ler_path();
    if (!path.arquivos_endereco.isEmpty()) {
        TServidor_web servidor(dm, path);
        const int status = servidor.Pedir("GET", partes);
        if (status != 200)
            return terminar(status == 404 ? TLeitura::Ausente : TLeitura::Falhou, servidor.Motivo);
        terminar(TLeitura::Lido);
        return std::move(servidor.Resposta.Corpo);
    }

    QFile local(caminho_local(pasta, arquivo));
    if (!local.exists())
        return terminar(TLeitura::Ausente, "O arquivo " + local.fileName() + " não existe.");
    if (!local.open(QIODevice::ReadOnly))
        return terminar(TLeitura::Falhou, "Não foi possível ler " + local.fileName() + ": " + local.errorString());
    const QByteArray bytes = local.readAll();
    if (local.error() != QFile::NoError)
        return terminar(TLeitura::Falhou, "Não foi possível ler " + local.fileName() + ": " + local.errorString());
    terminar(TLeitura::Lido);
    return bytes.toStdString();
}

bool gravar_texto_servidor(Tdm &dm, const std::string &texto, const QString &pasta, const QString &arquivo,
                           QString *motivo)
{
    QStringList partes;
    if (!dividir(pasta, arquivo, partes)) {
        explicar(motivo, NomeInvalido + arquivo);
        return false;
    }
    const TPath path = dm.ler_path();
    if (path.arquivos_endereco.isEmpty())
        return gravar_arquivo_texto(texto, caminho_local(pasta, arquivo), motivo);
    TServidor_web servidor(dm, path);
    if (servidor.Gravar(partes, texto))
        return true;
    explicar(motivo, servidor.Motivo);
    return false;
}

bool enviar_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, const QString &caminho,
                             QString *motivo)
{
    QFile local(caminho);
    if (!local.open(QIODevice::ReadOnly)) {
        explicar(motivo, "Não foi possível ler " + caminho + ": " + local.errorString());
        return false;
    }
    return gravar_texto_servidor(dm, local.readAll().toStdString(), pasta, arquivo, motivo);
}

bool baixar_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, QString *motivo)
{
    const std::string bytes = ler_texto_servidor(dm, pasta, arquivo, nullptr, motivo);
    QStringList partes;
    if (!dividir(pasta, arquivo, partes))
        return false;
    const QString destino = dm.caminho("temp/" + arquivo);
    QFile::remove(destino);
    return !bytes.empty() && gravar_arquivo_texto(bytes, destino, motivo);
}

bool excluir_arquivo_servidor(Tdm &dm, const QString &pasta, const QString &arquivo, QString *motivo)
{
    QStringList partes;
    if (!dividir(pasta, arquivo, partes)) {
        explicar(motivo, NomeInvalido + arquivo);
        return false;
    }
    const TPath path = dm.ler_path();
    if (!path.arquivos_endereco.isEmpty()) {
        TServidor_web servidor(dm, path);
        const int status = servidor.Pedir("DELETE", partes);
        if (TServidor_web::Certo(status) || status == 404)
            return true;
        explicar(motivo, servidor.Motivo);
        return false;
    }
    QFile local(caminho_local(pasta, arquivo));
    if (!local.exists() || local.remove())
        return true;
    explicar(motivo, "Não foi possível excluir " + local.fileName() + ": " + local.errorString());
    return false;
}

bool servidor_disponivel(Tdm &dm, QString *motivo)
{
    const TPath path = dm.ler_path();
    const QString pasta = pasta_dados(dm);
    if (path.arquivos_endereco.isEmpty()) {
        const QFileInfo info(pasta);
        if (info.isDir() && info.isWritable())
            return true;
        explicar(motivo, "A pasta de dados " + pasta + " não existe ou não permite gravação.");
        return false;
    }
    TServidor_web servidor(dm, path);
    const QStringList partes = QString(pasta).replace('\\', '/').split('/', Qt::SkipEmptyParts);
    const int status = servidor.Pedir("PROPFIND", partes, {}, {{"Depth", "0"}});
    if (TServidor_web::Certo(status))
        return true;
    explicar(motivo, status == 404 ? "A pasta de dados " + servidor.Url(partes) + " não existe no servidor de arquivos."
                     : status == 405 || status == 501
                         ? "O servidor de arquivos em " + path.arquivos_endereco + " não aceita WebDAV."
                         : servidor.Motivo);
    return false;
}

void criar_pasta_das_notas(Tdm &dm)
{
    if (dm.ler_path().arquivos_endereco.isEmpty())
        QDir().mkpath(caminho_local(pasta_dados(dm), "xml/nfse"));
}

bool gravar_arquivo_texto(const std::string &texto, const QString &caminho, QString *motivo)
{
    try {
        GravarArquivo(caminho.toStdString(), texto);
        return true;
    } catch (const EDFeException &erro) {
        explicar(motivo, QString::fromUtf8(erro.what()));
        return false;
    }
}

QStringList listar_arquivos(const QString &mascara)
{
    const QFileInfo info(QString(mascara).replace('\\', '/'));
    return info.dir().entryList({info.fileName()}, QDir::Files | QDir::Hidden, QDir::Name);
}

#include "app/externos/Email.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "dfe/DFeCertificado.h"
#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QSysInfo>
#include <QUrl>
#include <QUuid>
#include <curl/curl.h>
#include <future>
#include <openssl/ssl.h>

namespace {

// A line break in a header would start another one, chosen by whoever wrote the value.
QString sem_quebras(const QString &texto)
{
    QString limpo;
    for (const QChar c : texto)
        limpo += c.unicode() < 32 || c.unicode() == 127 ? QChar(' ') : c;
    return limpo.simplified();
}

bool so_ascii(const QString &texto)
{
    return std::all_of(texto.begin(), texto.end(), [](QChar c) { return c.unicode() < 127; });
}

// Encoded words, each short enough for a line and made of whole characters.
QByteArray codificar_cabecalho(const QString &valor)
{
    const QString texto = sem_quebras(valor);
    if (so_ascii(texto) && !texto.contains("=?"))
        return texto.toLatin1();
    QByteArray saida, parte;
    const auto fechar = [&] {
        if (!parte.isEmpty())
            saida += (saida.isEmpty() ? "" : "\r\n ") + QByteArray("=?UTF-8?B?") + parte.toBase64() + "?=";
        parte.clear();
    };
    for (const uint letra : texto.toUcs4()) {
        const char32_t c = letra;
        const QByteArray bytes = QString::fromUcs4(&c, 1).toUtf8();
        if (parte.size() + bytes.size() > 42)
            fechar();
        parte += bytes;
    }
    fechar();
    return saida;
}

QByteArray caixa(const QString &nome, const QString &endereco)
{
    const QString limpo = sem_quebras(nome);
    if (limpo.isEmpty())
        return "<" + endereco.toUtf8() + ">";
    const QByteArray codificado = so_ascii(limpo)
                                      ? "\"" + QString(limpo).replace('\\', ' ').replace('"', '\'').toLatin1() + "\""
                                      : codificar_cabecalho(limpo);
    return codificado + " <" + endereco.toUtf8() + ">";
}

QByteArray linhas_base64(const QByteArray &bytes)
{
    const QByteArray base64 = bytes.toBase64();
    QByteArray saida;
    saida.reserve(base64.size() + base64.size() / 38 + 2);
    for (qsizetype i = 0; i < base64.size(); i += 76)
        saida += base64.mid(i, 76) + "\r\n";
    return saida;
}

QByteArray tipo_do_arquivo(const QString &nome)
{
    const QString extensao = QFileInfo(nome).suffix().toLower();
    return extensao == "pdf"                         ? "application/pdf"
           : extensao == "xml"                       ? "application/xml"
           : extensao == "zip"                       ? "application/zip"
           : extensao == "jpg" || extensao == "jpeg" ? "image/jpeg"
                                                     : "application/octet-stream";
}

// "a@b.com; c@d.com": every address, or none when one of them is no address.
QStringList separar_enderecos(const QString &texto)
{
    static const QRegularExpression divisor("[;,\\s]+"),
        endereco("^[^\\s@<>\"(),;:\\\\\\x00-\\x1f]+@[^\\s@<>\"(),;:\\\\]+$");
    QStringList enderecos;
    for (const QString &parte : texto.split(divisor, Qt::SkipEmptyParts)) {
        if (!endereco.match(parte).hasMatch())
            return {};
        enderecos << parte;
    }
    return enderecos;
}

struct TEnvio_email {
    QByteArray Mensagem;
    qsizetype Posicao = 0;
    std::string PastaCertificados;
};

size_t fornecer(char *destino, size_t tamanho, size_t n, void *dados)
{
    auto *envio = static_cast<TEnvio_email *>(dados);
    const auto parte = std::min<qsizetype>(qsizetype(tamanho * n), envio->Mensagem.size() - envio->Posicao);
    std::copy_n(envio->Mensagem.constData() + envio->Posicao, parte, destino);
    envio->Posicao += parte;
    return size_t(parte);
}

CURLcode confiar(CURL *, void *ctx, void *dados)
{
    std::vector<std::string> ilegiveis;
    ConfiarNaPasta(SSL_CTX_get_cert_store(static_cast<SSL_CTX *>(ctx)),
                   static_cast<TEnvio_email *>(dados)->PastaCertificados, ilegiveis);
    return CURLE_OK;
}

size_t descartar(char *, size_t tamanho, size_t n, void *) { return tamanho * n; }

QString explicar(CURLcode codigo, long resposta, const char *detalhe, const TConfig_nf &config)
{
    const QString servidor = config.smtp_servidor + ":" + QString::number(config.smtp_porta);
    switch (codigo) {
    case CURLE_LOGIN_DENIED:
        return "O servidor de e-mail " + servidor + " recusou o usuário \"" + config.smtp_usuario +
               "\" ou a senha dele. Confira os dois nas configurações.";
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
        return "Não foi possível conectar ao servidor de e-mail " + servidor + ". Confira endereço, porta e rede.";
    case CURLE_OPERATION_TIMEDOUT:
        return "O servidor de e-mail " + servidor + " não respondeu a tempo.";
    case CURLE_USE_SSL_FAILED:
        return "O servidor de e-mail " + servidor + " não oferece conexão segura nesta porta.";
    case CURLE_PEER_FAILED_VERIFICATION:
        return "O certificado do servidor de e-mail " + servidor + " não é de confiança (" +
               QString::fromUtf8(detalhe) + ").";
    default:
        return "O servidor de e-mail " + servidor + " não aceitou a mensagem" +
               (resposta > 0 ? " (resposta " + QString::number(resposta) + ")" : QString()) + ": " +
               QString::fromUtf8(*detalhe ? detalhe : curl_easy_strerror(codigo));
    }
}

struct TCarta {
    QString NomeRemetente, Remetente;
    QStringList Para, Copia;
    QString Assunto;
    QStringList Linhas, Anexos;
};

QByteArray lista_de_enderecos(const QStringList &lista)
{
    QByteArray texto;
    for (const QString &endereco : lista)
        texto += (texto.isEmpty() ? "<" : ",\r\n <") + endereco.toUtf8() + ">";
    return texto;
}

QByteArray cabecalho_do_anexo(const QString &nome)
{
    QString simples;
    for (const QChar c : nome)
        simples += c.unicode() > 126 || c == '"' || c == '\\' ? QChar('_') : c;
    QByteArray m = "Content-Type: " + tipo_do_arquivo(nome) +
                   "\r\nContent-Transfer-Encoding: base64\r\nContent-Disposition: attachment; filename=\"" +
                   simples.toLatin1() + "\"";
    if (simples != nome)
        m += ";\r\n filename*=UTF-8''" + QUrl::toPercentEncoding(nome);
    return m + "\r\n\r\n";
}

// Headers, text and attachments as they go to the server. Returns what failed; empty when nothing did.
QString escrever_mensagem(const TCarta &carta, QByteArray &m)
{
    const QByteArray limite = "nfse-" + QUuid::createUuid().toString(QUuid::Id128).toLatin1();
    m += "Date: " + QDateTime::currentDateTime().toString(Qt::RFC2822Date).toLatin1() + "\r\n";
    m += "From: " + caixa(carta.NomeRemetente, carta.Remetente) + "\r\n";
    m += "To: " + lista_de_enderecos(carta.Para) + "\r\n";
    if (!carta.Copia.isEmpty())
        m += "Cc: " + lista_de_enderecos(carta.Copia) + "\r\n";
    m += "Subject: " + codificar_cabecalho(carta.Assunto) + "\r\n";
    m += "Message-ID: <" + QUuid::createUuid().toString(QUuid::Id128).toLatin1() + "@" +
         carta.Remetente.section('@', 1).toUtf8() + ">\r\n";
    m += "MIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary=\"" + limite + "\"\r\n\r\n";

    QStringList html;
    for (const QString &linha : carta.Linhas)
        html << linha.toHtmlEscaped();
    m += "--" + limite + "\r\nContent-Type: text/html; charset=utf-8\r\nContent-Transfer-Encoding: base64\r\n\r\n";
    m += linhas_base64(("<!DOCTYPE html><html><body><p>" + html.join("<br>\n") + "</p></body></html>").toUtf8());
    for (const QString &anexo : carta.Anexos) {
        QFile arquivo(anexo);
        if (!arquivo.open(QIODevice::ReadOnly))
            return "Não foi possível anexar " + anexo + ": " + arquivo.errorString();
        m += "--" + limite + "\r\n" + cabecalho_do_anexo(sem_quebras(QFileInfo(anexo).fileName())) +
             linhas_base64(arquivo.readAll());
    }
    m += "--" + limite + "--\r\n";
    return {};
}

// Hands the message to the configured server. Returns what failed; empty when it was accepted.
QString entregar(Tdm &dm, const TConfig_nf &config, const QString &senha, const TCarta &carta, TEnvio_email &envio)
{
    static const CURLcode iniciado = curl_global_init(CURL_GLOBAL_DEFAULT);
    CURL *curl = iniciado == CURLE_OK ? curl_easy_init() : nullptr;
    if (!curl)
        return "Não foi possível iniciar o envio de e-mail.";
    envio.PastaCertificados = dm.caminho("certificados").toStdString();
    const std::string url = (config.smtp_seguranca == 1 ? "smtps://" : "smtp://") + config.smtp_servidor.toStdString() +
                            ":" + std::to_string(config.smtp_porta) + "/" +
                            QUrl::toPercentEncoding(QSysInfo::machineHostName()).toStdString();
    char detalhe[CURL_ERROR_SIZE] = "";
    curl_slist *destinos = nullptr;
    for (const QString &endereco : carta.Para + carta.Copia)
        destinos = curl_slist_append(destinos, ("<" + endereco + ">").toUtf8().constData());
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "smtp,smtps");
    // Where security is chosen, a server without it gets neither password nor message.
    curl_easy_setopt(curl, CURLOPT_USE_SSL, long(config.smtp_seguranca == 2 ? CURLUSESSL_NONE : CURLUSESSL_ALL));
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, confiar);
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, &envio);
    const std::string usuario = config.smtp_usuario.toStdString(), palavra = senha.toStdString();
    if (!usuario.empty()) {
        curl_easy_setopt(curl, CURLOPT_USERNAME, usuario.c_str());
        curl_easy_setopt(curl, CURLOPT_PASSWORD, palavra.c_str());
    }
    curl_easy_setopt(curl, CURLOPT_MAIL_FROM, ("<" + carta.Remetente + ">").toUtf8().constData());
    curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, destinos);
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_READFUNCTION, fornecer);
    curl_easy_setopt(curl, CURLOPT_READDATA, &envio);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, descartar);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, 20L);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, 180L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, detalhe);
    std::future<CURLcode> envio_curl = std::async(std::launch::async, [curl] { return curl_easy_perform(curl); });
    while (envio_curl.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready) {
        if (dm.AoEsperar)
            dm.AoEsperar();
    }
    const CURLcode codigo = envio_curl.get();
    long resposta = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &resposta);
    curl_slist_free_all(destinos);
    curl_easy_cleanup(curl);
    return codigo == CURLE_OK ? QString() : explicar(codigo, resposta, detalhe, config);
}

} // namespace

bool enviar_email(Tdm &dm, const QString &assunto, const QString &destinatario, const QStringList &anexos,
                  const QStringList &linhas, QString *motivo)
{
    const auto falhar = [&](const QString &texto) {
        if (motivo)
            *motivo = texto;
        return false;
    };
    TConfig_nf config;
    TSistema sistema;
    QString senha;
    try {
        config = ler_confignf(dm.banco());
        sistema = ler_sistema(dm.banco());
        senha = dm.segredos.ler(TSegredos::Email);
    } catch (const EBancoDados &erro) {
        return falhar(erro.what());
    }
    if (config.smtp_servidor.isEmpty())
        return falhar("Falta o servidor de e-mail nas configurações.");
    const QStringList remetente = separar_enderecos(!config.smtp_remetente.isEmpty() ? config.smtp_remetente
                                                    : !sistema.email.isEmpty()       ? sistema.email
                                                                                     : config.smtp_usuario);
    if (remetente.size() != 1)
        return falhar("Falta um endereço de e-mail válido da empresa nas configurações.");
    const QStringList para = separar_enderecos(destinatario), copia = separar_enderecos(config.smtp_copia);
    if (para.isEmpty())
        return falhar("O endereço de e-mail \"" + sem_quebras(destinatario) + "\" não é válido.");
    if (copia.isEmpty() && !config.smtp_copia.trimmed().isEmpty())
        return falhar("O endereço de cópia nas configurações não é válido.");

    const TCarta carta = {sistema.fantasia.isEmpty() ? sistema.razao : sistema.fantasia,
                          remetente[0],
                          para,
                          copia,
                          assunto,
                          linhas,
                          anexos};
    TEnvio_email envio;
    QString falha = escrever_mensagem(carta, envio.Mensagem);
    if (falha.isEmpty())
        falha = entregar(dm, config, senha, carta, envio);
    return falha.isEmpty() || falhar(falha);
}

#include "app/externos/Imagens.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/geral/Textos.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeHttp.h"
#include <QBuffer>
#include <QDateTime>
#include <QFile>
#include <QPainter>
#include <QSysInfo>

#ifndef _WIN32
#include <cerrno>
#include <netdb.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#endif

void gravar_jpeg(const QImage &foto, const QString &caminho)
{
    QBuffer jpeg;
    if (!foto.save(&jpeg, "JPEG", 90))
        throw EDFeException(("Não foi possível gravar " + caminho + ".").toStdString());
    GravarArquivo(caminho.toStdString(), jpeg.data().toStdString());
}

void carimbar_foto(Tdm &dm, const QString &caminho)
{
    QImage foto(caminho);
    if (foto.isNull())
        return;
    TSistema s;
    try {
        s = ler_sistema(dm.banco());
    } catch (const EBancoDados &) {
        return; // an unstamped photo is better than none
    }
    const QDateTime agora = QDateTime::currentDateTime();
    const QStringList linhas = {
        "Imagem adquirida em " + data_para_texto(agora.date()) + " T " + agora.toString("HH:mm:ss") + " por " +
            QSysInfo::machineHostName() + " em " + s.endereco + ", " + s.nro + " " + s.complemento,
        s.cidade + "/" + s.uf + " " + s.bairro,
        "De propriedade de :" + s.cnpj + " " + s.fantasia + " - " + s.razao,
    };
    foto = foto.convertToFormat(QImage::Format_RGB32);
    QPainter pintor(&foto);
    QFont fonte = pintor.font();
    fonte.setPixelSize(11); // 8 points on a screen
    pintor.setFont(fonte);
    pintor.setPen(Qt::red);
    for (int i = 0; i < linhas.size(); ++i)
        pintor.drawText(0, 5 + 10 * i + pintor.fontMetrics().ascent(), linhas[i]);
    pintor.end();
    try {
        gravar_jpeg(foto, caminho);
    } catch (const EDFeException &) {
        // The photo stays as it was.
    }
}

QImage baixar_imagem_jpeg(Tdm &dm, const QString &url)
{
    const QString destino = dm.caminho("imagem.tmp");
    QFile::remove(destino);
    THttpPedido pedido;
    pedido.URL = url.toStdString();
    pedido.TimeOut = 3000;
    pedido.PastaCertificados = dm.caminho("certificados").toStdString();
    try {
        const THttpResposta resposta = THttp::Enviar(pedido);
        const QByteArray bytes = QByteArray::fromStdString(resposta.Corpo);
        QImage imagem;
        if (resposta.Status != 200 || !imagem.loadFromData(bytes, "JPEG"))
            return {};
        GravarArquivo(destino.toStdString(), resposta.Corpo);
        return imagem;
    } catch (const EDFeException &) {
        return {};
    }
}

#ifdef _WIN32
bool pingar(const QString &, int) { return true; } // the fetch of the picture then tells
#else

namespace {

struct TSoquete {
    int Numero;
    ~TSoquete()
    {
        if (Numero >= 0)
            close(Numero);
    }
};

bool esperar(int soquete, short evento, int ms)
{
    pollfd espera{soquete, evento, 0};
    return poll(&espera, 1, ms) == 1;
}

} // namespace

bool pingar(const QString &host, int espera_ms)
{
    addrinfo procura{}, *achado = nullptr;
    procura.ai_family = AF_INET;
    procura.ai_socktype = SOCK_STREAM;
    if (host.isEmpty() || getaddrinfo(host.toUtf8().constData(), "80", &procura, &achado) != 0)
        return false;
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> endereco(achado, freeaddrinfo);

    // Most systems let every user send an echo request this way.
    const TSoquete icmp{socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, IPPROTO_ICMP)};
    if (icmp.Numero >= 0) {
        icmphdr pedido{};
        pedido.type = ICMP_ECHO;
        return sendto(icmp.Numero, &pedido, sizeof pedido, 0, endereco->ai_addr, endereco->ai_addrlen) > 0 &&
               esperar(icmp.Numero, POLLIN, espera_ms);
    }
    // Elsewhere a connection tells the same: also a refused one is an answer.
    const TSoquete tcp{socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)};
    if (connect(tcp.Numero, endereco->ai_addr, endereco->ai_addrlen) == 0 || errno == ECONNREFUSED)
        return true;
    if (errno != EINPROGRESS || !esperar(tcp.Numero, POLLOUT, espera_ms))
        return false;
    int erro = 0;
    socklen_t tamanho = sizeof erro;
    getsockopt(tcp.Numero, SOL_SOCKET, SO_ERROR, &erro, &tamanho);
    return erro == 0 || erro == ECONNREFUSED;
}
#endif

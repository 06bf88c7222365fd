#include "app/screens/imagens/Imagens.Janela.h"

#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/Imagens.h"
#include "app/screens/comum/Arquivos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"

#include <QFile>
#include <QGridLayout>
#include <QImageReader>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QTimer>
#include <QUrl>
#include <stdexcept>

using namespace std::chrono_literals;

// ---------------------------------------------------------------- pictures

TQuadro::TQuadro(const QString &nome, const QString &vazio, bool esticada) : Vazio(vazio), Esticada(esticada)
{
    setObjectName(nome);
    setMinimumSize(160, 120);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void TQuadro::mostrar(const QImage &imagem)
{
    Imagem = imagem;
    update();
}

void TQuadro::paintEvent(QPaintEvent *)
{
    QPainter pintor(this);
    pintor.fillRect(rect(), QColor(0xe6, 0xea, 0xf0));
    if (Imagem.isNull()) {
        pintor.setPen(palette().color(QPalette::PlaceholderText));
        pintor.drawText(rect().adjusted(8, 8, -8, -8), Qt::AlignCenter | Qt::TextWordWrap, Vazio);
        return;
    }
    QRect lugar = rect();
    if (!Esticada) {
        lugar.setSize(Imagem.size().scaled(size(), Qt::KeepAspectRatio));
        lugar.moveCenter(rect().center());
    }
    pintor.setRenderHint(QPainter::SmoothPixmapTransform);
    pintor.drawImage(lugar, Imagem);
}

QImage ler_imagem_cliente(Tdm &dm, const QString &arquivo, QString *motivo)
{
    if (!baixar_arquivo_servidor(dm, pasta_dados(dm) + "/imagens", arquivo, motivo))
        return {};
    const QString local = dm.caminho("temp/" + arquivo);
    const QImage imagem(local);
    QFile::remove(local);
    if (imagem.isNull() && motivo)
        *motivo = "O arquivo " + arquivo + " não é uma imagem.";
    return imagem;
}

// ---------------------------------------------------------------- description

Tfrmedtfoto::Tfrmedtfoto(const TCliente_imagem &registro, QWidget *pai)
    : TJanela("Visualização e edição de foto", pai), Registro(registro)
{
    setObjectName("frmedtfoto");
    resize(720, 560);
    foto = new TQuadro("foto", "Sem imagem");
    edtdescricao = new TEdit("edtdescricao", TLetras::Maiusculas, 60);
    edtdescricao->AoEntrar = [this] { btsalvarClick(); };
    auto *grade = new QGridLayout(this);
    grade->addWidget(new QLabel("Visualização e informação da imagem"), 0, 0, 1, 2);
    grade->addWidget(foto, 1, 0, 1, 2);
    rotular(grade, 1, 0, "Descrição", edtdescricao, 2);
    grade->setRowStretch(1, 1);
    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(botao("btsalvar", "ENTER - Salvar", {}, [this] { btsalvarClick(); }));
    botoes->addWidget(botao("btcancelar", "ESC - Cancelar", {}, [this] { reject(); }));
    grade->addLayout(botoes, 4, 0, 1, 2);
}

void Tfrmedtfoto::ao_abrir()
{
    edtdescricao->setText(Registro.descricao);
    edtdescricao->setFocus();
    edtdescricao->selectAll();
    if (!Registro.arquivo.isEmpty())
        foto->mostrar(ler_imagem_cliente(dm(), Registro.arquivo));
}

void Tfrmedtfoto::btsalvarClick()
{
    Registro.descricao = edtdescricao->text().trimmed();
    gravar_imagem(dm().banco(), Registro);
    accept();
}

// ---------------------------------------------------------------- viewer

Tfrmimagem::Tfrmimagem(const QString &titulo, const QImage &imagem, QWidget *pai) : TJanela(titulo, pai)
{
    setObjectName("frmimagem");
    foto = new TQuadro("foto", "Sem imagem", true);
    foto->mostrar(imagem);
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(0, 0, 0, 0);
    caixa->addWidget(foto);
    // Its own proportions, as large as a small screen allows.
    resize(imagem.size().scaled(960, 640, Qt::KeepAspectRatio));
}

// ---------------------------------------------------------------- capture

namespace {

QString rascunho_foto() { return dm().caminho("foto_1.jpg"); }

} // namespace

QString Tfrmcaptura::arquivo_foto() { return dm().caminho("foto.jpg"); }

Tfrmcaptura::Tfrmcaptura(QWidget *pai, TOperador &operador)
    : TJanela("Captura imagem da WEB CAM", pai), Operador(operador)
{
    setObjectName("frmcaptura");
    resize(900, 480);
    camera_titulo = new QLabel;
    camera_titulo->setObjectName("camera_titulo");
    camera_titulo->setAlignment(Qt::AlignCenter);
    mostrar_estado("Captura de imagem", "#e6eaf0", "#1f2937");
    foto_camera = new TQuadro("foto_camera", "Sem imagem da câmera", true);
    foto = new TQuadro("foto", "Nenhuma imagem capturada", true);

    auto *grade = new QGridLayout(this);
    grade->addWidget(camera_titulo, 0, 0, 1, 2);
    grade->addWidget(new QLabel("Imagem da WEB CAM"), 1, 0);
    grade->addWidget(new QLabel("Imagem capturada"), 1, 1);
    grade->addWidget(foto_camera, 2, 0);
    grade->addWidget(foto, 2, 1);
    grade->setRowStretch(2, 1);
    auto *botoes = new QHBoxLayout;
    btcapturar = botao("btcapturar", "F2 - Capturar", Qt::Key_F2, [this] { btcapturarClick(); });
    botoes->addWidget(btcapturar);
    btcarregar = botao("btcarregar", "F3 - Carregar do arquivo", Qt::Key_F3, [this] { btcarregarClick(); });
    botoes->addWidget(btcarregar);
    botoes->addStretch();
    botoes->addWidget(botao("btok", "&Ok", {}, [this] { btokClick(); }));
    botoes->addWidget(botao("btcancelar", "ESC - Cancelar", {}, [this] { reject(); }));
    grade->addLayout(botoes, 3, 0, 1, 2);
    btcapturar->setFocus();

    Relogio = new QTimer(this);
    Relogio->setInterval(300);
    connect(Relogio, &QTimer::timeout, this, [this] { proteger([this] { ler_camera(); }); });
}

void Tfrmcaptura::ao_abrir()
{
    // What an earlier capture left is not this one's photo.
    QFile::remove(arquivo_foto());
    QFile::remove(rascunho_foto());
    Endereco = dm().ler_path().CAMERA_Host_IP.trimmed();
    Relogio->start();
}

void Tfrmcaptura::mostrar_estado(const QString &texto, const QString &fundo, const QString &letras)
{
    camera_titulo->setText(texto);
    camera_titulo->setStyleSheet("background: " + fundo + "; color: " + letras +
                                 "; padding: 6px; border-radius: 4px; font-weight: bold;");
}

void Tfrmcaptura::ler_camera()
{
    if (Quadro.valid()) {
        if (Quadro.wait_for(0s) != std::future_status::ready)
            return;
        const QImage imagem = Quadro.get();
        camera_ativa = !imagem.isNull();
        if (camera_ativa)
            mostrar_estado("CAPTURA DE IMAGEM - LENDO", "#fffbe6", "#166534");
        else
            mostrar_estado("CÂMERA NÃO ACESSÍVEL", "#b91c1c", "#fde047");
        if (camera_ativa || !capturou) // without a camera the picture of the file stays
            foto_camera->mostrar(imagem);
    }
    const QString endereco = Endereco;
    Quadro = std::async(std::launch::async, [endereco, &modulo = dm()] {
        const QString host = QUrl(endereco.contains("://") ? endereco : "http://" + endereco).host();
        return pingar(host, 500) ? baixar_imagem_jpeg(modulo, endereco) : QImage();
    });
}

void Tfrmcaptura::btcapturarClick()
{
    if (!camera_ativa) {
        Operador.bip();
        Operador.alerta("Imagem não disponivel para captura. Câmera não conectada !");
        return;
    }
    capturou = false;
    foto->mostrar(foto_camera->imagem());
}

void Tfrmcaptura::btcarregarClick()
{
    const QString arquivo = escolher_imagem({}, "Imagens|*.jpg;*.jpeg;*.bmp|Bitmaps (*.bmp)|*.bmp|JPEG (*.jpg)|*.jpg");
    if (arquivo.isEmpty())
        return;
    QImageReader leitor(arquivo);
    leitor.setAutoTransform(true); // photos of telephones lie on their side
    leitor.setDecideFormatFromContent(true);
    const QImage imagem = leitor.read();
    if (imagem.isNull()) {
        Operador.bip();
        Operador.alerta("A imagem não pode ser carregada !");
        return;
    }
    foto_camera->mostrar(imagem);
    foto->mostrar(imagem);
    capturou = true;
}

void Tfrmcaptura::btokClick()
{
    if (foto->imagem().isNull()) {
        if (!camera_ativa) {
            Operador.bip();
            Operador.alerta("Camera não conectada e imagem não capturada !");
            return;
        }
        btcapturarClick();
    }
    const QString rascunho = rascunho_foto();
    gravar_jpeg(foto->imagem(), rascunho);
    carimbar_foto(dm(), rascunho);
    if (!QFile::rename(rascunho, arquivo_foto()))
        throw std::runtime_error(("Não foi possível gravar " + arquivo_foto() + ".").toStdString());
    accept();
}

void Tfrmcaptura::keyPressEvent(QKeyEvent *evento)
{
    // ENTER takes the photo, whichever button has the focus, and Alt+O keeps it.
    const bool enter = evento->key() == Qt::Key_Return || evento->key() == Qt::Key_Enter;
    if (enter && !btcarregar->hasFocus())
        btcapturarClick();
    else
        TJanela::keyPressEvent(evento);
}

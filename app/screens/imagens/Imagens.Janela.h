#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

#include <QImage>
#include <future>

class QLabel;
class QTimer;
class TEdit;
class Tdm;

// A picture as large as its place allows.
class TQuadro : public QWidget {
public:
    TQuadro(const QString &nome, const QString &vazio, bool esticada = false);
    void mostrar(const QImage &imagem); // an empty one shows the text instead
    const QImage &imagem() const { return Imagem; }
    QSize sizeHint() const override { return {320, 240}; }

protected:
    void paintEvent(QPaintEvent *evento) override;

private:
    QImage Imagem;
    QString Vazio;
    bool Esticada;
};

// A picture of the customers' register; empty, with the reason, when it cannot be read.
QImage ler_imagem_cliente(Tdm &dm, const QString &arquivo, QString *motivo = nullptr);

// The description of a customer's picture.
class Tfrmedtfoto : public TJanela {
public:
    explicit Tfrmedtfoto(const TCliente_imagem &registro, QWidget *pai = nullptr);
    TQuadro *foto;
    TEdit *edtdescricao;
    void btsalvarClick();

protected:
    void ao_abrir() override;

private:
    TCliente_imagem Registro;
};

class Tfrmimagem : public TJanela {
public:
    Tfrmimagem(const QString &titulo, const QImage &imagem, QWidget *pai = nullptr);
    TQuadro *foto;
};

// Takes a photo from the network camera of this workstation, or from a file.
class Tfrmcaptura : public TJanela {
public:
    explicit Tfrmcaptura(QWidget *pai = nullptr, TOperador &operador = operador_tela());

    TQuadro *foto_camera, *foto;
    QLabel *camera_titulo;
    QPushButton *btcapturar, *btcarregar;
    bool capturou = false;     // a picture was loaded from a file
    bool camera_ativa = false; // the camera answers

    void btcapturarClick();
    void btcarregarClick();
    void btokClick(); // leaves the photo, stamped, as arquivo_foto

    static QString arquivo_foto(); // "foto.jpg" of the data folder; none when the capture was left otherwise

protected:
    void ao_abrir() override;
    void keyPressEvent(QKeyEvent *evento) override;

private:
    void ler_camera();
    void mostrar_estado(const QString &texto, const QString &fundo, const QString &letras);

    TOperador &Operador;
    QTimer *Relogio;
    QString Endereco;
    std::future<QImage> Quadro; // fetched aside: a slow camera does not hold the window
};

#pragma once

#include <QImage>
#include <QString>

class Tdm;

void gravar_jpeg(const QImage &foto, const QString &caminho); // raises when it cannot be written
// Stamps date, place and owner on a JPEG photo. A missing file is left alone.
void carimbar_foto(Tdm &dm, const QString &caminho);
// Fetches a picture into the data folder's "imagem.tmp" and loads it; an empty picture when that fails. The camera's
// window does so in a thread of its own.
QImage baixar_imagem_jpeg(Tdm &dm, const QString &url);
// Whether the host answers within the time.
bool pingar(const QString &host, int espera_ms);

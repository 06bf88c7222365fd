#include "app/geral/Zip.h"

#include <QFile>
#include <stdexcept>
#include <zip.h>

TZip::TZip(const QString &arquivo) : Arquivo(arquivo)
{
    int codigo = 0;
    Aberto = zip_open(QFile::encodeName(arquivo).constData(), ZIP_CREATE | ZIP_TRUNCATE, &codigo);
    if (!Aberto) {
        zip_error_t erro;
        zip_error_init_with_code(&erro, codigo);
        const QString motivo = QString::fromUtf8(zip_error_strerror(&erro));
        zip_error_fini(&erro);
        Falhar(motivo);
    }
}

TZip::~TZip()
{
    if (Aberto)
        zip_discard(Aberto);
}

void TZip::Falhar(const QString &motivo)
{
    throw std::runtime_error(("O arquivo " + Arquivo + " não pôde ser gravado: " + motivo).toStdString());
}

void TZip::Adicionar(const QString &nome, zip_source *fonte)
{
    if (fonte && zip_file_add(Aberto, nome.toUtf8().constData(), fonte, ZIP_FL_ENC_UTF_8) >= 0)
        return;
    const QString motivo = nome + ": " + zip_strerror(Aberto);
    if (fonte)
        zip_source_free(fonte);
    Falhar(motivo);
}

void TZip::AdicionarArquivo(const QString &nome, const QString &caminho)
{
    Adicionar(nome, zip_source_file(Aberto, QFile::encodeName(caminho).constData(), 0, -1));
}

void TZip::AdicionarTexto(const QString &nome, const std::string &texto)
{
    // The copy is freed by the library.
    void *copia = malloc(texto.size() + 1);
    if (!copia)
        throw std::bad_alloc();
    memcpy(copia, texto.data(), texto.size());
    Adicionar(nome, zip_source_buffer(Aberto, copia, texto.size(), 1));
}

void TZip::Fechar(const std::function<void(double)> &aoAvancar)
{
    std::function<void(double)> avancar = aoAvancar;
    if (avancar)
        zip_register_progress_callback_with_state(
            Aberto, 0.01,
            [](zip_t *, double feito, void *estado) { (*static_cast<std::function<void(double)> *>(estado))(feito); },
            nullptr, &avancar);
    if (zip_close(Aberto) != 0)
        Falhar(QString::fromUtf8(zip_strerror(Aberto)));
    Aberto = nullptr;
}

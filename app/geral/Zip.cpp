#include "app/geral/Zip.h"

#include "dfe/DFeArquivos.h"

#include <stdexcept>
#include <zip.h>

TZip::TZip(const QString &arquivo)
    : Arquivo(arquivo), Memoria(zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free)
{
    Aberto = Memoria ? zip_open_from_source(Memoria.get(), ZIP_TRUNCATE, nullptr) : nullptr;
    if (!Aberto)
        throw std::bad_alloc();
    zip_source_keep(Memoria.get()); // it is read after the archive is closed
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

void TZip::AdicionarTexto(const QString &nome, std::string texto)
{
    const std::string &guardado = Textos.emplace_back(std::move(texto));
    zip_source *fonte = zip_source_buffer(Aberto, guardado.data(), guardado.size(), 0);
    if (fonte && zip_file_add(Aberto, nome.toUtf8().constData(), fonte, ZIP_FL_ENC_UTF_8) >= 0)
        return;
    const QString motivo = nome + ": " + zip_strerror(Aberto);
    if (fonte)
        zip_source_free(fonte);
    Falhar(motivo);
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

    zip_stat_t medida;
    if (zip_source_stat(Memoria.get(), &medida) != 0 || zip_source_open(Memoria.get()) != 0)
        Falhar(QString::fromUtf8(zip_error_strerror(zip_source_error(Memoria.get()))));
    std::string bytes(medida.size, '\0');
    if (zip_source_read(Memoria.get(), bytes.data(), medida.size) != zip_int64_t(medida.size))
        Falhar(QString::fromUtf8(zip_error_strerror(zip_source_error(Memoria.get()))));
    GravarArquivo(Arquivo.toStdString(), bytes);
}

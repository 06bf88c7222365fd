#pragma once

#include <QString>
#include <functional>
#include <memory>

struct zip;
struct zip_source;

// Writes a zip file. It appears under its name only when it is complete: until then, and after any failure, an older
// file of that name stays as it was.
class TZip {
public:
    explicit TZip(const QString &arquivo);
    ~TZip(); // without Fechar: nothing is written
    TZip(const TZip &) = delete;
    TZip &operator=(const TZip &) = delete;

    // Files are read by Fechar: they must stay until then.
    void AdicionarArquivo(const QString &nome, const QString &caminho);
    void AdicionarTexto(const QString &nome, const std::string &texto);
    // aoAvancar gets what is done, from 0 to 1.
    void Fechar(const std::function<void(double)> &aoAvancar = {});

private:
    void Adicionar(const QString &nome, zip_source *fonte);
    [[noreturn]] void Falhar(const QString &motivo);

    QString Arquivo;
    std::unique_ptr<zip_source, void (*)(zip_source *)> Memoria; // where the archive is put together
    zip *Aberto = nullptr;
};

#pragma once

#include <QString>
#include <deque>
#include <functional>
#include <memory>
#include <string>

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

    void AdicionarTexto(const QString &nome, std::string texto);
    // aoAvancar gets what is done, from 0 to 1.
    void Fechar(const std::function<void(double)> &aoAvancar = {});

private:
    [[noreturn]] void Falhar(const QString &motivo);

    QString Arquivo;
    std::deque<std::string> Textos;                              // read by Fechar
    std::unique_ptr<zip_source, void (*)(zip_source *)> Memoria; // where the archive is put together
    zip *Aberto = nullptr;
};

#pragma once

#include "app/dados/Banco.h"
#include "app/dados/Registros.h"
#include "app/dados/Segredos.h"
#include <functional>

// The main data module: the data folder of this user, the database and the settings of this workstation.
// Everything lies in that folder, whatever folder the program was started in.
class Tdm {
public:
    // Without a folder: the environment variable NFSE_DADOS, else the system's place for the user's data.
    explicit Tdm(const QString &pasta = {});
    ~Tdm();

    // Connects to the database that the workstation's settings name, and makes or updates its tables.
    void AbrirBanco();

    TBanco &banco() { return *dbdados; }
    const QString &pasta() const { return Pasta; }
    // A file or subfolder of the data folder; the folder it lies in is made.
    QString caminho(const QString &relativo) const;

    // Settings of this workstation (table path).
    TPath ler_path() const;
    void gravar_path(const TPath &path);

    // Runs every 50 ms while a file, mail or look-up server is waited for; main() lets the windows repaint in it.
    std::function<void()> AoEsperar;

    TSegredos segredos;                // passwords
    std::unique_ptr<TBanco> dbdados;   // drafts, archive, registers, company
    std::unique_ptr<TBanco> dbestacao; // this workstation

private:
    QString Pasta;
};

// The program's one data module; main() makes it. Only windows reach for it, everything else gets it as an argument.
Tdm &dm();
void definir_dm(Tdm *modulo);

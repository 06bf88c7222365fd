// Sends one draft as F6 does, in a process of its own that can be made to die on the way.
//   transmitir <data folder> <addresses of the service> <draft> [<step>]
// A step is whatever lasts: a file or a transaction that reaches the disk, a file that moves or goes, and each stage
// of the sending. The process dies before that step. Exit code 0: it got to the end.

#include "app/emissao/Transmissao.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/EmpresaTeste.h"
#include "tests/apoio/OperadorTeste.h"

#include <QGuiApplication>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <unistd.h>

namespace {

std::atomic<int> Faltam = 0; // steps until the end; 0: it lives

void passo()
{
    if (Faltam > 0 && --Faltam == 0)
        kill(getpid(), SIGKILL);
}

template <class T> T original(const char *nome) { return reinterpret_cast<T>(dlsym(RTLD_NEXT, nome)); }

} // namespace

// These stand before the C library's own, for every library of this process.
extern "C" {
int fsync(int arquivo)
{
    passo();
    return original<int (*)(int)>("fsync")(arquivo);
}
int fdatasync(int arquivo)
{
    passo();
    return original<int (*)(int)>("fdatasync")(arquivo);
}
int rename(const char *de, const char *para) noexcept
{
    passo();
    return original<int (*)(const char *, const char *)>("rename")(de, para);
}
int unlink(const char *nome) noexcept
{
    passo();
    return original<int (*)(const char *)>("unlink")(nome);
}
int linkat(int de, const char *nome, int para, const char *novo, int opcoes) noexcept
{
    passo();
    return original<int (*)(int, const char *, int, const char *, int)>("linkat")(de, nome, para, novo, opcoes);
}
}

int main(int argc, char **argv)
{
    if (argc < 4)
        return 2;
    QGuiApplication programa(argc, argv);
    TNFSeXProviderManager::Registrar(Provedores());
    AcrescentarCidadesEServicos(argv[2]);
    Tdm dm(argv[1]);
    dm.AbrirBanco();
    Tdmnfse dmnfse(std::make_unique<TImpressorTeste>());
    TOperadorTeste operador;
    TTransmissao transmissao(dm, dmnfse, operador);
    transmissao.AoAvancar = [](const QString &) { passo(); };
    Faltam = argc > 4 ? std::atoi(argv[4]) : 0;
    const int nota = transmissao.transmitir(std::atoi(argv[3]));
    Faltam = 0;
    std::puts((QString::number(nota) + "\n" + operador.Mensagens.join("\n")).toUtf8().constData());
    return 0;
}

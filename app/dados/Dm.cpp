#include "app/dados/Dm.h"

#include "app/dados/Clientes.h"
#include "app/dados/Estrutura.h"
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

namespace {

Tdm *modulo_unico = nullptr;

QString escolher_pasta_de_dados()
{
    const QString escolhida = qEnvironmentVariable("NFSE_DADOS");
    if (!escolhida.isEmpty())
        return escolhida;
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/nfse";
}

} // namespace

Tdm::Tdm(const QString &pasta) : Pasta(QDir(pasta.isEmpty() ? escolher_pasta_de_dados() : pasta).absolutePath())
{
    if (!QDir().mkpath(Pasta) || !QFileInfo(Pasta).isWritable())
        throw EBancoDados("Não é possível gravar na pasta de dados " + Pasta + ".");
    segredos = TSegredos(caminho("senhas.json"));
    dbestacao = std::make_unique<TBanco>(TDestino_banco{.Arquivo = caminho("estacao.db")});
    preparar_estrutura_estacao(*dbestacao);
}

Tdm::~Tdm()
{
    if (modulo_unico == this)
        modulo_unico = nullptr;
}

void Tdm::AbrirBanco()
{
    const TPath path = ler_path();
    TDestino_banco destino;
    if (path.banco_servidor.isEmpty()) {
        destino.Arquivo = caminho("dados.db");
    } else {
        destino.Servidor = path.banco_servidor;
        destino.Porta = path.banco_porta;
        destino.Nome = path.banco_nome;
        destino.Usuario = path.banco_usuario;
        destino.Senha = segredos.ler(TSegredos::Banco);
    }
    auto banco = std::make_unique<TBanco>(std::move(destino));
    banco->Conectar();
    preparar_estrutura(*banco);
    completar_busca_clientes(*banco);
    dbdados = std::move(banco);
}

QString Tdm::caminho(const QString &relativo) const
{
    const QString completo = Pasta + "/" + relativo;
    QDir().mkpath(QFileInfo(completo).path());
    return completo;
}

Tdm &dm()
{
    if (!modulo_unico)
        throw EBancoDados("O programa ainda não abriu os dados.");
    return *modulo_unico;
}

void definir_dm(Tdm *modulo) { modulo_unico = modulo; }

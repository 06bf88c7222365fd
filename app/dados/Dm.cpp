#include "app/dados/Dm.h"

#include "app/dados/Campos.h"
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

const TCampos<TPath> &campos_path()
{
    using T = TPath;
    static const TCampos<T> campos = {
        {"dados", &T::dados},
        {"NFSe_Pasta_xml", &T::NFSe_Pasta_xml},
        {"nfse_preview", &T::nfse_preview},
        {"nfe_preview", &T::nfe_preview},
        {"nfse_pasta_logo", &T::nfse_pasta_logo},
        {"nfse_pasta_logo_prefeitura", &T::nfse_pasta_logo_prefeitura},
        {"nfse_imprimir_canhoto", &T::nfse_imprimir_canhoto},
        {"NFse_Nome_Impressora", &T::NFse_Nome_Impressora},
        {"CAMERA_Host_IP", &T::CAMERA_Host_IP},
        {"banco_servidor", &T::banco_servidor},
        {"banco_porta", &T::banco_porta},
        {"banco_nome", &T::banco_nome},
        {"banco_usuario", &T::banco_usuario},
        {"arquivos_endereco", &T::arquivos_endereco},
        {"arquivos_usuario", &T::arquivos_usuario},
        {"certificado_arquivo", &T::certificado_arquivo},
    };
    return campos;
}

} // namespace

Tdm::Tdm(const QString &pasta) : Pasta(QDir(pasta.isEmpty() ? escolher_pasta_de_dados() : pasta).absolutePath())
{
    if (!QDir().mkpath(Pasta) || !QFileInfo(Pasta).isWritable())
        throw EBancoDados("Não é possível gravar na pasta de dados " + Pasta + ".");
    segredos = TSegredos(caminho("senhas.json"));
    if (!segredos.ler("certificado").isEmpty()) // kept by earlier versions
        segredos.gravar("certificado", {});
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

TPath Tdm::ler_path() const
{
    TPath path = selecionar_um(*dbestacao, campos_path(), "", "from path").value_or(TPath{});
    // Kept empty in the table, so that a data folder can be moved.
    if (path.NFSe_Pasta_xml.isEmpty())
        path.NFSe_Pasta_xml = caminho("xml");
    return path;
}

void Tdm::gravar_path(const TPath &path)
{
    TPath gravado = path;
    if (gravado.NFSe_Pasta_xml == caminho("xml"))
        gravado.NFSe_Pasta_xml.clear();
    atualizar(*dbestacao, "path", campos_path(), gravado, static_cast<const TPath *>(nullptr));
}

Tdm &dm()
{
    if (!modulo_unico)
        throw EBancoDados("O programa ainda não abriu os dados.");
    return *modulo_unico;
}

void definir_dm(Tdm *modulo) { modulo_unico = modulo; }

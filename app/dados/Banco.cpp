#include "app/dados/Banco.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSqlDatabase>
#include <QSqlError>
#include <QSqlQuery>
#include <QSysInfo>
#include <atomic>
#ifdef _WIN32
#include <io.h>
#include <windows.h>
#else
#include <sys/file.h>
#include <sys/stat.h>
#endif

namespace {

// The system frees it with the program, however that ends. What a crash leaves, or a copy of the data folder brings
// along, is a file like any other.
bool travar(QFile &arquivo)
{
#ifdef _WIN32
    OVERLAPPED lugar{};
    lugar.OffsetHigh = 1; // behind the text, which the others read
    return LockFileEx(reinterpret_cast<HANDLE>(_get_osfhandle(arquivo.handle())),
                      LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, 1, 0, &lugar) != 0;
#else
    return flock(arquivo.handle(), LOCK_EX | LOCK_NB) == 0;
#endif
}

// Whoever had the lock before may have removed the file between its opening and its locking.
bool ainda_existe(const QFile &arquivo)
{
#ifdef _WIN32
    return true; // an open file stays
#else
    struct stat aberto, no_disco;
    return fstat(arquivo.handle(), &aberto) == 0 &&
           stat(QFile::encodeName(arquivo.fileName()).constData(), &no_disco) == 0 &&
           aberto.st_ino == no_disco.st_ino && aberto.st_dev == no_disco.st_dev;
#endif
}

// The server tells this name to the other workstations when they ask who holds a lock.
QString nome_estacao()
{
    QString nome = QSysInfo::machineHostName();
    for (QChar &c : nome) {
        if (!c.isLetterOrNumber() && c != '-' && c != '.')
            c = '_';
    }
    return nome.isEmpty() ? QStringLiteral("estacao") : nome.left(40);
}

QString onde(const TDestino_banco &destino)
{
    return destino.remoto() ? destino.Nome + " em " + destino.Servidor : destino.Arquivo;
}

// libpq and SQLite end their texts with line breaks and repeat them.
QString causa(const QSqlError &erro)
{
    QString texto = erro.databaseText().trimmed();
    if (texto.isEmpty())
        texto = erro.driverText().trimmed();
    if (texto.endsWith("()")) // the place of a code that a lost server did not send
        texto.chop(2);
    return texto.simplified();
}

} // namespace

TBanco::TBanco(TDestino_banco destino) : Destino(std::move(destino))
{
    static std::atomic<int> contador;
    Conexao = "nfse_" + QString::number(++contador);
}

TBanco::~TBanco() { Desconectar(); }

void TBanco::Conectar()
{
    Desconectar();
    Db = std::make_unique<QSqlDatabase>(QSqlDatabase::addDatabase(PostgreSQL() ? "QPSQL" : "QSQLITE", Conexao));
    if (!Db->isValid())
        throw EBancoDados("Falta no computador o componente do Qt para o banco de dados " +
                          QString(PostgreSQL() ? "PostgreSQL" : "SQLite") + ".");
    if (PostgreSQL()) {
        Db->setHostName(Destino.Servidor);
        Db->setPort(Destino.Porta > 0 ? Destino.Porta : 5432);
        Db->setDatabaseName(Destino.Nome);
        Db->setUserName(Destino.Usuario);
        Db->setPassword(Destino.Senha);
        // Without these a workstation whose cable was pulled would wait, and keep its locks, for hours.
        Db->setConnectOptions("connect_timeout=10;keepalives=1;keepalives_idle=20;keepalives_interval=5;"
                              "keepalives_count=3;tcp_user_timeout=30000;application_name=" +
                              nome_estacao());
    } else {
        QDir().mkpath(QFileInfo(Destino.Arquivo).absolutePath());
        Db->setDatabaseName(Destino.Arquivo);
        Db->setConnectOptions("QSQLITE_BUSY_TIMEOUT=30000");
    }
    if (!Db->open()) {
        const QString texto = causa(Db->lastError());
        Desconectar();
        if (texto.contains("password", Qt::CaseInsensitive) || texto.contains("authentication", Qt::CaseInsensitive) ||
            texto.contains("senha", Qt::CaseInsensitive) || texto.contains("autentica", Qt::CaseInsensitive))
            throw EBancoDados("O banco de dados " + onde(Destino) + " recusou o usuário \"" + Destino.Usuario +
                              "\" ou a senha dele. Confira os dois nas configurações.");
        if (PostgreSQL())
            throw EBancoDados("Não foi possível abrir o banco de dados " + onde(Destino) +
                              ". Confira o endereço, a rede e se o servidor está ligado. (" + texto + ")");
        throw EBancoDados("Não foi possível abrir o banco de dados " + onde(Destino) + ": " + texto);
    }
    ++NumeroSessao;
    Perdida = false;
    Bloqueados.clear();
    if (PostgreSQL()) {
        Comando("set client_min_messages=warning");
    } else {
        // Readers and the writer don't wait for each other, and what was committed survives a power cut.
        Comando("pragma synchronous=full");
        try {
            Comando("pragma journal_mode=wal");
        } catch (const EBancoDados &) {
            // Another program that starts at the same moment is changing it; the file remembers it for all.
        }
    }
}

void TBanco::Desconectar()
{
    if (!Db)
        return;
    Db->close();
    Db.reset();
    QSqlDatabase::removeDatabase(Conexao);
}

QSqlQuery TBanco::Preparar(const QString &sql, const QVariantList &valores)
{
    if (Perdida && Profundidade > 0)
        throw EBancoDados("A conexão com o banco de dados caiu no meio da gravação: nada foi gravado.");
    if (!Db || Perdida)
        Conectar();
    QSqlQuery consulta(*Db);
    // With PostgreSQL a forward-only result would block the connection until its last row was read.
    consulta.setForwardOnly(!PostgreSQL());
    if (valores.isEmpty()) { // PostgreSQL prepares no "create table"
        if (!consulta.exec(sql))
            Falhar(sql, consulta);
        return consulta;
    }
    if (!consulta.prepare(sql))
        Falhar(sql, consulta);
    for (const QVariant &valor : valores) {
        // An empty QString would be stored as null, which no comparison finds again.
        if (valor.typeId() == QMetaType::QString && valor.toString().isNull())
            consulta.addBindValue(QString(""));
        else
            consulta.addBindValue(valor);
    }
    if (!consulta.exec())
        Falhar(sql, consulta);
    return consulta;
}

void TBanco::Falhar(const QString &sql, const QSqlQuery &consulta)
{
    const QSqlError erro = consulta.lastError();
    const QString codigo = erro.nativeErrorCode();
    if (PostgreSQL()) {
        Abortada = Profundidade > 0;
        // Without an answer from the server there is no code; 08 and 57P are lost connections and shutdowns.
        if (codigo.isEmpty() || codigo.startsWith("08") || codigo.startsWith("57P")) {
            Perdida = true;
            throw EBancoDados("A conexão com o banco de dados " + onde(Destino) +
                              " foi perdida. Confira a rede e tente de novo. (" + causa(erro) + ")");
        }
    } else if (codigo == "5" || codigo == "6") {
        throw EBancoDados("O banco de dados está ocupado por outro programa. Tente de novo.");
    } else if (codigo == "13") {
        throw EBancoDados("Não há espaço no disco para gravar em " + Destino.Arquivo + ".");
    }
    throw EBancoDados("Falha no banco de dados (" + sql.simplified().left(40) + "...): " + causa(erro));
}

void TBanco::Comando(const QString &sql)
{
    QSqlQuery consulta(*Db);
    if (!consulta.exec(sql))
        Falhar(sql, consulta);
}

int TBanco::Executar(const QString &sql, const QVariantList &valores)
{
    return Preparar(sql, valores).numRowsAffected();
}

void TBanco::Consultar(const QString &sql, const QVariantList &valores,
                       const std::function<void(const QSqlQuery &)> &linha)
{
    QSqlQuery consulta = Preparar(sql, valores);
    while (consulta.next())
        linha(consulta);
    if (consulta.lastError().isValid())
        Falhar(sql, consulta);
}

QVariant TBanco::Valor(const QString &sql, const QVariantList &valores)
{
    QVariant valor;
    bool primeira = true;
    // Read to the end: SQLite finishes an "update ... returning" only there.
    Consultar(sql, valores, [&](const QSqlQuery &consulta) {
        if (primeira)
            valor = consulta.value(0);
        primeira = false;
    });
    return valor;
}

QString TBanco::SqlNumeroDoTexto(const QString &coluna) const
{
    return PostgreSQL()
               ? "cast(nullif(left(regexp_replace(coalesce(" + coluna + ",''),'[^0-9]','','g'),15),'') as bigint)"
               : "cast(nullif(" + coluna + ",'') as integer)";
}

QString TBanco::SqlMaior(const QString &a, const QString &b) const
{
    return (PostgreSQL() ? "greatest(" : "max(") + a + "," + b + ")";
}

// ---- Transactions ----

TTransacao::TTransacao(TBanco &banco) : Banco(banco), Nivel(banco.Profundidade)
{
    if (Nivel == 0) {
        if (!Banco.Db || Banco.Perdida)
            Banco.Conectar();
        Banco.Abortada = false;
        // SQLite: taken as a writer from the start; one that only becomes a writer later can be refused.
        Banco.Comando(Banco.PostgreSQL() ? "begin" : "begin immediate");
    } else {
        Banco.Comando("savepoint nivel" + QString::number(Nivel));
    }
    Sessao = Banco.NumeroSessao;
    ++Banco.Profundidade;
}

void TTransacao::Commit()
{
    // PostgreSQL answers "commit" after a failed statement without an error, and keeps nothing.
    if (Banco.Perdida || Banco.Abortada || Sessao != Banco.NumeroSessao)
        throw EBancoDados("A gravação foi desfeita por uma falha anterior do banco de dados.");
    Banco.Comando(Nivel == 0 ? QString("commit") : "release savepoint nivel" + QString::number(Nivel));
    Aberta = false;
    Banco.Profundidade = Nivel;
}

TTransacao::~TTransacao()
{
    if (!Aberta)
        return;
    Banco.Profundidade = Nivel;
    if (Banco.Perdida || !Banco.Db || Sessao != Banco.NumeroSessao)
        return; // the server has undone it
    QSqlQuery consulta(*Banco.Db);
    const bool desfeita =
        consulta.exec(Nivel == 0 ? QString("rollback") : "rollback to savepoint nivel" + QString::number(Nivel));
    if (desfeita)
        Banco.Abortada = false;
    else if (Nivel == 0)
        Banco.Perdida = true; // a new connection starts without the open transaction
}

// ---- Locks ----

struct TBloqueio::TEstado {
    TBanco *Banco = nullptr;
    std::pair<int, int> Chave;
    int Sessao = -1; // none while not locked
    std::unique_ptr<QFile> Arquivo;

    ~TEstado()
    {
        if (Arquivo)
            QFile::remove(Arquivo->fileName()); // closing it comes after, and frees the lock
        if (Arquivo || Sessao != Banco->NumeroSessao)
            return;
        Banco->Bloqueados.erase(Chave);
        try {
            if (!Banco->Perdida)
                Banco->Valor("select pg_advisory_unlock(?,?)", {Chave.first, Chave.second});
        } catch (const EBancoDados &) {
            // The connection is gone, and the lock with it.
        }
    }
};

namespace {

QString arquivo_do_bloqueio(const TBanco &banco, TObjeto_bloqueio objeto, int numero)
{
    return QString("%1/bloqueios/%2-%3.lock")
        .arg(QFileInfo(banco.destino().Arquivo).absolutePath())
        .arg(static_cast<int>(objeto))
        .arg(numero);
}

// Name and address of the workstation that has it on the server; invalid when nobody does.
QVariant estacao_com_bloqueio(TBanco &banco, TObjeto_bloqueio objeto, int numero)
{
    return banco.Valor(
        "select coalesce(a.application_name,'')||coalesce(' ('||host(a.client_addr)||')','') "
        "from pg_locks l join pg_stat_activity a on a.pid=l.pid "
        "where l.locktype='advisory' and l.granted and cast(l.classid as bigint)=? and cast(l.objid as bigint)=? "
        "and l.objsubid=2 and l.database=(select oid from pg_database where datname=current_database())",
        {static_cast<int>(objeto), numero});
}

} // namespace

TBloqueio::TBloqueio(TBanco &banco, TObjeto_bloqueio objeto, int numero)
{
    auto estado = std::make_unique<TEstado>();
    estado->Banco = &banco;
    estado->Chave = {static_cast<int>(objeto), numero};
    if (!banco.PostgreSQL()) {
        const QString nome = arquivo_do_bloqueio(banco, objeto, numero), pasta = QFileInfo(nome).path();
        QDir().mkpath(pasta);
        const QByteArray eu = QByteArray::number(QCoreApplication::applicationPid());
        for (;;) {
            auto arquivo = std::make_unique<QFile>(nome);
            if (!arquivo->open(QIODevice::ReadWrite | QIODevice::Unbuffered))
                throw EBancoDados("Não foi possível reservar o registro: falta espaço ou permissão para gravar em " +
                                  pasta + ".");
            if (!travar(*arquivo)) {
                const QByteArray dono = arquivo->readLine().trimmed();
                Dono = dono == eu ? QString("outra janela deste programa")
                                  : QString("outro programa aberto neste computador (processo %1)").arg(dono);
                return;
            }
            if (!ainda_existe(*arquivo))
                continue;
            // For the message alone: a full disk does not matter.
            arquivo->resize(0);
            arquivo->write(eu + '\n');
            estado->Arquivo = std::move(arquivo);
            Estado = std::move(estado);
            return;
        }
    }

    const bool meu = banco.Bloqueados.count(estado->Chave) > 0 && banco.Db && !banco.Perdida;
    // The server would give the same connection its own lock once more.
    if (!meu && banco.Valor("select pg_try_advisory_lock(?,?)", {estado->Chave.first, numero}).toBool()) {
        estado->Sessao = banco.NumeroSessao;
        banco.Bloqueados.insert(estado->Chave);
        Estado = std::move(estado);
        return;
    }
    if (meu) {
        Dono = "outra janela deste programa";
        return;
    }
    const QString quem = estacao_com_bloqueio(banco, objeto, numero).toString();
    Dono = quem.isEmpty() ? QStringLiteral("outra estação") : "estação " + quem;
}

TBloqueio::TBloqueio() = default;
TBloqueio::~TBloqueio() = default;
TBloqueio::TBloqueio(TBloqueio &&outro) noexcept = default;
TBloqueio &TBloqueio::operator=(TBloqueio &&outro) noexcept = default;

bool TBloqueio::Obtido() const
{
    return Estado && (Estado->Arquivo || (!Estado->Banco->Perdida && Estado->Sessao == Estado->Banco->NumeroSessao));
}

void TBloqueio::Soltar() { Estado.reset(); }

bool TBloqueio::EmUso(TBanco &banco, TObjeto_bloqueio objeto, int numero)
{
    if (banco.PostgreSQL())
        return estacao_com_bloqueio(banco, objeto, numero).isValid();
    QFile arquivo(arquivo_do_bloqueio(banco, objeto, numero));
    return arquivo.exists() && arquivo.open(QIODevice::ReadWrite) && !travar(arquivo);
}

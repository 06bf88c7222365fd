#pragma once

#include <QString>
#include <QVariantList>
#include <functional>
#include <memory>
#include <set>
#include <stdexcept>

class QSqlQuery;
class QSqlDatabase;

// A failure of the database, with a text for the operator.
class EBancoDados : public std::runtime_error {
public:
    explicit EBancoDados(const QString &texto) : std::runtime_error(texto.toStdString()) {}
};

// Where a database is: a file, or a database of a PostgreSQL server.
struct TDestino_banco {
    QString Arquivo{};
    QString Servidor{};
    int Porta = 0;
    QString Nome{}, Usuario{}, Senha{};
    bool remoto() const { return !Servidor.isEmpty(); }
};

// One connection to SQLite or PostgreSQL. Values reach SQL only as parameters ("?"). Rows come back as plain values:
// there is no current row, filter or index that windows could share.
// A lost connection raises; the next use connects again.
class TBanco {
public:
    explicit TBanco(TDestino_banco destino);
    ~TBanco();
    TBanco(const TBanco &) = delete;
    TBanco &operator=(const TBanco &) = delete;

    bool PostgreSQL() const { return Destino.remoto(); }
    const TDestino_banco &destino() const { return Destino; }

    // Runs one statement and returns how many rows it changed.
    int Executar(const QString &sql, const QVariantList &valores = {});
    // Runs a query (also an "... returning ...") and hands over each row.
    void Consultar(const QString &sql, const QVariantList &valores,
                   const std::function<void(const QSqlQuery &)> &linha);
    // The first column of the first row; invalid without a row.
    QVariant Valor(const QString &sql, const QVariantList &valores = {});

    void Conectar();
    void Desconectar();
    // Grows with each new connection: locks of an older one are gone.
    int Sessao() const { return NumeroSessao; }

    // What the two databases write differently.
    QString SqlNumeroDoTexto(const QString &coluna) const; // a text column as a whole number, null when it is none
    QString SqlMaior(const QString &a, const QString &b) const;

private:
    friend class TTransacao;
    friend class TBloqueio;
    QSqlQuery Preparar(const QString &sql, const QVariantList &valores);
    [[noreturn]] void Falhar(const QString &sql, const QSqlQuery &consulta);
    void Comando(const QString &sql);

    TDestino_banco Destino;
    QString Conexao;
    std::unique_ptr<QSqlDatabase> Db;
    int NumeroSessao = 0;
    int Profundidade = 0;
    bool Perdida = false;
    bool Abortada = false; // a statement of the open transaction failed
    std::set<std::pair<int, int>> Bloqueados;
};

// A transaction that is undone unless Commit is reached. Inside another one it is a part of that one.
class TTransacao {
public:
    explicit TTransacao(TBanco &banco);
    ~TTransacao();
    TTransacao(const TTransacao &) = delete;
    TTransacao &operator=(const TTransacao &) = delete;
    void Commit();

private:
    TBanco &Banco;
    int Nivel;
    int Sessao;
    bool Aberta = true;
};

enum class TObjeto_bloqueio { Rascunho = 1 };

// Keeps a draft for this workstation while it is edited or sent. The database or the system frees the lock when the
// process ends, however it ends. Read the draft afresh after taking the lock.
class TBloqueio {
public:
    TBloqueio();
    TBloqueio(TBanco &banco, TObjeto_bloqueio objeto, int numero);
    ~TBloqueio();
    TBloqueio(TBloqueio &&outro) noexcept;
    TBloqueio &operator=(TBloqueio &&outro) noexcept;

    // False when another one has it: EmUsoPor tells who, for the operator.
    bool Obtido() const;
    QString EmUsoPor() const { return Dono; }
    void Soltar();

    // Whether anyone has it now; it is not taken.
    static bool EmUso(TBanco &banco, TObjeto_bloqueio objeto, int numero);

private:
    struct TEstado;
    std::unique_ptr<TEstado> Estado;
    QString Dono;
};

#pragma once

#include <QAbstractTableModel>
#include <QColor>
#include <QElapsedTimer>
#include <QHash>
#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

class QTableView;
class Tdm;

// A table that shows records: whole rows are selected, nothing is edited in place.
QTableView *nova_grade(const QString &nome, QAbstractTableModel *modelo, QWidget *pai = nullptr);
int linha_atual(const QTableView *grade); // -1 without one
void selecionar_linha(QTableView *grade, int linha);

// Column widths and order of a grid, kept by name ("nfsegridnfseemit.cnf") in the data folder.
void carregar_grade(const Tdm &dm, const QString &nome, QTableView &grade);
void salvar_grade(const Tdm &dm, const QString &nome, const QTableView &grade);

template <class T> struct TColuna {
    QString titulo;
    std::function<QVariant(const T &)> valor; // numbers are right-aligned
    int largura = 100;                        // at the usual text size
    int decimais = 2;                         // at most; two are always shown
};

// Dates as dd/mm/yyyy, yes as "Sim".
QVariant mostrar_na_grade(const QVariant &valor, int decimais = 2);
QVariant alinhar_na_grade(const QVariant &valor);

// Records in memory.
template <class T> class TModelo : public QAbstractTableModel {
public:
    explicit TModelo(std::vector<TColuna<T>> colunas, QObject *pai = nullptr)
        : QAbstractTableModel(pai), Colunas(std::move(colunas))
    {
    }

    // Text colour of a record; invalid: the usual one.
    std::function<QColor(const T &)> cor;
    std::function<QColor(const T &)> fundo; // the same for the background

    void definir(std::vector<T> registros)
    {
        beginResetModel();
        Registros = std::move(registros);
        endResetModel();
    }
    const std::vector<T> &registros() const { return Registros; }
    virtual const T *registro(int linha) const // nullptr outside the list
    {
        return linha >= 0 && linha < static_cast<int>(Registros.size()) ? &Registros[static_cast<std::size_t>(linha)]
                                                                        : nullptr;
    }

    int rowCount(const QModelIndex &pai = {}) const override
    {
        return pai.isValid() ? 0 : static_cast<int>(Registros.size());
    }
    int columnCount(const QModelIndex &pai = {}) const override
    {
        return pai.isValid() ? 0 : static_cast<int>(Colunas.size());
    }

    QVariant data(const QModelIndex &indice, int papel) const override
    {
        const T *r = indice.isValid() ? registro(indice.row()) : nullptr;
        if (!r)
            return {};
        const TColuna<T> &coluna = Colunas[static_cast<std::size_t>(indice.column())];
        switch (papel) {
        case Qt::DisplayRole:
            return mostrar_na_grade(coluna.valor(*r), coluna.decimais);
        case Qt::TextAlignmentRole:
            return alinhar_na_grade(coluna.valor(*r));
        case Qt::ForegroundRole: {
            const QColor c = cor ? cor(*r) : QColor();
            return c.isValid() ? QVariant(c) : QVariant();
        }
        case Qt::BackgroundRole: {
            const QColor c = fundo ? fundo(*r) : QColor();
            return c.isValid() ? QVariant(c) : QVariant();
        }
        default:
            return {};
        }
    }

    QVariant headerData(int secao, Qt::Orientation orientacao, int papel) const override
    {
        if (orientacao != Qt::Horizontal || secao >= columnCount())
            return {};
        const TColuna<T> &coluna = Colunas[static_cast<std::size_t>(secao)];
        if (papel == Qt::DisplayRole)
            return coluna.titulo;
        if (papel == Qt::TextAlignmentRole) // as the values below it
            return alinhar_na_grade(coluna.valor(T{}));
        return papel == Qt::UserRole ? QVariant(coluna.largura) : QVariant();
    }

private:
    std::vector<TColuna<T>> Colunas;
    std::vector<T> Registros;
};

// Shows the operator why rows are missing, once the list is painted.
void avisar_linhas_ilegiveis(const QString &motivo);

// A long list: the keys are in memory, the rows are read as they are shown. Painting must not raise: rows that cannot
// be read stay empty and are tried again later, those of removed records are empty too.
template <class T> class TModelo_paginado : public TModelo<T> {
public:
    using TLer = std::function<std::vector<T>(const std::vector<int> &chaves)>;

    TModelo_paginado(std::vector<TColuna<T>> colunas, TLer ler, QObject *pai = nullptr)
        : TModelo<T>(std::move(colunas), pai), Ler(std::move(ler))
    {
    }

    void definir_chaves(std::vector<int> chaves)
    {
        this->beginResetModel();
        Chaves = std::move(chaves);
        Paginas.clear();
        this->endResetModel();
    }
    const std::vector<int> &chaves() const { return Chaves; }
    int linha_da_chave(int chave) const
    {
        const auto i = std::find(Chaves.begin(), Chaves.end(), chave);
        return i == Chaves.end() ? -1 : static_cast<int>(i - Chaves.begin());
    }
    // Reads the shown rows afresh.
    void atualizar()
    {
        Paginas.clear();
        if (!Chaves.empty())
            Q_EMIT this->dataChanged(this->index(0, 0), this->index(rowCount() - 1, this->columnCount() - 1));
    }

    int rowCount(const QModelIndex &pai = {}) const override
    {
        return pai.isValid() ? 0 : static_cast<int>(Chaves.size());
    }

    const T *registro(int linha) const override
    {
        constexpr int Tamanho = 64;
        if (linha < 0 || linha >= rowCount())
            return nullptr;
        const int pagina = linha / Tamanho;
        auto i = Paginas.find(pagina);
        if (i == Paginas.end() || (i->empty() && Falha.hasExpired(10000))) {
            if (Paginas.size() > 64)
                Paginas.clear();
            const auto inicio = Chaves.begin() + pagina * Tamanho;
            const auto fim = Chaves.end() - inicio > Tamanho ? inicio + Tamanho : Chaves.end();
            i = Paginas.insert(pagina, ler_pagina(std::vector<int>(inicio, fim)));
        }
        const std::size_t posicao = static_cast<std::size_t>(linha % Tamanho);
        return posicao < i->size() && (*i)[posicao] ? &*(*i)[posicao] : nullptr;
    }

private:
    using TPagina = std::vector<std::optional<T>>; // a row for each key; none when they could not be read

    TPagina ler_pagina(const std::vector<int> &chaves) const
    {
        TPagina pagina;
        try {
            std::vector<T> lidos = Ler(chaves);
            const bool todos = lidos.size() == chaves.size();
            for (std::size_t i = 0; i < chaves.size(); ++i) {
                if (!todos)
                    lidos = Ler({chaves[i]});
                const std::size_t lugar = todos ? i : 0;
                pagina.push_back(lugar < lidos.size() ? std::optional<T>(std::move(lidos[lugar])) : std::nullopt);
            }
            Avisada = false;
        } catch (const std::exception &erro) {
            pagina.clear();
            Falha.start();
            if (!std::exchange(Avisada, true))
                avisar_linhas_ilegiveis(QString::fromUtf8(erro.what()));
        }
        return pagina;
    }

    TLer Ler;
    std::vector<int> Chaves;
    mutable QHash<int, TPagina> Paginas;
    mutable QElapsedTimer Falha;
    mutable bool Avisada = false;
};

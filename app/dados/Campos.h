#pragma once

#include "app/dados/Banco.h"
#include <QDate>
#include <QSqlQuery>
#include <QStringList>
#include <QTime>
#include <QVariant>
#include <optional>
#include <type_traits>
#include <unordered_map>
#include <variant>
#include <vector>

// Ties the columns of a table to the members of its record, written once for reading, inserting and updating.
// Used by the sources of the data layer only.

template <class T> using TMembro = std::variant<QString T::*, int T::*, qint64 T::*, double T::*, bool T::*, QDate T::*,
                                                QTime T::*, std::optional<int> T::*>;

enum class TModo { Normal, Codigo, SoLeitura }; // Codigo: 0 is "none" and stored as null

template <class T> struct TCampo {
    const char *coluna; // of the table, or an expression with SoLeitura
    TMembro<T> membro;
    TModo modo = TModo::Normal;
};
template <class T> using TCampos = std::vector<TCampo<T>>;

template <class T> QVariant valor_do_campo(const T &registro, const TCampo<T> &campo)
{
    return std::visit(
        [&](auto membro) -> QVariant {
            const auto &valor = registro.*membro;
            using V = std::decay_t<decltype(valor)>;
            if constexpr (std::is_same_v<V, std::optional<int>>)
                return valor ? QVariant(*valor) : QVariant(QMetaType(QMetaType::Int));
            else if constexpr (std::is_same_v<V, int>)
                return campo.modo == TModo::Codigo && valor == 0 ? QVariant(QMetaType(QMetaType::Int))
                                                                 : QVariant(valor);
            else if constexpr (std::is_same_v<V, QDate>)
                return valor.isValid() ? QVariant(valor) : QVariant(QMetaType(QMetaType::QDate));
            else if constexpr (std::is_same_v<V, QTime>)
                return valor.isValid() ? QVariant(valor) : QVariant(QMetaType(QMetaType::QTime));
            else
                return QVariant(valor);
        },
        campo.membro);
}

template <class T> void preencher(T &registro, const TCampos<T> &campos, const QSqlQuery &linha)
{
    int coluna = 0;
    for (const TCampo<T> &campo : campos) {
        const QVariant valor = linha.value(coluna++);
        std::visit(
            [&](auto membro) {
                auto &destino = registro.*membro;
                using V = std::decay_t<decltype(destino)>;
                if constexpr (std::is_same_v<V, std::optional<int>>)
                    destino = valor.isNull() ? std::optional<int>() : valor.toInt();
                else
                    destino = valor.isNull() ? V{} : valor.value<V>();
            },
            campo.membro);
    }
}

// "t.numero,t.serie,...": expressions stay as they are.
template <class T> QString colunas(const TCampos<T> &campos, const QString &tabela = {})
{
    QStringList lista;
    for (const TCampo<T> &campo : campos)
        lista << (campo.modo == TModo::SoLeitura || tabela.isEmpty() ? QString(campo.coluna)
                                                                     : tabela + "." + campo.coluna);
    return lista.join(",");
}

// `resto` is all from "from" on.
template <class T> std::vector<T> selecionar(TBanco &banco, const TCampos<T> &campos, const QString &tabela,
                                             const QString &resto, const QVariantList &valores = {})
{
    std::vector<T> registros;
    banco.Consultar("select " + colunas(campos, tabela) + " " + resto, valores,
                    [&](const QSqlQuery &linha) { preencher(registros.emplace_back(), campos, linha); });
    return registros;
}

template <class T> std::optional<T> selecionar_um(TBanco &banco, const TCampos<T> &campos, const QString &tabela,
                                                  const QString &resto, const QVariantList &valores = {})
{
    std::vector<T> registros = selecionar(banco, campos, tabela, resto, valores);
    return registros.empty() ? std::nullopt : std::optional<T>(std::move(registros.front()));
}

// The rows of these keys, in their order; keys without a row are left out.
template <class T> std::vector<T> selecionar_chaves(TBanco &banco, const TCampos<T> &campos, const QString &tabela,
                                                    const QString &de, const QString &coluna, int T::*chave,
                                                    const std::vector<int> &chaves)
{
    std::unordered_map<int, T> lidos;
    constexpr std::size_t PorVez = 250; // databases limit the parameters of a statement
    for (std::size_t i = 0; i < chaves.size(); i += PorVez) {
        QVariantList valores;
        for (std::size_t j = i; j < std::min(i + PorVez, chaves.size()); ++j)
            valores << chaves[j];
        const QString marcas = QString("?,").repeated(int(valores.size()) - 1) + "?";
        for (T &registro : selecionar(banco, campos, tabela, de + " where " + coluna + " in (" + marcas + ")", valores))
            lidos.emplace(registro.*chave, std::move(registro));
    }
    std::vector<T> registros;
    for (const int codigo : chaves) {
        if (const auto lido = lidos.find(codigo); lido != lidos.end())
            registros.push_back(lido->second);
    }
    return registros;
}

// Inserts all columns but `gerada`, which the database fills and which is returned.
template <class T> int inserir(TBanco &banco, const QString &tabela, const TCampos<T> &campos, const T &registro,
                               const QString &gerada = {})
{
    QStringList nomes, marcas;
    QVariantList valores;
    for (const TCampo<T> &campo : campos) {
        if (campo.modo == TModo::SoLeitura || gerada == campo.coluna)
            continue;
        nomes << campo.coluna;
        marcas << "?";
        valores << valor_do_campo(registro, campo);
    }
    const QString sql = "insert into " + tabela + " (" + nomes.join(",") + ") values (" + marcas.join(",") + ")";
    if (gerada.isEmpty())
        return banco.Executar(sql, valores);
    return banco.Valor(sql + " returning " + gerada, valores).toInt();
}

// Updates the columns that differ from what was read, or all without it. Returns whether the row (still) exists.
template <class T> bool atualizar(TBanco &banco, const QString &tabela, const TCampos<T> &campos, const T &novo,
                                  const T *lido, const QString &onde = {}, const QVariantList &chave = {})
{
    QStringList trechos;
    QVariantList valores;
    for (const TCampo<T> &campo : campos) {
        if (campo.modo == TModo::SoLeitura)
            continue;
        const QVariant valor = valor_do_campo(novo, campo);
        if (lido && valor == valor_do_campo(*lido, campo))
            continue;
        trechos << QString(campo.coluna) + "=?";
        valores << valor;
    }
    if (trechos.isEmpty())
        return true;
    return banco.Executar("update " + tabela + " set " + trechos.join(",") + (onde.isEmpty() ? "" : " where " + onde),
                          valores + chave) > 0;
}

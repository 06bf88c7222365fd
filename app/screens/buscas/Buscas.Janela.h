#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include <optional>

class QLabel;
class TEdit;
class TOpcoes;

// A list to pick a record from. The list keeps the focus, and what is typed there is the search text: it moves to the
// first row that begins with it, else only the rows that hold its words stay.
class TBusca : public TJanela {
public:
    QTableView *grade;
    TEdit *edtbusca;
    TOpcoes *rgc = nullptr; // order

    void buscar();
    void ordenar(int ordem);

protected:
    TBusca(const QString &nome, const QString &titulo, QAbstractTableModel *modelo, QWidget *pai);
    // Without orders the rows have one of their own.
    void montar(const QStringList &ordens, const QString &vazio, const QString &voltar = "ESC - Voltar");

    virtual void listar(const QString &busca) = 0; // in the chosen order
    virtual QString inicio_da_linha(int linha) const = 0;
    virtual bool aceita(QChar letra) const { return letra.isPrint() && letra != '"'; }
    int ordem() const;
    bool Parcial = false; // the list does not show all rows

    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    void relistar(const QString &busca); // stays on the same record where it can
    QLabel *Vazio;
};

template <class T> class TBusca_de : public TBusca {
public:
    // Opens the window; nothing unless the operator confirmed a row.
    std::optional<T> escolher()
    {
        const T *r = exec() == QDialog::Accepted ? Modelo->registro(linha_atual(grade)) : nullptr;
        return r ? std::optional<T>(*r) : std::nullopt;
    }

protected:
    TBusca_de(const QString &nome, const QString &titulo, std::vector<TColuna<T>> colunas, QWidget *pai)
        : TBusca_de(nome, titulo, new TModelo<T>(std::move(colunas)), pai)
    {
    }
    TModelo<T> *Modelo;

private:
    TBusca_de(const QString &nome, const QString &titulo, TModelo<T> *modelo, QWidget *pai)
        : TBusca(nome, titulo, modelo, pai), Modelo(modelo)
    {
    }
};

class Tfrmbuscacidades : public TBusca_de<TCidade> {
public:
    explicit Tfrmbuscacidades(QWidget *pai = nullptr);
    QString filtro; // at first only the cities of this name

protected:
    void listar(const QString &busca) override;
    QString inicio_da_linha(int linha) const override;
    bool aceita(QChar letra) const override;
};

class Tfrmbuscaserv : public TBusca_de<TServico_cadastro> {
public:
    explicit Tfrmbuscaserv(QWidget *pai = nullptr);

protected:
    void listar(const QString &busca) override;
    QString inicio_da_linha(int linha) const override;
};

class Tfrmbuscafunc : public TBusca_de<TFuncionario> {
public:
    explicit Tfrmbuscafunc(QWidget *pai = nullptr);

protected:
    void ao_abrir() override;
    void listar(const QString &busca) override;
    QString inicio_da_linha(int linha) const override;
};

// Codes with a description: the two national tables.
class TBusca_codigos : public TBusca_de<TCodigo_descricao> {
protected:
    using TLer = std::vector<TCodigo_descricao> (*)(const QString &busca, bool por_codigo);
    TBusca_codigos(const QString &nome, const QString &titulo, const QString &coluna, TLer ler, QWidget *pai);
    void listar(const QString &busca) override;
    QString inicio_da_linha(int linha) const override;

private:
    TLer Ler;
};

class Tfrmnbs : public TBusca_codigos {
public:
    explicit Tfrmnbs(QWidget *pai = nullptr);
};

class Tfrmclassemo : public TBusca_codigos {
public:
    explicit Tfrmclassemo(QWidget *pai = nullptr);
};

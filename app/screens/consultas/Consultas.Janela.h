#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

class QGridLayout;
class QHBoxLayout;
class QListWidget;
class TEdit;

// What both look-ups share: a company is asked for, shown and confirmed.
class TConsulta_cnpj : public TJanela {
public:
    TEdit *edtcnpj;
    QPushButton *btconsultar, *btconfirmar, *btcancelar;

    // The company last found, with the CNPJ that was asked; consultou once the operator confirmed it.
    const TCadastro_cliente &cadastro() const { return Achado; }

    void btconsultarClick();
    void btconfirmarClick();

protected:
    TConsulta_cnpj(const QString &nome, const QString &titulo, TOperador &operador, QWidget *pai);
    QHBoxLayout *montar_botoes();

    virtual bool completo() const;
    // Fills Achado, or returns why the company was not found.
    virtual QString consultar() = 0;
    // A field for that part of the company found.
    TEdit *campo(int linha, int coluna, const QString &rotulo, const QString &nome, int colunas,
                 QString TCadastro_cliente::*parte);
    // The fields show the record; an empty one empties them.
    virtual void mostrar(const TCadastro_cliente &cadastro);
    void recusar(const QString &texto);

    TOperador &Operador;
    TCadastro_cliente Achado;
    QGridLayout *Grade;

private:
    std::vector<std::pair<TEdit *, QString TCadastro_cliente::*>> Campos;
};

class Tfrmconsultacnpjcaptcha : public TConsulta_cnpj {
public:
    explicit Tfrmconsultacnpjcaptcha(QWidget *pai = nullptr, TOperador &operador = operador_tela());

    TEdit *EditTipo, *EditRazaoSocial, *EditPorte, *EditAbertura, *EditSituacao, *EditCNAE1;
    QListWidget *ListCNAE2;

protected:
    QString consultar() override;
    void mostrar(const TCadastro_cliente &cadastro) override;
};

class Tfrmbuscacnpjsefaz : public TConsulta_cnpj {
public:
    explicit Tfrmbuscacnpjsefaz(QWidget *pai = nullptr, TOperador &operador = operador_tela());

    TEdit *edtuf, *edtnome;

protected:
    bool completo() const override;
    QString consultar() override;
};

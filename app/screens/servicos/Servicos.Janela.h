#pragma once

#include "app/dados/Registros.h"
#include "app/geral/Operador.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"

class QLabel;
class QPushButton;
class QStackedWidget;
class Tdm;

// The register of services: a list, and a form to add or change one.
class Tfrmservicos : public TJanela {
public:
    Tfrmservicos(Tdm &dm, TOperador &operador, QWidget *pai = nullptr);

    void novo();
    void alterar();
    void apagar();
    void salvar();
    void reject() override; // leaves the form first, and asks before what was typed is lost

    QTableView *dbgridservicos;
    QPushButton *btnovo, *btalterar, *btapagar, *btvolta, *btsalvar, *btcancela;
    TEdit *edtdescricao, *edtgrupo, *edtsubgrupo, *edtcodigo_servico, *edtcodigo_nbs, *edtcnae, *edtcodtribmun;
    TEditValor *edtvalor, *edtaliquota;
    QLabel *desccodserv, *descnbs;

private:
    QWidget *montar_lista();
    QWidget *montar_ficha();
    void listar(int codigo_atual);
    void editar(const TServico_cadastro &servico);
    void mostrar_lista();
    void descrever_codigos();

    Tdm &Dm;
    TOperador &Operador;
    QStackedWidget *Paginas;
    QLabel *Vazio;
    TModelo<TServico_cadastro> *Modelo;
    TServico_cadastro Atual;
    TAlteracoes Alteracoes;
};

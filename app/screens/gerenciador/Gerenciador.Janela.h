#pragma once

#include "app/dados/Notas.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/gerenciador/Gerenciador.Acoes.h"

class QLabel;
class QLayout;
class TEdit;
class TOpcoes;

// The first day that the window lists when it opens: from the previous month on; in January only that month.
QDate inicio_da_lista();

// The archive of issued invoices, with those that were built for sending and not issued. It shows the invoices of the
// environment in use: test invoices have no part in the sums of real ones.
class Tfrmgerenciador : public TJanela {
public:
    explicit Tfrmgerenciador(TOperador &operador, QWidget *pai = nullptr);

    TEdit *edtbusca, *edtdti, *edtdtf, *edtcodigo, *edtnome, *edtcnpj, *edtie, *edtvlserv, *edtvlaliquota;
    TOpcoes *rgstatus, *rgordem;
    QTableView *dbgridnf, *DBGridprodnf;

    void btaplicarClick();
    int nota_atual() const;                   // its key, 0 without one
    int rascunho() const { return Rascunho; } // the last draft made here, 0 without one

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    void criar_modelos();
    QLayout *montar_filtro();
    QLayout *montar_opcoes();
    QLayout *montar_totais();
    QLayout *montar_botoes();
    bool tecla_na_grade(const QKeyEvent &evento);
    bool tecla_no_filtro(QObject *campo, const QKeyEvent &evento);
    TFiltro_anfse ler_filtro();
    void listar(int chave); // in the chosen order, on that invoice or else on the last one
    void mostrar_totais(const TTotais_anfse &totais);
    void atualizar(); // what an action or another workstation has changed
    void mostrar_servicos();
    void conferir_datas();
    void procurar_nota();
    void localizar_tomador();
    void escolher_tomador();
    // A button of the column on the right: its action runs, then the list shows what has changed.
    QPushButton *acao(const QString &nome, const QString &texto, const QKeySequence &tecla,
                      const std::function<void(int nota)> &ao_acionar);
    void demorar(const std::function<void()> &trabalho); // shows how far it is
    void cancelar(int nota);
    void exportar(int nota);
    void exportar_todas();
    void enviar_para_contabilidade();
    void enviar_email(int nota);
    void refazer(int nota);
    void imprimir_listagem();

    TOperador &Operador;
    TAcoes_gerenciador Acoes;
    TModelo_paginado<TNota_arquivada> *Notas;
    TModelo<TNota_linha> *Servicos;
    QLabel *Situacao; // what was found or done
    QLabel *Ressalva; // what the totals count besides valid invoices
    TFiltro_anfse Filtro;
    TTotais_anfse Totais;
    int Rascunho = 0;
};

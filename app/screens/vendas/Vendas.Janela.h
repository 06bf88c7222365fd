#pragma once

#include "app/dados/Vendas.h"
#include "app/geral/Operador.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"

class QLabel;
class TEdit;

// The sales of the sales system, one of which becomes the services of an invoice.
class Tfrmbuscareceita : public TJanela {
public:
    Tfrmbuscareceita(TOperador &operador, QWidget *pai, int rascunho);

    // The draft that got the sale; 0 when none did.
    int carregado() const { return Carregado; }

    QTableView *dbgridcupom, *DBGridprodvenda;
    TEdit *edtdti, *edtdtf, *edtcodigo, *edtnome, *edtatendente, *edtnomeatendente, *edtvendedor, *edtnomevendedor;
    QPushButton *btbuscacli, *btaplicar, *btok, *btvolta;

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    const TVenda *atual() const;
    // Reads the sales that the filter leaves; on that one or else on the last.
    void listar(int numero = 0);
    void mostrar_servicos();
    void acertar_datas();
    void aplicar();
    void procurar_cliente();
    void escolher_cliente();
    void procurar_funcionario(TEdit *codigo, TEdit *nome, QWidget *proximo, const QString &nao_encontrado);
    void marcar();
    void desmarcar();
    void carregar();

    TOperador &Operador;
    int Rascunho, Carregado = 0;
    TFiltro_venda Filtro;
    TModelo_paginado<TVenda> *Vendas;
    TModelo<TVenda_linha> *Servicos;
    QLabel *Vazio;
};

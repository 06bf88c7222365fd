#pragma once

#include "app/dados/Clientes.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

class QButtonGroup;
class QLabel;
class QLineEdit;

// Customers and suppliers: a list to pick one from, and the way into their register.
class Tfrmbuscacli : public TJanela {
public:
    // Messages go to the operator given, else to the one in front of the screen.
    explicit Tfrmbuscacli(QWidget *pai = nullptr, TOperador *operador = nullptr);

    // To be set before the window opens.
    bool consulta = false;  // ENTER picks the customer; else it opens the register
    TFiltro_cliente filtro; // what is listed at first
    int codigo = 0;         // the customer it opens on

    // The picked customer; 0 when the window was left in any other way.
    int escolhido() const { return Escolhido; }

    QTableView *dbgridforn;
    QLineEdit *edtbusca;
    QButtonGroup *rgc;
    QPushButton *btok, *btvolta, *btnovo, *btalterar, *btfiltrar, *btdesfiltrar, *btimportar;

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    enum class TLista { Todos, Filtrada, Palavras };

    int atual() const;
    std::vector<int> ler_chaves();
    // Reads the list afresh, on that customer or else on its first row.
    void listar(int codigo_atual);
    void mostrar(const TFiltro_cliente &novo, TLista lista, int codigo_atual = 0);
    void digitar(const QString &texto);
    void procurar();
    int localizar_na_lista(const QString &inicio) const;
    void mostrar_cliente();
    void confirmar();
    void cadastrar(int cliente);
    void filtrar();
    void importar();

    TOperador_tela Tela;
    TOperador &Operador;
    TModelo_paginado<TCliente> *Clientes;
    std::vector<std::pair<QLineEdit *, QString TCliente::*>> Campos;
    QLineEdit *Codigo;
    QLabel *Vazio;
    TLista Lista = TLista::Todos;
    std::vector<int> Todos; // all customers in the chosen order
    int Escolhido = 0;
};

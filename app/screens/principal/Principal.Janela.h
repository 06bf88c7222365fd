#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

class QLabel;
class QStackedLayout;
class QTimer;
class QVBoxLayout;

// The main window: the invoices that are not issued yet, with the services of the selected one.
class Tfrmprinc : public TJanela {
public:
    // Messages and questions go to the operator given, else to the one in front of the screen.
    explicit Tfrmprinc(TOperador *operador = nullptr);

    QLabel *titulo;
    QTableView *dbgridprod;     // drafts
    QTableView *dbgridservicos; // services of the selected draft

    void btenviarClick();
    void btvisualizarClick();
    void btexcluirClick();

    // Reads the drafts afresh and keeps the selected one, or goes to a new one.
    void atualizar(int rascunho = 0);
    int rascunho_atual() const; // 0 without one

    void reject() override {} // Esc does not end the program

protected:
    void ao_abrir() override;
    void closeEvent(QCloseEvent *evento) override;

private:
    void montar_botoes();
    // A button of the main window: its action runs, then the list is read again.
    QPushButton *acao(const QString &nome, const QString &texto, const QKeySequence &tecla,
                      const std::function<void()> &ao_acionar);
    void iniciar();
    void conferir_empresa();
    bool conferir_servicos(); // offers the register while it is empty; false when it stays so
    void mostrar_empresa();
    void mostrar_duvidas();
    void mostrar_servicos();
    void mostrar_vazio();
    void tentar_atualizar(int rascunho = 0);
    void marcar_tempo();

    TOperador_tela Tela;
    TOperador &Operador;
    TModelo<TRascunho> *Rascunhos;
    TModelo<TRascunho_linha> *Servicos;
    QLabel *Empresa, *Duvidas, *Vazio;
    QStackedLayout *Pilha;
    QVBoxLayout *Botoes;
    QTimer *Relogio;
    int Ocupada = 0;
    bool Iniciada = false;
};

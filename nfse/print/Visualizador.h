#pragma once

#include "nfse/print/Impressao.h"

#include <QDialog>

class QScrollArea;

// Shows the pages of a print-out before they go to paper or into a file. They are drawn anew at every zoom, so they
// stay sharp. Keys: Ctrl+P, Ctrl+S, Esc, Home, End, Ctrl with "+", "-", "0" (whole width) or the mouse wheel.
class TVisualizador : public QDialog {
public:
    explicit TVisualizador(TImpressao impressao, QWidget *pai = nullptr);

    QString Impressora; // offered first when printing

    void SetZoom(double zoom);
    void AjustarALargura();

protected:
    void resizeEvent(QResizeEvent *evento) override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    void Imprimir();
    void SalvarComo();
    void Tentar(void (TVisualizador::*acao)());

    TImpressao FImpressao;
    QScrollArea *FRolagem;
    QWidget *FPaginas;
    double FZoom = 1; // 1 is the size on paper
    bool FLarguraInteira = true;
};

#pragma once

#include "app/dados/Clientes.h"
#include "app/screens/comum/Janela.h"

class QButtonGroup;
class TEdit;

// Filters the list of customers by several fields at once.
class Tfrmfiltro : public TJanela {
public:
    explicit Tfrmfiltro(QWidget *pai = nullptr);

    // What the operator asked for; none when the list stays as it is.
    const std::optional<TFiltro_cliente> &escolhido() const { return Escolhido; }

    TEdit *edtnome, *edtfantasia, *edtbairro, *edtcidade, *edtuf, *edtemail, *edtfone, *edtprofissao, *edtcontato,
        *edtobs, *edtbusca;
    QButtonGroup *rgcli, *rgforn;

private:
    void aplicar();
    std::optional<TFiltro_cliente> Escolhido;
};

#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

#include <optional>

class QCheckBox;
class QLabel;
class QListWidget;
class QPlainTextEdit;
class QStackedWidget;
class TEdit;

// An e-mail with attachments, checked by the operator before it goes out.
class Tfrmemailnfce : public TJanela {
public:
    explicit Tfrmemailnfce(QWidget *pai = nullptr, TOperador &operador = operador_tela());

    // Set by the opener.
    QStringList arquivos_anexo; // full names
    QString assunto;
    QString cliente;       // code; empty: the e-mail goes to no customer
    int tipo_de_email = 2; // 2 an issued invoice, 3 files for the accountant

    TEdit *edtemail, *edtassunto;
    QPlainTextEdit *edtcorpo;
    QListWidget *anexos;
    QCheckBox *cbsalvar;
    QLabel *painel; // stands in the place of the customer when there is none

    void btenviarClick();
    void btadicionarClick();
    void btremoverClick();

protected:
    void ao_abrir() override;

private:
    TOperador &Operador;
    QStackedWidget *Destino;
    TEdit *edtcodigo, *edtnome, *edtfantasia;
    std::optional<TCliente> Cliente;
};

// Opens the window for an issued invoice, with its PDF and XML attached.
void abrir_email_nfse(const TNota_arquivada &nota, QWidget *pai = nullptr, TOperador &operador = operador_tela());

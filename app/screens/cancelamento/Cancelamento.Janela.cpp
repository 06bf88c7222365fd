#include "app/screens/cancelamento/Cancelamento.Janela.h"

#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Dmnfse.h"
#include "app/geral/Textos.h"
#include "app/screens/cancelamento/Cancelamento.Acoes.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"

#include <QDate>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

TEdit *novo_motivo(const char *proibidos, QWidget *pai)
{
    auto *edit = new TEdit("edtmotivo", TLetras::Maiusculas, 50, pai);
    edit->setValidator(new QRegularExpressionValidator(QRegularExpression(proibidos), edit));
    edit->setMinimumWidth(480);
    return edit;
}

QHBoxLayout *novos_botoes(QPushButton *ok, QPushButton *volta)
{
    auto *botoes = new QHBoxLayout;
    botoes->addStretch();
    botoes->addWidget(ok);
    botoes->addWidget(volta);
    return botoes;
}

} // namespace

Tfrmcancelanfe::Tfrmcancelanfe(TOperador &operador, int numero, QWidget *pai)
    : TJanela("Cancelar NFe", pai), Operador(operador), Numero(numero)
{
    setObjectName("frmcancelanfe");
    edtmotivo = novo_motivo("[^\"']*", this);
    edtmotivo->AoEntrar = [this] { btokClick(); };
    // What cannot be undone names its invoice.
    auto *qual = new QLabel(this);
    qual->setObjectName("nota");
    qual->setTextFormat(Qt::PlainText);
    qual->setWordWrap(true);
    if (const auto nota = ler_anfse(dm().banco(), numero))
        qual->setText(QString("NFSe %1, de %2, R$ %3\n%4")
                          .arg(nota->nNf)
                          .arg(data_para_texto(nota->data_emissao), formatar_numero(nota->valorservicos, 2),
                               nota->nome.isEmpty() ? "Tomador não informado" : nota->nome));
    auto *dica = new QLabel("Justificativa para o cancelamento. Deve possuir acima de 15 caracteres.", this);
    btok = botao("btok", "&Efetuar o cancelamento da NFSe", {}, [this] { btokClick(); });
    btvolta = botao("btvolta", "ESC - Voltar", {}, [this] { reject(); });

    auto *campos = new QGridLayout;
    rotular(campos, 0, 0, "&Motivo do cancelamento", edtmotivo);
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(20, 16, 20, 16);
    caixa->setSpacing(12);
    caixa->addWidget(novo_titulo("Cancelamento de NFSe", this));
    caixa->addWidget(qual);
    caixa->addLayout(campos);
    caixa->addWidget(dica);
    caixa->addStretch();
    caixa->addLayout(novos_botoes(btok, btvolta));
    folgar_rotulos(*this);
}

void Tfrmcancelanfe::btokClick()
{
    if (cancelar_nota(dm(), dmnfse(), Operador, Numero, edtmotivo->text()))
        accept();
}

Tfrmanular::Tfrmanular(TOperador &operador, QWidget *pai)
    : TJanela("Inutilização de numeração", pai), Operador(operador)
{
    setObjectName("frmanular");
    edtmotivo = novo_motivo("[^\"]*", this);
    edtano = new TEdit("edtano", TLetras::Algarismos, 4, this);
    edtmodelo = new TEdit("edtmodelo", TLetras::Algarismos, 2, this);
    edtserie = new TEdit("edtserie", TLetras::Algarismos, 2, this);
    edtnumero = new TEdit("edtnumero", TLetras::Algarismos, 10, this);
    edtano->setText(QString::number(QDate::currentDate().year()));
    edtmodelo->setText("55");
    edtserie->setText("1");
    btok = botao("btok", "&Inutilizar", {}, [this] { btokClick(); });
    btvolta = botao("btvolta", "ESC - Voltar", {}, [this] { reject(); });

    auto *campos = new QGridLayout;
    campos->setHorizontalSpacing(12);
    rotular(campos, 0, 0, "&Justificativa da inutilização", edtmotivo, 4);
    rotular(campos, 1, 0, "&Ano", edtano);
    rotular(campos, 1, 1, "&Modelo", edtmodelo);
    rotular(campos, 1, 2, "&Série", edtserie);
    rotular(campos, 1, 3, "&Número para inutilizar", edtnumero);
    campos->setColumnStretch(3, 1);
    for (TEdit *curto : {edtano, edtmodelo, edtserie})
        curto->setFixedWidth(80);
    auto *caixa = new QVBoxLayout(this);
    caixa->setContentsMargins(20, 16, 20, 16);
    caixa->setSpacing(12);
    caixa->addWidget(novo_titulo("Inutilização de numeração de NFe", this));
    // Who comes here from an NFS-e that was not sent could take its number for one that must be given up.
    caixa->addWidget(new QLabel("Só para notas de produtos (NF-e). O número de uma NFS-e não se inutiliza.", this));
    caixa->addLayout(campos);
    caixa->addStretch();
    caixa->addLayout(novos_botoes(btok, btvolta));
    folgar_rotulos(*this);
}

void Tfrmanular::btokClick()
{
    if (inutilizar_numero(dm(), dmnfse(), Operador,
                          {.motivo = edtmotivo->text(),
                           .ano = edtano->text(),
                           .modelo = edtmodelo->text(),
                           .serie = edtserie->text(),
                           .numero = edtnumero->text()}))
        accept();
}

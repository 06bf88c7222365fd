#pragma once

#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/configuracoes/Configuracoes.Acoes.h"
#include <functional>
#include <vector>

class QCheckBox;
class QComboBox;
class QFormLayout;
class QLineEdit;
class QPushButton;
class QTabWidget;

// Company, invoice, certificate, mail, folders and network. Opens by itself while the company has no CNPJ.
class Tfrmconfiguracoes : public TJanela {
public:
    Tfrmconfiguracoes(Tdm &dm, TOperador &operador, QWidget *pai = nullptr);

    void salvar();
    void reject() override; // asks before it discards what was typed
    QTabWidget *paginas;
    QPushButton *btsalvar, *btvolta;

private:
    QFormLayout *pagina(const QString &titulo);
    TEdit *campo(QFormLayout *formulario, const QString &rotulo, const QString &nome, QString *valor, TLetras letras,
                 int largura, int tamanho = 0);
    QLineEdit *senha(QFormLayout *formulario, const QString &rotulo, const QString &nome, const char *segredo);
    void opcao(QFormLayout *formulario, const QString &texto, const QString &nome, bool *valor);
    QComboBox *lista(QFormLayout *formulario, const QString &rotulo, const QString &nome);
    void escolher(QFormLayout *formulario, const QString &rotulo, const QString &nome, QString *valor,
                  std::function<QString(const QString &)> dialogo);
    void botao_da_pagina(QFormLayout *formulario, const QString &texto, const QString &nome,
                         const std::function<void()> &acao);
    void mostrar_pagina_de(QWidget *campo);

    void montar_empresa();
    void montar_nota();
    void montar_vendas();
    void montar_certificado();
    void montar_email();
    void montar_pastas();
    void montar_rede();
    void mostrar(); // settings into the fields
    void colher();  // and back

    Tdm &Dm;
    TOperador &Operador;
    TConfiguracoes_programa C;
    QString PortaEmail, PortaBanco, Filial;
    TAlteracoes Alteracoes;
    std::vector<std::function<void()>> Mostrar, Colher;
};

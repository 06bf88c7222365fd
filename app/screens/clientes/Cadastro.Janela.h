#pragma once

#include "app/dados/Registros.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Grade.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"

class QCheckBox;
class QPlainTextEdit;
class QTabWidget;
class TEdit;
class TEditValor;
enum class TLetras;

// One customer or supplier, with contacts, pictures and notes.
class Tfrmcadcli : public TJanela {
public:
    explicit Tfrmcadcli(QWidget *pai = nullptr, TOperador &operador = operador_tela());

    // Set by the opener.
    bool novo = true;
    int codigo = 0; // the customer to edit

    int gravado() const { return Gravado; } // the customer that was saved; 0 when none was
    bool novocontato = false;

    TEdit *edtbuscacnpj, *edtnome, *edtfantasia, *edtcep, *edtendereco, *edtnumero, *edtcomplemento, *edtbairro,
        *edtcidade, *edtuf, *edtcnpj, *edtie, *edtfone, *edtcontato, *edtemail, *edtemailnfe, *edtemail_cobranca,
        *edtreferencia, *edtpagina, *edtdtcad, *edtdtnascim, *edtnaturalidade, *edtprofissao, *edtservico, *edtdescserv,
        *edtvalor, *edtcodigo, *edtidcli, *edtcod_representante, *edtnome_representante;
    TEditValor *edtlimite;
    QCheckBox *cbserv, *cbbloqueio, *cblimite, *cbcliente, *cbfornece, *cbalerta;
    QPlainTextEdit *edtobs;
    QPushButton *btsalvar, *btcancelar;
    QTabWidget *pgc; // contacts, one contact, pictures

    QTableView *dbgridcli, *dbgridimagens;
    TEdit *edtnomecontato, *edtdescricaocontato, *edtfonecontato, *edtemailcontato;

    void reject() override; // Esc leaves the form of a contact first; both ask before typed text is lost

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    enum TPagina { Contatos, Contato, Imagens };

    void montar_ficha(class QVBoxLayout *caixa);
    void montar_paginas();
    TEdit *campo(const QString &nome, TLetras letras, int tamanho, QString TCliente::*membro);
    QPushButton *procurar(const QString &nome, const QString &dica, const std::function<void()> &acao);

    // The record and the form
    void abrir_cliente(int cliente);
    void mostrar_cliente(const TCliente &cliente);
    TCliente ler_ficha() const;
    void mostrar_gravado(); // what belongs to a saved customer only
    void receber(const TCadastro_cliente &cadastro);

    // Look-ups
    void buscar_documento();
    bool aproveitar_documento(); // false when it was refused
    void consultar_endereco();
    void conferir_cidade();
    void escolher_cidade();
    void conferir_servico();
    void mostrar_servico(const TServico_cadastro &servico);
    void conferir_representante();

    // What is typed; false when it was refused
    bool conferir_documento();
    bool conferir_ie();
    void recusar(TEdit *campo, const QString &texto);

    void salvar();

    void mostrar_pagina(int pagina);
    void listar_contatos_do_cliente(int linha = 0);
    void editar_contato(bool novo);
    void salvar_contato();
    void excluir_contato_atual();
    void listar_imagens_do_cliente(int linha = 0);
    void nova_imagem();
    void ver_imagem();
    void exportar_imagem();
    void descrever_imagem();
    void excluir_imagem_atual();

    TOperador &Operador;
    std::vector<std::pair<TEdit *, QString TCliente::*>> Textos;
    std::vector<std::pair<QCheckBox *, bool TCliente::*>> Escolhas;
    TCliente Lido;    // as the database had it; `obs` holds the notes
    TCliente Inicial; // what the form showed at first
    QString Empresa;  // whose data the form got from the register or a query; empty while all was typed
    TAlteracoes Alteracoes, AlteracoesContato;
    int Gravado = 0;
    TModelo<TCliente_contato> *ListaContatos;
    TModelo<TCliente_imagem> *ListaImagens;
};

#pragma once

#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/editor/Editor.Acoes.h"

class QBoxLayout;
class QComboBox;
class QGroupBox;

// Composes or changes one draft. Everything typed is kept until it is saved.
class Tfrmedtnfse : public TJanela {
public:
    Tfrmedtnfse(TEdicao &edicao, TOperador &operador, QWidget *pai = nullptr);

    // False when something is missing: the operator was told, and the window stays open.
    bool salvar_nfse();
    void reject() override; // asks before it discards what was typed

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    struct TParte { // taker or intermediary
        const char *nome;
        TEdit *codigo;
        std::vector<std::pair<TEdit *, QString TCliente::*>> campos;
        int TRascunho::*membro;
    };

    TEdit *edit(const QString &nome, int tamanho = 0);
    TEdit *mostrador(const QString &nome);
    TEditValor *valor(const QString &nome, double TRascunho_linha::*membro, int decimais, int decimais_maximos);
    void avisar_corte(int tamanho);
    QWidget *com_busca(TEdit *campo, const QString &nome, const QString &dica, const QKeySequence &tecla,
                       const std::function<void()> &acao);
    QWidget *montar_nota();
    QWidget *montar_tomador();
    QWidget *montar_intermediario();
    QWidget *montar_outras_infos();
    QWidget *montar_servico();
    void ordenar_campos();

    void mostrar_parte(const TParte &parte, bool com_codigo = true);
    void mostrar_intermediario(bool ha);
    void definir_parte(const TParte &parte, int codigo);
    void conferir_parte(const TParte &parte);
    void procurar_parte(const TParte &parte, TEdit *campo, TEdit *proximo);
    int escolher_cliente(const TParte &parte);
    void buscar_parte(const TParte &parte);

    TRascunho_linha &linha() { return Edicao.linhas[Atual]; }
    void mostrar_linha(); // the line into the fields
    void colher_linha();  // and back
    void mostrar_totais();
    bool conferir_valores();
    bool conferir_servico();
    bool conferir_cidade();
    void recalcular();
    void ir_para_linha(int passo);
    void descrever_codigos();
    void servico_por_codigo();
    void aceitar_servico_digitado();
    void definir_servico(const TServico_cadastro &servico);
    void btbuscaClick();
    void btnbuscaclassemoClick();
    void btbuscanbsClick();
    void btbuscacidadeClick();
    void btnumeroClick();
    void consultar_cnae();
    bool recusar(const QString &texto, TEdit *campo);

    TEdicao &Edicao;
    TOperador &Operador;
    std::size_t Atual = 0;
    TParte Tomador{}, Intermediario{};
    std::vector<std::pair<TEditValor *, double TRascunho_linha::*>> Valores;
    std::vector<std::pair<TEdit *, QString TRascunho_linha::*>> Textos;
    QString CnpjMostrado;
    TAlteracoes Alteracoes;

    QGroupBox *Servico, *QuadroIntermediario;
    QBoxLayout *Partes;
    QComboBox *cbcnae;
    TEdit *edtnumero, *edtdtemissao, *edtcodigo, *edtcodigo_intermediario, *edtcnpj_intermediario, *edtoutrasinfos,
        *edtcodigo_serv, *edtcodserv, *edtdesccodserv, *edtdeducoes, *edtcodtribmun, *edtcodnbs, *edtdescnbs, *edttotal,
        *edtvldescontoincond, *edtvldescontocond, *edtliquido, *edtcidade, *edtuf;
    TTexto *edtdescricao;
    TEditValor *edtqtde, *edtvalor, *edtdescontopincond, *edtdescontopcond, *edtaliq;
    QPushButton *btsalvanf, *btcancela;
};

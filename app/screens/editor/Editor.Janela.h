#pragma once

#include "app/screens/comum/Janela.h"
#include "app/screens/editor/Editor.Acoes.h"

class QComboBox;
class QGroupBox;
class TEdit;
class TEditValor;

// Composes or changes one draft. Everything typed is kept until it is saved.
class Tfrmedtnfse : public TJanela {
public:
    Tfrmedtnfse(TEdicao &edicao, TOperador &operador, QWidget *pai = nullptr);

    // False when something is missing: the operator was told, and the window stays open.
    bool salvar_nfse();

protected:
    void ao_abrir() override;
    bool eventFilter(QObject *objeto, QEvent *evento) override;

private:
    struct TParte { // taker or intermediary
        TEdit *codigo;
        std::vector<std::pair<TEdit *, QString TCliente::*>> campos;
        int TRascunho::*membro;
    };

    TEdit *edit(const QString &nome, int tamanho = 0);
    TEdit *mostrador(const QString &nome);
    TEditValor *valor(const QString &nome, double TRascunho_linha::*membro, int decimais, int decimais_maximos);
    void avisar_quando_cheio(TEdit *campo);
    QWidget *com_busca(TEdit *campo, const QString &nome, const QString &dica, const QKeySequence &tecla,
                       const std::function<void()> &acao);
    QWidget *montar_nota();
    QWidget *montar_tomador();
    QWidget *montar_intermediario();
    QWidget *montar_outras_infos();
    QWidget *montar_servico();
    void ordenar_campos();

    void mostrar_parte(const TParte &parte, bool com_codigo = true);
    void definir_parte(const TParte &parte, int codigo);
    void conferir_parte(const TParte &parte);
    void tomador_por_codigo();
    void procurar_intermediario(TEdit *campo);
    void buscar_parte(const TParte &parte);

    TRascunho_linha &linha() { return Edicao.linhas[Atual]; }
    void mostrar_linha();
    bool conferir_valores();
    bool conferir_servico();
    void colher_linha();
    void mostrar_totais();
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

    QGroupBox *Servico;
    QComboBox *cbcnae;
    TEdit *edtnumero, *edtdtemissao, *edtcodigo, *edtcodigo_intermediario, *edtcnpj_intermediario, *edtoutrasinfos,
        *edtcodigo_serv, *edtcodserv, *edtdesccodserv, *edtdeducoes, *edtcodtribmun, *edtcodnbs, *edtdescnbs,
        *edtdescricao, *edttotal, *edtvldescontoincond, *edtvldescontocond, *edtliquido, *edtcidade, *edtuf;
    TEditValor *edtqtde, *edtvalor, *edtdescontopincond, *edtdescontopcond, *edtaliq;
    QPushButton *btsalvanf, *btcancela;
};

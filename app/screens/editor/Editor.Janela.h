#pragma once

#include "app/screens/comum/Janela.h"
#include "app/screens/editor/Editor.Acoes.h"

class QComboBox;
class QGroupBox;
class TEdit;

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
    struct TValor {
        TEdit *edit;
        double TRascunho_linha::*membro;
        int decimais, decimais_maximos;
    };

    TEdit *edit(const QString &nome, int tamanho = 0);
    TEdit *mostrador(const QString &nome);
    TEdit *valor(const QString &nome, double TRascunho_linha::*membro, int decimais, int decimais_maximos = 0);
    QWidget *com_busca(TEdit *campo, const QString &nome, const QString &dica, const QKeySequence &tecla,
                       const std::function<void()> &acao);
    QWidget *montar_nota();
    QWidget *montar_tomador();
    QWidget *montar_intermediario();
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
    void colher_linha();
    void mostrar_valores();
    void recalcular();
    void ir_para_linha(int passo);
    void descrever_codigos();
    void servico_por_codigo();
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
    std::vector<TValor> Valores;
    std::vector<std::pair<TEdit *, QString TRascunho_linha::*>> Textos;
    QString CidadeMostrada, UfMostrada, CnpjMostrado;

    QGroupBox *Servico;
    QComboBox *cbcnae;
    TEdit *edtnumero, *edtdtemissao, *edtcodigo, *edtcodigo_intermediario, *edtcnpj_intermediario, *edtoutrasinfos,
        *edtcodigo_serv, *edtcodserv, *edtdesccodserv, *edtqtde, *edtvalor, *edtdescontopincond, *edtdescontopcond,
        *edtdeducoes, *edtcodtribmun, *edtcodnbs, *edtdescnbs, *edtdescricao, *edttotal, *edtvldescontoincond,
        *edtvldescontocond, *edtliquido, *edtcidade, *edtuf, *edtaliq;
    QPushButton *btsalvanf, *btcancela;
};

#pragma once

#include "app/dados/Registros.h"
#include "app/emissao/Apresentacao.h"
#include "app/geral/Operador.h"

#include <functional>

class Tdm;
class Tdmnfse;
class TNFSe;
struct TDadosPessoa;

// What the manager of issued invoices does with an archived invoice, named by its key.
class TAcoes_gerenciador {
public:
    TAcoes_gerenciador(Tdm &dm, Tdmnfse &dmnfse, TOperador &operador)
        : FDm(dm), FDmnfse(dmnfse), FOperador(operador), FApresentacao(dm, dmnfse, operador)
    {
    }

    void imprimir(int numero);
    void imprimir_cancelamento(int numero);
    // Asks the service for the invoice and its cancellation, and stores what it has when the operator agrees.
    void consultar(int numero);

    enum class TAnular { Nada, Cancelar, Inutilizar };
    TAnular escolher_anulacao(int numero); // tells why when there is nothing to do

    bool exportar(int numero, const QString &arquivo);
    // Both return how many documents were written; those that are missing are named to the operator.
    int exportar_todas(const std::vector<int> &chaves, const QString &pasta);
    // The documents of all invoices issued in production between the two dates, as a zip file. Its full name; empty
    // when there are none or the operator does not want an incomplete one. In the test environment it offers the tests
    // when there is nothing else.
    QString arquivar_para_contabilidade(const QDate &inicio, const QDate &fim);

    // Makes a draft like the invoice, and a customer when its taker is not registered. The draft's key, else 0.
    int refazer(int numero);

    // During long work: what is being done, and how much of it.
    std::function<void(const QString &etapa, int feito, int total)> AoAvancar;

private:
    std::optional<TNota_arquivada> ler(int numero, const QString &sem_nota);
    void avisar(const QString &texto, const QString &detalhe = {}) { FOperador.avisar(texto, detalhe); }
    void avancar(const QString &etapa, int feito, int total)
    {
        if (AoAvancar)
            AoAvancar(etapa, feito, total);
    }
    int cliente_da_nota(const TNFSe &nota);
    int cliente_da_parte(const TDadosPessoa &parte);
    int refazer_nfse(const TNFSe &nota, const std::vector<TNota_linha> &arquivadas);

    Tdm &FDm;
    Tdmnfse &FDmnfse;
    TOperador &FOperador;
    TApresentacao FApresentacao;
};

#include "app/dados/Contadores.h"

#include "app/dados/Banco.h"

int proximo_dps(TBanco &banco)
{
    // The column holds the next number. The first one lies above all that were ever used.
    const QString maior = "(select coalesce(max(" + banco.SqlNumeroDoTexto("documento_numero") + "),0) from ";
    for (;;) {
        const int numero = banco
                               .Valor("update sistema set dps=coalesce(dps," +
                                      banco.SqlMaior(maior + "nfse)", maior + "anfse)") + "+1)+1 returning dps-1")
                               .toInt();
        // Once the counter was set back, a draft may still hold the number.
        if (banco.Valor("select count(*) from nfse where documento_numero=?", {QString::number(numero)}).toInt() == 0)
            return numero;
    }
}

void definir_proximo_dps(TBanco &banco, int numero) { banco.Executar("update sistema set dps=?", {numero}); }

int proximo_movimento(TBanco &banco)
{
    return banco
        .Valor("update sistema set movimento=" +
               banco.SqlMaior("coalesce(movimento,0)", "(select coalesce(max(numero),0) from anfse)") +
               "+1 returning movimento")
        .toInt();
}

// Code 1 is the sales system's unnamed customer: a sale to it has no taker.
int proximo_cliente_sequencial(TBanco &banco)
{
    return banco
        .Valor("update sistema set CLI_Numero_sequencial=" +
               banco.SqlMaior("coalesce(CLI_Numero_sequencial,0)",
                              "(select coalesce(max(codigo),1) from cliente where codigo>0)") +
               "+1 returning CLI_Numero_sequencial")
        .toInt();
}

#include "app/dados/Contadores.h"

#include "app/dados/Banco.h"
#include "app/dados/Configuracoes.h"

#include <QSqlQuery>

namespace {

// The first number from this one on that no invoice of the series has. Test and production count apart.
int pular_emitidas(TBanco &banco, int numero)
{
    const TConfig_nf config = ler_confignf(banco);
    const QVariantList serie{config.serie_da_dps(), config.ambiente()};
    const QString emitidas = " from anfse where enviada is true and serie=? and ambiente=? and ";
    if (!banco.Valor("select numero" + emitidas + "documento_numero=?", serie + QVariantList{QString::number(numero)})
             .isValid())
        return numero;
    const QString dps = banco.SqlNumeroDoTexto("documento_numero");
    banco.Consultar("select distinct " + dps + emitidas + dps + ">=? order by 1", serie + QVariantList{numero},
                    [&](const QSqlQuery &linha) { numero += linha.value(0).toInt() == numero ? 1 : 0; });
    return numero;
}

} // namespace

int proximo_dps(TBanco &banco)
{
    // The column holds the next number. The first one lies above all that were ever used.
    const QString maior = "(select coalesce(max(" + banco.SqlNumeroDoTexto("documento_numero") + "),0) from ";
    for (;;) {
        const int numero = banco
                               .Valor("update sistema set dps=coalesce(dps," +
                                      banco.SqlMaior(maior + "nfse)", maior + "anfse)") + "+1)+1 returning dps-1")
                               .toInt();
        // Once the counter was set back, an invoice or a draft may have the number.
        if (const int livre = pular_emitidas(banco, numero); livre != numero)
            banco.Executar("update sistema set dps=" + banco.SqlMaior("dps", "cast(? as integer)"), {livre});
        else if (banco.Valor("select count(*) from nfse where documento_numero=?", {QString::number(numero)}).toInt() ==
                 0)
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

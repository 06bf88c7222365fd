#include "nfse/providers/fintelISS/fintelISS.h"

// The totals stand beside the list. What the city worked out for the invoice wins over them.
void TNFSeR_fintelISS202::LerListaServicos(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerListaServicos(no);
    const TXmlNode grupo = Filho(no, "ValoresServico");
    TValores &v = NFSe->Servico.Valores;
    const std::pair<const char *, double TValores::*> valores[] = {
        {"ValorPis", &TValores::ValorPis},   {"ValorCofins", &TValores::ValorCofins},
        {"ValorInss", &TValores::ValorInss}, {"ValorIr", &TValores::ValorIr},
        {"ValorCsll", &TValores::ValorCsll}, {"ValorLiquidoNfse", &TValores::ValorLiquidoNfse},
    };
    for (const auto &[nome, campo] : valores)
        if (v.*campo == 0)
            v.*campo = Decimal(grupo, nome);
}

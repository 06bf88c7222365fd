#pragma once

#include "nfse/model/NFSeXClass.h"

// Where an invoice says that the taker keeps back the federal tax with that amount. The base fills it in each invoice
// that is sent.
inline TnfseSimNao TValores::*MarcaDeRetencao(double TValores::*valor)
{
    return valor == &TValores::ValorPis      ? &TValores::RetidoPis
           : valor == &TValores::ValorCofins ? &TValores::RetidoCofins
           : valor == &TValores::ValorCsll   ? &TValores::RetidoCsll
           : valor == &TValores::ValorInss   ? &TValores::RetidoInss
                                             : &TValores::RetidoIr;
}

inline bool Retido(const TValores &v, double TValores::*valor) { return v.*MarcaDeRetencao(valor) == snSim; }
inline double ValorRetido(const TValores &v, double TValores::*valor) { return Retido(v, valor) ? v.*valor : 0; }

// The place of a service in another city that the document does not name.
inline constexpr const char *CidadeNaoDita = "0000000";

#pragma once

#include "nfse/core/NFSeX.h"
#include "tests/apoio/provedores/Entradas.h"

#include <span>

// An operation of the component, asked about NFS-e 77 of RPS 12 in batch 5 unless the case says otherwise.
struct TOperacaoDeTeste {
    std::string_view Nome;
    bool TNFSeXServicosDispobilizados::*Oferta; // where a provider announces it; nullptr: another form of such a one
    TMetodo Metodo;
    const TNFSeWebserviceResponse &(*Executar)(TNFSeX &, const TEntradas &); // a case gives its inputs
};

std::span<const TOperacaoDeTeste> Operacoes();
const TOperacaoDeTeste &OperacaoChamada(std::string_view nome); // raises when there is none

#pragma once

// The same fact stands in several fields of an invoice, and each city's layout reads one of them. Whoever fills an
// invoice says it once.

#include "nfse/model/NFSeXClass.h"

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class TIni;

struct TContextoDaNota {
    TDadosPrestador Emissor;          // the configured company; its city is the one whose system is used
    const TIni *Municipios = nullptr; // a section per IBGE code with "Nome" and "UF"
    std::string QuebraLinha = ";";    // stands for a line break in descriptions
};

// Fills the empty fields of an invoice that was not issued yet, and takes the punctuation off its numbers. A field that
// holds anything stays, an enumeration beyond its initial value too. A second time it changes nothing.
void CompletarNota(TNFSe &nota, const TContextoDaNota &contexto);

// The amounts that an item shares with the service.
std::span<const std::pair<double TValores::*, double TItemServicoCollectionItem::*>> ValoresDosItens();

// Which of the three contributions the taker keeps back. Where the code does not say, all of them beside a withheld
// CSLL, else none.
struct TContribuicoesRetidas {
    bool Pis = false, Cofins = false, Csll = false;
    bool operator==(const TContribuicoesRetidas &) const = default;
};
TContribuicoesRetidas ContribuicoesRetidas(TtpRetPisCofins codigo, bool comCsll);

// The CSLL out of vRetCSLL, which holds the three contributions together.
double CsllRetida(const TtribFed &tributos);

// The national codes, of six figures, below an item of the law's list.
std::vector<std::string> CodigosNacionaisDoItem(std::string_view item);

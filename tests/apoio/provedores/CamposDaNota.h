#pragma once

// Every field of an invoice by its path, such as "Servico.ItemServico#2.Descricao". Values are those of a tree:
// enumerations by name, dates as 2026-11-05 or 2026-11-05T14:30:00, and empty for what a new invoice has.

#include "nfse/model/NFSeXClass.h"
#include "tests/apoio/provedores/Arvore.h"

struct TCampo {
    std::string Caminho, Valor;
    bool Inicial = false; // it holds what a new invoice holds
};
using TCampos = std::vector<TCampo>;

TCampos CamposDaNota(const TNFSe &nota); // all of them, in the order of the model

// An empty value puts a field, a group or a list back, and takes an item out. Raises for what the model does not have.
void DefinirCampo(TNFSe &nota, const TCampo &campo);

// "Tomador{Contato{Email=x}}" and "Tomador.Contato.Email=x" say the same.
TCampos CamposDaArvore(const TArvore &arvore);
TArvore ArvoreDosCampos(const TCampos &campos);

// Whether a path is that of the group or of something in it.
bool DentroDe(const std::string &caminho, const std::string &grupo);

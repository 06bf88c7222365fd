#pragma once

// Tables that writers, readers and providers share.

#include "nfse/model/NFSeXConversao.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

class TIni;
struct TConfigGeral;

// Name and state of a municipality, from a table with a section per IBGE code and the keys "Nome" and "UF". Both ""
// when the table does not have it.
std::string ObterNomeMunicipioUF(const TIni *municipios, std::string_view codigoIBGE, std::string &uf);

// Figures of an item of the service list, those of "1" and "1.07" completed to "01" and "0107".
std::string CodigoDoItem(std::string_view codigo);

// By the figures of the code, from the file beside the program when the provider asks for it, else from the national
// list of services. "" when unlisted.
std::string ItemListaServicoDescricao(const TConfigGeral &configuracao, std::string_view codigo);

// "F" for a person, "E" for a company abroad, else "J".
const char *LetraDoTipoDePessoa(TTipoPessoa tipo);

// Of a telephone's figures; empty when they have none.
std::string CodigoDeArea(std::string_view telefone);

// For Codigos.Usar: the six special regimes of ABRASF, and a code for none.
inline constexpr TCodigo<TnfseRegimeEspecialTributacao> RegimesComNenhum[] = {
    {retNenhum, "0"},
    {retMicroempresaMunicipal, "1"},
    {retEstimativa, "2"},
    {retSociedadeProfissionais, "3"},
    {retCooperativa, "4"},
    {retMicroempresarioIndividual, "5"},
    {retMicroempresarioEmpresaPP, "6"},
};

// The way back of CodigoMoedaToCodigoISO.
int CodigoISOToCodigoMoeda(int codigo);

// Each "%Name%" of a link template becomes its value, encoded for an address.
std::string ExpandirLink(std::string_view modelo,
                         std::initializer_list<std::pair<std::string_view, std::string_view>> valores);

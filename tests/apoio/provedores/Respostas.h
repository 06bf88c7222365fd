#pragma once

#include "tests/apoio/provedores/Casos.h"
#include "tests/apoio/provedores/ServicoDeTeste.h"

// The answers of a case as they go over the wire, one per request: those of Primeiro, its own, those of Depois.
std::vector<TRespostaDeTeste> RespostasDoCaso(const TCaso &caso);
// The document of its last own answer, when that is put into the envelope of the case; else empty.
std::string DocumentoEnvelopado(const TCaso &caso);

std::string EnvelopeSoap(const std::string &corpo);

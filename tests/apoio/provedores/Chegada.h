#pragma once

#include "tests/apoio/provedores/ServicoDeTeste.h"
#include "tests/apoio/provedores/Textos.h"

// A request as the service reads it.
struct TChegada {
    std::string Bytes;
    std::string Texto;    // the whole body with the message decoded in its place, then what was opened
    std::string Mensagem; // the innermost XML document, or else the message
};

// Takes the message out in the way that the case says, and fails the test where the request is wrapped in another.
// vez: which of the case's own requests it is, from 0.
TChegada Desembrulhar(const TCaso &caso, const TPedidoRecebido &pedido, std::size_t vez);

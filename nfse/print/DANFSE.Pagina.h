#pragma once

#include "nfse/print/Folha.h"

#include <functional>
#include <string>
#include <string_view>

class TDadosDANFSE;

struct TMunicipioImpresso {
    std::string Nome, UF;
};

struct TOpcoesDANFSE {
    bool Cancelada = false;
    bool Substituida = false;
    bool ImprimeCanhoto = false;
    double LiquidoDoRascunho = 0;    // a declaration holds no net value: shown while there is no invoice
    std::string QuebradeLinha = ";"; // stands for a line break in the free texts of the document
    QImage LogoNFSe;                 // without one the mark is written in letters
    std::function<TMunicipioImpresso(std::string_view codigoIbge)> Municipio; // empty texts for an unknown code
};

// The form "DANFSe v2.0": always one page.
TFolha MontarDANFSE(const TDadosDANFSE &dados, const TOpcoesDANFSE &opcoes);

// Address that the invoice's code leads to; the key is the 50 characters without "NFS".
std::string EnderecoConsultaPublica(std::string_view chave);

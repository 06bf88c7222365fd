#pragma once

#include "nfse/model/NFSeXConversao.h"

#include <string>

class TNotaFiscal;

// The printer as the component knows it; the pages are in nfse/print.
class TNFSeXDANFSeClass {
public:
    virtual ~TNFSeXDANFSeClass() = default;

    virtual void ImprimirDANFSe(TNotaFiscal &nota) = 0;
    // Writes the PDF below PathPDF and returns its full name.
    virtual std::string ImprimirDANFSePDF(TNotaFiscal &nota) = 0;

    TTipoDANFSE TipoDANFSE = TTipoDANFSE::tpPadraoNacional;
    std::string Logo;     // of the city hall
    std::string LogoNFSe; // mark at the top left
    struct {
        std::string Logo;
    } Prestador;
    struct {
        double Altura = 0, Largura = 0;
    } ExpandeLogoMarcaConfig;
    double MargemDireita = 0, MargemEsquerda = 0, MargemSuperior = 0, MargemInferior = 0;
    bool ImprimeCanhoto = false;
    struct {
        int Aliquota = 2;
    } CasasDecimais;
    TnfseSimNao Producao = TnfseSimNao::snNao;
    bool Cancelada = false;
    std::string Impressora;
    bool MostraPreview = false;
    std::string PathPDF;
};

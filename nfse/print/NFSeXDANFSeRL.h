#pragma once

#include "nfse/core/NFSeXDANFSeClass.h"
#include "nfse/print/Impressao.h"

class QWidget;

// The DANFSe on paper, on the screen or as a PDF. Needs a running QApplication. Failures throw EDFeException.
class TNFSeXDANFSeRL : public TNFSeXDANFSeClass {
public:
    void ImprimirDANFSe(TNotaFiscal &nota) override;
    std::string ImprimirDANFSePDF(TNotaFiscal &nota) override;

    // The page as the settings have it, for a preview or for another list of pages.
    TImpressao Preparar(const TNotaFiscal &nota) const;

    QWidget *Janela = nullptr; // owner of the preview
};

#pragma once

#include "nfse/layouts/proprios/Smart4.h"

class TNFSeW_Smart4 : public smart4::TEscritor {
public:
    using TEscritor::TEscritor;

protected:
    void GerarNota(TElementoXml &nota) override;
    void GerarServico(TElementoXml &servico, const TItemServicoCollectionItem &item) override;

private:
    TXmlNode GerarTomador();
    TXmlNode GerarImpostos();
};

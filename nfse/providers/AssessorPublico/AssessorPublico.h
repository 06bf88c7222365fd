#pragma once

#include "nfse/layouts/proprios/Smart4.h"

class TNFSeW_AssessorPublico : public smart4::TEscritor {
public:
    using TEscritor::TEscritor;

protected:
    void GerarNota(TElementoXml &nota) override;
    void GerarServico(TElementoXml &servico, const TItemServicoCollectionItem &item) override;
    bool ForaDoMunicipio() const override;
};

class TNFSeR_AssessorPublico : public smart4::TLeitor {
public:
    using TLeitor::TLeitor;
    bool LerIni() override;

protected:
    std::string InscricaoDoPrestador(TXmlNode nota) const override;

private:
    void LerIniNfse();
};

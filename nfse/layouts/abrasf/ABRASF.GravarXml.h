#pragma once

#include "nfse/model/NFSeXGravarXml.h"

// What the writers of the two ABRASF generations share.
class TNFSeW_ABRASF : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;

protected:
    // For Configuracao: 5 % is written 0.05, but in cities with the parameter NaoDividir100.
    void AliquotaComoFracao();

    // Starts the document anew and gives its root.
    TXmlNode IniciarRps(bool comNameSpace);
    virtual TXmlNode GerarRpsSubstituido(); // called when there is a number

    bool TomadorVazio() const;
    bool EnderecoDoTomadorVazio() const;
};

#pragma once

#include "nfse/model/NFSeXGravarXml.h"

// What the writers of the two ABRASF generations share.
class TNFSeW_ABRASF : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;

    // Occurrence of each element: -1 never, 0 when filled, 1 always.
    int NrOcorrValorPis = 0, NrOcorrValorCofins = 0, NrOcorrValorInss = 0, NrOcorrValorIr = 0, NrOcorrValorCsll = 0;
    // Of the taker's data.
    int NrOcorrInscMunTomador = 0, NrOcorrComplTomador = 0, NrOcorrFoneTomador = 0, NrOcorrEmailTomador = 0;
    int NrOcorrInscEstTomador = -1, NrOcorrDDD = -1, NrOcorrTipoTelefone = -1;

protected:
    // For Configuracao: 5 % is written 0.05, but in cities with the parameter NaoDividir100.
    void AliquotaComoFracao();
    // For Configuracao: the five federal taxes are always written.
    void TributosFederaisMesmoZerados();

    // Starts the document anew and gives its root.
    TXmlNode IniciarRps(bool comNameSpace);
    virtual TXmlNode GerarRpsSubstituido(); // called when there is a number
    virtual TXmlNode GerarIdentificacaoTomador();
    virtual TXmlNode GerarContatoTomador();

    bool TomadorVazio() const;
    bool EnderecoDoTomadorVazio() const;
};

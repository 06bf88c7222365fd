#pragma once

#include "nfse/model/ElementoXml.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

namespace simple {

// The remarks travel as numbered lines.
inline constexpr int LinhasDeObservacao = 10, CaracteresPorObservacao = 100;

} // namespace simple

// An RPS and an issued invoice are the same Nota; only the city gives it a number.
class TNFSeW_Simple : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    TXmlNode GerarTomador();
    TXmlNode GerarTItens();
    void GerarObservacoes(TElementoXml &nota);
};

class TNFSeR_Simple : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode nota);
    bool LerXmlRps(TXmlNode nota);

private:
    void LerValores(TXmlNode nota);
    void LerTomador(TXmlNode no);
    void LerTItens(TXmlNode lista);
};

#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

namespace siappa {

// Every request says whether it is a test.
inline const char *OpcaoDeExecucao(TTipoAmbiente ambiente) { return ambiente == taHomologacao ? "T" : "D"; }

} // namespace siappa

class TNFSeW_Siappa : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    bool PrestadoNoMunicipio() const;
};

class TNFSeR_Siappa : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode raiz); // the city's invoice file
    bool LerXmlRps(TXmlNode raiz);

private:
    void LerTomador(TXmlNode registro);
};

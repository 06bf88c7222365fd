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

// Reads the city's invoice file; the record that is sent is not read back.
class TNFSeR_Siappa : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode raiz);

private:
    void LerTomador(TXmlNode registro);
};

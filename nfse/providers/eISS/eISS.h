#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/model/NFSeXGravarXml.h"

class TNFSeW_eISS : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

// For the systems that give out tokens: eISS, PublicSoft and SoftPlan.
namespace eISS {

// Where a token comes as bare text, this tells it from a sentence, a page or a JSON document.
bool PodeSerToken(std::string_view texto);
void AutorizarComToken(THeaderReq &cabecalhos, const std::string &token);

} // namespace eISS

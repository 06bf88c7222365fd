#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TNFSeW_Prescon : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;
};

// An issued invoice, which the service gives as XML, or an RPS: the JSON that is sent.
class TNFSeR_Prescon : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    static TXmlNode Cabecalho(TXmlNode raiz);

private:
    void LerRps();
    bool LerXmlNfse(TXmlNode raiz);
    void LerDadosPrestador(TXmlNode no);
    void LerDadosTomador(TXmlNode no);
    void LerLocalServico(TXmlNode no);
    void LerDetalhesServico(TXmlNode no);
    void LerTotais(TXmlNode no);
    void LerMateriais(double valor);
    void LerEndereco(TXmlNode no, std::string_view rua, std::string_view cidade, TEndereco &endereco) const;
};

namespace Prescon {

// What a code of the service means; "" for an unknown one.
std::string ObterDescricaoErro(std::string_view retorno);

} // namespace Prescon

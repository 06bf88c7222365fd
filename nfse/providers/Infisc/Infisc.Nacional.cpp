#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeW_InfiscAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;

protected:
    TXmlNode GerarXMLTributacaoMunicipal() override
    {
        // Companies of the Simples Nacional state their rate, also when it is zero.
        NrOcorrpAliq =
            NFSe->Servico.Valores.tribMun.tpRetISSQN == trNaoRetido && NFSe->OptanteSN != osnNaoOptante ? 1 : 0;
        return TNFSeW_PadraoNacional::GerarXMLTributacaoMunicipal();
    }
};

class TNFSeProviderInfiscAPIPropria : public TProviderCom<TNFSeProviderPadraoNacional, TNFSeW_InfiscAPIPropria,
                                                          TNFSeR_PadraoNacional, TNFSeXWebservicePadraoNacional> {
public:
    using TProviderCom::TProviderCom;

protected:
    void PrepararObterDANFSE(TNFSeObterDANFSEResponse &Response) override
    {
        DefinirConsulta(Response, "/nfse/pdf/", Response.ChaveNFSe, X118);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderInfiscAPIPropria>(TNFSeX &);

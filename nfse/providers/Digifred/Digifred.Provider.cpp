#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Digifred200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = FormatoCompetencia = tcDatHor;
        FormatoAliq = tcDe2;
        NrOcorrCodigoPaisServico = -1;
    }
};

class TNFSeXWebserviceDigifred200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("ns2");
        o.NameSpace = NS_ABRASF;
        o.SoapAction = "{ns}/";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderDigifred200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Digifred200, TNFSeR_ABRASFv2, TNFSeXWebserviceDigifred200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDigifred200>(TNFSeX &);

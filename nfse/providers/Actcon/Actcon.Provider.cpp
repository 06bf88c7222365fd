#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Actcon201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TagTomador = "TomadorServico";
    }
};

class TNFSeW_Actcon202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
        FormatoEmissao = params.ParamTemValor("DataEmissao", "Date") ? tcDat : tcDatHor;
        AliquotaComoFracao();
    }
};

class TNFSeXWebserviceActcon200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = Trocar(o.Corpo, "<nfse:{op}Request>", "<nfse:{op}Request xmlns:nfse=\"{ns}\">");
        o.Acao = "{acao}{op}";
        o.Declaracoes = {};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderActcon201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Actcon201, TNFSeR_ABRASFv2, TNFSeXWebserviceActcon200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        ConfigAssinar.RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        ConfigSchemas.PastaPorCidade = ConfigSchemas.PastaPorAmbiente = true;
        DefinirVersao("2.01", "1.00");
        SetSchema("nfse_v201.xsd");
    }
};

class TNFSeProviderActcon202
    : public TProviderCom<TNFSeProviderActcon201, TNFSeW_Actcon202, TNFSeR_ABRASFv2, TNFSeXWebserviceActcon200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        DefinirVersao("2.02", "1.00");
        SetSchema("nfse_v202.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderActcon201>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderActcon202>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSDSF203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        GerarNSRps = false;
    }
};

class TNFSeXWebserviceISSDSF203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2SemEscape();
        o.Reparos = {EscaparEComercial, ConverterEntidadesXml, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderISSDSF203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSDSF203, TNFSeR_ABRASFv2, TNFSeXWebserviceISSDSF203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        DefinirVersao("2.03");
        ConfigSchemas.Validar = false;
        TConfigAssinar &a = ConfigAssinar;
        a.EmissaoECancelamento().RpsSubstituirNFSe = a.SubstituirNFSe = true;
        a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSe = a.ConsultarNFSePorFaixa = true;
        a.ConsultarNFSeServicoPrestado = a.ConsultarNFSeServicoTomado = true;
    }

protected:
    // The messages stand in the envelope without a namespace.
    void AjustarParams(TMetodo, TNFSeWebserviceResponse &, TNFSeParamsResponse &Params) override
    {
        Params.NameSpace = Params.NameSpace2 = "";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSDSF203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/ISSDSF/ISSDSF203.h"

namespace {

class TNFSeW_ISSCampinas203 : public TNFSeW_ISSDSF203 {
public:
    using TNFSeW_ISSDSF203::TNFSeW_ISSDSF203;
    void Configuracao() override
    {
        TNFSeW_ISSDSF203::Configuracao();
        FormatoAliq = tcDe2;
    }
};

class TNFSeXWebserviceISSCampinas203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2SemEscape();
        o.Reparos = {RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderISSCampinas203 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSCampinas203, TNFSeR_ABRASFv2,
                                                        TNFSeXWebserviceISSCampinas203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n"; // the four characters
        TConfigAssinar &assinar = ConfigAssinar;
        assinar.Rps = assinar.LoteRps = assinar.RpsGerarNFSe = assinar.CancelarNFSe = true;
        assinar.RpsSubstituirNFSe = assinar.SubstituirNFSe = assinar.ConsultarLote = assinar.ConsultarNFSeRps = true;
        assinar.ConsultarNFSePorFaixa = assinar.ConsultarNFSeServicoPrestado = assinar.ConsultarNFSeServicoTomado =
            true;
        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "2.03";
        SetXmlNameSpace("");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCampinas203>(TNFSeX &);

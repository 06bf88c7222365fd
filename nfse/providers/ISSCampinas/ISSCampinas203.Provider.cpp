#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSCampinas203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        GerarNSRps = false;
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
        TConfigAssinar &a = ConfigAssinar;
        a.EmissaoECancelamento().RpsSubstituirNFSe = a.SubstituirNFSe = true;
        a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSePorFaixa = a.ConsultarNFSeServicoPrestado = true;
        a.ConsultarNFSeServicoTomado = true;
        SetXmlNameSpace("");
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCampinas203>(TNFSeX &);

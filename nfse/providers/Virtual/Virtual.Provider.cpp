#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Virtual202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrOutrasRet = NrOcorrAliquota = NrOcorrDescIncond = NrOcorrDescCond = 1;
        NrOcorrCodigoPaisServico = NrOcorrMunIncid = 1;
        NrOcorrInscEstInter = NrOcorrRazaoSocialInterm = 1;
    }

    // Nothing is signed, and every document has the same identifier: a pair of quotes.
    void DefinirIDRps() override { NFSe->InfID.ID = R"("")"; }
    void DefinirIDDeclaracao() override { DefinirIDRps(); }
};

class TNFSeXWebserviceVirtual202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.SoapAction = std::string(NS_ABRASF) + "action/awsnfsebarradogarcas.";
        o.Acao = "{acao}{OP}";
        o.Retorno = {"return", "outputXML", "{resposta}"};
        o.Reparos = {};
        TLinhaWS &faixa = *o.Linha(tmConsultarNFSePorFaixa);
        faixa.Acao = "{acao}CONSULTARNFSEFAIXA";
        faixa.Resposta = "ConsultarNfsePorFaixaResposta";
        return o;
    }
};

} // namespace

class TNFSeProviderVirtual202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Virtual202, TNFSeR_ABRASFv2, TNFSeXWebserviceVirtual202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderVirtual202>(TNFSeX &);

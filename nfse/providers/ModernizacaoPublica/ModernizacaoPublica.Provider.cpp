#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ModernizacaoPublica202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        GerarIDRps = true;
        NrOcorrCodigoNBS = -1; // has another name, and stands last
    }
    void DefinirIDRps() override
    {
        const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
        NFSe->InfID.ID = "rps" + rps.NumeroESerie() + FpAOwner->TipoRPSToStr(rps.Tipo);
    }

protected:
    TXmlNode GerarServico() override
    {
        TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
        no.AppendChild(AddNode(tcStr, "#32", "cNBS", 1, 9, 0, NFSe->Servico.CodigoNBS));
        return no;
    }
};

class TNFSeXWebserviceModernizacaoPublica202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2DefaultNamespace();
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderModernizacaoPublica202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ModernizacaoPublica202, TNFSeR_ABRASFv2,
                          TNFSeXWebserviceModernizacaoPublica202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.CancPreencherMotivo = true;
        ConfigAssinar.EmissaoECancelamento();
        DefinirVersao("2.02");
        SetSchema("nfse_v202.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderModernizacaoPublica202>(TNFSeX &);

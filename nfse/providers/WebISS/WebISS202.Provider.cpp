#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_WebISS202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        if (FormItemLServico != filsNaoSeAplica) // a parameter of the city
            FormItemLServico = filsSemFormatacao;
        NrOcorrCodigoPaisTomador = NrOcorrcCredPres = -1;
        GerarIBSCBSNaDeclaracao = true;
        GerarDest = FGerarImovel = GerarTribRegular = GerargDif = false;
    }
    bool GerarXml() override
    {
        NrOcorrAliquota = NFSe->OptanteSimplesNacional == snSim ? 1 : 0;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeXWebserviceWebISS202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        for (const TMetodo metodo : {tmRecepcionar, tmRecepcionarSincrono, tmGerar})
            o.Linha(metodo)->Corpo = EmCDATA(o.Corpo);
        return o;
    }
};

} // namespace

class TNFSeProviderWebISS202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_WebISS202, TNFSeR_ABRASFv2, TNFSeXWebserviceWebISS202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderWebISS202>(TNFSeX &);

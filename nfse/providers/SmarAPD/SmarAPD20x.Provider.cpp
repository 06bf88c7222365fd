// The versions 2.03 and 2.04.

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TEscritor : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrValTotTrib = 0;
        NrOcorrCodigoPaisServico = -1;
    }
};

class TNFSeW_SmarAPD203 : public TEscritor {
public:
    using TEscritor::TEscritor;
    void Configuracao() override
    {
        TEscritor::Configuracao();
        NrOcorrAliquota = 1;
    }
};

class TNFSeW_SmarAPD204 : public TEscritor {
public:
    using TEscritor::TEscritor;
    void Configuracao() override
    {
        TEscritor::Configuracao();
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
    }
};

TOperacoesWS ComReparos(TOperacoesWS o)
{
    o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml, LimparQuebrasDeLinha, RetirarEspacosEntreTags};
    return o;
}

class TNFSeXWebserviceSmarAPD203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComReparos(OperacoesABRASFv2SemCabecalho());
        for (const TMetodo metodo : {tmConsultarNFSeServicoPrestado, tmConsultarNFSeServicoTomado})
            o.Linha(metodo)->Resposta = "ConsultarNfseResposta";
        return o;
    }
};

class TNFSeXWebserviceSmarAPD204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComReparos(SubVersao(Provedor().ConfigGeral) == 1 ? OperacoesABRASFv2SemCabecalho()
                                                                 : OperacoesABRASFv2());
    }
};

void ConfigurarComum(INFSeXProvider &provedor)
{
    provedor.ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
    TConfigAssinar &a = provedor.ConfigAssinar;
    a.LoteRps = a.RpsGerarNFSe = a.RpsSubstituirNFSe = a.ConsultarLote = a.ConsultarNFSeRps = a.CancelarNFSe = true;
}

} // namespace

class TNFSeProviderSmarAPD203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SmarAPD203, TNFSeR_ABRASFv2, TNFSeXWebserviceSmarAPD203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigurarComum(*this);
        ConfigAssinar.IncluirURI = false;
        DefinirVersao("2.03");
    }
};

class TNFSeProviderSmarAPD204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SmarAPD204, TNFSeR_ABRASFv2, TNFSeXWebserviceSmarAPD204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigurarComum(*this);
        ConfigAssinar.Rps = ConfigAssinar.IncluirURI = SubVersao(ConfigGeral) == 0;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSmarAPD203>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSmarAPD204>(TNFSeX &);

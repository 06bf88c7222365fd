#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/Abaco/Abaco.h"

namespace {

class TNFSeW_Abaco204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
    }
};

class TNFSeXWebserviceAbaco204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = Abaco::ComoProgramas(SoOferecidas(OperacoesABRASFv2(), Provedor()), "A24_");
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderAbaco204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Abaco204, TNFSeR_ABRASFv2, TNFSeXWebserviceAbaco204> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ServicosDisponibilizados.EnviarLoteSincrono = false;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = false;
        ConfigAssinar.Rps = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.04", "201001");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAbaco204>(TNFSeX &);

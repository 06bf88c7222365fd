#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/SimplISS/SimplISS.h"

namespace {

class TNFSeXWebserviceSimplISS203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Acao = std::string(NS_ABRASF) + "/INfseService/{op}";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha,
                     RetirarPrefixos};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNfseRps";
        return o;
    }
};

} // namespace

class TNFSeProviderSimplISS203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SimplISS203, TNFSeR_SimplISS203, TNFSeXWebserviceSimplISS203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.QuebradeLinha = "&#xD;&#xA;";
        ConfigGeral.ServicosDisponibilizados.EnviarLoteSincrono = false;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = true;
        DefinirVersao("2.03");
        ConfigMsgDados.GerarNSLoteRps = true;
        Codigos.Usar(SimplISS::Regimes);
    }

protected:
    // Each RPS keeps the declaration of its namespace.
    std::string AjustarRpsParaLote(const std::string &rps) override { return rps; }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSimplISS203>(TNFSeX &);

#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/ISSDSF.h"

namespace {

class TNFSeXWebserviceSiat : public TNFSeXWebserviceISSDSF {
public:
    using TNFSeXWebserviceISSDSF::TNFSeXWebserviceISSDSF;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = TNFSeXWebserviceISSDSF::Operacoes().Somente(
            {tmRecepcionar, tmConsultarLote, tmConsultarNFSe, tmCancelarNFSe});
        o.Corpo = "<lot:{op}><mensagemXml>{msg:texto}</mensagemXml></lot:{op}>";
        std::erase(o.Reparos, RetirarPrefixos);
        return o;
    }
};

} // namespace

// The layout of ISSDSF through a service of four operations.
class TNFSeProviderSiat : public TProviderCom<TNFSeProviderISSDSF, TNFSeW_ISSDSF, TNFSeR_ISSDSF, TNFSeXWebserviceSiat> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TNFSeProviderISSDSF::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteSincrono = s.TestarEnvio = s.ConsultarRps = s.ConsultarSeqRps = false;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSiat>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_NotaInteligente200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TagTomador = "TomadorServico";
    }
};

class TNFSeXWebserviceNotaInteligente200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Corpo = "<{op}><Body>{msg:texto}</Body></{op}>";
        o.Acao = "{op}";
        o.Retorno = {};
        o.Declaracoes = {"xmlns=\"{ns}\""};
        o.Reparos = {RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderNotaInteligente200 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_NotaInteligente200,
                                                            TNFSeR_ABRASFv2, TNFSeXWebserviceNotaInteligente200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarLote = true,
                                                .CancelarNfse = true,
                                                .SubstituirNfse = true};
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderNotaInteligente200>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Agape200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
    }
};

class TNFSeXWebserviceAgape200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Corpo = "<web:{op}>{msg}</web:{op}>";
        o.Acao = "";
        o.Declaracoes = {"xmlns:web=\"{ns}\""};
        o.Retorno = {"return"};
        o.Reparos = {ConverterEntidadesXml};
        o.Linha(tmRecepcionarSincrono)->Op = "EnviarLoteRpsSincrono";
        return o;
    }
};

} // namespace

class TNFSeProviderAgape200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Agape200, TNFSeR_ABRASFv2, TNFSeXWebserviceAgape200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ServicosDisponibilizados.EnviarLoteAssincrono = false;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAgape200>(TNFSeX &);

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SafeWeb200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = FormatoCompetencia = tcDatHor;
        FormatoAliq = tcDe2;
        NrOcorrAliquota = 1;
        GerarIDDeclaracao = false;
        GerarIDRps = true;
    }
    void DefinirIDDeclaracao() override { NFSe->InfID.ID.clear(); }
    void DefinirIDRps() override { NFSe->InfID.ID = "rps" + NFSe->IdentificacaoRps.NumeroESerie(); }
};

class TNFSeXWebserviceSafeWeb200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NS_TEMPURI;
        o.SoapAction = "{ns}";
        o.Corpo = "<{op} xmlns=\"{ns}\"><cabecalho>{cab:texto}</cabecalho><{op2}>{msg:texto}</{op2}></{op}>";
        o.Acao = "{acao}{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linhas = {
            {tmRecepcionar, "RecepcionarLoteRps", "EnviarLoteRpsResposta", "enviarLoteRpsEnvio"},
            {tmConsultarLote, "ConsultarLoteRps", "ConsultarLoteRpsResposta", "consultarLoteRpsEnvio"},
            {tmConsultarNFSePorFaixa, "ConsultarNfseFaixa", "ConsultarNfseFaixaResposta", "consultarNfseFaixaEnvio"},
            {tmConsultarNFSePorRps, "ConsultarNfsePorRps", "ConsultarNfseRpsResposta", "consultarNfseRpsEnvio"},
            {tmCancelarNFSe, "CancelarNfse", "CancelarNfseResposta", "cancelarNfseEnvio"},
            {tmSubstituirNFSe, "SubstituirNfse", "SubstituirNfseResposta", "substituirNfseEnvio"},
        };
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderSafeWeb200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SafeWeb200, TNFSeR_ABRASFv2, TNFSeXWebserviceSafeWeb200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .ConsultarLote = true,
                                                .ConsultarRps = true,
                                                .ConsultarFaixaNfse = true,
                                                .CancelarNfse = true,
                                                .SubstituirNfse = true};
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        ConfigMsgDados.DadosCabecalho = CabecalhoEnvio();
    }

private:
    std::string CabecalhoEnvio() const
    {
        const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
        return GrupoXml("CabecalhoEnvio",
                        Elemento("versaoDados", "2") +
                            Elemento("TpAmb", std::to_string(c.WebServices.AmbienteCodigo())) +
                            Elemento("Cnpj", c.Geral.Emitente.WSUser) + Elemento("CodigoIbge", ConfigGeral.CodIBGE),
                        Formatar(R"( versao="2" xmlns="%s")", {NS_ABRASF_XSD}));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSafeWeb200>(TNFSeX &);

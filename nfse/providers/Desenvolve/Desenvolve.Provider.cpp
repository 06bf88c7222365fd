#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_DESENVOLVE[] = "http://ws.integracao.nfsd.desenvolve/";

class TNFSeW_Desenvolve203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrAliquota = 1;
    }
};

class TNFSeXWebserviceDesenvolve203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NS_DESENVOLVE;
        o.Corpo = "<tns:{op}><xml>{msg:texto}</xml></tns:{op}>";
        o.Retorno = {"return", "{resposta}"};
        o.Declaracoes = {"xmlns:tns=\"{ns}\""};
        o.Linhas = {
            {tmRecepcionar, "enviarLoteRpsEnvio", "EnviarLoteRpsResposta"},
            {tmRecepcionarSincrono, "enviarLoteRpsSincronoEnvio", "EnviarLoteRpsSincronoResposta"},
            {tmGerar, "gerarNfseEnvio", "GerarNfseResposta"},
            {tmConsultarLote, "consultarLoteRpsEnvio", "ConsultarLoteRpsResposta"},
            {tmConsultarNFSePorRps, "consultarNfseRpsEnvio", "ConsultarNfseRpsResposta"},
            {tmCancelarNFSe, "cancelarNfseEnvio", "CancelarNfseResposta"},
        };
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderDesenvolve203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Desenvolve203, TNFSeR_ABRASFv2, TNFSeXWebserviceDesenvolve203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .EnviarLoteSincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarLote = true,
                                                .ConsultarRps = true,
                                                .CancelarNfse = true};
        ConfigAssinar.EmissaoECancelamento();
        ConfigAssinar.ConsultarLote = ConfigAssinar.ConsultarNFSeRps = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDesenvolve203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ABase201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrOutrasInformacoes = 0;
    }
};

class TNFSeXWebserviceABase201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://nfse.abase.com.br/NFSeWS";
        o.Corpo = "<nfs:{op} xmlns:nfs=\"{ns}\"><nfs:nfseCabecMsg>{cab:texto}</nfs:nfseCabecMsg>"
                  "<nfs:nfseDadosMsg>{msg:texto}</nfs:nfseDadosMsg></nfs:{op}>";
        o.Acao = "{ns}/{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        o.Linhas = {{tmRecepcionar, "RecepcionarLoteRps", "EnviarLoteRpsResposta"},
                    {tmConsultarLote, "ConsultaLoteRps", "ConsultarLoteRpsResposta"},
                    {tmConsultarNFSePorRps, "ConsultaNfseRps", "ConsultarNfseRpsResposta"},
                    {tmCancelarNFSe, "CancelaNfse", "CancelarNfseResposta"}};
        return o;
    }
};

} // namespace

class TNFSeProviderABase201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABase201, TNFSeR_ABRASFv2, TNFSeXWebserviceABase201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarLoteAssincrono = true, .ConsultarLote = true, .ConsultarRps = true, .CancelarNfse = true};
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        SetXmlNameSpace("http://nfse.abase.com.br/nfse.xsd");
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderABase201>(TNFSeX &);

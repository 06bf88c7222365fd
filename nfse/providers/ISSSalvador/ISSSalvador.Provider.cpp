#include "nfse/providers/ISSSalvador/ISSSalvador.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceISSSalvador : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<tem:{op}><tem:loteXML>{msg:cdata}</tem:loteXML></tem:{op}>";
        const std::string consulta = "<tem:{op}><tem:consultaxml>{msg:cdata}</tem:consultaxml></tem:{op}>";
        o.Acao = "{ns}{op2}/{op}"; // each operation has an interface of its own
        o.Declaracoes = {"xmlns:tem=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml};
        o.Linhas = {
            {tmRecepcionar, "EnviarLoteRPS", "EnviarLoteRpsResposta", "IEnvioLoteRPS"},
            {tmConsultarLote, "ConsultarLoteRPS", "ConsultarLoteRpsResposta", "IConsultaLoteRPS"},
            {tmConsultarSituacao, "ConsultarSituacaoLoteRPS", "ConsultarSituacaoLoteRpsResposta",
             "IConsultaSituacaoLoteRPS"},
            {tmConsultarNFSePorRps, "ConsultarNfseRPS", "ConsultarNfseRpsResposta", "IConsultaNfseRPS", consulta},
            {tmConsultarNFSe, "ConsultarNfse", "ConsultarNfseResposta", "IConsultaNfse", consulta},
        };
        return o;
    }
};

} // namespace

class TNFSeProviderISSSalvador
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSSalvador, TNFSeR_ISSSalvador, TNFSeXWebserviceISSSalvador> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        FpFormatoDataRecebimento = tcDatVcto;
        ConfigGeral.Identificador = "id";
        ConfigGeral.ServicosDisponibilizados.CancelarNfse = false;
        ConfigAssinar.EmissaoECancelamento();
        ConfigSchemas.Validar = false;
    }

protected:
    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override { Response.Erros.New(X001); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSSalvador>(TNFSeX &);

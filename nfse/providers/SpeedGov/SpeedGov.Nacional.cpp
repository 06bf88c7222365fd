#include "dfe/DFeTexto.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeProviderSpeedGovAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;
    void Configuracao() override
    {
        TNFSeProviderPadraoNacional::Configuracao();
        ConfigGeral.ServicosDisponibilizados.ConsultarSituacao = true;
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        if (metodo == tmGerar) {
            Path = "/v101";
            MimeType = "application/xml; charset=utf-8";
        }
        return RemoverQuebras(xml);
    }
    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        DefinirConsulta(Response, "/v101/protocolo/", Response.Protocolo, X101);
    }
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerRespostaNacional(Response, [&](const TJsonValor &json) { Response.idNota = json["chaveAcesso"].Texto(); });
    }
    // The errors come bare, one or a list of them.
    void ProcessarMensagemErrosJson(const TJsonValor &json, TNFSeWebserviceResponse &Response,
                                    const std::string &lista) override
    {
        const bool solto = json.EhLista() || json.Tem("codigo_erro");
        TNFSeProviderPadraoNacional::ProcessarMensagemErrosJson(solto ? TJsonValor().Definir(lista, json) : json,
                                                                Response, lista);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSpeedGovAPIPropria>(TNFSeX &);

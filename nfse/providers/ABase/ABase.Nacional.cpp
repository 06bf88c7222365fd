#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

class TNFSeXWebserviceABaseAPIPropria : public TNFSeXWebservicePadraoNacional {
public:
    using TNFSeXWebservicePadraoNacional::TNFSeXWebservicePadraoNacional;

protected:
    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        cabecalhos.AddHeader("ApiKey", FPDFeOwner.Configuracoes.Geral.Emitente.WSChaveAcesso);
    }
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        if (!SemEspacosAoRedor(resposta).starts_with('<'))
            return TNFSeXWebservicePadraoNacional::TratarXmlRetornado(resposta);
        const std::string xml = LimparRespostaXml(resposta);
        return xml.starts_with("<Erro>") ? "<a><Erros>" + xml + "</Erros></a>" : xml;
    }
};

class TNFSeProviderABaseAPIPropria : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_PadraoNacional,
                                                         TNFSeR_PadraoNacional, TNFSeXWebserviceABaseAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        MimeType = "application/xml; charset=utf-8";
        ConfigGeral.QuebradeLinha = "\\n"; // the two characters
        ConfigGeral.ConsultaLote = ConfigGeral.ServicosDisponibilizados.ConsultarLote = true;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigSchemas.Validar = true;
        ConfigSchemas.EnviarEvento = "pedRegEvento_v1.01.xsd";
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        Path = metodo == tmGerar ? "/recepcionardps" : "/CancelarNfse";
        return TProviderCom::MontarCorpoEnvio(xml, metodo);
    }
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        DefinirConsulta(Response, "/consultarlotedps/", Response.Protocolo, X101);
    }
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        DefinirConsulta(Response, "/consultarnfsedps/", Response.NumeroRps, X102);
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerRecibo(Response, X203, true);
    }
    // The answer to an event has nothing but its date.
    void TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response) override
    {
        if (!SemEspacosAoRedor(Response.ArquivoRetorno).starts_with('<')) {
            TProviderCom::TratarRetornoEnviarEvento(Response);
            return;
        }
        LerRecibo(Response, X211, true);
        if (Response.Erros.Count() == 0)
            LerRetornoXml(Response, [&](TXmlNode raiz) {
                if (const std::string recusa = TextoQueNega(raiz); !recusa.empty())
                    DarPorRecusado(Response, recusa);
            });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderABaseAPIPropria>(TNFSeX &);

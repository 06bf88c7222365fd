#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

class TNFSeXWebserviceISSDigitalAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComNacionais({.NameSpace = "http://ws.supernova.com.br/",
                             .Corpo = "<ws:{op}><xml>{msg:texto}</xml></ws:{op}>",
                             .Declaracoes = {"xmlns:ws=\"{ns}\""},
                             .Linhas = {{.Metodo = tmGerar,
                                         .Op = "RecepcionarDps",
                                         .Corpo = "<ws:{op}><xml>{msg:cdata}</xml></ws:{op}>",
                                         .Retorno = TTagsRetorno{"return", "retornoRTC", "infRetorno"}},
                                        {.Metodo = tmConsultarSituacao,
                                         .Op = "ConsultarStatusDps",
                                         .Retorno = TTagsRetorno{"return", "retornoRTC"}},
                                        {.Metodo = tmConsultarLote,
                                         .Op = "ConsultarDps",
                                         .Retorno = TTagsRetorno{"return", "ConsultarDpsResposta"}}}});
    }
};

class TNFSeW_ISSDigitalAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;

protected:
    bool ComNomeDoPrestador() const override { return true; }
};

class TNFSeProviderISSDigitalAPIPropria
    : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_ISSDigitalAPIPropria, TNFSeR_PadraoNacional,
                          TNFSeXWebserviceISSDigitalAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaLote = ConfigMsgDados.UsarNumLoteConsLote = true;
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.ConsultarSituacao = servicos.ConsultarLote = true;
        ConfigMsgDados.ConsultarSituacao = {NsNacional, "ConsultarStatusDps", "ConsultarStatusDps"};
        ConfigMsgDados.ConsultarLote = {NsNacional, "ConsultarDps", "ConsultarDps"};
        ConfigAssinar.ConsultarSituacao = ConfigAssinar.ConsultarLote = true;
        ConfigSchemas.Validar = true;
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        if (metodo == tmGerar)
            return TProviderCom::MontarCorpoEnvio(xml, metodo);
        // Events go to the service in the form of the national one.
        MimeType = "application/json";
        return TNFSeProviderPadraoNacional::MontarCorpoEnvio(xml, metodo);
    }
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        TProviderCom::TratarRetornoEmitir(Response);
        if (!Response.idRps.empty())
            Response.NumeroLote = Response.idRps; // what the queries ask for
    }
    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        PrepararPedido(Response, ConfigMsgDados.ConsultarSituacao);
    }
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        PrepararPedido(Response, ConfigMsgDados.ConsultarLote);
    }

private:
    void PrepararPedido(TNFSeWebserviceResponse &Response, const TDocElement &D)
    {
        if (Response.Protocolo.empty() || Response.NumeroLote.empty()) {
            Response.Erros.New(Response.Protocolo.empty() ? X101 : X111);
            return;
        }
        const TEmitenteConfNFSe &emitente = Emitente();
        Response.ArquivoEnvio = "<" + D.DocElemento + " xmlns=\"" + D.xmlns + "\" Id=\"" +
                                ValorXml(Response.NumeroLote) + "\">" +
                                Elemento("CNPJ", SoLetrasENumeros(emitente.CNPJ, true)) +
                                Elemento("IM", SoLetrasENumeros(emitente.InscMun)) +
                                Elemento("Protocolo", Response.Protocolo) + "</" + D.DocElemento + ">";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSDigitalAPIPropria>(TNFSeX &);

#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// No envelopes: a batch goes out bare, the other messages in the standard SOAP body.
class TNFSeXWebserviceElmar202 : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo.insert(o.Corpo.find('>'), " " + o.Declaracoes.front()); // nothing else would declare its prefix
        for (const TMetodo envio : {tmRecepcionar, tmRecepcionarSincrono, tmGerar})
            *o.Linha(envio) = {.Metodo = envio, .Op = "", .Corpo = "{msg}", .Acao = "", .Retorno = TTagsRetorno()};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        cabecalhos.AddHeader("AppKey", emitente.WSChaveAcesso);
        cabecalhos.AddHeader("Authorization", "Bearer " + emitente.WSChaveAutoriz);
        cabecalhos.AddHeader("Accept", "*/*");
    }
};

} // namespace

class TNFSeProviderElmar202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceElmar202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        MimeType = "application/xml";
        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "2.02"; // the header stays at 2.00
        ConfigSchemas.Validar = false;
    }

protected:
    // The batch has neither number nor issuer: the address says whose it is.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (!ConferirQuantidade(Response))
            return;
        Response.ArquivoEnvio = GrupoXml("LoteRps", MontarListaRps(AssinaRps(Response.ModoEnvio)));
        Path = "/" + CodificarUrl(Emitente().WSUser) + "/api/Rps/Xml/" + CnpjDoEmitente() + "?tipoRetorno=abrasf";
    }

    // All modes send the same request: its answer may hold the invoices or a protocol alone.
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        const TValorProvisorio modo(Response.ModoEnvio, meLoteSincrono);
        TProviderCom::TratarRetornoEmitir(Response);
        std::erase_if(Response.Erros.Items, [](const auto &erro) { return erro.Codigo == X202.Codigo; });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderElmar202>(TNFSeX &);

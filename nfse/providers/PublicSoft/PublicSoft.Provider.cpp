#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXAutorizacao.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_PublicSoft203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrID = 1;
    }
};

std::string TextoComoMensagem(std::string_view resposta)
{
    return TemMarcacaoXml(resposta) && !TextoEhJson(resposta) ? std::string(resposta) : ListaDeMensagem(resposta);
}

// Each operation has a path of its own below the city's address.
class TNFSeXWebservicePublicSoft203 : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {
            {tmRecepcionar, "/api/enviar-lote-rps-envio"},
            {tmRecepcionarSincrono, "/api/enviar-lote-rps-sincrono-envio"},
            {tmGerar, "/api/gerar-nfse-envio"},
            {tmConsultarLote, "/api/consultar-lote-rps-envio"},
            {tmConsultarNFSePorRps, "/api/consultar-nfse-rps-envio"},
            {tmConsultarNFSeServicoPrestado, "/api/consultar-nfse-servico-prestado-envio"},
            {tmConsultarNFSeServicoTomado, "/api/consultar-nfse-servico-tomado-envio"},
            {tmCancelarNFSe, "/api/cancelar-nfse-envio"},
            {tmSubstituirNFSe, "/api/substituir-nfse-envio"},
            {tmGerarToken, "/api/gerar-token"},
        };
        o.Linha(tmRecepcionar)->Corpo = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>{msg}";
        o.Reparos = {TextoComoMensagem,       ConverterEntidadesXml, ApagarDeclaracaoXml,
                     RetirarEspacosEntreTags, LimparQuebrasDeLinha,  RetirarPrefixos};
        return o;
    }

    std::string Enviar(const TLinhaWS &linha, const std::string &cabecalho, const std::string &msg) override
    {
        FPURL += linha.Op;
        return TNFSeXWebserviceRest::Enviar(linha, cabecalho, msg);
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TConfiguracoesNFSe &c = FPDFeOwner.Configuracoes;
        cabecalhos.AddHeader("codigoCidade", c.Geral.Emitente.WSSenha);
        cabecalhos.AddHeader("token", Metodo == tmGerarToken ? c.Geral.Emitente.WSChaveAcesso
                                                             : FPDFeOwner.WebService.GerarToken.Token);
        if (c.WebServices.Ambiente == taProducao)
            cabecalhos.AddHeader("producao", "true");
    }
};

} // namespace

class TNFSeProviderPublicSoft203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_PublicSoft203, TNFSeR_ABRASFv2, TNFSeXWebservicePublicSoft203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        MimeType = "application/xml";
        ConfigGeral.Autenticacao.RequerLogin = ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados.GerarToken = true;
        // There is no query by number, so none can follow a cancellation.
        ConfigGeral.ServicosDisponibilizados.ConsultarFaixaNfse = false;
        ConfigGeral.ConsultaNFSe = false;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        ConfigSchemas.Validar = false;
    }

protected:
    std::string AtributoIdLote(const std::string &) const override { return {}; }

    // A single invoice goes out in no namespace, and must be signed so.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        const PreservarConfiguracao preservar(*this);
        if (Response.ModoEnvio == meUnitario)
            ConfigMsgDados.SetXmlNameSpace({});
        TProviderCom::PrepararEmitir(Response);
    }

    void PrepararGerarToken(TNFSeGerarTokenResponse &) override {} // the headers say it all

    // The token comes in the place of a message.
    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        const std::string texto = Aparar(ConteudoDoElemento(Response.ArquivoRetorno, "Mensagem", false, false, true));
        if (Response.RespStatusCode < 300 && PodeSerToken(texto) && texto.find("erro") == std::string::npos)
            Response.Token = texto;
        else
            LerRetornoXml(Response, [&](TXmlNode raiz) { ProcessarMensagemErros(raiz, Response); });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPublicSoft203>(TNFSeX &);

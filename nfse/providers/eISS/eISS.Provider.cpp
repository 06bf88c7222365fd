#include "nfse/providers/eISS/eISS.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXAutorizacao.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/proprios/DadosNota.h"

#include <algorithm>

namespace {

class TNFSeXWebserviceeISS : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override
    {
        return {.Linhas = {{tmRecepcionar}, {tmGerarToken}}, .Reparos = {LimparQuebrasDeLinha, dadosnota::RepararJson}};
    }

    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        if (Metodo != tmGerarToken)
            AutorizarComToken(cabecalhos, FPDFeOwner.WebService.GerarToken.Token);
    }
};

bool TemConteudo(const TJsonValor &json)
{
    return NumeroInformado(json.Texto()) || std::ranges::any_of(json, TemConteudo) ||
           std::ranges::any_of(json.Membros(), TemConteudo, &TJsonValor::TMembro::second);
}

} // namespace

class TNFSeProvidereISS
    : public TProviderCom<dadosnota::TProvedorJson, TNFSeW_eISS, TNFSeR_eISS, TNFSeXWebserviceeISS> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaLote = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados.EnviarLoteAssincrono = true;
        ConfigGeral.ServicosDisponibilizados.GerarToken = true;
    }

protected:
    void LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response) override
    {
        if (const std::string mensagem = json["message"].Texto(); !mensagem.empty())
            Response.Erros.New(X999.Codigo, mensagem);
    }

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (ConferirItens(Response)) // the description stands nowhere else
            TProviderCom::PrepararEmitir(Response);
    }

    std::string AjustarRpsParaLote(const std::string &rps) override { return rps + ","; }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.Xml.pop_back(); // the last comma
        Path = "/Api/Importacao/NotaFiscal/Prestador";
        Response.ArquivoEnvio = CodificarBase64("{\"Notas\":[" + Params.Xml + "]}");
    }

    // The service gives no number or protocol: it took the batch when its JSON says something other than a refusal.
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        if (LerFrase(Response))
            return;
        LerRespostaJson(Response, [&](const TJsonValor &json) {
            if (const std::string recusa = RecusaEmJson(json); !recusa.empty())
                DarPorRecusado(Response, recusa);
            else if (TemConteudo(json))
                DarPorConfirmado(Response);
        });
    }

    void PrepararGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        TJsonValor json;
        json.Definir("AccessKey", emitente.WSChaveAcesso);
        json.Definir("Documento", emitente.CNPJ);
        json.Definir("CodigoCidade", ConfigGeral.CodIBGE);
        Path = "/Api/Integracao/Token";
        Response.ArquivoEnvio = json.Json();
    }

    void TratarRetornoGerarToken(TNFSeGerarTokenResponse &Response) override
    {
        const std::string resposta = Aparar(Response.ArquivoRetorno);
        if (resposta.starts_with('{'))
            LerMensagemErro(TJsonValor::Ler(resposta), Response);
        else if (Response.RespStatusCode < 300 && PodeSerToken(resposta))
            Response.Token = resposta;
    }

private:
    // It may also answer with a sentence, bare or as a JSON text. True when it did.
    bool LerFrase(TNFSeEmiteResponse &Response)
    {
        std::string frase = Aparar(Response.ArquivoRetorno);
        TJsonValor json;
        if (frase.starts_with('"') && TJsonValor::TentarLer(frase, json))
            frase = json.Texto();
        if (Response.RespStatusCode >= 300 || frase.empty() || frase.starts_with('{') || frase.starts_with('['))
            return false;
        if (ContemSemCaixa(frase, "sucesso") && !NegaOuAdia(frase))
            DarPorConfirmado(Response);
        else
            DarPorRecusado(Response, frase);
        return true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvidereISS>(TNFSeX &);

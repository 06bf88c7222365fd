#include "nfse/layouts/proprios/DadosNota.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderCom.h"

namespace Aspec {

std::string RepararJson(std::string_view resposta)
{
    TJsonValor json;
    if (TJsonValor::TentarLer(resposta, json))
        return std::string(resposta);
    const std::string texto = ApagarDeclaracaoXml(resposta);
    return TJsonValor::TentarLer(texto, json) ? texto : Trocar(texto, "\"}\"}", "\"}}");
}

void TNFSeProviderJson::Configuracao()
{
    TNFSeProviderProprio::Configuracao();
    MimeType = "application/json";
    TConfigGeral &g = ConfigGeral;
    g.UseCertificateHTTP = g.Autenticacao.RequerCertificado = false;
    g.ConsultaNFSe = false;
    g.FormatoArqEnvio = g.FormatoArqRetorno = g.FormatoArqEnvioSoap = g.FormatoArqRetornoSoap = tfaJson;
    g.FormatoArqRecibo = g.FormatoArqNota = tfaJson;
    ConfigSchemas.Validar = false;
}

// Not the substitution of the XML layouts, which would miss its request to cancel.
void TNFSeProviderJson::PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response)
{
    TNFSeXProvider::PrepararSubstituiNFSe(Response);
}

void TNFSeProviderJson::LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response)
{
    const TJsonValor &erro = json["Message"];
    if (!erro.EhObjeto())
        return;
    std::string detalhes;
    for (const TJsonValor &detalhe : erro["DetailError"])
        detalhes.insert(0, detalhe.Texto() + "\r");
    Response.Erros.New(Trecho(erro["Code"].Texto(), 6, 3),
                       Aparar(erro["Message"].Texto() + "\r" + erro["MessageDev"].Texto()),
                       Aparar(erro["Detail"].Texto() + "\r" + erro["DetailDev"].Texto() + "\r" + detalhes));
}

void TNFSeProviderJson::LerResposta(TNFSeWebserviceResponse &Response,
                                    const std::function<void(const TJsonValor &)> &leitura)
{
    LerRetornoJson(Response, [&](const TJsonValor &json) {
        LerMensagemErro(json, Response);
        if (Response.Erros.Count() == 0)
            leitura(json);
    });
}

void TNFSeProviderJson::RecusarSeTeste(TNFSeWebserviceResponse &Response, const std::string &mensagem)
{
    if (mensagem.find("AMBIENTE DE TESTE") == std::string::npos)
        return;
    Response.NumeroNota.clear();
    Response.DescSituacao = "ATENÇÃO! AMBIENTE DE TESTE PARA VALIDAÇÃO DE INTEGRAÇÃO.";
    Response.Erros.New(
        X999.Codigo, mensagem,
        "ENTRAR EM CONTATO COM A PREFEITURA PARA PEDIR A MUDANÇA PARA AMBIENTE EM PRODUÇÃO DO CNPJ DO EMISSOR");
}

} // namespace Aspec

namespace {

class TNFSeXWebserviceAspec : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override { return {.Linhas = {{tmGerar}}, .Reparos = {Aspec::RepararJson}}; }
};

} // namespace

class TNFSeProviderAspec
    : public TProviderCom<Aspec::TNFSeProviderJson, TNFSeW_Aspec, TNFSeR_Aspec, TNFSeXWebserviceAspec> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
    }

protected:
    // The writer asks the service's catalogues: a failure there is an error like that of any other request.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        try {
            TProviderCom::PrepararEmitir(Response);
        } catch (const EDFeException &e) {
            Response.Erros.New(X999.Codigo, e.what());
        }
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        // A list is always a refusal.
        if (const std::string resposta = Aparar(Response.ArquivoRetorno); resposta.starts_with('[')) {
            TJsonValor lista;
            TJsonValor::TentarLer(resposta, lista);
            const std::string mensagem = lista.Quantidade() == 1 ? lista[0]["msg"].Texto() : "";
            return DarPorRecusado(Response, mensagem.empty() ? resposta : mensagem);
        }
        LerResposta(Response, [&](const TJsonValor &json) {
            Response.NumeroNota = json["numeroNFSe"].Texto();
            Response.CodigoVerificacao = json["codigoVerificacao"].Texto();
            RecusarSeTeste(Response, json["msg"].Texto());
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAspec>(TNFSeX &);

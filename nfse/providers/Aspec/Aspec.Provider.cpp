#include "nfse/providers/Aspec/Aspec.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderCom.h"

namespace {

class TNFSeXWebserviceAspec : public TNFSeXWebserviceRest {
public:
    using TNFSeXWebserviceRest::TNFSeXWebserviceRest;

protected:
    TOperacoesWS Operacoes() const override { return {.Linhas = {{tmGerar}}, .Reparos = {dadosnota::RepararJson}}; }
};

} // namespace

class TNFSeProviderAspec
    : public TProviderCom<dadosnota::TProvedorJson, TNFSeW_Aspec, TNFSeR_Aspec, TNFSeXWebserviceAspec> {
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
    std::string AjustarRpsParaLote(const std::string &rps) override
    {
        TJsonValor nota = TJsonValor::Ler(rps)[0];
        for (const char *catalogo : {"servico", "nbs", "indop", "classTrib"})
            nota.Definir(catalogo, TJsonValor().Definir("id", nota[catalogo]["id"]));
        return TJsonValor::Lista().Adicionar(std::move(nota)).Json();
    }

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
        LerRespostaJson(Response, [&](const TJsonValor &json) {
            Response.NumeroNota = json["numeroNFSe"].Texto();
            Response.CodigoVerificacao = json["codigoVerificacao"].Texto();
            RecusarSeTeste(Response, json["msg"].Texto());
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAspec>(TNFSeX &);

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"

// Takes up to 50 documents at once and has query paths of its own.
class TNFSeProviderPronimAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;
    void Configuracao() override
    {
        TNFSeProviderPadraoNacional::Configuracao();
        ConfigGeral.NumMaxRpsGerar = 50;
        ConfigSchemas.Validar = false;
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        Path = "/EnviarSincrono";
        return EmpacotarLote("loteXmlGZipB64", xml, metodo);
    }
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override
    {
        return {.SemChave = X004, .RespostaSemDocumento = true};
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        SepararIdDPS(Response);
        if (Response.SerieRps.empty() && !Response.NumeroRps.empty())
            Response.Erros.New(X103);
        else
            DefinirConsulta(Response, "/ConsultarDPS/" + CnpjDoEmitente() + "/" + Response.SerieRps + "/",
                            Response.NumeroRps, X102);
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerNotas(Response, false);
    }

    void PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override
    {
        Response.Metodo = tmConsultarNFSePorChave;
        DefinirConsulta(Response, "/ConsultarNFSe/", Response.InfConsultaNFSe.ChaveNFSe, X118);
    }
    void TratarRetornoConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response) override
    {
        if (TextoEhPDF(Response.ArquivoRetorno))
            TNFSeProviderPadraoNacional::TratarRetornoConsultaNFSeporChave(Response);
        else
            LerNotas(Response, true);
    }

    void PrepararConsultarEvento(TNFSeConsultarEventoResponse &Response) override
    {
        DefinirConsulta(Response, "/ConsultarEventos/", Response.ChaveNFSe, X118);
    }
    void TratarRetornoConsultarEvento(TNFSeConsultarEventoResponse &Response) override
    {
        LerRespostaNacional(Response, [&](const TJsonValor &json) {
            if (NenhumEvento(Response))
                return;
            for (const TJsonValor &evento : json) {
                ProcessarMensagemErrosJson(evento, Response, "Erros");
                TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
                resumo.TipoEvento = evento["tipo"].Texto();
                resumo.TipoDoc = DescricaoDoEvento(resumo.TipoEvento);
                LerEventoListado(Response, evento["xmlGZipB64"].Texto(), resumo, evento["dataInclusao"].DataHora());
            }
            if (Response.Resumos.Count() == 0 && Response.Erros.Count() == 0)
                Response.Erros.New(X201);
        });
    }

private:
    // Without the document the key still says that the invoice exists, which is what a query by DPS asks.
    void LerNotas(TNFSeWebserviceResponse &Response, bool comDocumento)
    {
        LerRespostaNacional(Response, [&](const TJsonValor &json) {
            const TJsonValor &notas = json["notas"];
            if (!notas.EhLista() && Response.Erros.Count() == 0)
                Response.Erros.New(X202);
            for (const TJsonValor &nota : notas) {
                const std::size_t antes = Response.Resumos.Count();
                const std::string chave = nota["chave"].Texto();
                const bool existe = !comDocumento && NumeroInformado(chave);
                Response.idNota = existe ? chave : "";
                Response.Situacao = nota["situacao"].Texto();
                std::string xml;
                try {
                    xml = Desempacotar(nota["xmlGZipB64"].Texto());
                    if (!LerNFSeRetornada(Response, xml) && !existe)
                        Response.Erros.New(X203);
                } catch (const std::exception &e) {
                    (existe ? Response.Alertas : Response.Erros).New(X999, e.what());
                }
                ResumoDoItem(Response, antes, chave, nota["codAutenticidade"].Texto(), xml).Situacao =
                    Response.Situacao;
            }
            if (json["total"].Inteiro() > static_cast<int>(notas.Quantidade()))
                Response.Erros.New(X999, "a resposta não traz todas as notas que anuncia.");
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPronimAPIPropria>(TNFSeX &);

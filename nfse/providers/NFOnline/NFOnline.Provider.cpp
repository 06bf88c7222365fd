#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/layouts/proprios/RegistrosDeNfse.h"

namespace {

class TNFSeW_NFOnline203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DivAliq100 = false;
    }

protected:
    void AplicarVersao() override
    {
        TNFSeW_ABRASFv2::AplicarVersao();
        FGerarEnderecoExterior = true;
    }
};

class TNFSeR_NFOnline203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

    // The service's record of an issued invoice is no ABRASF document: read as one, it would empty the sent invoice.
    bool LerXml() override
    {
        if (ConteudoDoElemento(Arquivo, "nf").empty())
            return TNFSeR_ABRASFv2::LerXml();
        return LerDocumento([](const std::string &, TXmlNode) { return txmlNFSe; }, {},
                            [this](TXmlNode raiz) { return LerRegistro(raiz); });
    }

private:
    bool LerRegistro(TXmlNode nfse)
    {
        TNFSeWebserviceResponse dados;
        if (!registros::LerDados(Filho(nfse, "nf"), Filho(nfse, "rps"), dados))
            return false;
        NFSe->Numero = dados.NumeroNota;
        NFSe->SeriePrestacao = dados.SerieNota;
        NFSe->CodigoVerificacao = dados.CodigoVerificacao;
        NFSe->Link = dados.Link;
        NFSe->IdentificacaoRps.Numero = dados.NumeroRps;
        if (!dados.Data.Vazia())
            NFSe->DataEmissao = dados.Data;
        LerCampoLink();
        return true;
    }
};

class TNFSeXWebserviceNFOnline203 : public TNFSeXWebserviceMulti1 {
public:
    TNFSeXWebserviceNFOnline203(TNFSeX &componente, TMetodo metodo, std::string url, std::string metodoHttp,
                                std::string mimeType)
        : TNFSeXWebserviceMulti1(componente, metodo, std::move(url), std::move(metodoHttp), std::move(mimeType))
    {
        NomeDaParte = "arquivo";
        TipoDaParte = " multipart/form-data"; // the service is used to the second blank
    }

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmRecepcionar}};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags,
                     LimparQuebrasDeLinha,  EscaparEComercial,   Aparar};
        return o;
    }

    // The service answers with XML, a JSON status or plain text.
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        std::string texto = Aparar(ApagarDeclaracaoXml(resposta));
        if (TJsonValor json; TJsonValor::TentarLer(texto, json) && json.Tem("status"))
            texto = ListaDeMensagem(json["detalhes"].Texto(), json["status"].Texto());
        else if (!TemMarcacaoXml(texto))
            texto = ListaDeMensagem(texto);
        return TNFSeXWebserviceMulti1::TratarXmlRetornado(texto);
    }
};

} // namespace

class TNFSeProviderNFOnline203 : public TProviderCom<TComRegistrosDeNfse<TNFSeProviderABRASFv2>, TNFSeW_NFOnline203,
                                                     TNFSeR_NFOnline203, TNFSeXWebserviceNFOnline203> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderABRASFv2::Configuracao();
        ConfigGeral.FormatoArqEnvioSoap = tfaTxt;
        ConfigGeral.FormatoArqRetornoSoap = ConfigGeral.FormatoArqRetorno = tfaJson;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaLote = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true};
        ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        DefinirVersao("2.03");
        ConfigSchemas.Validar = false;
    }

protected:
    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        if (TextoEhPDF(Response.ArquivoRetorno)) {
            Response.Erros.New(X203.Codigo, X203.Descricao,
                               "O serviço respondeu com um PDF: confira na prefeitura antes de enviar de novo.");
            return;
        }
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            registros::LerMensagens(raiz, Response);
            if (Response.Alertas.Count() > 0) // the codes of success: the batch was taken
                DarPorConfirmado(Response);
            LerRegistros(raiz, Response);
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderNFOnline203>(TNFSeX &);

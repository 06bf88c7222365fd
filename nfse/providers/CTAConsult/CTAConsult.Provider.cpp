#include "nfse/providers/CTAConsult/CTAConsult.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/proprios/CTAConsult.h"
#include "nfse/tables/CodigosMunicipios.h"

class TNFSeXWebserviceCTAConsult : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

    std::string Cancelar(const std::string &cabecalho, const std::string &msg) override
    {
        return TNFSeXWebserviceSoap11::Cancelar(Trocar(cabecalho, "cabecalhoNfseLote", "cabecalhoCancelamentoNfseLote"),
                                                msg);
    }

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://wsnfselote.ctaconsult.com.br/";
        o.Corpo = "<wsn:{op}><arg0>{cab:texto}</arg0><arg1>{msg:texto}</arg1></wsn:{op}>";
        o.Declaracoes = {"xmlns:wsn=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Linhas = {{tmGerar, "executar", "retornoNfseLote"},
                    {tmCancelarNFSe, "executar", "retornoCancelamentoNfseLote"}};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha, RetirarPrefixos};
        return o;
    }
};

class TNFSeProviderCTAConsult
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_CTAConsult, TNFSeR_CTAConsult, TNFSeXWebserviceCTAConsult> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.DetalharServico = true;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = ConfigGeral.ServicosDisponibilizados.CancelarNfse = true;
        Codigos.Usar(ctaconsult::CodigosTributacao);

        SetXmlNameSpace("http://www.ctaconsult.com/nfse");
        ConfigMsgDados.UsarNumLoteConsLote = true;
        ConfigMsgDados.ListaDeMensagens = "erros";
        ConfigMsgDados.MensagemDaLista = "erro";
        ConfigMsgDados.DadosCabecalho =
            Documento("cabecalhoNfseLote", Elemento("versao", "1.00") +
                                               Elemento("ambiente", ConfigGeral.Ambiente == taProducao ? "1" : "2"));
        SetSchema("***");
        ConfigSchemas.GerarNFSe = "RecepcaoNFSe_v1.00.xsd";
        ConfigSchemas.CancelarNFSe = "CancelamentoNFSe_v1.00.xsd";
    }

protected:
    std::string AjustarRpsParaLote(const std::string &rps) override { return ConteudoDaRaiz(rps); }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio =
            Documento("nfseLote", CidadeEData(TDataHora::Agora()) + Elemento("notaIntermediada", "2") + Autenticacao() +
                                      Params.Xml);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.ChaveNFSe.empty(), X118},
                                 {pedido.DataEmissaoNFSe.Vazia(), X122}}))
            return;
        const std::string nota =
            Elemento("numeroNota", pedido.NumeroNFSe) + Elemento("chaveSeguranca", pedido.ChaveNFSe);
        Response.ArquivoEnvio =
            Documento("cancelamentoNfseLote", CidadeEData(pedido.DataEmissaoNFSe) + Autenticacao() + nota);
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            LerSituacao(raiz, Response);
            Response.NumeroNota = TextoDoFilho(raiz, "numeroNota");
            Response.Link = TextoDoFilho(raiz, "linkPdfNota");
            Response.CodigoVerificacao = TextoDoFilho(raiz, "chaveSeguranca");
            // Every answer has a protocol, and there is no query that could ask for it.
            if (Response.Erros.Count() == 0 && !NumeroInformado(Response.NumeroNota))
                Response.Erros.New(X203);
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            LerSituacao(raiz, Response);
            if (NumeroInformado(Response.Situacao))
                DarPorConfirmado(Response);
        });
    }

private:
    std::string Documento(const std::string &raiz, const std::string &conteudo) const
    {
        return GrupoXml(raiz, conteudo, " xmlns=\"" + DefaultNameSpaceURI + "\"");
    }

    std::string CidadeEData(TDataHora emissao) const
    {
        return Elemento("codigoMunicipio", CodIBGEToCodTOM(FAOwner.Configuracoes.Geral.CodigoMunicipio())) +
               ElementoData("dtEmissao", emissao, "yyyy-mm-ddThh:nn:ss");
    }

    std::string Autenticacao() const { return GrupoXml("autenticacao", Elemento("token", Emitente().WSChaveAutoriz)); }

    void LerSituacao(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        Response.Protocolo = TextoDoFilho(raiz, "protocolo");
        Response.Situacao = TextoDoFilho(raiz, "codigoStatus");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCTAConsult>(TNFSeX &);

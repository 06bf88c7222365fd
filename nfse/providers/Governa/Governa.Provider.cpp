#include "nfse/providers/Governa/Governa.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"

namespace {

constexpr char Valido[] = "V"; // every other flag is a refusal

class TNFSeXWebserviceGoverna : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NS_TEMPURI;
        o.SoapAction = "{ns}";
        o.Corpo = "<tem:{op}><tem:pArquivoXML>{msg:texto}</tem:pArquivoXML></tem:{op}>";
        o.Acao = "{acao}{op}";
        o.Declaracoes = {"xmlns:tem=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linhas = {{tmRecepcionar, "RecepcionarLoteRps", "tcRetornoLoteRps"},
                    {tmConsultarNFSePorRps, "RecepcionarConsultaRPS", "tcRetornoConsultaRPS"},
                    {tmCancelarNFSe, "RecepcionarLoteNotasCanceladas", "tcRetornoLoteCancelamento"}};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderGoverna
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Governa, TNFSeR_Governa, TNFSeXWebserviceGoverna> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.DetalharServico = ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarLoteAssincrono = true, .ConsultarRps = true, .CancelarNfse = true};
        SetXmlNameSpace(NS_TEMPURI);
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    std::string AjustarRpsParaLote(const std::string &rps) override { return Reembrulhar(rps, "tcRps"); }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (ConferirItensPorUnidade(Response))
            Montar(Response, "tcLoteRps", Params.Xml);
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.CodigoVerificacao.empty(), X117}}))
            Montar(Response, "tcConsultaRPS",
                   GrupoXml("tcInfConsultaRPS", Elemento("tsNumRPS", Response.NumeroRps) +
                                                    Elemento("tsCodVer", Response.CodigoVerificacao)));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.CodVerificacao.empty(), X117},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        const std::string nota = Elemento("tsNumNot", pedido.NumeroNFSe) + Elemento("tsCodVer", pedido.CodVerificacao) +
                                 Elemento("tsDesMotCan", pedido.MotCancelamento);
        Montar(Response, "tcLoteCancelamento", GrupoXml("tcNotCan", GrupoXml("tcInfNotCan", nota)));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerLote(Response, "tcValidaLoteRps", "tcRetRps", "tcInfRetRps");
        for (const TNFSeResumoCollectionItem &resumo : Response.Resumos)
            if (resumo.Situacao == Valido && !NumeroInformado(resumo.NumeroNota))
                Response.Erros.New(X203).NumeroRps = resumo.NumeroRps;
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerLote(Response, "tcValidaLoteCancelamento", "tcRetNotCan", "tcInfRetNotCan");
        if (Response.Situacao == Valido)
            DarPorConfirmado(Response);
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            LerValidacoes(raiz, Response, "tcValidaConsultaRPS");
            const TXmlNode no = Filho(Filho(raiz, "tcRetConsultaRPS"), "tcInfRetConsultaRPS");
            if (!no)
                return;
            LerDados(no, Response);
            if (!NumeroInformado(Response.NumeroNota)) // the service's own words say why
                LerFlag(no, "tsFlgRet", Response);
        });
    }

private:
    void Montar(TNFSeWebserviceResponse &Response, const std::string &raiz, const std::string &conteudo) const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        Response.ArquivoEnvio =
            GrupoXml(raiz, Elemento("tsCodCadBic", SoNumeros(emitente.InscMun)) +
                               Elemento("tsVrsArq", ParametroObrigatorio(Response, "VersaoArquivo")) +
                               Elemento("tsChvAcs", emitente.WSChaveAcesso) + conteudo);
    }

    // An element that is not valid becomes an error.
    void LerFlag(TXmlNode no, std::string_view tagFlag, TNFSeWebserviceResponse &Response) const
    {
        const std::string flag = TextoDoFilho(no, tagFlag), ocorrencia = TextoDoFilho(no, "tsDesOco");
        if (flag != Valido)
            Response.Erros.New(flag, ocorrencia.empty() ? DocumentoSemSegredos(no.OuterXml()) : ocorrencia).NumeroRps =
                TextoDoFilho(no, "tsNumRps");
    }

    void LerValidacoes(TXmlNode raiz, TNFSeWebserviceResponse &Response, std::string_view tag) const
    {
        for (const TXmlNode no : Filhos(raiz, tag))
            LerFlag(no, "tsFlgEtt", Response);
    }

    static void LerDados(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        Response.NumeroRps = TextoDoFilho(no, "tsNumRps");
        Response.NumeroNota = TextoDoFilho(no, "tsNumNot");
        Response.CodigoVerificacao = TextoDoFilho(no, "tsCodVer");
        Response.Situacao = TextoDoFilho(no, "tsFlgRet");
        Response.DescSituacao = TextoDoFilho(no, "tsDesOco");
    }

    // Emission and cancellation are answered alike: a flag for each item.
    void LerLote(TNFSeWebserviceResponse &Response, std::string_view validacao, std::string_view grupo,
                 std::string_view item)
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            LerValidacoes(raiz, Response, validacao);
            for (const TXmlNode no : Filhos(Filho(raiz, grupo), item)) {
                LerDados(no, Response);
                NovoResumo(Response);
                LerFlag(no, "tsFlgRet", Response);
            }
            if (Response.Resumos.Count() == 0 && Response.Erros.Count() == 0)
                Response.Erros.New(X203);
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGoverna>(TNFSeX &);

#include "nfse/providers/Agili/Agili.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snNao, "0"}, {snSim, "1"}};
constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retNenhum, "-1"},
    {retNenhum, ""},
    {retEstimativa, "-2", "2 - Estimativa"},
    {retCooperativa, "-4", "4 - Cooperativa"},
    {retMicroempresarioIndividual, "-5", "5 - Microempresário Individual (MEI)"},
    {retMicroempresarioEmpresaPP, "-6", "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"}};
constexpr TCodigo<TnfseResponsavelRetencao> CodigosResponsavel[] = {
    {rtTomador, "-1"}, {rtIntermediario, "-2"}, {rtPrestador, "-3"}};
constexpr TCodigo<TnfseExigibilidadeISS> CodigosExigibilidade[] = {{exiExigivel, "-1"},
                                                                   {exiNaoIncidencia, "-2"},
                                                                   {exiIsencao, "-3"},
                                                                   {exiExportacao, "-4"},
                                                                   {exiImunidade, "-5"},
                                                                   {exiSuspensaDecisaoJudicial, "-6"},
                                                                   {exiSuspensaProcessoAdministrativo, "-7"},
                                                                   {exiISSFixo, "-8"}};
constexpr TCodigo<TTipoRPS> CodigosTipoRps[] = {{trRPS, "-2"}, {trNFConjugada, "-4"}, {trCupom, "-5"}};

constexpr char Versao[] = "<Versao>1.00</Versao>";

} // namespace

class TNFSeXWebserviceAgili : public TNFSeXWebserviceNoSoap {
public:
    using TNFSeXWebserviceNoSoap::TNFSeXWebserviceNoSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmRecepcionar},           {tmGerar},        {tmConsultarLote}, {tmConsultarNFSePorRps},
                    {tmConsultarNFSePorFaixa}, {tmCancelarNFSe}, {tmSubstituirNFSe}};
        return o;
    }
};

class TNFSeProviderAgili
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Agili, TNFSeR_Agili, TNFSeXWebserviceAgili> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador = "";
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.NumMinRpsEnviar = 2;
        ConfigGeral.DetalharServico = ConfigGeral.ConsultaPorFaixa = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.EnviarUnitario = s.ConsultarLote = s.ConsultarRps = s.ConsultarFaixaNfse = true;
        s.CancelarNfse = s.SubstituirNfse = true;

        Codigos.Usar(CodigosSimNao);
        Codigos.Usar(CodigosRegime);
        Codigos.Usar(CodigosResponsavel);
        Codigos.Usar(CodigosExigibilidade);
        Codigos.Usar(CodigosTipoRps);
        SetXmlNameSpace("http://www.agili.com.br/nfse_v_1.00.xsd");
        SetSchema("nfse_v_1.00.xsd");
        MimeType = "application/xml";
    }

    // The city table has the address of the query by range as that of the NFS-e query.
    std::string GetWebServiceURL(TMetodo metodo) const override
    {
        return TNFSeProviderProprio::GetWebServiceURL(metodo == tmConsultarNFSePorFaixa ? tmConsultarNFSe : metodo);
    }

protected:
    // ------------------------------------------------------------ requests

    std::string AjustarRpsParaLote(const std::string &rps) override
    {
        return GrupoXml("DeclaracaoPrestacaoServico", ConteudoDoElemento(rps, "InfDeclaracaoPrestacaoServico"));
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (!ConferirItens(Response)) // the description stands nowhere else
            return;
        if (Response.ModoEnvio == meUnitario) {
            Response.ArquivoEnvio = Mensagem("GerarNfseEnvio", Params.Xml);
            return;
        }
        const std::string lote = Elemento("NumeroLote", Response.NumeroLote) + IdentificacaoPrestador() +
                                 Elemento("QuantidadeRps", std::to_string(FAOwner.NotasFiscais.Count())) +
                                 GrupoXml("ListaRps", Params.Xml);
        Response.ArquivoEnvio = Mensagem("EnviarLoteRpsEnvio", GrupoXml("LoteRps", lote) + Versao);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.Protocolo.empty(), X101}}))
            Response.ArquivoEnvio = Mensagem(
                "ConsultarLoteRpsEnvio", IdentificacaoPrestador() + Elemento("Protocolo", Response.Protocolo) + Versao);
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (!Conferir(Response, {{Response.NumeroRps.empty(), X102},
                                 {Response.SerieRps.empty(), X103},
                                 {Response.TipoRps.empty(), X104}}))
            return;
        const std::string rps = Elemento("Numero", Response.NumeroRps) + Elemento("Serie", Response.SerieRps) +
                                Elemento("Tipo", Response.TipoRps);
        Response.ArquivoEnvio =
            Mensagem("ConsultarNfseRpsEnvio", GrupoXml("IdentificacaoRps", rps) + IdentificacaoPrestador() + Versao);
    }

    void PrepararConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (!Conferir(Response, {{pedido.NumeroIniNFSe.empty(), X105}, {pedido.NumeroFinNFSe.empty(), X106}}))
            return;
        const std::string faixa =
            Elemento("NumeroNfseInicial", pedido.NumeroIniNFSe) + Elemento("NumeroNfseFinal", pedido.NumeroFinNFSe);
        Response.ArquivoEnvio =
            GarantirXmlUTF8(Mensagem("ConsultarNfseFaixaEnvio", IdentificacaoPrestador() + faixa + Versao));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.CodCancelamento.empty(), X109},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        const std::string campos =
            GrupoXml("IdentificacaoNfse", Elemento("Numero", pedido.NumeroNFSe) + IdentificacaoPrestador()) +
            Elemento("CodigoCancelamento", pedido.CodCancelamento) +
            Elemento("JustificativaCancelamento", pedido.MotCancelamento) + Versao;
        Response.ArquivoEnvio = GarantirXmlUTF8(Mensagem("CancelarNfseEnvio", GrupoXml("PedidoCancelamento", campos)));
    }

    void GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (!ConferirItens(Response))
            return;
        Response.ArquivoEnvio =
            GarantirXmlUTF8(GrupoXml("SubstituirNfseEnvio", Response.PedCanc + Params.Xml, Params.NameSpace));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Data = TextoParaData(TextoDoFilho(raiz, "DataRecebimento"));
            Response.Protocolo = TextoDoFilho(raiz, "Protocolo");
            GuardarNotas(raiz, Response);
            if (Response.ModoEnvio != meUnitario || Response.Resumos.Count() == 0)
                return;
            Response.Situacao = Response.Resumos.Items.back().Situacao;
            Response.DescSituacao = Response.Resumos.Items.back().DescSituacao;
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Situacao = TextoDoFilho(raiz, "Situacao");
            GuardarLista(Filho(raiz, "ListaNfse"), Response);
        });
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { GuardarNotas(raiz, Response); });
    }

    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { GuardarLista(Filho(raiz, "ListaNfse"), Response); });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Data = TextoParaData(TextoDoFilho(raiz, "DataHora"));
            Response.Protocolo = TextoDoFilho(raiz, "ProtocoloRequerimentoCancelamento");
            if (!Response.Data.Vazia() || NumeroInformado(Response.Protocolo))
                DarPorConfirmado(Response);
        });
    }

    void TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "RetSubstituicao");
            Response.RetCancelamento.DataHora =
                TextoParaData(TextoDoFilho(Filho(retorno, "NfseSubstituida"), "DataHora"));
            GuardarLista(Filho(retorno, "NfseSubstituidora"), Response);
            if (Response.Leitura.NotasRecebidas > 0)
                DarPorAceito(Response);
        });
    }

private:
    // Every request begins by naming the city's administration.
    std::string Mensagem(const std::string &raiz, const std::string &conteudo) const
    {
        return GrupoXml(raiz, Elemento("UnidadeGestora", FAOwner.Configuracoes.Geral.CNPJPrefeitura) + conteudo,
                        " xmlns=\"" + DefaultNameSpaceURI + "\"");
    }

    std::string IdentificacaoPrestador() const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        return GrupoXml("IdentificacaoPrestador", Elemento("ChaveDigital", emitente.WSChaveAcesso) +
                                                      GrupoXml("CpfCnpj", GetCpfCnpj(emitente.CNPJ)) +
                                                      Elemento("InscricaoMunicipal", emitente.InscMun));
    }

    // Keeps the invoices among the children.
    void GuardarNotas(TXmlNode lista, TNFSeWebserviceResponse &Response)
    {
        for (const TXmlNode nfse : Filhos(lista, "Nfse")) {
            const std::string numero = TextoDoFilho(nfse, "Numero");
            if (!NumeroInformado(numero))
                continue;
            const TXmlNode rps = Filho(Filho(Filho(nfse, "DeclaracaoPrestacaoServico"), "Rps"), "IdentificacaoRps");
            GuardarNfseRetornada(Response,
                                 {nfse.OuterXml(), numero, TextoDoFilho(rps, "Numero"), TextoDoFilho(rps, "Serie")});
            TNFSeResumoCollectionItem &resumo = Response.Resumos.Items.back();
            resumo.Situacao = TextoDoFilho(Filho(nfse, "SituacaoNfse"), "Codigo");
            const std::int64_t situacao = TextoParaInteiro(resumo.Situacao);
            resumo.DescSituacao = situacao == agili::Emitida     ? "EMITIDO"
                                  : situacao == agili::Cancelada ? "CANCELADO"
                                                                 : "";
        }
    }

    // A batch that is still waiting has no list; an empty one is a failure.
    void GuardarLista(TXmlNode lista, TNFSeWebserviceResponse &Response)
    {
        GuardarNotas(lista, Response);
        if (lista && Response.Leitura.NotasRecebidas == 0 && Response.Erros.Count() == 0)
            Response.Erros.New(X203);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAgili>(TNFSeX &);

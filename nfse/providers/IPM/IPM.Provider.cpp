#include "nfse/providers/IPM/IPM.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/DanfseNacional.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/proprios/RegistrosDeNfse.h"
#include "nfse/tables/CodigosMunicipios.h"

#include <algorithm>

namespace {

constexpr TCodigo<TnfseSimNao> CodigosSimNao[] = {{snNao, "N"}, {snSim, "S"}, {snNao, "0"}, {snSim, "1"}};
constexpr TCodigo<TnfseSimNaoOpc> CodigosSimNaoOpc[] = {
    {snoNao, "N"}, {snoSim, "S"}, {snoNao, "0"}, {snoSim, "1"}, {snoNenhum, ""}};

std::string Pesquisa(const std::string &campos) { return GrupoXml("nfse", GrupoXml("pesquisa", campos)); }

// Both layouts upload the message as a file; the printed invoice is fetched from the national service.
template <class TBase> class TClienteIPM : public TBase {
public:
    using TBase::TBase;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmGerar},         {tmConsultarLote}, {tmConsultarNFSePorRps},
                    {tmConsultarNFSe}, {tmCancelarNFSe},  {tmObterDANFSE}};
        return o;
    }

    // The service answers with XML, JSON or plain text.
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        if (this->Metodo == tmObterDANFSE)
            return resposta;
        const std::string texto = Aparar(ApagarDeclaracaoXml(resposta));
        if (TJsonValor json; texto.starts_with('{') && TJsonValor::TentarLer(texto, json)) {
            const TJsonValor &retorno = json["retorno"];
            if (!retorno.EhObjeto())
                return {};
            return ListaDeMensagem(retorno["msg"].Texto(), ZerosAEsquerda(retorno["code"].Texto(), 5), "retorno");
        }
        return Aparar(EscaparEComercial(LimparQuebrasDeLinha(
            RetirarEspacosEntreTags(ApagarDeclaracaoXml(ConverterEntidadesXml(ipm::AjustarRetorno(texto)))))));
    }
};

} // namespace

class TNFSeXWebserviceIPM : public TClienteIPM<TNFSeXWebserviceMisto3> {
public:
    using TClienteIPM::TClienteIPM;
};

using TNFSeXWebserviceIPM101 = ipm::TComLoginBasic<TClienteIPM<TNFSeXWebserviceMisto4>>;

class TNFSeProviderIPM
    : public TComDanfseNacional<TProviderCom<TNFSeProviderProprio, TNFSeW_IPM, TNFSeR_IPM, TNFSeXWebserviceIPM>> {
public:
    using TComDanfseNacional::TComDanfseNacional;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        const TNFSeXConfigParams &params = ConfigGeral.Params;
        ConfigAssinar.RpsGerarNFSe = params.ParamTemValor("Assinar", "AssRpsGerarNfse");
        ConfigAssinar.CancelarNFSe = params.ParamTemValor("Assinar", "AssCancelarNfse");

        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaNFSe = ConfigGeral.ImprimirOptanteSN = ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.DetalharServico = ConfigGeral.CancPreencherMotivo = ConfigGeral.UseAuthorizationHeader = true;
        ConfigGeral.Autenticacao.RequerCertificado = ConfigAssinar.RpsGerarNFSe || ConfigAssinar.CancelarNFSe;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarUnitario = s.ConsultarLote = s.ConsultarRps = s.ConsultarNfse = s.CancelarNfse = s.ObterDANFSE = true;

        Codigos.Usar(CodigosSimNao);
        Codigos.Usar(CodigosSimNaoOpc);
        SetXmlNameSpace("");
        ConfigMsgDados.XmlRps = ConfigMsgDados.CancelarNFSe = {"", "nfse", "nfse"};
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        DefinirOpcao(tmGerar, "?eletron=1");
        if (ConferirItens(Response)) // service code, rate and description stand nowhere else
            TNFSeProviderProprio::GerarMsgDadosEmitir(Response, Params);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        DefinirOpcao(tmConsultarLote, "?formato_saida=2");
        if (Conferir(Response, {{Response.Protocolo.empty(), X101}}))
            Response.ArquivoEnvio = Pesquisa(Elemento("codigo_autenticidade", Response.Protocolo));
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        DefinirOpcao(tmConsultarNFSePorRps, "?formato_saida=2");
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.SerieRps.empty(), X103}}))
            Response.ArquivoEnvio = MontarConsultaPorRps(Elemento("cidade", CidadeTOM()) +
                                                         Elemento("serie_rps", SoNumeros(Response.SerieRps)) +
                                                         Elemento("numero_rps", SoNumeros(Response.NumeroRps)));
    }
    virtual std::string MontarConsultaPorRps(const std::string &campos) const
    {
        return GrupoXml("consulta_rps", campos);
    }

    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        DefinirOpcao(tmConsultarNFSe, "?formato_saida=2");
        Response.Metodo = tmConsultarNFSe;
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        const std::string &cnpj = Emitente().CNPJ;
        switch (pedido.tpConsulta) {
        case tcPorNumero:
            if (Conferir(Response, {{pedido.NumeroIniNFSe.empty(), X108},
                                    {pedido.SerieNFSe.empty(), X112},
                                    {pedido.CadEconomico.empty(), X121}}))
                Response.ArquivoEnvio = Pesquisa(
                    Elemento("numero", SoNumeros(pedido.NumeroIniNFSe)) +
                    Elemento(ConfigGeral.Versao == ve101 ? "serie_nfse" : "serie", SoNumeros(pedido.SerieNFSe)) +
                    Elemento("cadastro", SoNumeros(pedido.CadEconomico)));
            break;
        case tcPorPeriodo:
            if (Conferir(Response,
                         {{pedido.DataInicial.Vazia(), X115}, {pedido.DataFinal.Vazia(), X116}, {cnpj.empty(), X130}}))
                Response.ArquivoEnvio =
                    Pesquisa(ElementoData("data_fato_gerador_inicial", pedido.DataInicial, "dd/mm/yyyy") +
                             ElementoData("data_fato_gerador_final", pedido.DataFinal, "dd/mm/yyyy") +
                             Elemento("cpfcnpj", CnpjDoEmitente()) + Elemento("tipo_servico", "1"));
            break;
        case tcPorCodigoVerificacao:
            if (Conferir(Response, {{pedido.CodVerificacao.empty(), X117}}))
                Response.ArquivoEnvio = Pesquisa(Elemento("codigo_autenticidade", pedido.CodVerificacao));
            break;
        default:
            Response.Erros.New(X001);
        }
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        DefinirOpcao(tmCancelarNFSe, "?eletron=1");
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                 {pedido.SerieNFSe.empty(), X112},
                                 {pedido.MotCancelamento.empty(), X110}}))
            return;
        const std::string prestador =
            GrupoXml("prestador", Elemento("cpfcnpj", CnpjDoEmitente()) + Elemento("cidade", CidadeTOM()));
        const std::string numero = Elemento("numero", pedido.NumeroNFSe);
        const std::string motivo = Elemento("observacao", pedido.MotCancelamento);
        if (ConfigGeral.Params.TemParametro("SolicitarCancelamento")) {
            std::string nota = numero + Elemento("serie", pedido.SerieNFSe) + motivo;
            if (!pedido.NumeroNFSeSubst.empty())
                nota += GrupoXml("substituta",
                                 Elemento("numero", pedido.NumeroNFSeSubst) + Elemento("serie", pedido.SerieNFSeSubst));
            Response.ArquivoEnvio =
                GrupoXml("solicitacao_cancelamento", prestador + GrupoXml("documentos", GrupoXml("nfse", nota)));
            return;
        }
        const std::string serie = ConfigGeral.Versao == ve101 ? Elemento("serie_nfse", pedido.SerieNFSe) : "";
        Response.ArquivoEnvio = (DeveAssinar(ConfigAssinar.CancelarNFSe) ? "<nfse Id=\"nota\">" : "<nfse>") +
                                GrupoXml("nf", numero + serie + Elemento("situacao", "C") + motivo) + prestador +
                                "</nfse>";
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerNotas(Response);
        // The test environment answers with its message of success alone.
        if (Response.Alertas.Count() > 0 && FAOwner.Configuracoes.WebServices.Ambiente != taProducao)
            DarPorConfirmado(Response);
    }
    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override { LerNotas(Response, true); }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerNotas(Response, true);
    }
    void TratarRetornoConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response, true); }
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerNotas(Response);
        // A message of success, or the invoice in the situation "cancelled".
        const auto sucesso = [](const TNFSeEventoCollectionItem &alerta) { return !alerta.Codigo.empty(); };
        if (std::ranges::any_of(Response.Alertas.Items, sucesso) || Response.Situacao == "2")
            DarPorConfirmado(Response);
    }

private:
    // Option of the request's address; one that has a query already takes no other.
    void DefinirOpcao(TMetodo metodo, const char *opcao)
    {
        const TNFSeXConfigParams &params = ConfigGeral.Params;
        if (params.ParamTemValor("ParametroExtra", "nenhum") || GetWebServiceURL(metodo).find('?') != std::string::npos)
            return;
        Path = params.ParamTemValor("ParametroExtra", "eletron=1") ? "?eletron=1" : opcao;
    }

    std::string CidadeTOM() const { return CodIBGEToCodTOM(FAOwner.Configuracoes.Geral.CodigoMunicipio()); }

    // An answer holds whole invoices, side by side or inside a root, or only the data of one.
    void LerNotas(TNFSeWebserviceResponse &Response, bool consulta = false)
    {
        if (Response.ArquivoRetorno.starts_with("<nfse") &&
            Response.ArquivoRetorno.find("</nfse><nfse") != std::string::npos)
            Response.ArquivoRetorno = GrupoXml("lista_nfse", Response.ArquivoRetorno);
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const TXmlNode base = FilhoOuProprio(raiz, "documentos");
            registros::LerMensagens(base, Response);

            std::vector<TXmlNode> notas = Filhos(base, "nfse");
            for (const TXmlNode no : notas)
                registros::LerMensagens(no, Response);
            if (raiz.LocalName() == "nfse")
                notas = {raiz};
            const std::string numeroRps = Response.NumeroRps, serieRps = Response.SerieRps; // of the question
            for (const TXmlNode no : notas) {
                Response.NumeroRps = numeroRps;
                Response.SerieRps = serieRps;
                LerNfseRetornada(no, Response, consulta);
            }
            if (notas.empty())
                LerDadosNfse(base, Response);
        });
    }

    void LerNfseRetornada(TXmlNode nfse, TNFSeWebserviceResponse &Response, bool consulta)
    {
        if (!registros::LerDados(Filho(nfse, "nf"), Filho(nfse, "rps"), Response, consulta))
            return;
        GuardarNfseRetornada(Response, {.Xml = nfse.OuterXml(),
                                        .NumeroNFSe = Response.NumeroNota,
                                        .NumeroRps = Response.NumeroRps,
                                        .SerieRps = Response.SerieRps,
                                        .CodigoVerificacao = Response.CodigoVerificacao});
    }

    void LerDadosNfse(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        const TXmlNode rps = Filho(no, "rps");
        if (!registros::LerDados(no, rps, Response) && !registros::LerDados(rps, rps, Response))
            return;
        NovoResumo(Response);
        if (Response.Erros.Count() == 0)
            AtualizarXmlNota(Response);
    }

    // The service returned only the data: they are put into the document that was sent.
    void AtualizarXmlNota(TNFSeWebserviceResponse &Response)
    {
        TNfseRetornada nfse{"", Response.NumeroNota, Response.NumeroRps, Response.SerieRps};
        TNotaFiscal *nota = NotaDaResposta(Response, nfse);
        if (!nota)
            return;
        if (nota->XmlRps.empty()) // a draft loaded again after its answer was lost
            nota->GerarXML();
        nfse.Xml = IncluirDadosNfseNoXml(nota->TemXmlNfse() ? nota->XmlNfse() : nota->XmlRps, Response);
        if (!nfse.Xml.empty())
            GuardarNfseRetornada(Response, nfse);
    }

    static std::string IncluirDadosNfseNoXml(const std::string &xml, const TNFSeWebserviceResponse &Response)
    {
        TXmlDocument documento;
        documento.LoadFromXml(xml);
        TXmlNode nf = Filho(documento.Root(), "nf");
        if (!nf)
            return {};
        const std::pair<const char *, std::string> dados[] = {
            {"cod_verificador_autenticidade", Response.Protocolo},
            {"link_nfse", Response.Link},
            {"numero_nfse", Response.NumeroNota},
            {"serie_nfse", Response.SerieNota},
            {"data_nfse", DataParaTexto(Response.Data, "dd/mm/yyyy")},
            {"hora_nfse", DataParaTexto(Response.Data, "hh:nn:ss")},
        };
        for (const auto &[nome, valor] : dados) {
            TXmlNode no = Filho(nf, nome);
            if (!no)
                no = nf.AddChild(nome);
            no.SetContent(valor);
        }
        return documento.Xml();
    }
};

class TNFSeProviderIPM101
    : public TProviderCom<TNFSeProviderIPM, TNFSeW_IPM101, TNFSeR_IPM101, TNFSeXWebserviceIPM101> {
public:
    using TProviderCom::TProviderCom;

protected:
    std::string MontarConsultaPorRps(const std::string &campos) const override { return Pesquisa(campos); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderIPM>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderIPM101>(TNFSeX &);

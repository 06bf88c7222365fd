#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/layouts/abrasf/ConsultaDeLink.h"
#include "nfse/providers/ISSNet/ISSNet.h"

namespace {

// The test service knows this one city, whichever is configured.
constexpr int MunicipioDeHomologacao = 5002704;

constexpr TCodigo<TnfseNaturezaOperacao> DescricoesDaNatureza[] = {
    {no1, "1 - Exigível"},
    {no2, "2 - Não Incidência"},
    {no4, "4 - Exportação"},
    {no5, "5 - Imunidade"},
    {no6, "6 - Exigibilidade Suspensa por Decisão Judicial"},
    {no7, "7 - Exigibilidade Suspensa por Processo Administrativo"},
};

class TNFSeW_ISSNet204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
    }

    bool GerarXml() override
    {
        const TEndereco &e = NFSe->Tomador.Endereco;
        const TnfseExigibilidadeISS exigibilidade = NFSe->Servico.ExigibilidadeISS;
        const bool comPais = (e.CodigoMunicipio == "9999999" || e.UF == "EX") &&
                             (exigibilidade == exiExigivel || exigibilidade == exiExportacao);
        NrOcorrCodigoPaisServico = comPais ? 1 : -1;

        const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
        const bool simples =
            NFSe->OptanteSimplesNacional == snSim || NFSe->RegimeEspecialTributacao == retMicroempresarioIndividual;
        NrOcorrAliquota = simples && params.TemParametro("TagAliquotaObrigSN") ? 1 : 0;
        NrOcorrValorIss = simples && params.TemParametro("TagValorISSObrigSN") ? 1 : 0;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

using TNFSeR_ISSNet204 = TComLimpezaISSNet<TNFSeR_ABRASFv2>;

class TNFSeXWebserviceISSNet204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<nfse:{op}><nfseCabecMsg>{cab}</nfseCabecMsg><nfseDadosMsg>{msg}</nfseDadosMsg></nfse:{op}>";
        o.Retorno = {"{resposta}"};
        o.Linha(tmSubstituirNFSe)->Resposta = "SubstituirNfseResult";
        o.Linhas.push_back({tmConsultarLinkNFSe, "ConsultarUrlNfse", "ConsultarUrlNfseResposta"});
        o.Reparos = {ConverterEntidadesXml, EscaparEComercial, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderISSNet204
    : public TComConsultaDeLink<
          TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSNet204, TNFSeR_ISSNet204, TNFSeXWebserviceISSNet204>> {
public:
    using TComConsultaDeLink::TComConsultaDeLink;

    void Configuracao() override
    {
        TComConsultaDeLink::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n";
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ServicosDisponibilizados.ConsultarLinkNfse = true;
        Codigos.DescricoesDaNatureza = DescricoesDaNatureza;

        TConfigAssinar &a = ConfigAssinar;
        a.EmissaoECancelamento().SubstituirNFSe = true;
        a.ConsultarNFSeRps = a.ConsultarNFSePorFaixa = a.ConsultarNFSeServicoPrestado = true;
        a.ConsultarNFSeServicoTomado = a.ConsultarLinkNFSe = true;
        a.IncluirURI = false;

        DefinirVersao("2.04", "1.00");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        ConfigMsgDados.ConsultarLinkNFSe.DocElemento = "ConsultarUrlNfseEnvio";
    }

protected:
    std::string CriterioPorRps(const TInfConsultaLinkNFSe &pedido) const override
    {
        return GrupoXml("IdentificacaoRps", Elemento("Numero", std::to_string(pedido.NumeroRps)) +
                                                Elemento("Serie", pedido.SerieRps) + Elemento("Tipo", pedido.TipoRps));
    }

    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                         TNFSeParamsResponse &Params) override
    {
        TComConsultaDeLink::GerarMsgDadosConsultaNFSeporRps(Response, Params);
        EmbrulharEmPedido(Response, Params);
    }

    void GerarMsgDadosConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        TComConsultaDeLink::GerarMsgDadosConsultaNFSeporFaixa(Response, Params);
        EmbrulharEmPedido(Response, Params);
    }

    void GerarMsgDadosConsultaNFSeServicoPrestado(TNFSeConsultaNFSeResponse &Response,
                                                  TNFSeParamsResponse &Params) override
    {
        TComConsultaDeLink::GerarMsgDadosConsultaNFSeServicoPrestado(Response, Params);
        EmbrulharEmPedido(Response, Params);
    }

    void GerarMsgDadosConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response,
                                                TNFSeParamsResponse &Params) override
    {
        TComConsultaDeLink::GerarMsgDadosConsultaNFSeServicoTomado(Response, Params);
        EmbrulharEmPedido(Response, Params);
    }

    void GerarMsgDadosConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        TComConsultaDeLink::GerarMsgDadosConsultaLinkNFSe(Response, Params);
        EmbrulharEmPedido(Response, Params);
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.InfCancelamento.CodMunicipio =
            ConfigGeral.Ambiente == taProducao ? FAOwner.Configuracoes.Geral.CodigoMunicipio() : MunicipioDeHomologacao;
        TComConsultaDeLink::GerarMsgDadosCancelaNFSe(Response, Params);
    }

private:
    // The signed queries hold their criteria in "Pedido", which the signature follows.
    static void EmbrulharEmPedido(TNFSeWebserviceResponse &Response, const TNFSeParamsResponse &Params)
    {
        Response.ArquivoEnvio = Raiz(Params, GrupoXml("Pedido", ConteudoDaRaiz(Response.ArquivoEnvio)));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSNet204>(TNFSeX &);

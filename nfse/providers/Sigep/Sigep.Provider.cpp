#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr TCodigo<TTipoRPS> CodigosTipoRPS[] = {{trRPS, "R1"}, {trNFConjugada, "R2"}, {trCupom, "R3"}, {trNone, ""}};
constexpr TCodigo<TStatusRPS> CodigosStatusRPS[] = {{srNormal, "CO"}, {srCancelado, "CA"}};

class TNFSeW_Sigep200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = FormatoCompetencia = tcDatHor;
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
        NrMinExigISS = NrMaxExigISS = 2;
        NrOcorrTipoLogradouro = NrOcorrLogradouro = NrOcorrDDD = NrOcorrTipoTelefone = NrOcorrInscEstTomador_1 = 0;
        NrOcorrCompetencia = NrOcorrSerieRPS = NrOcorrEndereco = NrOcorrCodigoPaisTomador = -1;
        NrOcorrValorIss = NrOcorrIssRetido = NrOcorrRespRetencao = NrOcorrCodigoPaisServico = NrOcorrMunIncid = -1;
        NrOcorrRegimeEspecialTributacao = NrOcorrOptanteSimplesNacional = NrOcorrIncentCultural = -1;
    }
};

class TNFSeXWebserviceSigep200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://impl.ws.integration.pm.bsit.com.br/";
        o.Corpo = "<ws:{op}><{op2}>{msg:texto}</{op2}></ws:{op}>";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"{resposta}", "{resposta}"};
        o.Linhas = {
            {tmRecepcionarSincrono, "enviarLoteRpsSincrono", "EnviarLoteRpsSincronoResposta",
             "EnviarLoteRpsSincronoEnvio"},
            {tmGerar, "gerarNfse", "GerarNfseResposta", "GerarNfseEnvio"},
            {tmConsultarLote, "consultarLoteRps", "ConsultarLoteRpsResposta", "ConsultarLoteRpsEnvio"},
            {tmConsultarNFSePorRps, "consultarNfseRps", "ConsultarNfseRpsResposta", "ConsultarNfseRpsEnvio"},
            {tmCancelarNFSe, "cancelarNfse", "CancelarNfseResposta", "CancelarNfseEnvio"},
        };
        o.Linha(tmGerar)->Retorno = {"GerarNfseRetorno", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha,
                     RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderSigep200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Sigep200, TNFSeR_ABRASFv2, TNFSeXWebserviceSigep200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.CancPreencherMotivo = ConfigGeral.CancPreencherCodVerificacao = true;
        ConfigGeral.Autenticacao.RequerLogin = ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteSincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarLote = true,
                                                .ConsultarRps = true,
                                                .CancelarNfse = true};
        DefinirVersao("1.01");
        ConfigAssinar.EmissaoECancelamento();
        ConfigAssinar.IncluirURI = false;
        ConfigSchemas.ConsultarNFSePorFaixa = ConfigSchemas.SubstituirNFSe = "***";
        ConfigSchemas.ConsultarNFSeServicoPrestado = ConfigSchemas.ConsultarNFSeServicoTomado = "***";
        Codigos.Usar(CodigosTipoRPS);
        Codigos.Usar(CodigosStatusRPS);
    }

protected:
    // The signatures do not cover the credentials, but the schema asks for them.
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        if (!ConferirLogin(Response))
            return;
        std::string &xml = Response.ArquivoEnvio;
        const std::string credenciais = Elemento("usuario", emitente.WSUser) + Elemento("senha", emitente.WSSenha) +
                                        Elemento("chavePrivada", emitente.WSChaveAcesso);
        xml.insert(xml.find('>') + 1, GrupoXml("credenciais", credenciais));
        if (metodo == tmConsultarNFSePorRps)
            xml = RemoverElemento(xml, "Serie");
        if (metodo == tmCancelarNFSe)
            xml = RemoverElemento(Trocar(xml, "MotivoCancelamento>", "DescricaoCancelamento>"), "CodigoMunicipio");
        TProviderCom::ValidarSchema(Response, metodo);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigep200>(TNFSeX &);

#include "dfe/ValorProvisorio.h"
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
        NrOcorrTipoLogradouro = NrOcorrLogradouro = NrOcorrDDD = NrOcorrTipoTelefone = NrOcorrInscEstTomador = 0;
        NrOcorrCompetencia = NrOcorrSerieRPS = NrOcorrEndereco = NrOcorrCodigoPaisTomador = -1;
        NrOcorrValorIss = NrOcorrIssRetido = NrOcorrRespRetencao = NrOcorrCodigoPaisServico = NrOcorrMunIncid = -1;
        NrOcorrRegimeEspecialTributacao = NrOcorrOptanteSimplesNacional = NrOcorrIncentCultural = -1;
        NrOcorrCodigoNBS = -1; // has another name, and stands last
    }

protected:
    TXmlNode GerarServico() override
    {
        TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
        no.AppendChild(AddNode(tcStr, "#32", "cNBS", 1, 9, 0, NFSe->Servico.CodigoNBS));
        return no;
    }

    TXmlNode GerarRpsSubstituido() override
    {
        const TIdentificacaoRps &rps = NFSe->RpsSubstituido;
        TXmlNode no = CreateElement("RpsSubstituido");
        no.AppendChild(AddNode(tcStr, "#1", "Numero", 1, 15, 1, SoNumeros(rps.Numero)));
        no.AppendChild(AddNode(tcStr, "#3", "Tipo", 1, 2, 1, FpAOwner->TipoRPSToStr(rps.Tipo)));
        return no;
    }

    // The area code has three figures and the number at most eight: a longer one has no place, nor has one of the whole
    // country (0800), which belongs to no area.
    TXmlNode GerarContatoTomador() override
    {
        TContato &c = NFSe->Tomador.Contato;
        std::string ddd = SoNumeros(c.DDD), numero = SoNumeros(c.Telefone);
        if (numero.starts_with('0'))
            numero.erase(0, 1);
        if (numero.size() > 9 && numero[1] != '0') {
            ddd = numero.substr(0, 2);
            numero.erase(0, 2);
        }
        if (numero.size() > 8)
            numero.clear();
        ddd = numero.empty() || ddd.empty() ? "" : ZerosAEsquerda(ddd, 3);
        const TValorProvisorio<std::string> telefone(c.Telefone, numero), area(c.DDD, ddd);
        return TNFSeW_ABRASFv2::GerarContatoTomador();
    }
};

class TNFSeR_Sigep200 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerContato(TXmlNode no, TContato &contato) override
    {
        TNFSeR_ABRASFv2::LerContato(no, contato);
        if (const TXmlNode grupo = Filho(no, "Contato")) {
            const std::string ddd = Texto(grupo, "Ddd");
            contato.DDD = ddd.substr(ddd.starts_with('0') ? 1 : 0);
            contato.TipoTelefone = Texto(grupo, "TipoTelefone");
        }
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
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Sigep200, TNFSeR_Sigep200, TNFSeXWebserviceSigep200> {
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

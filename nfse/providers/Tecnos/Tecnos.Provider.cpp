#include "nfse/providers/Tecnos/Tecnos.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retNenhum, "0", "0 - Nenhum"},
    {retMicroempresaMunicipal, "1", "1 - Microempresa municipal"},
    {retEstimativa, "2", "2 - Estimativa"},
    {retSociedadeProfissionais, "3", "3 - Sociedade de profissionais"},
    {retCooperativa, "4", "4 - Cooperativa"},
    {retMicroempresarioIndividual, "5", "5 - Microempresário Individual (MEI)"},
    {retMicroempresarioEmpresaPP, "6", "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"},
};
constexpr TCodigo<TnfseResponsavelRetencao> CodigosResponsavel[] = {
    {rtNenhum, "1", "1 - Nenhum"}, {rtTomador, "2", "2 - Tomador"}, {rtIntermediario, "3", "3 - Intermediário"}};

class TNFSeXWebserviceTecnos201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<{op} xmlns=\"{ns}\"><remessa>{msg:texto}</remessa></{op}>";
        o.Acao = "{ns}{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linhas = {
            {tmRecepcionar, "mRecepcaoLoteRPS", "RecepcaoLoteRPSResposta"},
            {tmRecepcionarSincrono, "mEnvioLoteRPSSincronoComRetornoLista", "EnviarLoteRpsSincronoComDadosResposta"},
            {tmConsultarLote, "mConsultaLoteRPS", "ConsultarLoteRpsResposta"},
            {tmConsultarNFSePorFaixa, "mConsultaNFSePorFaixa", "ConsultarNfseFaixaResposta"},
            {tmConsultarNFSePorRps, "mConsultaNFSePorRPS", "ConsultarNfseRpsResposta"},
            {tmConsultarNFSeServicoPrestado, "mConsultaNFSeServicosPrestados", "ConsultarNfseServicoPrestadosResposta"},
            {tmConsultarNFSeServicoTomado, "mConsultaNFSeServicosTomadosIntermediados",
             "ConsultaNFSeServicosTomadosIntermediadosResposta"},
            {tmCancelarNFSe, "mCancelamentoNFSe", "CancelarNfseResposta"},
        };
        // The only result that is not named after its operation.
        o.Linha(tmConsultarNFSeServicoPrestado)->Retorno = {"mConsultaNFSeServicoPrestadosResult", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml,
                     [](std::string_view t) {
                         return Trocar(t, "EnviarLoteRpsSincronoResposta", "EnviarLoteRpsSincronoComDadosResposta");
                     },
                     RetirarXsiNil};
        return o;
    }
};

} // namespace

class TNFSeProviderTecnos201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Tecnos201, TNFSeR_Tecnos201, TNFSeXWebserviceTecnos201> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        NameSpaceNoPedido = false;
        CancelarNaCidadeConfigurada = true;
        ConfigGeral.CancPreencherMotivo = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = false;
        ConfigGeral.ServicosDisponibilizados.SubstituirNfse = false;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigAssinar.Rps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("20.01");
        ConfigMsgDados.XmlRps.DocElemento = "tcDeclaracaoPrestacaoServico";
        ConfigMsgDados.ConsultarNFSeServicoTomado.DocElemento = "ConsultarNfseServicosTomadosIntermediadosEnvio";
        Codigos.Usar(CodigosRegime);
        Codigos.Usar(CodigosResponsavel);

        SetSchema("***");
        TConfigSchemas &s = ConfigSchemas;
        s.RecepcionarSincrono = "EnviarLoteRpsSincronoEnvio.xsd";
        s.GerarNFSe = "GeracaoNFSe.xsd";
        s.ConsultarLote = "ConsultarLoteRpsEnvio.xsd";
        s.ConsultarNFSeRps = "ConsultarNfseRpsEnvio.xsd";
        s.ConsultarNFSePorFaixa = "ConsultarNfseFaixaEnvio.xsd";
        s.ConsultarNFSeServicoPrestado = "ConsultarNfseServicoPrestadoEnvio.xsd";
        s.ConsultarNFSeServicoTomado = "ConsultarNfseServicosTomadosIntermediadosEnvio.xsd";
        s.CancelarNFSe = "CancelarNfseEnvio.xsd";
        s.SubstituirNFSe = "SubstituicaoNFSe.xsd";
        s.Validar = false;
    }

protected:
    std::string AtributoIdLote(const std::string &numero) const override
    {
        return AtributoId("1" + std::to_string(TDataHora::Hoje().Ano()) + CnpjDoEmitente() +
                          ZerosAEsquerda(SoNumeros(numero), 16));
    }
    std::string AtributoIdCancelamento(const std::string &cnpj, const std::string &,
                                       const std::string &numero) const override
    {
        return AtributoId(cnpj + ZerosAEsquerda(SoNumeros(numero), 9));
    }

    // Two queries name the company too.
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        if (metodo != tmConsultarLote && metodo != tmConsultarNFSePorRps)
            return TProviderCom::BlocoPrestador(metodo, P2);
        const TEmitenteConfNFSe &e = Emitente();
        return BlocoPessoa(e.CNPJ, {}, P2) + Elemento(P2 + "RazaoSocial", RemoverAcentos(e.RazSocial)) +
               GetInscMunic(e.InscMun, P2);
    }

    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem, const std::string &) const override
    {
        return !mensagem.empty() && codigo == "A0000";
    }
    bool VerificarErro(const std::string &codigo, const std::string &mensagem, const std::string &) const override
    {
        return !mensagem.empty() && codigo != "A0000";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTecnos201>(TNFSeX &);

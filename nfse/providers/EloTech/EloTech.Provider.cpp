#include "nfse/providers/EloTech/EloTech.h"

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_ELOTECH[] = "http://shad.elotech.com.br/schemas/iss/nfse_v2_03.xsd";

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retNenhum, "", "Nenhum"},
    {retMicroempresaMunicipal, "1", "1 - Microempresa municipal"},
    {retEstimativa, "2", "2 - Estimativa"},
    {retSociedadeProfissionais, "3", "3 - Sociedade de profissionais"},
    {retCooperativa, "4", "4 - Cooperativa"},
    {retMicroempresarioIndividual, "5", "5 - Microempresário Individual (MEI)"},
    {retMicroempresarioEmpresaPP, "6", "6 - Microempresário e Empresa de Pequeno Porte (ME EPP)"},
    {retSimplesNacional, "7", "7 - Optante pelo Simples Nacional"},
};
constexpr TCodigo<TTipoDeducao> CodigosDeducao[] = {{tdMateriais, "M"}, {tdSubEmpreitada, "S"}, {tdEquipamento, "E"}};

class TNFSeXWebserviceEloTech203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = NS_ELOTECH;
        o.Corpo = "{msg}";
        o.Acao = "";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, RetirarDeclaracoesXml, RetirarPrefixos,
                     LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderEloTech203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Elotech203, TNFSeR_EloTech203, TNFSeXWebserviceEloTech203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        CancelarNaCidadeConfigurada = true;
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Identificador.clear();
        ConfigGeral.CancPreencherCodVerificacao = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.DetalharServico = ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = false;
        ConfigMsgDados.UsarNumLoteConsLote = true;
        SetXmlNameSpace(NS_ELOTECH);
        DefinirVersao("2.03");
        SetSchema("nfse_v2_03.xsd");
        ConfigSchemas.Validar = false;
        Codigos.Usar(CodigosRegime);
        Codigos.Usar(CodigosDeducao);
    }

protected:
    std::string GrupoPrestador(TMetodo, const std::string &, const TNFSeParamsResponse &) const override
    {
        return GerarIdentificacaoRequerente();
    }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        const bool lote = Response.ModoEnvio == meLoteAssincrono || Response.ModoEnvio == meLoteSincrono;
        Response.ArquivoEnvio =
            Raiz(Params, lote ? GerarIdentificacaoRequerente() + GerarLote(Response, Params) : Params.Xml);
    }

    // A batch is known by its number: the service gives no protocol.
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (!Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
            return;
        Response.ArquivoEnvio = Raiz(NovosParams(tmConsultarLote, Response, ConfigMsgDados.ConsultarLote),
                                     GerarIdentificacaoRequerente() + Elemento("NumeroLote", Response.NumeroLote));
    }

    // The access key goes in place of the verification code.
    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        Params.CodigoVerificacao.clear();
        TProviderCom::GerarMsgDadosCancelaNFSe(Response, Params);
        std::string &xml = Response.ArquivoEnvio;
        xml = InserirAntes(xml, "<CodigoCancelamento>", Elemento("ChaveAcesso", Aparar(pedido.ChaveNFSe)));
        xml = InserirNoElemento(xml, Params.TagEnvio, GerarIdentificacaoRequerente());
    }

    // An answer that does not even name the invoice has an error of its own.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        TProviderCom::TratarRetornoCancelaNFSe(Response);
        if (Response.ArquivoRetorno.find("NfseCancelamento") != std::string::npos)
            return;
        if (std::erase_if(Response.Erros.Items, [](const auto &erro) { return erro.Codigo == X204.Codigo; }) > 0)
            Response.Erros.New(X210);
    }

    void GerarMsgDadosSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.PedCanc = ConteudoDoElemento(Response.PedCanc, "Pedido", true); // without its own credentials
        TProviderCom::GerarMsgDadosSubstituiNFSe(Response, Params);
        Response.ArquivoEnvio =
            InserirNoElemento(Response.ArquivoEnvio, Params.TagEnvio, GerarIdentificacaoRequerente());
    }

private:
    // Every request says who sends it, and whether it is a test.
    std::string GerarIdentificacaoRequerente() const
    {
        const TEmitenteConfNFSe &e = Emitente();
        const bool teste = FAOwner.Configuracoes.WebServices.Ambiente == taHomologacao;
        return GrupoXml("IdentificacaoRequerente", GrupoXml("CpfCnpj", Elemento("Cnpj", CnpjDoEmitente())) +
                                                       Elemento("InscricaoMunicipal", e.InscMun) +
                                                       Elemento("Senha", e.WSSenha) +
                                                       Elemento("Homologa", teste ? "true" : "false"));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEloTech203>(TNFSeX &);

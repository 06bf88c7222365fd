#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

namespace {

constexpr char NsBetha[] = "http://www.betha.com.br/e-nota-dps";

} // namespace

class TNFSeXWebserviceBethaAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string evento = Substitui() ? "RecepcionarEventoSubstituicao" : "RecepcionarEventoCancelamento";
        return ComNacionais(
            {.NameSpace = NsBetha,
             // Some cities want the bare name, "{op}".
             .SoapAction = "http://www.betha.com.br/e-nota-dps-service/{op2}",
             .Acao = "{acao}",
             .Linhas = {{.Metodo = tmGerar,
                         .Op = "RecepcionarDps",
                         .Op2 = "RecepcionarDps",
                         .Corpo = "<dps:{op}Envio><dps:DPS versao=\"1.0\">{msg}</dps:DPS></dps:{op}Envio>",
                         .Declaracoes = TDeclaracoesNS{"xmlns:dps=\"{ns}\""}},
                        {.Metodo = tmConsultarSituacao,
                         .Op = "ConsultarStatusDps",
                         .Op2 = "ConsultarStatusDpsEnvio",
                         .Corpo = "<dps:{op2} xmlns:dps=\"{ns}\">{msg}</dps:{op2}>"},
                        {.Metodo = tmEnviarEvento,
                         .Op = evento,
                         .Op2 = evento + "Envio",
                         .Corpo = "<evt:{op2}>{msg}</evt:{op2}>",
                         .Declaracoes = TDeclaracoesNS{"xmlns:evt=\"{ns}\""}}}});
    }
    // The service has a DPS element of its own around the signed content.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        return metodo == tmGerar ? ConteudoDoElemento(msg, "DPS", false, true)
                                 : TNFSeXWebserviceNacionalSoap::AjustarDados(metodo, msg);
    }
};

class TNFSeW_BethaAPIPropria : public TNFSeW_PadraoNacional {
public:
    using TNFSeW_PadraoNacional::TNFSeW_PadraoNacional;
    void Configuracao() override
    {
        TNFSeW_PadraoNacional::Configuracao();
        PrefixoPadrao = "dps";
        NrOcorrindFinal = -1;
    }

protected:
    TXmlNode GerarXMLTributacaoMunicipal() override
    {
        TXmlNode no = TNFSeW_PadraoNacional::GerarXMLTributacaoMunicipal();
        for (const char *nome : {"BM", "exigSusp", "tpImunidade", "pAliq", "tpRetISSQN"})
            no.AppendChild(Filho(no, nome));
        return no;
    }
};

class TNFSeProviderBethaAPIPropria : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_BethaAPIPropria,
                                                         TNFSeR_PadraoNacional, TNFSeXWebserviceBethaAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.ServicosDisponibilizados.ConsultarSituacao = ConfigGeral.ConsultaSitLote = true;
        ConfigMsgDados.EnviarEvento = {NameSpaceDaCidade(NsBetha), "infEvento", "evento"};
        SetSchema("SchemaDPS.xsd");
        ConfigSchemas.Validar = false;
    }

protected:
    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
        const TNFSeEnviarEventoResponse &evento = FAOwner.WebService.EnviarEvento;
        if (!Response.Protocolo.empty() && Response.Protocolo == evento.Protocolo)
            Response.tpEvento = evento.InfEvento.pedRegEvento.tpEvento;
        const std::string tipo = Response.tpEvento == teCancelamento               ? "CANCELAMENTO"
                                 : Response.tpEvento == teCancelamentoSubstituicao ? "CANCELAMENTO_POR_SUBSTICAO"
                                                                                   : "EMISSAO";
        Response.ArquivoEnvio = Elemento("dps:tpAmb", ConfigGeral.Ambiente == taProducao ? "1" : "2") +
                                Elemento("dps:codigoIbge", std::to_string(geral.CodigoMunicipio())) +
                                Elemento("dps:cpfCnpjPrestador", SoLetrasENumeros(geral.Emitente.CNPJ, true)) +
                                Elemento("dps:protocolo", Response.Protocolo) + Elemento("dps:tipoIntegracao", tipo);
    }
    // Both environments have one address: "tpAmb" alone decides whether a real invoice is cancelled.
    void PrepararEnviarEvento(TNFSeEnviarEventoResponse &Response) override
    {
        if (Response.InfEvento.pedRegEvento.tpAmb == FAOwner.Configuracoes.WebServices.AmbienteCodigo())
            TProviderCom::PrepararEnviarEvento(Response);
        else
            Response.Erros.New(X800, "o ambiente do evento (tpAmb) não é o ambiente configurado.");
    }
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override
    {
        return {.Prefixo = "evt:",
                .RejeicaoEmInfRej = true,
                .SemChave = X004,
                .nDFSe = "<evt:nDFe>0</evt:nDFe>",
                .SufixoIdEvento = "",
                .PedidoComXmlns = false};
    }
    std::string DadosDoPedido(const TpedRegEvento &pedido, const TModeloDeEvento &) const override
    {
        return Elemento("evt:chNFSe", pedido.chNFSe) + AutorDoEvento("evt:") +
               Elemento("evt:dhEvento", DataHoraDoEvento(pedido.dhEvento)) +
               Elemento("evt:tpAmb", std::to_string(pedido.tpAmb)) + Elemento("evt:verAplic", pedido.verAplic);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBethaAPIPropria>(TNFSeX &);

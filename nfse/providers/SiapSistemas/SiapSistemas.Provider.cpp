#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// The city's parameter with which the namespace of its service begins.
constexpr char AliasCidade[] = "AliasCidade";

class TNFSeW_SiapSistemas203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        TagTomador = "TomadorServico";
        NrOcorrID = 1;
        NrOcorrCodigoPaisServico = NrOcorrRegimeEspecialTributacao = -1;
    }
};

class TNFSeXWebserviceSiapSistemas203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = Provedor().ConfigGeral.Params.ValorParametro(AliasCidade) + "RPS";
        o.SoapAction = "{ns}action/";
        o.Corpo = "<nfse:{op}.Execute>{cab}{msg}</nfse:{op}.Execute>";
        o.Acao = "{acao}A{OP}.Execute";
        o.Retorno = {"{resposta}"};
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Linhas = {
            {tmRecepcionar, "RecepcionarLoteRps", "Enviarloterpsresposta"},
            {tmRecepcionarSincrono, "RecepcionarLoteRpsSincrono", "Enviarloterpssincronoresposta"},
            {tmGerar, "GerarNfse", "Gerarnfseresposta"},
            {tmConsultarLote, "ConsultarLoteRps", "Consultarloterpsresposta"},
            {tmCancelarNFSe, "CancelarNfse", "Cancelarnfseresposta"},
        };
        return o;
    }
};

} // namespace

class TNFSeProviderSiapSistemas203 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SiapSistemas203, TNFSeR_ABRASFv2,
                                                         TNFSeXWebserviceSiapSistemas203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteAssincrono = true,
                                                .EnviarLoteSincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarLote = true,
                                                .CancelarNfse = true};
        ConfigAssinar.IncluirURI = false;
        ConfigWebServices.AtribVerLote.clear();
        ConfigSchemas.Validar = false;

        // Only the envelope declares the prefix.
        TConfigMsgDados &m = ConfigMsgDados;
        m.LoteRps.DocElemento = "nfse:Enviarloterpsenvio";
        m.LoteRpsSincrono.DocElemento = "nfse:Enviarloterpssincronoenvio";
        m.GerarNFSe.DocElemento = "nfse:Gerarnfseenvio";
        m.ConsultarLote.DocElemento = "nfse:Consultarloterpsenvio";
        m.DadosCabecalho = GrupoXml("nfse:Cabecalho", Elemento("Versao", "1.0") + Elemento("versaoDados", "2.03"),
                                    " xmlns=\"" + m.XmlRps.xmlns + "\"");
    }

protected:
    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &, TNFSeParamsResponse &Params) override
    {
        if (metodo == tmCancelarNFSe)
            Params.TagEnvio = "nfse:Cancelarnfseenvio";
    }

    // In a batch the group "CpfCnpj" is named "Cnpj".
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        const std::string bloco = TProviderCom::BlocoPrestador(metodo, P2);
        return metodo == tmRecepcionar || metodo == tmRecepcionarSincrono ? Trocar(bloco, "CpfCnpj>", "Cnpj>") : bloco;
    }

    // Identifier and version of a batch are its last elements.
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Params.IdAttr.clear();
        TProviderCom::GerarMsgDadosEmitir(Response, Params);
        const std::string fim = Elemento("Id", ConfigGeral.PrefixoIdLote + Response.NumeroLote) +
                                Elemento("Versao", ConfigWebServices.VersaoDados);
        Response.ArquivoEnvio = InserirNoElemento(Response.ArquivoEnvio, "LoteRps", fim, true);
    }

    // The last step of every operation before it sends.
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        if (!ParametroObrigatorio(Response, AliasCidade).empty())
            TProviderCom::ValidarSchema(Response, metodo);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSiapSistemas203>(TNFSeX &);

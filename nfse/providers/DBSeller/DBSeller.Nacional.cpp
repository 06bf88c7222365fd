#include "nfse/providers/DBSeller/DBSeller.Nacional.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

TOperacoesWS OperacoesDBSeller(const std::string &servidor, TTipoAmbiente ambiente)
{
    TOperacoesWS o = OperacoesABRASFv1();
    o.NameSpace = servidor + "/webservice/index/" + (ambiente == taProducao ? "producao" : "homologacao");
    o.Corpo = "<e:{op}><xml>{msg:cdata}</xml></e:{op}>";
    o.Retorno = {"return", "{resposta}"};
    o.Declaracoes = {"xmlns:e=\"{ns}\""};
    return o;
}

class TNFSeXWebserviceDBSellerAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesDBSeller(BaseURL(), Provedor().ConfigGeral.Ambiente);
        // A single invoice goes as a batch too, an event as a cancellation.
        o.Linhas.push_back({tmGerar, "RecepcionarLoteRps", "EnviarLoteRpsResposta"});
        o.Linhas.push_back({.Metodo = tmEnviarEvento, .Op = "CancelarNfse", .Retorno = TTagsRetorno{"return"}});
        return o;
    }
};

// Takes whole invoices, one in each batch. Nothing is signed: the city's system does that.
class TNFSeProviderDBSellerAPIPropria : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_NFSeInteira,
                                                            TNFSeR_NFSeInteira, TNFSeXWebserviceDBSellerAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.NumMaxRpsEnviar = 1;
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.ConsultarSituacao = true;
        servicos.ConsultarNfseChave = servicos.ConsultarEvento = servicos.ConsultarDFe = false;
        servicos.ConsultarParam = servicos.ObterDANFSE = false;
        ConfigMsgDados.XmlRps.InfElemento = "infNFSe";
        ConfigMsgDados.XmlRps.DocElemento = "NFSe";
        ConfigAssinar.RpsGerarNFSe = ConfigAssinar.EnviarEvento = false;
    }

protected:
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &pedido) const override { return EventoComNumero(pedido); }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        if (Response.Protocolo.empty()) {
            Response.Erros.New(X101);
            return;
        }
        const TEmitenteConfNFSe &emitente = Emitente();
        Response.ArquivoEnvio = GrupoXml("ConsultarSituacaoLoteRpsEnvio",
                                         GrupoXml("Prestador", Elemento("Cnpj", SoLetrasENumeros(emitente.CNPJ, true)) +
                                                                   GetInscMunic(emitente.InscMun)) +
                                             Elemento("Protocolo", Response.Protocolo));
    }
    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        TProviderCom::TratarRetornoConsultaSituacao(Response);
        DescreverSituacao(Response);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDBSellerAPIPropria>(TNFSeX &);

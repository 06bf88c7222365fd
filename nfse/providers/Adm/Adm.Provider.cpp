#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Adm201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TagTomador = "TomadorServico";
    }
};

class TNFSeXWebserviceAdm201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<nfse:{op}Request xmlns:nfse=\"{ns}\"><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></nfse:{op}Request>";
        o.Acao = "";
        o.Declaracoes = {};
        o.Retorno = {"{op}Result", "{resposta}"};
        TLinhaWS &porRps = *o.Linha(tmConsultarNFSePorRps);
        porRps.Op = "ConsultarNfseRps";
        porRps.Retorno = {"ConsultarNfsePorRpsResult", "ConsultarNfsePorRpsResposta"};
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {};
        return o;
    }

    // Neither the signatures nor the schema cover the credentials.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        const std::string credenciais = Elemento("Key", emitente.WSChaveAcesso) +
                                        Elemento("Auth", emitente.WSChaveAutoriz) +
                                        Elemento("RequestId", emitente.WSUser);
        switch (metodo) {
        case tmRecepcionar:
        case tmRecepcionarSincrono:
            return InserirAntes(InserirAntes(msg, "<QuantidadeRps>", credenciais), "<ListaRps>",
                                Elemento("Resposta", "1"));
        case tmCancelarNFSe:
            return InserirAntes(msg, "<CodigoMunicipio>", credenciais);
        case tmGerar:
        case tmSubstituirNFSe:
            return msg;
        default: // the queries
            return InserirAntes(msg, "</Prestador>", credenciais);
        }
    }
};

} // namespace

class TNFSeProviderAdm201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Adm201, TNFSeR_ABRASFv2, TNFSeXWebserviceAdm201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.Autenticacao.RequerChaveAcesso = ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        DefinirVersao("2.01", "1.00");
        SetSchema("nfse_v201.xsd");
        ConfigMsgDados.CamposSecretos = {"Key", "Auth"};
    }

protected:
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        TProviderCom::ValidarSchema(Response, metodo);
        const TEmitenteConfNFSe &emitente = Emitente();
        Conferir(Response, {{emitente.WSUser.empty(), X119},
                            {emitente.WSChaveAcesso.empty(), X124},
                            {emitente.WSChaveAutoriz.empty(), X125}});
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAdm201>(TNFSeX &);

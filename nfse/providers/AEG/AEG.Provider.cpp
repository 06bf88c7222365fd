#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// The root of the range query is not the standard's.
constexpr char RaizDaFaixa[] = "ConsultarNfsePorFaixaEnvio";

class TNFSeXWebserviceAEG202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = "urn:uWSPortalInteg-IWSPortalInteg";
        o.SoapAction = "{ns}";
        o.Corpo = "<urn:{op} xmlns:urn=\"{ns}\"><nfseDadosMsg>{msg:texto}</nfseDadosMsg></urn:{op}>";
        o.Acao = "{acao}#{op}";
        o.Declaracoes = {};
        o.Retorno = {"return", "DocumentElement"};
        o.Linha(tmConsultarNFSePorFaixa)->Op2 = RaizDaFaixa;
        o.Reparos = {};
        return o;
    }

    // In place of a header every message ends with the credentials, which the schema does not know.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        const std::string raiz = Operacoes().Linha(metodo)->Op2;
        const std::string seguranca =
            Elemento("ChaveAcesso", emitente.WSChaveAcesso) + Elemento("ChaveAutorizacao", emitente.WSChaveAutoriz);
        const std::string versao =
            Elemento("VersaoNumero", Provedor().ConfigWebServices.VersaoDados) + Elemento("VersaoMetodo", raiz);
        return InserirNoElemento(
            msg, raiz, GrupoXml("MetodoInfo", GrupoXml("Seguranca", seguranca) + GrupoXml("Versao", versao)), true);
    }
};

} // namespace

class TNFSeProviderAEG202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceAEG202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        DefinirVersao("2.02");
        ConfigMsgDados.GerarNSLoteRps = true;
        ConfigMsgDados.ConsultarNFSePorFaixa.DocElemento = RaizDaFaixa;
        ConfigMsgDados.CamposSecretos = {"ChaveAcesso"};
    }

protected:
    // Every "Resultado" is an error, whatever its code and also without a text.
    bool VerificarAlerta(const std::string &, const std::string &, const std::string &) const override { return false; }
    bool VerificarErro(const std::string &, const std::string &, const std::string &) const override { return true; }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAEG202>(TNFSeX &);

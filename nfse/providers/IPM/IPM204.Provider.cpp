#include "nfse/core/DanfseNacional.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/IPM/IPM.h"

namespace {

class TNFSeW_IPM204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = NrOcorrDiscriminacao_1 = NrOcorrCodigoMunic_1 = 0;
        NrOcorrCodigoPaisTomador = NrOcorrindDest = -1;
        TagTomador = "TomadorServico";
        GerarDest = GerargReeRepRes = false;
    }

    bool GerarXml() override
    {
        TNFSeW_ABRASFv2::GerarXml();
        if (TemIBSCBS(NFSe->IBSCBS))
            Document.Root().AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
        return true;
    }

    TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS) override
    {
        const TXmlNode no = TNFSeW_ABRASFv2::GerarXMLIBSCBS(IBSCBS);
        Filho(no, "indFinal").SetContent(IBSCBS.indFinal == ifSim ? "1" : "2");
        return no;
    }

protected:
    TXmlNode GerarServico() override
    {
        TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
        const TIBSCBSNfse &IBSCBS = NFSe->infNFSe.IBSCBS;
        if (IBSCBS.pRedutor > 0 || IBSCBS.valores.vBC > 0 || IBSCBS.cLocalidadeIncid != 0)
            no.AppendChild(ipm::GerarIBSCBSNFSe(*this, IBSCBS));
        return no;
    }
};

class TNFSeR_IPM204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

    // The service escapes its line breaks twice.
    std::string NormatizarXml(const std::string &texto) const override
    {
        return Aparar(Trocar(texto, "&amp;#13;", "&#13;&#10;"));
    }
};

class TNFSeXWebserviceIPM204 : public ipm::TComLoginBasic<TNFSeXWebserviceMisto1> {
public:
    using TComLoginBasic::TComLoginBasic;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = "net.atende";
        o.Corpo = "<net:{op2}>{msg}</net:{op2}>";
        o.Acao = "{ns}#{op2}";
        o.Declaracoes = {"xmlns:net=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ipm::AjustarRetorno, ConverterEntidadesXml, EscaparEComercial, Aparar};
        o.Linha(tmConsultarNFSePorRps)->Resposta = "ConsultarNFSePorRpsResposta";
        o.Linhas.push_back(*OperacoesNacionais().Linha(tmObterDANFSE));
        return o;
    }

    // The operation takes the place of the message's root. Only what issues an invoice can say that it is a test.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        const bool emite = metodo == tmRecepcionar || metodo == tmRecepcionarSincrono || metodo == tmGerar ||
                           metodo == tmSubstituirNFSe;
        const bool teste = emite && Provedor().ConfigGeral.Ambiente == taHomologacao;
        return (teste ? Elemento("EnvioTeste", "1") : "") + ConteudoDaRaiz(msg);
    }

    // A refusal may come as "retorno" with "code" and "msg", in JSON or XML.
    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        if (Metodo == tmObterDANFSE)
            return resposta;
        if (TJsonValor json; TJsonValor::TentarLer(resposta, json) && json.EhObjeto()) {
            const TJsonValor &retorno = json["retorno"];
            return retorno.EhObjeto() ? ListaDeMensagem(retorno["msg"].Texto(), retorno["code"].Texto()) : "";
        }
        const std::string texto = TComLoginBasic::TratarXmlRetornado(ApagarDeclaracaoXml(resposta));
        if (texto.find("<retorno><msg>") == std::string::npos)
            return texto;
        TXmlDocument retorno;
        retorno.LoadFromXml(ConteudoDoElemento(texto, "retorno", true));
        return ListaDeMensagem(TextoDoFilho(retorno.Root(), "msg"), TextoDoFilho(retorno.Root(), "code"));
    }
};

} // namespace

class TNFSeProviderIPM204
    : public TComDanfseNacional<
          TProviderCom<TNFSeProviderABRASFv2, TNFSeW_IPM204, TNFSeR_IPM204, TNFSeXWebserviceIPM204>> {
public:
    using TComDanfseNacional::TComDanfseNacional;
    void Configuracao() override
    {
        TNFSeProviderABRASFv2::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.UseAuthorizationHeader = ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.QuebradeLinha = "\\n";
        ConfigGeral.Identificador.clear();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ServicosDisponibilizados.ConsultarServicoTomado = false;
        ConfigWebServices.AtribVerLote.clear();
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        SetSchema("nfse_rt.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderIPM204>(TNFSeX &);

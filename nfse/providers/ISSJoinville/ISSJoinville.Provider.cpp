#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// Of the documents; those of the service have a slash at their end.
constexpr char NS_ISSJOINVILLE[] = "https://nfemws.joinville.sc.gov.br";
constexpr char NS_ISSJOINVILLE_HOM[] = "https://nfemwshomologacao.joinville.sc.gov.br";

std::string NameSpaceDoAmbiente(TTipoAmbiente ambiente)
{
    return ambiente == taProducao ? NS_ISSJOINVILLE : NS_ISSJOINVILLE_HOM;
}

class TNFSeW_ISSJoinville204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
        TagTomador = "TomadorServico";
        NrOcorrCodigoPaisServico = NrOcorrCodigoPaisTomador = -1;
        GerarIDRps = true;
    }
};

class TNFSeXWebserviceISSJoinville204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = NameSpaceDoAmbiente(Provedor().ConfigGeral.Ambiente) + "/";
        o.SoapAction = "{ns}";
        o.Corpo = "{msg}";
        o.Acao = "{acao}{op2}";
        o.Retorno = {"{resposta}"};
        o.Declaracoes = {"xmlns=\"{ns}\""};
        o.Reparos = {RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderISSJoinville204 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSJoinville204, TNFSeR_ABRASFv2,
                                                         TNFSeXWebserviceISSJoinville204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\n"; // the two characters
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarLoteAssincrono = true, .ConsultarLote = true, .ConsultarRps = true, .CancelarNfse = true};
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        SetXmlNameSpace(XMLNameSpaceDaCidade(NameSpaceDoAmbiente(ConfigGeral.Ambiente)));
        DefinirVersao("2.04");
        SetSchema("nfse_v2-04.xsd");
        ConfigSchemas.PastaPorAmbiente = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSJoinville204>(TNFSeX &);

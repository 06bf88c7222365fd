#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_TcheInfo204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCodigoPaisServico = NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
    }
};

class TNFSeXWebserviceTcheInfo204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = NS_ABRASF_XSD;
        o.SoapAction = "{ns}action/ANFSEWEBSERVICE.";
        o.Corpo = "<nfse:NfseWebService.{OP}><nfse:Nfsecabecmsg>{cab:texto}</nfse:Nfsecabecmsg>"
                  "<nfse:Nfsedadosmsg>{msg:texto}</nfse:Nfsedadosmsg></nfse:NfseWebService.{OP}>";
        o.Acao = "{acao}{OP}";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {"Outputxml", "{resposta}"};
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNfseRps";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderTcheInfo204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_TcheInfo204, TNFSeR_ABRASFv2, TNFSeXWebserviceTcheInfo204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .ConsultarRps = true, .CancelarNfse = true};
        ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        ConfigAssinar.IncluirURI = false;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        ConfigMsgDados.DadosCabecalho = CabecalhoComLogin();
    }

private:
    std::string CabecalhoComLogin() const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        // The service tells a test by this city code.
        const std::string cidade = ConfigGeral.Ambiente == taProducao ? ConfigGeral.CodIBGE : "9999999";
        return GrupoXml("cabecalho",
                        Elemento("versaoDados", ConfigWebServices.VersaoDados) + Elemento("CodigoIBGE", cidade) +
                            Elemento("CpfCnpj", emitente.WSUser) + Elemento("Token", emitente.WSSenha),
                        Formatar(R"( versao="1.00" xmlns="%s")", {NS_ABRASF_XSD}));
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTcheInfo204>(TNFSeX &);

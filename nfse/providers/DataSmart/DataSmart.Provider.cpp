#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_DataSmart202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrOutrasInformacoes = 0;
        NrOcorrCodTribMun_1 = -1;
        GerarIDDeclaracao = false;
        GerarIDRps = true;
    }
};

// RPC style: the operation only refers to its parameter, which stands beside it.
class TNFSeXWebserviceDataSmart202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const TConfigGeral &geral = Provedor().ConfigGeral;
        const std::string banco =
            geral.Ambiente == taProducao ? geral.Params.ValorParametro("AliasCidade") : "BANCO_DEMONSTRACAO";
        TOperacoesWS o;
        o.NameSpace = "http://www.datasmart.com.br/";
        o.Corpo = "<dat:{op}><parameters href=\"#1\"/></dat:{op}><nfse:{op}Envio id=\"1\">"
                  "<nfseCabecMsg>{cab:texto}</nfseCabecMsg><nfseDadosMsg>{msg:texto}</nfseDadosMsg>"
                  "<Username>{usuario}</Username><Password>{senha}</Password>" +
                  Elemento("Prefeitura", banco) + "</nfse:{op}Envio>";
        o.Acao = "{ns}{op}";
        o.Declaracoes = {"xmlns:dat=\"{ns}\"", "xmlns:nfse=\"" + std::string(NS_ABRASF_XSD) + "\""};
        // In it stand the invoices themselves, or an answer inside "gerarNfseResponse" or "cancelarNfseResponse".
        o.Retorno = {"return", "outputXML"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        o.Linhas = {{tmGerar, "GerarNfse"},
                    {tmConsultarNFSePorRps, "ConsultarNfsePorRps"},
                    {tmConsultarNFSePorFaixa, "ConsultarNfseFaixa"},
                    {tmCancelarNFSe, "CancelarNfse"}};
        return o;
    }
};

} // namespace

class TNFSeProviderDataSmart202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_DataSmart202, TNFSeR_ABRASFv2, TNFSeXWebserviceDataSmart202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarUnitario = true, .ConsultarRps = true, .ConsultarFaixaNfse = true, .CancelarNfse = true};
        DefinirVersao("2.02");
    }

protected:
    // No answer has a "ListaNfse" to miss.
    int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada, const TErroDoMotor &) override
    {
        return TProviderCom::LerListaNfse(no, Response, listaEsvaziada, X203);
    }

    // The list is not emptied: each invoice finds its RPS there.
    void TratarRetornoConsultaNFSeporFaixa(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { LerListaNfse(raiz, Response, false, X203); });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDataSmart202>(TNFSeX &);

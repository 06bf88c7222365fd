#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

constexpr char NS_MEGASOFT[] = "http://ws.megasoftarrecadanet.com.br";
constexpr char NS_MEGASOFT_XSD[] = "http://megasoftarrecadanet.com.br/xsd/nfse_v01.xsd";

class TNFSeW_MegaSoft200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = tcDatHor;
        NrOcorrSerieRPS = NrOcorrTipoRPS = NrOcorrCompetencia = NrOcorrValorIss = -1;
        NrOcorrRegimeEspecialTributacao = NrOcorrOptanteSimplesNacional = NrOcorrIncentCultural = -1;
        NrOcorrUFTomador = NrOcorrCodigoPaisTomador = NrOcorrCepTomador = -1;
        NrOcorrCepTomador_2 = 0;
    }

protected:
    TXmlNode GerarStatus() override { return {}; }
    TXmlNode GerarContatoTomador() override { return {}; }

    TXmlNode GerarServico() override
    {
        const TDadosServico &s = NFSe->Servico;
        TElementoXml no(*this, "Servico");
        no.Grupo(GerarValores());
        no.Texto("IssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(s.Valores.IssRetido), "Indicador de ISS Retido");
        no.Texto("CodigoMunicipio", 7, 1, SoNumeros(s.CodigoMunicipio), "Código IBGE do município");
        no.Texto("CodigoTributacaoMunicipio", 20, 0, s.CodigoTributacaoMunicipio,
                 "Codigo de tributação pelo ISSQN do municipio");
        no.Campo(tcInt, "Exigibilidade", 1, 7, 1, FpAOwner->ExigibilidadeISSToStr(s.ExigibilidadeISS),
                 "Indicador da Exigibilidade do ISS");
        no.Texto("NumeroNbs", 12, 1, s.CodigoNBS);
        no.Texto("Discriminacao", 2000, 1, TrocarQuebras(s.Discriminacao), "Discriminação do Serviço");
        no.Texto("InfAdicional", 255, 0, s.InfAdicional, "Informação Adicional");
        return no;
    }
};

class TNFSeXWebserviceMegaSoft200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2ComPrefixo("ws"), Provedor());
        o.NameSpace = NS_MEGASOFT;
        o.Linha(tmGerar)->Corpo = EmCDATA(o.Corpo);
        o.Acao = "{ns}/{op}";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderMegaSoft200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_MegaSoft200, TNFSeR_ABRASFv2, TNFSeXWebserviceMegaSoft200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaNFSe = ConfigGeral.ImprimirOptanteSN = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .ConsultarRps = true};
        ConfigAssinar.RpsGerarNFSe = true;
        SetXmlNameSpace(NS_MEGASOFT_XSD);
        DefinirVersao("1.00");
        SetSchema("***");
        ConfigSchemas.GerarNFSe = ConfigSchemas.ConsultarNFSeRps = "nfse_v01.xsd";
    }

protected:
    // An RPS has a number only.
    void GerarMsgDadosConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response,
                                         TNFSeParamsResponse &Params) override
    {
        TProviderCom::GerarMsgDadosConsultaNFSeporRps(Response, Params);
        Response.ArquivoEnvio = RemoverElemento(RemoverElemento(Response.ArquivoEnvio, "Serie"), "Tipo");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderMegaSoft200>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

class TNFSeW_EL204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCepTomador = 1;
        NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
    }

protected:
    TXmlNode GerarServico() override
    {
        const TDadosServico &s = NFSe->Servico;
        // The first item says whether someone else withholds; the service says who.
        const TnfseResponsavelRetencao doItem =
            s.ItemServico.Count() > 0 ? s.ItemServico.Items[0].ResponsavelRetencao : rtNenhum;

        TElementoXml no(*this, "Servico");
        no.Grupo(GerarValores());
        no.Texto("IssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(s.Valores.IssRetido), "Indicador de ISS Retido");
        if (doItem != rtPrestador && doItem != rtNenhum)
            no.Texto("ResponsavelRetencao", 1, 0, FpAOwner->ResponsavelRetencaoToStr(s.ResponsavelRetencao),
                     "Indicador de Responsável pela Retenção");
        no.Texto("ItemListaServico", 8, 1, FormatarItemServico(s.ItemListaServico, FormItemLServico),
                 "Código do Item da Lista Prestação de Serviços");
        no.Texto("CodigoCnae", 9, 0, SoNumeros(s.CodigoCnae), "Classificação Nacional de Atividades Econômicas");
        no.Texto("CodigoTributacaoMunicipio", 20, 0, s.CodigoTributacaoMunicipio,
                 "Codigo de tributação pelo ISSQN do municipio");
        no.Texto("CodigoServicoNacional", 20, 0, s.CodigoServicoNacional);
        no.Texto("CodigoNbs", 9, 0, s.CodigoNBS);
        no.Texto("Discriminacao", 2000, 1, TrocarQuebras(s.Discriminacao), "Discriminação do Serviço");
        no.Campo(tcInt, "CodigoMunicipio", 7, 7, 1, s.CodigoMunicipio, "Código IBGE do município");
        no.Grupo(GerarCodigoPaisServico());
        no.Campo(tcInt, "ExigibilidadeISS", NrMinExigISS, NrMaxExigISS, 1,
                 FpAOwner->ExigibilidadeISSToStr(s.ExigibilidadeISS), "Indicador da Exigibilidade do ISS");
        no.Texto("IdentifNaoExigibilidade", 4, 0, s.IdentifNaoExigibilidade);
        no.Campo(tcInt, "MunicipioIncidencia", 7, 7, 0, s.MunicipioIncidencia, "Municipio de Incidencia");
        no.Texto("NumeroProcesso", 30, 0, s.NumeroProcesso, "Número do Processo");
        return no;
    }
};

class TNFSeXWebserviceEL204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<nfse:{op}>" + EmCDATA(o.Corpo) + "</nfse:{op}>";
        o.Retorno = {"{op}Response", "outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderEL204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_EL204, TNFSeR_ABRASFv2, TNFSeXWebserviceEL204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = true;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEL204>(TNFSeX &);

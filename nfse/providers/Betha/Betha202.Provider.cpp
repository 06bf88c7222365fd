#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/Betha/Betha.h"

namespace {

class TNFSeW_Betha202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsSemFormatacao;
        NrOcorrCodigoPaisServico = -1;
    }

    void DefinirIDDeclaracao() override { NFSe->InfID.ID = "rps" + SoNumeros(NFSe->IdentificacaoRps.Numero); }

    bool GerarXml() override
    {
        NrOcorrRespRetencao = NFSe->Servico.Valores.IssRetido == stNormal ? -1 : 0;
        NrOcorrCodigoPaisTomador = NFSe->Tomador.Endereco.CodigoMunicipio == "9999999" ? 1 : -1;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeXWebserviceBetha202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = NS_BETHA;
        o.Corpo =
            "<tns:{op}><nfseCabecMsg>{cab:texto}</nfseCabecMsg><nfseDadosMsg>{msg:texto}</nfseDadosMsg></tns:{op}>";
        o.Acao = "{op}Envio";
        o.Retorno = {"return", "{resposta}"};
        o.Declaracoes = {"xmlns:tns=\"{ns}\""};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Linha(tmConsultarNFSePorRps)->Acao = "ConsultarNfseRpsEnvio";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderBetha202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Betha202, TNFSeR_ABRASFv2, TNFSeXWebserviceBetha202> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.PrefixoIdLote = "lote";
        ConfigAssinar.EmissaoECancelamento();
        SetXmlNameSpace(NS_BETHA);
        DefinirVersao("2.02");
        SetSchema("nfse_v202.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBetha202>(TNFSeX &);

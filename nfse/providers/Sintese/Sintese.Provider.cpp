#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Sintese204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormatoAliq = tcDe2;
        FormItemLServico = filsSemFormatacao;
        TagTomador = "TomadorServico";
        NrOcorrCodigoPaisTomador = NrOcorrCodigoServicoNacional = -1;
    }
};

class TNFSeXWebserviceSintese204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = Trocar(o.Corpo, "{op}Request", "{op2}");
        o.Acao = Provedor().InfoAmbiente().SoapAction.ends_with('/') ? "{acao}{op}" : "{acao}/{op}";
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNfseRps";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderSintese204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Sintese204, TNFSeR_ABRASFv2, TNFSeXWebserviceSintese204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.EmissaoECancelamento();
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSintese204>(TNFSeX &);

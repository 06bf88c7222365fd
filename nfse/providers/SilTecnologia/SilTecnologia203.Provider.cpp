#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SilTecnologia203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormatoAliq = tcDe2;
        NrOcorrInformacoesComplemetares = 0;
        NrOcorrCodigoPaisServico = -1;
        NrOcorrAliquota = 1;
    }
};

class TNFSeXWebserviceSilTecnologia203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2SemCabecalho();
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        for (const TMetodo metodo : {tmConsultarNFSeServicoPrestado, tmConsultarNFSeServicoTomado})
            o.Linha(metodo)->Resposta = "ConsultarNfseResposta";
        return o;
    }
};

} // namespace

class TNFSeProviderSilTecnologia203 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SilTecnologia203,
                                                          TNFSeR_ABRASFv2, TNFSeXWebserviceSilTecnologia203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.QuebradeLinha = "\\s\\n";
        TConfigAssinar &a = ConfigAssinar;
        a.LoteRps = a.RpsGerarNFSe = a.CancelarNFSe = a.RpsSubstituirNFSe = true;
        a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSePorFaixa = a.ConsultarNFSeServicoPrestado = true;
        a.ConsultarNFSeServicoTomado = true;
        a.IncluirURI = false;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSilTecnologia203>(TNFSeX &);

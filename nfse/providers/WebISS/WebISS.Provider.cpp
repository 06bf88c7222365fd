#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_WebISS : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        AliquotaComoFracao();
        FormItemLServico = filsSemFormatacao;
        NrOcorrAliquota = 1;
    }
};

class TNFSeXWebserviceWebISS : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<{op} xmlns=\"{ns}\"><cabec>{cab:texto}</cabec><msg>{msg:texto}</msg></{op}>";
        o.Acao = "{ns}INfseServices/{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderWebISS
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_WebISS, TNFSeR_ABRASFv1, TNFSeXWebserviceWebISS> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.NumMaxRpsGerar = 3;
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = true;
        SetXmlNameSpace(NS_ABRASF_NFSE);
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
        SetSchema("***");
        ConfigSchemas.Recepcionar = "servico_enviar_lote_rps_envio.xsd";
        ConfigSchemas.ConsultarSituacao = "servico_consultar_situacao_lote_rps_envio.xsd";
        ConfigSchemas.ConsultarLote = "servico_consultar_lote_rps_envio.xsd";
        ConfigSchemas.ConsultarNFSeRps = "servico_consultar_nfse_rps_envio.xsd";
        ConfigSchemas.ConsultarNFSe = "servico_consultar_nfse_envio.xsd";
        ConfigSchemas.CancelarNFSe = "servico_cancelar_nfse_envio.xsd";
        ConfigSchemas.GerarNFSe = "servico_gerar_nfse_envio.xsd";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderWebISS>(TNFSeX &);

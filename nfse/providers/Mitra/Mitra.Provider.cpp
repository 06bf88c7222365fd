#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceMitra200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("ns2");
        o.NameSpace = Provedor().ConfigMsgDados.XmlRps.xmlns; // service and documents share it
        o.Acao = "";
        o.Retorno = {"return", "outputXML", "{resposta}"};
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderMitra200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceMitra200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        SetSchema("rps_importacao_manual.xsd");
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderMitra200>(TNFSeX &);

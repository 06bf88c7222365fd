#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceCIGA : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const auto corpo = [](const std::string &operacao) {
            return GrupoXml("nfse:" + operacao + "Request",
                            "<nfseCabecMsg>{cab:cdata}</nfseCabecMsg><nfseDadosMsg>{msg:cdata}</nfseDadosMsg>");
        };
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = NS_ABRASF;
        o.Corpo = corpo("{op}");
        o.Linha(tmConsultarNFSePorRps)->Corpo = corpo("ConsultarNfseRps");
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {"outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }

    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        if (resposta.find("<!DOCTYPE html>") == std::string::npos)
            return TNFSeXWebserviceSoap11::TratarXmlRetornado(resposta);
        return MensagemDaPagina(TextoEntre(resposta, "<div class=\"error\">", "</div>"));
    }

    // The service words its refusals under any status.
    void LevantarExcecaoHttp(const std::string &, int) const override {}
};

} // namespace

class TNFSeProviderCIGA
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TNFSeXWebserviceCIGA> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        SetXmlNameSpace(NS_ABRASF_XSD);
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
        ConfigWebServices.AtribVerLote = "versao";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCIGA>(TNFSeX &);

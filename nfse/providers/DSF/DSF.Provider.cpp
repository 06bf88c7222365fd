#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

// The service spells the namespace of its documents with a single slash.
std::string AlterarNameSpace(std::string_view texto)
{
    return Trocar(texto, NS_ABRASF_XSD, Trocar(NS_ABRASF_XSD, "://", ":/"));
}

class TNFSeW_DSF : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        NrOcorrAliquota = NrOcorrValorIss = 1;
        TributosFederaisMesmoZerados();
    }
};

class TNFSeXWebserviceDSF : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = NS_ABRASF_XSD;
        o.Corpo = "<nfse:{op}V3><arg0>{cab:cdata}</arg0><arg1>{msg:cdata}</arg1></nfse:{op}V3>";
        o.Retorno = {"return", "{resposta}"};
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }

    std::string AjustarDados(TMetodo, const std::string &msg) const override { return AlterarNameSpace(msg); }
};

} // namespace

class TNFSeProviderDSF : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_DSF, TNFSeR_ABRASFv1, TNFSeXWebserviceDSF> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        SetXmlNameSpace(NS_ABRASF_XSD);
        ConfigWebServices.AtribVerLote = "versao";
        ConfigMsgDados.DadosCabecalho = GrupoXml("ns2:cabecalho", "<versaoDados>3</versaoDados>",
                                                 " versao=\"3\" xmlns:ns2=\"" + AlterarNameSpace(NS_ABRASF_XSD) + "\"");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDSF>(TNFSeX &);

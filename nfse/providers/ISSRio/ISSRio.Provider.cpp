#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

const std::string Ns = "http://notacarioca.rio.gov.br/";
const std::string DeclaracaoABRASF = std::string("xmlns=\"") + NS_ABRASF_V1_XSD + "\"";

class TNFSeW_ISSRio : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsSemFormatacao;
        DivAliq100 = true;
    }
};

class TNFSeXWebserviceISSRio : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override { return OperacoesABRASFv1ComInputXML(Ns); }
};

} // namespace

class TNFSeProviderISSRio
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSRio, TNFSeR_ABRASFv1, TNFSeXWebserviceISSRio> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ModoDireto = meUnitario;
        ConfigGeral.QuebradeLinha = "\r\n";
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
        ConfigAssinar.CancelarNFSe = true;
    }

protected:
    // The message around a single RPS is the city's, the content of the RPS the standard's.
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        if (metodo != tmGerar)
            return xml;
        return Trocar(TrocarNameSpace(xml, NS_ABRASF_V1_XSD, "xmlns=\"" + Ns + "WSNacional/XSD/1/nfse_pcrj_v01.xsd\""),
                      "<InfRps Id=", "<InfRps " + DeclaracaoABRASF + " Id=");
    }

    // The answer to an emission has no list to miss.
    int LerListaNfse(TXmlNode no, TNFSeWebserviceResponse &Response, bool listaEsvaziada,
                     const TErroDoMotor &semLista) override
    {
        return TProviderCom::LerListaNfse(no, Response, listaEsvaziada,
                                          dynamic_cast<TNFSeEmiteResponse *>(&Response) ? X203 : semLista);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSRio>(TNFSeX &);

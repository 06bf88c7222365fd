#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebservicegeNFe : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = "urn:NFSE";
        o.Corpo = "<ns1:{op}Request xmlns:ns1=\"{ns}\"><inputXML>{msg:texto}</inputXML></ns1:{op}Request>";
        o.Acao = "{ns}#{op}";
        o.Retorno = {"outputXML", "{resposta}"};
        o.Linha(tmRecepcionar)->Op = "RecepcionarLoteRPS";
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNfseRps";
        return o;
    }
};

} // namespace

class TNFSeProvidergeNFe
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TNFSeXWebservicegeNFe> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.UseCertificateHTTP = false;
        TConfigAssinar &a = ConfigAssinar;
        a.LoteRps = a.CancelarNFSe = true;
        a.ConsultarSituacao = a.ConsultarLote = a.ConsultarNFSeRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvidergeNFe>(TNFSeX &);

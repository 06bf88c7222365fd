#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceSiam200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.NameSpace = NS_TEMPURI;
        o.SoapAction = "{ns}INfse/";
        o.Corpo = "<tem:{op2}><tem:param>{msg:texto}</tem:param></tem:{op2}>";
        o.Acao = "{acao}{op2}";
        o.Retorno = {"return", "outputXML", "{resposta}"};
        o.Declaracoes = {"xmlns:tem=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderSiam200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_ABRASFv2, TNFSeXWebserviceSiam200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarLoteSincrono = true, .ConsultarLote = true, .CancelarNfse = true};
        SetXmlNameSpace(XMLNameSpaceDaCidade());
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSiam200>(TNFSeX &);

#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.Provider.h"

#include "dfe/DFeTexto.h"

namespace {

using TNFSeW_Mitra200 = TNFSeW_ABRASFv2;

using TNFSeR_Mitra200 = TNFSeR_ABRASFv2;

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
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Mitra200, TNFSeR_Mitra200, TNFSeXWebserviceMitra200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        SetXmlNameSpace(XMLNameSpaceDaCidade());
        SetSchema("rps_importacao_manual.xsd");
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderMitra200>(TNFSeX &);

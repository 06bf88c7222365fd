#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceSilTecnologia : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv1());
        o.Corpo = "<ns2:{op}><xml>{msg:cdata}</xml></ns2:{op}>";
        o.Declaracoes = {"xmlns:ns2=\"" + std::string(NS_ABRASF) + "\""};
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        o.Linha(tmConsultarSituacao)->Op = "consultarSituacaoLoteRPS";
        o.Linha(tmConsultarNFSePorRps)->Op = "consultarNFSePorRPS";
        o.Linha(tmCancelarNFSe)->Retorno = TTagsRetorno{"return"};
        return o;
    }
};

} // namespace

class TNFSeProviderSilTecnologia
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TNFSeXWebserviceSilTecnologia> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigAssinar.LoteRps = true;
        ConfigAssinar.IncluirURI = false;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSilTecnologia>(TNFSeX &);

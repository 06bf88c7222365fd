#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Link3200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrValorIss = NrOcorrAliquota = 1;
        GerarIDDeclaracao = false;
    }
};

class TNFSeXWebserviceLink3200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv2());
        o.Corpo = "<tns:{op}>{msg:texto}</tns:{op}>";
        o.Acao = "{op}";
        o.Retorno = {"return", "outputXML", "{resposta}"};
        o.Declaracoes = {"xmlns:tns=\"{ns}\""};
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderLink3200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Link3200, TNFSeR_ABRASFv2, TNFSeXWebserviceLink3200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento();
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderLink3200>(TNFSeX &);

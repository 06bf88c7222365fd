#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Tributus204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrCodigoPaisTomador = -1;
        TagTomador = "TomadorServico";
        GerarIDRps = true;
    }
};

class TNFSeXWebserviceTributus204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("api");
        o.NameSpace = "https://www.tributosmunicipais.com.br/nfse/api/";
        o.SoapAction = "{ns}";
        o.Corpo = EmCDATA(o.Corpo);
        for (const TMetodo emissao : {tmRecepcionar, tmRecepcionarSincrono, tmGerar})
            o.Linha(emissao)->Declaracoes = o.Declaracoes;
        o.Declaracoes.push_back(Formatar("xmlns:xd=\"%s\"", {NS_XMLDSIG})); // for all others
        o.Reparos = {};
        return o;
    }
};

} // namespace

class TNFSeProviderTributus204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Tributus204, TNFSeR_ABRASFv2, TNFSeXWebserviceTributus204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }

    std::unique_ptr<TNFSeXWebservice> CriarClienteWeb(TMetodo metodo) override
    {
        std::unique_ptr<TNFSeXWebservice> cliente = TProviderCom::CriarClienteWeb(metodo);
        cliente->FPURL += "?tokenAuth=" + CodificarUrl(Aparar(Emitente().WSChaveAutoriz));
        return cliente;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderTributus204>(TNFSeX &);

#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/layouts/abrasf/MensagensV03.h"

namespace {

const std::string Ns = "http://nfe.sjp.pr.gov.br";

class TNFSeW_ISSSJP : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        DivAliq100 = true;
        PrefixoPadrao = "tipos";
    }
};

class TNFSeXWebserviceISSSJP : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = Ns;
        o.Corpo = "<nfse:nfse_{op}V3><arg0>{cab:texto}</arg0><arg1>{msg:texto}</arg1></nfse:nfse_{op}V3>";
        o.Linha(tmRecepcionar)->Corpo = o.Linha(tmConsultarNFSe)->Corpo = EmCDATA(o.Corpo);
        o.Acao = "{op}V3";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderISSSJP
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSSJP, TNFSeR_ABRASFv1, TNFSeXWebserviceISSSJP> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        UsarMensagensV03(*this, Ns + "/");
        ConfigMsgDados.PrefixoTS = "tipos";
    }

protected:
    // The signatures of two queries refer to an Id of their root.
    void AjustarParams(TMetodo metodo, TNFSeWebserviceResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (metodo == tmConsultarLote)
            Params.IdAttr = AtributoId(Response.NumeroLote);
        else if (metodo == tmConsultarNFSe)
            Params.IdAttr = AtributoId(CnpjDoEmitente());
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSSJP>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv1.h"
#include "nfse/providers/DBSeller/DBSeller.Nacional.h"

namespace {

class TNFSeW_DBSeller : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        NrOcorrRegimeEspecialTributacao = -1;
    }
};

class TNFSeXWebserviceDBSeller : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesDBSeller(BaseURL(), Provedor().ConfigGeral.Ambiente);
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarPrefixos};
        return o;
    }
};

} // namespace

// Contass is the same service under another name.
class TNFSeProviderDBSeller
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_DBSeller, TNFSeR_ABRASFv1, TNFSeXWebserviceDBSeller> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigAssinar.LoteRps = true;
        ConfigAssinar.IncluirURI = false;
    }

protected:
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        const TXmlNode erro = NoOuFilho(raiz, "ErroWebServiceResposta");
        if (!erro || Filho(raiz, "ListaMensagemRetorno"))
            TProviderCom::ProcessarMensagemErros(raiz, Response);
        else if (const std::string texto = TextoDaMensagem(Filho(erro, "MensagemErro")); !texto.empty())
            Response.Erros.New(TextoDoFilho(erro, "CodigoErro"), texto);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDBSeller>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Libre204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        TagTomador = "TomadorServico";
        NrOcorrCodigoPaisTomador = -1;
    }
};

class TNFSeR_Libre204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    // The issuer's numbers stand in a group beside that of name and address.
    void LerPrestadorServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerPrestadorServico(no);
        LerIdentificacaoPrestador(Filho(no, "Prestador"));
    }
};

class TNFSeXWebserviceLibre204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Corpo = "<nfse:{op}><xml>{msg:texto}</xml></nfse:{op}>";
        o.Acao = "";
        o.Retorno = {"return", "{resposta}"};
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderLibre204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Libre204, TNFSeR_Libre204, TNFSeXWebserviceLibre204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.Identificador.clear();
        ConfigGeral.ServicosDisponibilizados.EnviarLoteSincrono = false;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = false;
        ConfigWebServices.AtribVerLote.clear();
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        SetXmlNameSpace(NS_ABRASF_V1_XSD);
    }

protected:
    // A refusal may stand in the root, beside an empty list of messages.
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        TProviderCom::ProcessarMensagemErros(raiz, Response);
        const std::string codigo = TextoDoFilho(raiz, "CodigoErro");
        const std::string mensagem = TextoDaMensagem(Filho(raiz, "MensagemErro"));
        const bool semErro = mensagem.empty() && codigo.find_first_not_of('0') == std::string::npos;
        if (Response.Erros.Count() == 0 && !semErro)
            Response.Erros.New(codigo, mensagem);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderLibre204>(TNFSeX &);

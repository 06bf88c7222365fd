#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Asten202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrToken = 1;
    }
};

class TNFSeXWebserviceAsten202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = std::string(NS_ABRASF) + "/";
        o.Corpo = "<nfse:{op} xmlns:nfse=\"{ns}\"><parameters><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></parameters></nfse:{op}>";
        o.Declaracoes = {};
        o.Retorno = {"return", "outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderAsten202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Asten202, TNFSeR_ABRASFv2, TNFSeXWebserviceAsten202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        NameSpaceNoPedido = false;
        CancelarNaCidadeConfigurada = true;
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        DefinirVersao("2.02");
    }

protected:
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        const std::string bloco = TProviderCom::BlocoPrestador(metodo, P2);
        return metodo == tmConsultarNFSeServicoTomado ? bloco : bloco + Token(P2);
    }

    // Here the token belongs to the provider that is asked for, not to who asks.
    void GerarMsgDadosConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response,
                                                TNFSeParamsResponse &Params) override
    {
        Params.Xml = InserirNoElemento(Params.Xml, "Prestador", Token(Params.Prefixo2), true);
        TProviderCom::GerarMsgDadosConsultaNFSeServicoTomado(Response, Params);
    }

private:
    std::string Token(const std::string &P2) const { return Elemento(P2 + "Token", Emitente().WSChaveAutoriz); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAsten202>(TNFSeX &);

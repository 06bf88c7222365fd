#include "nfse/providers/fintelISS/fintelISS.h"

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_FINTEL[] = "http://www.fintel.com.br/WebService";

TOperacoesWS OperacoesComuns()
{
    TOperacoesWS o = OperacoesABRASFv2();
    o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
    o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarXsiNil};
    return o;
}

void PermitirItens(TConfigGeral &geral)
{
    geral.DetalharServico = true;
    geral.Particularidades.PermiteMaisDeUmServico = geral.Particularidades.PermiteTagOutrasInformacoes = true;
}

class TNFSeXWebservicefintelISS200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesComuns();
        o.NameSpace = NS_FINTEL;
        o.Corpo = "<web:{op}><web:cabecalho>{cab:texto}</web:cabecalho><web:xml>{msg:texto}</web:xml></web:{op}>";
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {"xmlns:web=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        return o;
    }
};

class TNFSeXWebservicefintelISS204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesComuns();
        o.Corpo = Trocar(o.Corpo, "{op}Request", "{op}");
        return o;
    }
};

} // namespace

class TNFSeProviderfintelISS200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_fintelISS200, TNFSeR_ABRASFv2, TNFSeXWebservicefintelISS200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.EmissaoECancelamento();
        DefinirVersao("2.02");
        SetSchema("nfseV202.xsd");
        ConfigSchemas.PastaPorCidade = true;
    }
};

class TNFSeProviderfintelISS202 : public TProviderCom<TNFSeProviderfintelISS200, TNFSeW_fintelISS202,
                                                      TNFSeR_fintelISS202, TNFSeXWebservicefintelISS200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        PermitirItens(ConfigGeral);
        ConfigAssinar.Rps = false;
        ConfigWebServices.AtribVerLote.clear();
        // Each city has a namespace of its own, and its test service uses that of production.
        const std::string &deProducao = ConfigWebServices.Producao.XMLNameSpace;
        SetXmlNameSpace(deProducao.empty() ? XMLNameSpaceDaCidade() : deProducao);
        ConfigMsgDados.DadosCabecalho = GetCabecalho();
    }

protected:
    // The service is described in the items alone.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (ConferirItens(Response))
            TProviderCom::PrepararEmitir(Response);
    }
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override
    {
        if (ConferirItens(Response))
            TProviderCom::PrepararSubstituiNFSe(Response);
    }
};

class TNFSeProviderfintelISS204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_fintelISS204, TNFSeR_ABRASFv2, TNFSeXWebservicefintelISS204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        PermitirItens(ConfigGeral);
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        SetSchema("nfseV204.xsd");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderfintelISS200>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderfintelISS202>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderfintelISS204>(TNFSeX &);

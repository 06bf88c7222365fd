#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_FISCO[] = "https://www.fisco.net.br/wsnfseabrasf/ServicosNFSEAbrasf.asmx";

class TNFSeW_Fisco203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormatoAliq = tcDe2;
    }
};

class TNFSeXWebserviceFisco203 : public TNFSeXWebserviceSoap12 {
public:
    using TNFSeXWebserviceSoap12::TNFSeXWebserviceSoap12;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv2());
        if (Provedor().ConfigGeral.Ambiente == taProducao) // that of the test service is not published
            o.NameSpace = NS_FISCO;
        o.Corpo = "<nfse:{op}><nfse:xml>{msg:cdata}</nfse:xml></nfse:{op}>";
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {"xmlns:nfse=\"{ns}\""};
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmRecepcionarSincrono)->Resposta = "EnviarLoteRpsResposta";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }

    // A message is validated in its namespace and sent without it.
    std::string AjustarDados(TMetodo, const std::string &msg) const override
    {
        return SemNameSpace(msg, NS_ABRASF_XSD);
    }
};

} // namespace

class TNFSeProviderFisco203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Fisco203, TNFSeR_ABRASFv2, TNFSeXWebserviceFisco203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        FpFormatoDataRecebimento = FpFormatoDataEmissao = FpFormatoDataHora = tcDatVcto;
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFisco203>(TNFSeX &);

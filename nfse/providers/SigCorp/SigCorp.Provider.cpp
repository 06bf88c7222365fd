#include "nfse/providers/SigCorp/SigCorp.h"

#include "nfse/core/DanfseNacional.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// Of both versions.
class TNFSeXWebserviceSigCorp204 : public TNFSeXWebserviceMisto1 {
public:
    using TNFSeXWebserviceMisto1::TNFSeXWebserviceMisto1;

protected:
    TOperacoesWS Operacoes() const override
    {
        const TConfigGeral &geral = Provedor().ConfigGeral;
        const TWebserviceInfo &cidade = Provedor().InfoAmbiente();
        TOperacoesWS o = OperacoesABRASFv2ComPrefixo("ws");
        o.SoapAction = "{ns}#";
        if (geral.Versao == ve203 && cidade.NameSpace.empty())
            o.NameSpace = o.SoapAction = NS_TEMPURI;
        // The published stems end in their separator already.
        if (const std::string &acao = cidade.SoapAction; !acao.empty() && !acao.ends_with('#') && !acao.ends_with('/'))
            o.Acao = "{acao}#{op}";
        if (SubVersao(geral) == 1) {
            o.Retorno = {"{op}Response", "outputXML", "{resposta}"};
        } else {
            o.Corpo = "<ws:{op}><xml>{msg:cdata}</xml></ws:{op}>";
            o.Retorno = {"{op}Result", "{resposta}"};
        }
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Linhas.push_back(*OperacoesNacionais().Linha(tmObterDANFSE));
        return o;
    }
};

template <class TEscritor, class TLeitor> class TProviderSigCorp
    : public TComDanfseNacional<TProviderCom<TNFSeProviderABRASFv2, TEscritor, TLeitor, TNFSeXWebserviceSigCorp204>> {
public:
    using TProviderSigCorp::TComDanfseNacional::TComDanfseNacional;

protected:
    void ConfigurarVersao(const std::string &versao)
    {
        TNFSeProviderABRASFv2::Configuracao();
        this->ConfigGeral.QuebradeLinha = "|";
        this->ConfigAssinar.Rps = this->ConfigAssinar.CancelarNFSe = this->ConfigAssinar.RpsGerarNFSe = true;
        this->DefinirVersao(versao);
    }
};

} // namespace

class TNFSeProviderSigCorp203 : public TProviderSigCorp<TNFSeW_SigCorp203, TNFSeR_SigCorp203> {
public:
    using TProviderSigCorp::TProviderSigCorp;
    void Configuracao() override
    {
        ConfigurarVersao("2.03");
        ConfigGeral.UseCertificateHTTP = false;
        FpFormatoDataRecebimento = tcDatUSA;
        FpFormatoDataEmissao = SigCorp::FormatoDeData(ConfigGeral.Params, "NFSe");
        FpFormatoDataHora = SigCorp::FormatoDeData(ConfigGeral.Params, "Canc");
    }
};

class TNFSeProviderSigCorp204 : public TProviderSigCorp<TNFSeW_SigCorp204, TNFSeR_SigCorp204> {
public:
    using TProviderSigCorp::TProviderSigCorp;
    void Configuracao() override
    {
        ConfigurarVersao("2.04");
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = ConfigGeral.CancPreencherMotivo = true;
        ConfigGeral.ServicosDisponibilizados.ObterDANFSE = true;
        ConfigAssinar.LoteRps = ConfigAssinar.SubstituirNFSe = true;
        ConfigMsgDados.GerarPrestadorLoteRps = true;
        ConfigSchemas.Validar = false;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigCorp203>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSigCorp204>(TNFSeX &);

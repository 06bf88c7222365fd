#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_DSF200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        GerarNSRps = false;
    }
};

class TNFSeXWebserviceDSF200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2SemEscape();
        o.Reparos = {ConverterEntidadesXml, EscaparEComercial, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }

    // The schema needs the namespace on the root; the service does not take it there.
    std::string AjustarDados(TMetodo, const std::string &msg) const override
    {
        const std::string declaracao = " xmlns=\"" + std::string(NS_ABRASF_XSD) + "\"";
        std::string dados = msg;
        if (const std::size_t posicao = dados.find(declaracao); posicao != std::string::npos)
            dados.erase(posicao, declaracao.size());
        return dados;
    }
};

} // namespace

class TNFSeProviderDSF200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_DSF200, TNFSeR_ABRASFv2, TNFSeXWebserviceDSF200> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "&#xD;&#xA;";
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = true;
    }
};

class TNFSeProviderDSF203 : public TNFSeProviderDSF200 {
public:
    using TNFSeProviderDSF200::TNFSeProviderDSF200;

    void Configuracao() override
    {
        TNFSeProviderDSF200::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n";
        TConfigAssinar &a = ConfigAssinar;
        a.RpsGerarNFSe = a.CancelarNFSe = a.RpsSubstituirNFSe = true;
        a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSePorFaixa = a.ConsultarNFSeServicoPrestado = true;
        a.ConsultarNFSeServicoTomado = true;
        SetXmlNameSpace("");
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDSF200>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderDSF203>(TNFSeX &);

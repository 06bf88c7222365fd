#include "nfse/layouts/abrasf/ABRASFv2.h"

#include <algorithm>

namespace {

constexpr char NS_FIORILLI[] = "http://ws.issweb.fiorilli.com.br/";

constexpr char MarcaDeLinha[] = R"(\s\n)";

std::string ComMarcas(std::string_view trecho)
{
    const std::string texto = Trocar(Trocar(trecho, "&#xd;", "\r"), std::string("\r") + MarcaDeLinha, "\n");
    return Trocar(Trocar(Trocar(texto, "\r\n", "\n"), "\r", "\n"), "\n", MarcaDeLinha);
}

// For an answer whose only line breaks are those of its values. A signature keeps them: marks would spoil its Base64.
std::string MarcarLinhas(std::string_view resposta)
{
    std::string texto;
    while (!resposta.empty()) {
        const std::size_t inicio = std::min(resposta.find("SignatureValue"), resposta.size());
        const std::size_t fim = std::min(resposta.find("Signature>", inicio), resposta.size());
        texto.append(ComMarcas(resposta.substr(0, inicio))).append(resposta.substr(inicio, fim - inicio));
        resposta.remove_prefix(fim);
    }
    return texto;
}

class TNFSeW_Fiorilli200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormItemLServico = filsNaoSeAplica;
        NrOcorrCodigoNBS = -1;
    }
};

class TNFSeXWebserviceFiorilli200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv2());
        o.NameSpace = NS_FIORILLI;
        o.Corpo = "<ws:{op}>{msg}<username>{usuario}</username><password>{senha}</password></ws:{op}>";
        o.Acao = "{op}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarPrefixos, LimparQuebrasDeLinha, MarcarLinhas};
        return o;
    }
};

} // namespace

class TNFSeProviderFiorilli200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Fiorilli200, TNFSeR_ABRASFv2, TNFSeXWebserviceFiorilli200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = MarcaDeLinha;
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.Autenticacao.RequerLogin = true;
        if (!ConfigGeral.Params.ParamTemValor("Assinar", "NaoAssinar")) {
            ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = ConfigAssinar.SubstituirNFSe = true;
        }
    }

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        std::string &numero = Response.NumeroLote;
        numero = Aparar(numero);
        while (numero.size() > 1 && numero.starts_with('0'))
            numero.erase(0, 1);
        TProviderCom::PrepararEmitir(Response);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFiorilli200>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSe201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        DiscriminacaoAposCodigos();
        FormItemLServico = filsSemFormatacao;
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrAliquota = 1;
        NrOcorrDataPagamento = 0;
        GerarIBSCBSNaDeclaracao = true;
    }
};

class TNFSeXWebserviceISSe201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        // An operation is named after its message.
        for (TLinhaWS &linha : o.Linhas)
            linha.Op = Trocar(linha.Op2, "Envio", "");
        o.Corpo = "<ws:{op}><xml>{msg:texto}</xml></ws:{op}>";
        for (const TMetodo emissao : {tmRecepcionar, tmRecepcionarSincrono, tmGerar})
            o.Linha(emissao)->Corpo = "<ws:{op}><xml>{msg:cdata}</xml></ws:{op}>";
        o.Acao = "{acao}#{op}";
        o.Declaracoes = {"xmlns:ws=\"{acao}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Linha(tmRecepcionar)->Resposta = "EnviarLoteRpsSincronoResposta";
        o.Reparos = {ConverterEntidadesXml, RetirarCDATA, ApagarDeclaracaoXml, RetirarEspacosEntreTags,
                     LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderISSe201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSe201, TNFSeR_ABRASFv2, TNFSeXWebserviceISSe201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n";
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSe201>(TNFSeX &);

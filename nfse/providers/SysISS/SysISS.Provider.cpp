#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SysISS202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
    }
};

class TNFSeXWebserviceSysISS202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        // An operation is named after its message, with one capital: "Enviarloterps".
        for (TLinhaWS &linha : o.Linhas) {
            const std::string nome = Trocar(linha.Op2, "Envio", "");
            linha.Op = nome.front() + Minusculas(nome.substr(1));
        }
        o.NameSpace = "ws";
        o.SoapAction = "{ns}action/AWS.";
        o.Corpo = "<ws:ws.{OP}><ws:{op}in>{msg:texto}</ws:{op}in></ws:ws.{OP}>";
        o.Acao = "{acao}{OP}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"{op}out", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, EscaparEComercial, ApagarDeclaracaoXml, RetirarEspacosEntreTags,
                     LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderSysISS202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SysISS202, TNFSeR_ABRASFv2, TNFSeXWebserviceSysISS202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigAssinar.LoteRps = true;
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSysISS202>(TNFSeX &);

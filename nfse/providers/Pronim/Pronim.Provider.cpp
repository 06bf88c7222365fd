#include "nfse/providers/Pronim/Pronim.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

std::string Pronim::TCliente::CabecalhoSoap(const std::string &) const
{
    const TConfigWebServices &versoes = Provedor().ConfigWebServices;
    return GrupoXml("tem:cabecalho", Elemento("tem:versaoDados", versoes.VersaoDados),
                    " versao=\"" + versoes.VersaoAtrib + "\"");
}

std::string Pronim::TCliente::AjustarDados(TMetodo, const std::string &msg) const
{
    return SemNameSpace(msg, Provedor().ConfigMsgDados.XmlRps.xmlns);
}

namespace {

class TNFSeW_Pronim : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrOutrasRet = NrOcorrBaseCalc = 1;
        ValorIssRetidoAposLiquido();
    }
};

class TNFSeXWebservicePronim : public Pronim::TCliente {
public:
    using TCliente::TCliente;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = EmDuasInterfaces(OperacoesABRASFv1(), "{msg:texto}");
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderPronim
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Pronim, TNFSeR_ABRASFv1, TNFSeXWebservicePronim> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigAssinar.LoteRps = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPronim>(TNFSeX &);

#include "nfse/providers/Abaco/Abaco.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

TOperacoesWS Abaco::ComoProgramas(TOperacoesWS o, const std::string &prefixo)
{
    o.NameSpace = NS_ABACO;
    o.SoapAction = "{ns}";
    o.Corpo = GrupoXml("e:" + prefixo + "{op}.Execute",
                       "<e:Nfsecabecmsg>{cab:texto}</e:Nfsecabecmsg><e:Nfsedadosmsg>{msg:texto}</e:Nfsedadosmsg>");
    o.Acao = "{acao}action/A" + prefixo + "{OP}.Execute"; // no slash after the host
    o.Retorno = {"Outputxml", "{resposta}"};
    o.Declaracoes = {"xmlns:e=\"{ns}\""};
    o.Linha(tmRecepcionar)->Op = "RecepcionarLoteRPS";
    return o;
}

namespace {

class TNFSeW_Abaco : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
        AliquotaComoFracao();
    }

    void DefinirIDRps() override { NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie(); }
};

class TNFSeXWebserviceAbaco : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = Abaco::ComoProgramas(OperacoesABRASFv1(), "");
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderAbaco
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Abaco, TNFSeR_ABRASFv1, TNFSeXWebserviceAbaco> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.PrefixoIdLote = "L";
        SetXmlNameSpace(XMLNameSpaceDaCidade(NS_ABACO));
        ConfigAssinar.LoteRps = true;
        ConfigAssinar.IncluirURI = false;
        DefinirVersao("V2010", "201001");
        SetSchema("nfse_v2010.xsd");
    }
};

// Its messages have no namespace; the header keeps it.
class TNFSeProviderAbaco101 : public TNFSeProviderAbaco {
public:
    using TNFSeProviderAbaco::TNFSeProviderAbaco;

    void Configuracao() override
    {
        TNFSeProviderAbaco::Configuracao();
        SetXmlNameSpace("");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAbaco>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderAbaco101>(TNFSeX &);

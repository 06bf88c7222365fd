#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/providers/Pronim/Pronim.h"

namespace {

class TNFSeW_Pronim202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        Opcoes.SuprimirDecimais = !FpAOwner->ConfigGeral.Params.TemParametro("NaoSuprimirDecimais");
    }
    bool GerarXml() override
    {
        const bool retido = NFSe->Servico.Valores.IssRetido == stRetencao;
        NrOcorrAliquota = retido || NFSe->OptanteSimplesNacional == snSim ? 1 : 0;
        NrOcorrRespRetencao = retido ? 0 : -1;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeXWebservicePronim202 : public Pronim::TCliente {
public:
    using TCliente::TCliente;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = EmDuasInterfaces(OperacoesABRASFv2(), "{msg:cdata}");
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        o.Linha(tmRecepcionarSincrono)->Op = "EnviarLoteRpsSincrono";
        o.Linha(tmGerar)->Retorno = {"GerarNfseResponseResult", "{resposta}"};
        o.Linha(tmConsultarNFSePorFaixa)->Retorno = {"ConsultarNfseResult", "{resposta}"};
        return o;
    }
};

} // namespace

class TNFSeProviderPronim202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Pronim202, TNFSeR_ABRASFv2, TNFSeXWebservicePronim202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2.02", "202");
    }
};

class TNFSeProviderPronim203 : public TNFSeProviderPronim202 {
public:
    using TNFSeProviderPronim202::TNFSeProviderPronim202;
    void Configuracao() override
    {
        TNFSeProviderPronim202::Configuracao();
        DefinirVersao("2.03", "203");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPronim202>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPronim203>(TNFSeX &);

#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_SystemPro201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrAliquota = 1;
        NrOcorrValorTTS = NrOcorrQuantDiarias = 0;
        GerarTagRps = FpAOwner->ConfigGeral.Params.TemParametro("GerarGrupoRps");
    }
};

class TNFSeXWebserviceSystemPro201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://NFSe.wsservices.systempro.com.br/";
        o.Corpo = "<ns2:{op}><nfseCabecMsg>{cab:cdata}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:cdata}</nfseDadosMsg></ns2:{op}>";
        o.Declaracoes = {"xmlns:ns2=\"{ns}\""};
        o.Retorno = {"return", "{op}Resposta"};
        o.Linhas = {
            {tmRecepcionarSincrono, "EnviarLoteRpsSincrono"},
            {tmGerar, "GerarNfse"},
            {tmConsultarNFSePorFaixa, "ConsultarNfseFaixa"},
            {tmCancelarNFSe, "CancelarNfse"},
            {tmSubstituirNFSe, "SubstituirNfse"},
        };
        for (const TMetodo semRps : {tmConsultarNFSePorFaixa, tmCancelarNFSe})
            o.Linha(semRps)->Corpo = EmTexto(o.Corpo);
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderSystemPro201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SystemPro201, TNFSeR_ABRASFv2, TNFSeXWebserviceSystemPro201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        ConfigGeral.ServicosDisponibilizados = {.EnviarLoteSincrono = true,
                                                .EnviarUnitario = true,
                                                .ConsultarFaixaNfse = true,
                                                .CancelarNfse = true,
                                                .SubstituirNfse = true};
        // No RPS is named: of several invoices none would find its draft.
        if (!ConfigGeral.Params.TemParametro("GerarGrupoRps"))
            ConfigGeral.NumMaxRpsEnviar = 1;
        ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        ConfigAssinar.RpsSubstituirNFSe = true;
        DefinirVersao("2.01");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSystemPro201>(TNFSeX &);

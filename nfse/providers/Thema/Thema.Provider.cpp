#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

constexpr TCodigo<TnfseNaturezaOperacao> Naturezas[] = {
    {no50, "5.0 - Prestação de Serviços no Município"},
    {no51, "5.1 - Imposto Devido no municipio, com obrigação de retenção na fonte"},
    {no52, "5.2 - Imposto devido no municipio, sem obrigação de retenção na fonte"},
    {no53, "5.3 - Imposto recolhido pelo Regime Único de Arrecadação (Simples Nacional)"},
    {no54, "5.4 - Imposto devido ao municipio, com obrigação de retenção na fonte, tributado de acordo com o Regime "
           "único Arrec."},
    {no55, "5.5 - Isento"},
    {no56, "5.6 - Isento"},
    {no57, "5.7 - Exigibilidade suspensa por decisão judicial"},
    {no58, "5.8 - Imposto recolhido com valor fixo"},
    {no59, "5.9 - "},
    {no60, "6.0 - Prestação de Serviços para outros municípios da federação"},
    {no61, "6.1 - Imposto devido no municipio, com obrigação de retenção na fonte"},
    {no62, "6.2 - Imposto devido no municipio, sem obrigação de retenção na fonte"},
    {no63, "6.3 - Imposto recolhido pelo Regime Único de Arrecadação (Simples Nacional)"},
    {no64, "6.4 - Imposto devido fora do municipio com obrigação de retenção"},
    {no65, "6.5 - Isento"},
    {no66, "6.6 - Imune"},
    {no67, "6.7 - Exigibilidade suspensa por decisão judicial"},
    {no68, "6.8 - Imposto recolhido com valor fixo"},
    {no69, "6.9 - Imposto devido fora do municipio sem obrigação de retenção"},
    {no70, "7.0 - Prestação de Serviços para o Exterior"},
    {no71, "7.1 - Imposto devido ao municipio"},
    {no72, "7.2 - Não tributável"},
    {no78, "7.8 - "},
    {no79, "7.9 - "},
};

class TNFSeW_Thema : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;

    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        TagConstrucaoCivil = "ContrucaoCivil";
        TributosFederaisMesmoZerados();
        NrOcorrValorIss = NrOcorrAliquota = 1;
        AliquotaComoFracao();
    }
};

class TNFSeXWebserviceThema : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        // The size of a batch chooses the operation, whatever the mode.
        const char *lote = FPDFeOwner.NotasFiscais.Count() <= 3 ? "recepcionarLoteRpsLimitado" : "recepcionarLoteRps";
        TOperacoesWS o = ComInicialMinuscula(OperacoesABRASFv1());
        o.NameSpace = "http://server.nfse.thema.inf.br";
        o.Corpo = "<{op} xmlns=\"{ns}\"><xml>{msg:texto}</xml></{op}>";
        o.Acao = "urn:{op}";
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, RetirarPrefixos};
        o.Linha(tmRecepcionar)->Op = lote;
        o.Linhas.push_back({tmRecepcionarSincrono, lote, "EnviarLoteRpsResposta"});
        return o;
    }
};

} // namespace

class TNFSeProviderThema
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Thema, TNFSeR_ABRASFv1, TNFSeXWebserviceThema> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ModoDireto = meLoteSincrono;
        ConfigGeral.Identificador = "id";
        ConfigGeral.ServicosDisponibilizados.EnviarLoteSincrono = true;
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        ConfigMsgDados.LoteRpsSincrono.DocElemento = "EnviarLoteRpsEnvio";
        Codigos.DescricoesDaNatureza = Naturezas;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderThema>(TNFSeX &);

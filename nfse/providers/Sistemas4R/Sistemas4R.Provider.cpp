#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_Sistemas4R200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = FormatoCompetencia = tcDatHor;
        GerarIDDeclaracao = false;
        GerarIDRps = true;
    }
};

class TNFSeR_Sistemas4R200 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;
    // The service leaves the "&" of names bare.
    std::string NormatizarXml(const std::string &texto) const override { return EscaparEComercial(texto); }
};

class TNFSeXWebservice4R200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        if (Provedor().ConfigGeral.Ambiente != taProducao)
            for (TLinhaWS &linha : o.Linhas)
                linha.Op = "h" + linha.Op;
        o.NameSpace = "Abrasf2";
        o.SoapAction = "{ns}action/";
        o.Corpo = "<{op}.Execute xmlns=\"{ns}\"><Entrada>{msg:texto}</Entrada></{op}.Execute>";
        o.Acao = "{acao}A{OP}.Execute";
        o.Retorno = {"Resposta", "{resposta}"};
        o.Declaracoes = {};
        // The batch query belongs to another service, whose action has no slash.
        o.Linha(tmConsultarLote)->Corpo = Trocar(o.Corpo, "{ns}", "AbrasfNFSe");
        o.Linha(tmConsultarLote)->Acao = "AbrasfNFSeactionA{OP}.Execute";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, EscaparEComercial, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProvider4R200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Sistemas4R200, TNFSeR_Sistemas4R200, TNFSeXWebservice4R200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "&lt;br&gt;";
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {
            .EnviarLoteSincrono = true, .ConsultarLote = true, .ConsultarRps = true, .CancelarNfse = true};
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        ConfigMsgDados.XmlRps.InfElemento = "Rps"; // the inner one
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvider4R200>(TNFSeX &);

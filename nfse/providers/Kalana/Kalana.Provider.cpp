#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_Kalana : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsSemFormatacao;
    }
};

class TNFSeXWebserviceKalana : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv1(), Provedor());
        o.Corpo = "<wsn:{op2}><Chave>{chave}</Chave>{msg}</wsn:{op2}>";
        o.Declaracoes = {"xmlns:wsn=\"{ns}\""};
        o.Retorno = {"{resposta}"};
        o.Reparos = {ConverterEntidadesXml};
        o.Linha(tmConsultarSituacao)->Corpo = "<wsn:{op2}>{msg}<Chave>{chave}</Chave></wsn:{op2}>";
        o.Linha(tmConsultarNFSePorRps)->Op2 = "ConsultarNfsePorRpsEnvio";
        o.Linha(tmConsultarNFSePorRps)->Resposta = "ConsultarNfsePorRpsResposta";
        return o;
    }

    // The operation's element takes the place of the message's root.
    std::string AjustarDados(TMetodo, const std::string &msg) const override { return ConteudoDaRaiz(msg); }
};

} // namespace

class TNFSeProviderKalana
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Kalana, TNFSeR_ABRASFv1, TNFSeXWebserviceKalana> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados.ConsultarNfse = false;
        ConfigGeral.ServicosDisponibilizados.CancelarNfse = false;
        ConfigMsgDados.CamposSecretos = {"Chave"};
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderKalana>(TNFSeX &);

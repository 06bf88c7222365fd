#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

constexpr char NS_ERECEITA[] = "http://webservice.ereceita.net.br/soap/NfseWebService";
constexpr char NS_ERECEITA_ACAO[] = "https://www.ereceita.net.br";
constexpr char NS_ERECEITA_HOMOLOGACAO[] = "http://www3.ereceita.net.br/soap/NfseWebService";
constexpr char NS_ERECEITA_ACAO_HOMOLOGACAO[] = "https://www3.ereceita.net.br/ereceita/rpp";

class TNFSeW_eReceita202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
        NrOcorrAliquota = 1;
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
    }
};

class TNFSeXWebserviceeReceita202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        if (Provedor().ConfigGeral.Ambiente == taProducao) {
            o.NameSpace = NS_ERECEITA;
            o.SoapAction = NS_ERECEITA_ACAO;
        } else {
            o.NameSpace = NS_ERECEITA_HOMOLOGACAO;
            o.SoapAction = NS_ERECEITA_ACAO_HOMOLOGACAO;
        }
        o.Corpo = "<nfs:{op}Request><nfs:nfseCabecMsg>{cab:texto}</nfs:nfseCabecMsg>"
                  "<nfs:nfseDadosMsg>{msg:texto}</nfs:nfseDadosMsg></nfs:{op}Request>";
        o.Acao = "{acao}/{op}";
        o.Declaracoes = {"xmlns:nfs=\"{ns}\""};
        o.Linha(tmConsultarNFSePorFaixa)->Op = "ConsultarNfseFaixa";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProvidereReceita202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_eReceita202, TNFSeR_ABRASFv2, TNFSeXWebserviceeReceita202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.ServicosDisponibilizados.ConsultarServicoPrestado = false;
        ConfigGeral.ServicosDisponibilizados.ConsultarServicoTomado = false;
        ConfigAssinar.EmissaoECancelamento();
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvidereReceita202>(TNFSeX &);

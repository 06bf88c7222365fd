#include "nfse/providers/Saatri/Saatri.h"

#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXAutorizacao.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeXWebserviceSaatri201 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Acao = std::string(NS_ABRASF) + "/Infse/{op}";
        o.Linha(tmRecepcionarSincrono)->Resposta = "EnviarLoteRpsResposta";
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha};
        return o;
    }

    std::string CabecalhoSoap(const std::string &) const override
    {
        const TEmitenteConfNFSe &emitente = FPDFeOwner.Configuracoes.Geral.Emitente;
        return GerarCabecalhoSeguranca("18", emitente.WSUser, emitente.WSSenha);
    }
};

} // namespace

class TNFSeProviderSaatri201
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Saatri201, TNFSeR_ABRASFv2, TNFSeXWebserviceSaatri201> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigAssinar.EmissaoECancelamento().RpsSubstituirNFSe = true;
        DefinirVersao(VersaoNFSeToStr(ConfigGeral.Versao));
    }
};

class TNFSeProviderSaatri203
    : public TProviderCom<TNFSeProviderSaatri201, TNFSeW_Saatri203, TNFSeR_Saatri203, TNFSeXWebserviceSaatri201> {
public:
    using TProviderCom::TProviderCom;
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSaatri201>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSaatri203>(TNFSeX &);

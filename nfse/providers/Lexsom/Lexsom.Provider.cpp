#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeW_Lexsom : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override
    {
        TNFSeW_ABRASFv1::Configuracao();
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
    }
};

class TNFSeXWebserviceLexsom : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = NS_TEMPURI;
        o.Corpo = "<{op} xmlns=\"{ns}\"><xml>{msg}</xml></{op}>";
        o.Acao = "{ns}{op}";
        o.Retorno = {"{op}Result", "{resposta}"};
        o.Linha(tmRecepcionar)->Op = "RecebeLoteRPS";
        o.Linha(tmConsultarSituacao)->Op = "ConsultarSituacaoLoteRPS";
        o.Linha(tmConsultarLote)->Op = "ConsultarLoteRPS";
        o.Linha(tmConsultarNFSePorRps)->Op = "ConsultarNFSEPorRPS";
        o.Linha(tmConsultarNFSe)->Op = "ConsultaNFSE";
        o.Linha(tmCancelarNFSe)->Op = "CancelamentoNFSE";
        return o;
    }
};

} // namespace

class TNFSeProviderLexsom
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Lexsom, TNFSeR_ABRASFv1, TNFSeXWebserviceLexsom> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderLexsom>(TNFSeX &);

#include "nfse/providers/XTRTecnologia/XTRTecnologia.h"

#include "nfse/core/NFSeXProviderCom.h"

namespace {

constexpr TCodigo<TTipoTributacaoRPS> CodigosModalidade[] = {
    {ttTribnoMun, "1"},
    {ttTribforaMun, "2"},
    {ttTribnoMunIsento, "3"},
    {ttTribforaMunIsento, "4"},
};

} // namespace

class TNFSeProviderXTRTecnologia
    : public TProviderCom<dadosnota::TProvedor, TNFSeW_XTRTecnologia, TNFSeR_XTRTecnologia, dadosnota::TCliente> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.DetalharServico = true;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        Codigos.Usar(CodigosModalidade);
    }

protected:
    // Nothing marks a refusal but that it holds no invoice.
    void LerMensagemErro(const TJsonValor &json, TNFSeWebserviceResponse &Response) override
    {
        const std::string codigo = Aparar(json["message"].Texto()), descricao = Aparar(json["dados"].Texto());
        if (!json["DadosNfse"].EhObjeto() && !(codigo.empty() && descricao.empty()))
            Response.Erros.New(SemSegredos(codigo), descricao); // the code is free text
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderXTRTecnologia>(TNFSeX &);

#include "dfe/DFeArquivos.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXAutorizacao.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

#include <random>

namespace {

class TNFSeW_SSInformatica203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoAliq = tcDe2;
    }
};

class TNFSeXWebserviceSSInformatica203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override { return OperacoesABRASFv2(); }

    std::string CabecalhoSoap(const std::string &) const override
    {
        const TConfiguracoesNFSe &c = FPDFeOwner.Configuracoes;
        std::random_device acaso;
        const std::string nonce = CodificarBase64(std::to_string(std::uniform_int_distribution(0, 99999998)(acaso)));
        const std::string criacao = DataHoraComFuso(TDataHora::Agora(), c.WebServices.UF, true);
        const std::string senha = CodificarBase64(ParaAnsi(c.Geral.Emitente.CNPJ));
        return GerarCabecalhoSeguranca(
            TDFeSSL::Resumo(nonce + criacao + senha, dgstSHA1, outBase64), c.Geral.Emitente.WSUser, senha,
            Elemento("wsse:Nonce", nonce, AtributoWss("EncodingType", "soap-message-security-1.0#Base64Binary")) +
                Elemento("wsu:Created", criacao));
    }
};

} // namespace

class TNFSeProviderSSInformatica203 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_SSInformatica203,
                                                          TNFSeR_ABRASFv2, TNFSeXWebserviceSSInformatica203> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigAssinar.Rps = true;
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSSInformatica203>(TNFSeX &);

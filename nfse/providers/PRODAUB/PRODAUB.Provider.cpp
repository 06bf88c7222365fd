#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_PRODAUB204 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TagTomador = "TomadorServico";
        NrOcorrInformacoesComplemetares = 0;
    }
    void DefinirIDDeclaracao() override
    {
        const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
        NFSe->InfID.ID = "ID_" + rps.NumeroESerie() + FpAOwner->TipoRPSToStr(rps.Tipo);
    }
};

using TNFSeXWebservicePRODAUB204 = TClienteABRASFv2<ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarPrefixos>;

} // namespace

class TNFSeProviderPRODAUB204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_PRODAUB204, TNFSeR_ABRASFv2, TNFSeXWebservicePRODAUB204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.PrefixoIdCancelamento = "ID_PEDIDO_CANCELAMENTO_";
        ConfigAssinar.EmissaoECancelamento();
        ConfigAssinar.IdSignatureValue = "ID_ASSINATURA_";
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }

protected:
    // The signature's prefix takes the place of that of the signed element.
    std::string ValorIdAssinatura(const std::string &xml, const std::string &elemento,
                                  const std::string &idAttr) const override
    {
        std::string id = ObterIdElemento(xml, elemento, idAttr);
        if (const std::size_t fim = id.find('_'); fim != std::string::npos)
            id.erase(0, fim + 1);
        return " Id=\"" + ConfigAssinar.IdSignatureValue + id + "\"";
    }
    std::string AtributoIdCancelamento(const std::string &, const std::string &,
                                       const std::string &numero) const override
    {
        return TProviderCom::AtributoIdCancelamento({}, {}, numero);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPRODAUB204>(TNFSeX &);

#include "nfse/layouts/abrasf/VersaTecnologia.h"

namespace {

class TNFSeW_VersaTecnologia201 : public TNFSeW_VersaTecnologia200 {
public:
    using TNFSeW_VersaTecnologia200::TNFSeW_VersaTecnologia200;

    void Configuracao() override
    {
        TNFSeW_VersaTecnologia200::Configuracao();
        TagTomador = "TomadorServico";
        NrOcorrRespRetencao = 0;
        NrOcorrValorDeducoes = 1;
    }

protected:
    // The layout has one element for the tax, withheld or not.
    TXmlNode GerarValores() override
    {
        TValores &v = NFSe->Servico.Valores;
        if (v.ValorIss == 0 && v.ValorIssRetido > 0)
            v.ValorIss = v.ValorIssRetido;
        return TNFSeW_VersaTecnologia200::GerarValores();
    }
};

} // namespace

class TNFSeProviderVersaTecnologia201 : public TProviderCom<TNFSeProviderVersaTecnologia200, TNFSeW_VersaTecnologia201,
                                                            TNFSeR_ABRASFv2, TNFSeXWebserviceVersaTecnologia200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        UsarVersao("2.01");
        UsarSchemaDaCidade();
        ConfigMsgDados.DadosCabecalho = GetCabecalho(InfoAmbiente().NameSpace);
        NameSpaceNoPedido = false;
        CancelarNaCidadeConfigurada = true;
    }
};

class TNFSeProviderVersaTecnologia202 : public TProviderCom<TNFSeProviderVersaTecnologia200, TNFSeW_VersaTecnologia200,
                                                            TNFSeR_ABRASFv2, TNFSeXWebserviceVersaTecnologia200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        UsarVersao("2.02");
        UsarSchemaDaCidade();
        ConfigMsgDados.DadosCabecalho = GetCabecalho(InfoAmbiente().NameSpace);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderVersaTecnologia200>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderVersaTecnologia201>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderVersaTecnologia202>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderVersaTecnologia204>(TNFSeX &);

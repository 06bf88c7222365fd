#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

// The service is named by its national code, in place of the item of the list.
class TNFSeW_Futurize202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrItemListaServico = NrOcorrCodigoNBS = NrOcorrCodigoServicoNacional = -1;
    }

protected:
    TXmlNode GerarServico() override
    {
        const TDadosServico &s = NFSe->Servico;
        TElementoXml no(*this, TNFSeW_ABRASFv2::GerarServico());
        no.Campo(tcStr, "cTribNac", 6, 6, 1,
                 s.CodigoTributacaoNacional.empty() ? s.ItemListaServico : s.CodigoTributacaoNacional);
        no.Texto("cNBS", 9, 1, s.CodigoNBS);
        return no;
    }
};

class TNFSeR_Futurize202 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerServico(no);
        const TXmlNode servico = Filho(no, "Servico");
        TDadosServico &s = NFSe->Servico;
        if (std::string codigo = SoNumeros(TextoDoFilho(servico, {"CTribNac", "cTribNac"})); !codigo.empty()) {
            if (codigo.size() > 4) { // not only the item of the list
                s.CodigoTributacaoNacional = ZerosAEsquerda(codigo, 6);
                codigo = s.CodigoTributacaoNacional.substr(0, 4);
            }
            s.ItemListaServico = NormatizarItemListaServico(codigo);
            s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
        }
    }
};

class TNFSeXWebserviceFuturize202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Linha(tmRecepcionarSincrono)->Resposta = "EnviarLoteRpsResposta";
        o.Reparos = {RetirarCDATA, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderFuturize202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Futurize202, TNFSeR_Futurize202, TNFSeXWebserviceFuturize202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigAssinar.Rps = ConfigAssinar.RpsGerarNFSe = ConfigAssinar.CancelarNFSe = true;
        ConfigMsgDados.LoteRpsSincrono.DocElemento = "EnviarLoteRpsEnvio";
        DefinirVersao("2.02");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderFuturize202>(TNFSeX &);

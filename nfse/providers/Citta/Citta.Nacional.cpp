#include "dfe/DFeTexto.h"
#include "nfse/layouts/national/PadraoNacional.Variantes.h"

// Takes whole invoices, up to 50 at once.
class TNFSeProviderCittaAPIPropria : public TProviderCom<TNFSeProviderPadraoNacional, TNFSeW_NFSeInteira,
                                                         TNFSeR_NFSeInteira, TNFSeXWebservicePadraoNacional> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.NumMaxRpsGerar = 50;
        AssinarNFSeEEvento();
        ConfigSchemas.Validar = false;
    }

protected:
    std::string MontarCorpoEnvio(const std::string &xml, TMetodo metodo) override
    {
        if (metodo == tmEnviarEvento)
            Path = "/eventos";
        return EmpacotarLote("LoteXmlGZipB64", xml, metodo);
    }
    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        DefinirConsulta(Response, "/", Response.NumeroRps, X126);
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerRespostaNacional(Response, [&](const TJsonValor &json) {
            Response.Link = json["url"].Texto();
            Response.Situacao = json["status"].Texto();
            if (!Response.Situacao.empty())
                DarPorConfirmado(Response);
        });
    }
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &pedido) const override
    {
        return {.ComMotivo = pedido.tpEvento == teCancelamento || pedido.tpEvento == teCancelamentoSubstituicao,
                .SemChave = X004,
                .RespostaSemDocumento = true,
                .nDFSe = "<nDFSe>" + NumeroDaChave(pedido.chNFSe) + "</nDFSe>",
                .Versao = "1.00",
                .SufixoIdEvento = ZerosAEsquerda(pedido.nPedRegEvento, 3),
                .ambGer = std::to_string(pedido.tpAmb),
                .nSeqEvento = "1"};
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCittaAPIPropria>(TNFSeX &);

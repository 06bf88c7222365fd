#include "nfse/providers/Bauhaus/Bauhaus.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/proprios/DadosNota.h"

namespace {

class TNFSeR_Bauhaus : public dadosnota::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    // The date of an RPS is that of its invoice, until this has one of its own.
    void LerRps(const TJsonValor &rps) override
    {
        TLeitor::LerRps(rps);
        if (!NFSe->DataEmissaoRps.Vazia() && (tpXML == txmlRPS || NFSe->DataEmissao.Vazia()))
            NFSe->DataEmissao = NFSe->DataEmissaoRps;
    }
};

} // namespace

class TNFSeProviderBauhaus
    : public TProviderCom<dadosnota::TProvedor, TNFSeW_Bauhaus, TNFSeR_Bauhaus, dadosnota::TCliente> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Autenticacao.RequerChaveAutorizacao = true;
        TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
        servicos.ConsultarRps = servicos.ConsultarNfse = servicos.CancelarNfse = servicos.SubstituirNfse = true;
    }

protected:
    // Both invoices exist already. Number and reason were checked as those of a cancellation.
    void PrepararSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroNFSeSubst.empty(), X135}}))
            Response.ArquivoEnvio = PedidoDeCancelamento(pedido, pedido.NumeroNFSeSubst);
    }

    void TratarRetornoSubstituiNFSe(TNFSeSubstituiNFSeResponse &Response) override
    {
        TratarRetornoCancelaNFSe(Response);
        if (Response.SucessoCanc)
            DarPorConfirmado(Response);
    }

    // The invoice as XML is saved beside its JSON. It is known by now, so a failure is only an alert.
    void LerAnexos(const TJsonValor &dados, const TNFSe &nota, TNFSeWebserviceResponse &Response) override
    {
        const std::string compactado = dados["XmlCompactado"].Texto();
        if (compactado.empty())
            return;
        try {
            const std::string texto = DeBytes(DescompactarGZip(DecodificarBase64(compactado)));
            const std::string xml = RetirarEspacosEntreTags(ConteudoDoElemento(texto, "ComplNfse", true, true));
            if (xml.empty()) {
                Response.Alertas.New(X203);
                return;
            }
            TXmlDocument().LoadFromXml(xml); // a damaged one raises
            const TValorProvisorio formato(ConfigGeral.FormatoArqNota, tfaXml);
            SalvarXmlNfseNome(IdDoArquivo(nota), xml);
        } catch (const std::exception &e) {
            Response.Alertas.New(X999, e.what());
        }
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBauhaus>(TNFSeX &);

#include "nfse/providers/Bauhaus/Bauhaus.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"

TOperacoesWS TNFSeXWebserviceBauhaus::Operacoes() const
{
    TOperacoesWS o;
    o.Linhas = {{tmGerar}, {tmConsultarNFSePorRps}, {tmConsultarNFSe}, {tmCancelarNFSe}, {tmSubstituirNFSe}};
    o.Reparos = {Aspec::RepararJson};
    return o;
}

namespace Bauhaus {

void TNFSeProviderDadosNota::Configuracao()
{
    TNFSeProviderJson::Configuracao();
    ConfigGeral.ModoEnvio = meUnitario;
    ConfigGeral.UseAuthorizationHeader = true;
    ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
}

void TNFSeProviderDadosNota::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (ConferirItens(Response)) // the description stands nowhere else
        TNFSeProviderJson::PrepararEmitir(Response);
}

void TNFSeProviderDadosNota::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerResposta(Response, [&](const TJsonValor &json) {
        Response.NumeroNota = json["DadosNfse"]["Numero"].Texto();
        RecusarSeTeste(Response, json["DadosNfse"]["Mensagem"].Texto());
    });
}

void TNFSeProviderDadosNota::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
        PrepararConsulta(Response, "?NumeroRps=", Response.NumeroRps);
}

void TNFSeProviderDadosNota::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    TratarRetornoConsulta(Response);
}

void TNFSeProviderDadosNota::PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    const std::string &numero = Response.InfConsultaNFSe.NumeroIniNFSe;
    if (Conferir(Response, {{numero.empty(), X108}}))
        PrepararConsulta(Response, "?NumeroNfse=", numero);
}

void TNFSeProviderDadosNota::TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    if (Response.InfConsultaNFSe.tpRetorno == trXml)
        TratarRetornoConsulta(Response);
}

void TNFSeProviderDadosNota::PrepararConsulta(TNFSeWebserviceResponse &Response, const std::string &chave,
                                              const std::string &numero)
{
    Method = "GET";
    Response.ArquivoEnvio = Path = chave + CodificarUrl(numero);
}

void TNFSeProviderDadosNota::TratarRetornoConsulta(TNFSeWebserviceResponse &Response)
{
    LerResposta(Response, [&](const TJsonValor &json) {
        const TJsonValor &dados = json["DadosNfse"];
        Response.NumeroNota = dados["NumeroNfse"].Texto();
        if (!NumeroInformado(Response.NumeroNota))
            return;
        const std::string rps = dados["Rps"]["Numero"].Texto();
        Response.SerieNota = dados["Rps"]["Serie"].Texto();
        Response.Data = dados["DataEmissao"].DataHora();
        Response.Link = RepararLink(dados["LinkNfse"].Texto());
        Response.Protocolo = dados["CodigoValidacao"].Texto();
        Response.Situacao = dados["SituacaoNfse"].Texto();
        Response.NumeroLote = rps;
        const bool cancelada = Response.Situacao == "2";
        Response.DescSituacao = cancelada ? "Cancelada" : "Normal";
        if (cancelada)
            Response.DataCanc = dados["Cancelamento"]["Data"].DataHora().SomenteData();

        // Without the series: one with letters went out as 0.
        const TNotaFiscal &nota = GuardarNfseRetornada(
            Response, {.Xml = Response.ArquivoRetorno, .NumeroNFSe = Response.NumeroNota, .NumeroRps = rps});
        LerAnexos(dados, nota.NFSe, Response);
    });
}

std::string TNFSeProviderDadosNota::PedidoDeCancelamento(const TInfCancelamento &pedido,
                                                         const std::string &substituta) const
{
    const std::int64_t inscricao = TextoParaInteiro(SoNumeros(Emitente().InscMun));
    TJsonValor json;
    json.Definir("Numero", TextoParaInteiro(pedido.NumeroNFSe));
    if (!substituta.empty())
        json.Definir("Substituta", TextoParaInteiro(substituta));
    json.Definir("Cancelamento", TJsonValor().Definir("Motivo", pedido.MotCancelamento));
    json.Definir("Prestador", TJsonValor().Definir("InscricaoMunicipal", inscricao));
    return TJsonValor().Definir("DadosNota", std::move(json)).Json();
}

void TNFSeProviderDadosNota::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.MotCancelamento.empty(), X110}}))
        Response.ArquivoEnvio = PedidoDeCancelamento(pedido);
}

void TNFSeProviderDadosNota::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerResposta(Response, [&](const TJsonValor &json) {
        Response.NumeroNota = json["DadosNfse"]["Numero"].Texto();
        Response.DataCanc = json["DadosNfse"]["DataCancelamento"].DataHora().SomenteData();
        Response.SucessoCanc = NumeroInformado(Response.NumeroNota) || !Response.DataCanc.Vazia();
    });
}

} // namespace Bauhaus

namespace {

class TNFSeR_Bauhaus : public Aspec::TNFSeR_Json {
public:
    using TNFSeR_Json::TNFSeR_Json;
    bool LerIni() override { return LerIniReduzido(TFormaIni::deBauhaus); }

protected:
    // The RPS carries the invoice's date of emission.
    void LerRps(const TJsonValor &rps) override
    {
        TNFSeR_Json::LerRps(rps);
        if (!NFSe->DataEmissaoRps.Vazia())
            NFSe->DataEmissao = NFSe->DataEmissaoRps;
    }
};

} // namespace

class TNFSeProviderBauhaus
    : public TProviderCom<Bauhaus::TNFSeProviderDadosNota, TNFSeW_Bauhaus, TNFSeR_Bauhaus, TNFSeXWebserviceBauhaus> {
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

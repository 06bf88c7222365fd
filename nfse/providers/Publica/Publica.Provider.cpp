#include "nfse/providers/Publica/Publica.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

constexpr TCodigo<TnfseNaturezaOperacao> Naturezas[] = {
    {no511, "511 - ISS devido para outro município (Simples Nacional)"}};

// The service numbers its invoices with the year and eleven figures. Anything else is no number: cut to this length, it
// could be that of another invoice.
std::string ComQuinzeDigitos(const std::string &texto)
{
    const std::string numero = Aparar(texto);
    const bool valido = !numero.empty() && numero.size() <= 15 && SoNumeros(numero) == numero;
    return valido ? ZerosAEsquerda(numero, 15) : "";
}

class TNFSeXWebservicePublica : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        *o.Linha(tmConsultarNFSe) = {tmConsultarNFSe, "ConsultarNfseFaixa", "ConsultarNfseFaixaResposta"};
        o.Linhas.push_back({tmGerar, "GerarNfse", "GerarNfseResposta"});
        o.Linha(tmConsultarNFSePorRps)->Resposta = "ConsultarNfseResposta";
        o.NameSpace = "http://service.nfse.integracao.ws.publica/";
        o.Corpo = "<ns2:{op}><XML>{msg:cdata}</XML></ns2:{op}>";
        o.Declaracoes = {"xmlns:ns2=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, LimparQuebrasDeLinha, ApagarDeclaracaoXml, RetirarEspacosEntreTags,
                     RetirarPrefixos};
        return o;
    }

    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        return metodo == tmCancelarNFSe ? GarantirXmlUTF8(msg) : msg;
    }
};

} // namespace

class TNFSeProviderPublica
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_Publica, TNFSeR_Publica, TNFSeXWebservicePublica> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ModoDireto = meUnitario;
        ConfigGeral.Identificador = "id";
        ConfigGeral.PrefixoIdCancelamento = "CANC";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.CancPreencherMotivo = true;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
        TConfigAssinar &a = ConfigAssinar;
        a.Rps = a.LoteRps = a.LoteGerarNFSe = a.CancelarNFSe = true;
        a.ConsultarSituacao = a.ConsultarLote = a.ConsultarNFSeRps = a.ConsultarNFSe = true;
        SetXmlNameSpace("http://www.publica.inf.br");
        ConfigMsgDados.ConsultarNFSe.DocElemento = "ConsultarNfseFaixaEnvio";
        ConfigMsgDados.GerarNFSe.InfElemento = "InfRps";
        ConfigMsgDados.GerarNFSe.DocElemento = "Rps";
        ConfigWebServices.AtribVerLote = "versao";
        Codigos.DescricoesDaNatureza = Naturezas;
    }

protected:
    // Every kind that is served becomes a range of numbers.
    void PrepararConsultaNFSe(TNFSeConsultaNFSeResponse &Response) override
    {
        TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        const TtpConsulta tipo = pedido.tpConsulta;
        const std::string primeiro = ComQuinzeDigitos(pedido.NumeroIniNFSe);
        const std::string ultimo =
            Aparar(pedido.NumeroFinNFSe).empty() ? primeiro : ComQuinzeDigitos(pedido.NumeroFinNFSe);
        if (!Conferir(Response, {{tipo != tcPorNumero && tipo != tcPorFaixa && tipo != tcPorPeriodo, X001},
                                 {!NumeroInformado(primeiro), X105},
                                 {ultimo.empty(), X106}}))
            return;
        pedido.NumeroIniNFSe = primeiro;
        pedido.NumeroFinNFSe = NumeroInformado(ultimo) ? ultimo : primeiro;
        Response.Metodo = tmConsultarNFSe;
        TNFSeParamsResponse Params = NovosParams(tmConsultarNFSe, Response, ConfigMsgDados.ConsultarNFSe);
        Params.Xml = GrupoXml("Faixa", Elemento("NumeroNfseInicial", pedido.NumeroIniNFSe) +
                                           Elemento("NumeroNfseFinal", pedido.NumeroFinNFSe));
        GerarMsgDadosConsultaNFSe(Response, Params);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        TInfCancelamento &pedido = Response.InfCancelamento;
        pedido.NumeroNFSe = ComQuinzeDigitos(pedido.NumeroNFSe);
        if (Conferir(Response, {{!NumeroInformado(pedido.NumeroNFSe), X108}, {pedido.DataEmissaoNFSe.Vazia(), X122}}))
            TProviderCom::PrepararCancelaNFSe(Response);
    }

    std::string AtributoIdCancelamento(const std::string &, const std::string &,
                                       const std::string &numero) const override
    {
        return TProviderCom::AtributoIdCancelamento({}, {}, numero);
    }

    void GerarMsgDadosCancelaNFSe(TNFSeCancelaNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        const std::string nota = Elemento("Numero", NumeroComAno(pedido)) + BlocoPrestador(tmCancelarNFSe, "") +
                                 Elemento("CodigoMunicipio", ConfigGeral.CodIBGE) +
                                 Elemento("CodigoVerificacao", pedido.CodVerificacao);
        const std::string inf = GrupoXml("IdentificacaoNfse", nota) +
                                Elemento("CodigoCancelamento", pedido.CodCancelamento) + Params.Motivo;
        Response.ArquivoEnvio =
            GrupoXml(Params.TagEnvio, GrupoXml("Pedido", GrupoXml("InfPedidoCancelamento", inf, Params.IdAttr)),
                     " " + Params.NameSpace);
    }

    // An invoice of the list is found by the number that the service knows.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        TProviderCom::TratarRetornoCancelaNFSe(Response);
        TInfCancelamento &pedido = Response.InfCancelamento;
        if (const std::string numero = NumeroComAno(pedido); FAOwner.NotasFiscais.FindByNFSe(numero))
            pedido.NumeroNFSe = numero;
    }

private:
    // A number that was given whole has its year already: with another one it would be that of another invoice.
    static std::string NumeroComAno(const TInfCancelamento &pedido)
    {
        const std::string &numero = pedido.NumeroNFSe;
        return numero.starts_with("0000") ? DataParaTexto(pedido.DataEmissaoNFSe, "yyyy") + numero.substr(4) : numero;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPublica>(TNFSeX &);

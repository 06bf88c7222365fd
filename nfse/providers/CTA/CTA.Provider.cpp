#include "nfse/providers/CTA/CTA.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/layouts/proprios/RegistrosDeNfse.h"

namespace {

constexpr TCodigo<TTipoTributacaoRPS> CodigosTipoTributacao[] = {
    {ttTribnoMun, "0"},       {ttTribforaMun, "1"},      {ttTribnoMunIsento, "2"},   {ttTribforaMunIsento, "2"},
    {ttTribnoMunImune, "2"},  {ttTribforaMunImune, "2"}, {ttTribnoMunSuspensa, "3"}, {ttTribforaMunSuspensa, "3"},
    {ttSimplesNacional, "4"}, {ttRetidonoMun, "5"}};

} // namespace

class TNFSeXWebserviceCTA200 : public TNFSeXWebserviceMulti2 {
public:
    using TNFSeXWebserviceMulti2::TNFSeXWebserviceMulti2;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Retorno = {"{resposta}"};
        o.Linhas = {{tmRecepcionar, "", "Informacoes"}, {tmCancelarNFSe, "", "GerarNfseResposta"}};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }

    std::string TratarXmlRetornado(const std::string &resposta) const override
    {
        const bool textoSimples = resposta.find("</") == std::string::npos;
        return TNFSeXWebserviceMulti2::TratarXmlRetornado(textoSimples ? ListaDeMensagem(resposta) : resposta);
    }
};

class TNFSeProviderCTA200 : public TProviderCom<TComRegistrosDeNfse<TNFSeProviderProprio>, TNFSeW_CTA200, TNFSeR_CTA200,
                                                TNFSeXWebserviceCTA200> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.DetalharServico = true;
        ConfigGeral.ConsultaLote = ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados.EnviarLoteAssincrono = true;
        ConfigGeral.ServicosDisponibilizados.CancelarNfse = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        Codigos.Usar(CodigosTipoTributacao);

        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "2.00";
        ConfigWebServices.AtribVerLote = "versao";
        SetXmlNameSpace("");
        ConfigMsgDados.CamposSecretos = {"ChaveSeguranca"};
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    // The total is that of the items written: with none, or more than fit, it would issue a lower invoice.
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        ConferirItensPorUnidade(Response);
        for (const TNotaFiscal &nota : FAOwner.NotasFiscais) {
            const std::size_t itens = nota.NFSe.Servico.ItemServico.Count(), maximo = TNFSeW_CTA200::MaximoDeItens;
            if (itens <= maximo)
                continue;
            const std::string &rps = nota.NFSe.IdentificacaoRps.Numero;
            const std::string texto = Formatar("o RPS %s tem %s itens de serviço; este provedor aceita até %s.",
                                               {rps, std::to_string(itens), std::to_string(maximo)});
            Response.Erros.New(X800, texto).NumeroRps = rps;
        }
        TNFSeProviderProprio::PrepararEmitir(Response);
    }

    std::string AtributoIdLote(const std::string &numero) const override { return AtributoId(numero); }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TNFSe &primeira = FAOwner.NotasFiscais.Items(0).NFSe;
        const std::string prestador =
            Elemento("InscricaoEstadual", primeira.Prestador.IdentificacaoPrestador.InscricaoEstadual) +
            Elemento("InscricaoMunicipal", Emitente().InscMun) +
            Elemento("OptanteSimplesNacional", SimNaoToStr(primeira.OptanteSimplesNacional)) +
            Elemento("IncentivoFiscalImunidade", SimNaoToStr(primeira.IncentivadorCultural));
        Response.ArquivoEnvio = GarantirXmlUTF8(
            GrupoXml("RpsNfse", Abertura(dgstSHA256, outHexa, prestador) + GrupoXml("ListaRps", Params.Xml),
                     Params.Versao + Params.IdAttr));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.MotCancelamento.empty(), X110}}))
            return;
        const std::string nota =
            Elemento("Numero", pedido.NumeroNFSe) + Elemento("Justificativa", pedido.MotCancelamento);
        Response.ArquivoEnvio = GrupoXml(
            "CancelaNfse", Abertura(dgstSHA1, outBinary) + GrupoXml("Nfse", GrupoXml("IdentificacaoNfse", nota)),
            " versao=\"" + ConfigWebServices.VersaoDados + "\"" + AtributoIdLote(pedido.NumeroNFSe));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            LerErros(raiz, Response);
            for (const TXmlNode nfse : Filhos(raiz, "Nfse"))
                LerNfse(nfse, Response);
            if (Response.Erros.Count() > 0)
                for (const TXmlNode rps : Filhos(raiz, "Rps"))
                    LerEstadoDoRps(rps, Response);
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            LerErros(raiz, Response);
            LerRegistros(raiz, Response);
            // The answer is the invoice; the situation 2 is that of a cancelled one.
            if (NumeroInformado(Response.NumeroNota) && (Response.Situacao.empty() || Response.Situacao == "2"))
                DarPorConfirmado(Response);
        });
    }

private:
    // What both messages begin with. The key is a digest of the issuer, its access key and the time that is sent.
    std::string Abertura(TSSLDgst digest, TSSLHashOutput forma, const std::string &restoDoPrestador = {}) const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        const std::string agora = DataParaTexto(TDataHora::Agora(), "yyyy-mm-ddThh:nn:ss");
        const std::string resumo =
            TDFeSSL::Resumo(ParaAnsi(emitente.CNPJ + emitente.WSChaveAcesso + agora), digest, forma);
        return Elemento("ChaveSeguranca", Segredo(CodificarBase64(resumo))) +
               Elemento("Producao", ConfigGeral.Ambiente == taProducao ? "2" : "1") +
               GrupoXml("Prestador",
                        Elemento("DataEmissao", agora) + Elemento("Cnpj", emitente.CNPJ) + restoDoPrestador);
    }

    // The messages stand in a list, in each refused RPS or in the root.
    void LerErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) const
    {
        registros::ProcessarMensagemErros(FilhoOuProprio(raiz, "a"), Response, "ListaMensagemRetorno",
                                          "MensagemRetorno");
        for (const TXmlNode grupo : FilhosOuProprio(raiz, "Rps"))
            for (const TXmlNode no : Filhos(grupo, Filho(grupo, "mensagem") ? "mensagem" : "ListadeErros"))
                if (const std::string texto = TextoDaMensagem(no); !texto.empty())
                    Response.Erros.New("", texto).NumeroRps = TextoDoFilho(grupo, "NumeroRPS");
    }

    void LerNfse(TXmlNode nfse, TNFSeEmiteResponse &Response)
    {
        if (!NumeroInformado(TextoDoFilho(nfse, "NumeroNFSe")))
            return;
        Response.Data = TextoParaData(TextoDoFilho(nfse, "DataEmissaoNFSe")).SomenteData();
        GuardarNfseRetornada(Response, {.Xml = nfse.OuterXml(),
                                        .NumeroNFSe = TextoDoFilho(nfse, "NumeroNFSe"),
                                        .NumeroRps = TextoDoFilho(Filho(nfse, "IdentificacaoRps"), "Numero"),
                                        .CodigoVerificacao = TextoDoFilho(nfse, "CodigoVerificacao"),
                                        .Link = RepararLink(TextoDoFilho(nfse, "LinkNFSe"))});
    }

    static void LerEstadoDoRps(TXmlNode rps, TNFSeEmiteResponse &Response)
    {
        TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
        resumo.NumeroRps = TextoDoFilho(rps, "NumeroRPS");
        resumo.DescSituacao = TextoDoFilho(rps, "EstadoDoRPS");
        if (Response.NumeroNota.empty()) { // else the response speaks of an issued one
            Response.NumeroRps = resumo.NumeroRps;
            Response.DescSituacao = resumo.DescSituacao;
        }
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCTA200>(TNFSeX &);

#include "nfse/providers/GeisWeb/GeisWeb.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

#include <algorithm>

namespace {

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retSimplesNacional, "1", "1 - Simples Nacional"},
    {retMicroempresarioIndividual, "2", "2 - Microempresário Individual (MEI)"},
    {retImune, "4", "4 - Imune"},
    {retOutros, "6", "6 - Outros/Sem Vinculo"},
};

class TNFSeXWebserviceGeisWeb : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmRecepcionarSincrono, "EnviaLoteRps", "EnviaLoteRpsResposta", "EnviaLoteRps"},
                    {tmConsultarLote, "ConsultaLoteRps", "ConsultaLoteRpsResposta", "ConsultaLoteRpsRequest"},
                    {tmConsultarNFSe, "ConsultaNfse", "ConsultaNfseResposta", "ConsultaNfseRequest"},
                    {tmConsultarLinkNFSe, "GeraPDFNFSe", "GeraPDFNFSeResposta", "GeraPDFNFSeRequest"},
                    {tmCancelarNFSe, "CancelaNfse", "CancelaNfseResposta", "CancelaNfse"}};
        o.NameSpace = MontarNameSpace();
        o.Corpo = "<geis:{op2} xmlns:geis=\"{ns}\"><{op}>{msg:texto}</{op}></geis:{op2}>";
        o.Acao = "{ns}#{op}";
        o.Declaracoes = DeclaracoesXsiXsd();
        o.Declaracoes.insert(o.Declaracoes.begin(),
                             "soapenv:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"");
        o.Retorno = {"{resposta}", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha, EscaparEComercial};
        return o;
    }

private:
    // Each city has a service of its own; all of them test in one.
    std::string MontarNameSpace() const
    {
        const TConfigGeral &geral = Provedor().ConfigGeral;
        const bool producao = FPDFeOwner.Configuracoes.WebServices.Ambiente == taProducao;
        const std::string cidade = producao ? geral.Params.ValorParametro("AliasCidade") : "modelo";
        return Formatar("urn:https://www.geisweb.net.br/%s%s%s/webservice/GeisWebServiceImpl.php",
                        {producao ? "producao/" : "homologacao/", geral.Versao == ve101 ? "reforma/" : "", cidade});
    }
};

// Every element of the filter is there, the unused ones empty.
std::string Filtro(const std::string &numero, TDataHora de, TDataHora ate, const std::string &primeiro,
                   const std::string &ultimo)
{
    const auto campo = [](const std::string &nome, const std::string &valor) {
        return valor.empty() ? "<" + nome + "/>" : Elemento(nome, valor);
    };
    return campo("NumeroNfse", numero) + campo("DtInicial", DataParaTexto(de, "yyyy-mm-dd")) +
           campo("DtFinal", DataParaTexto(ate, "yyyy-mm-dd")) + campo("NumeroInicial", primeiro) +
           campo("NumeroFinal", ultimo);
}

// By one number, by a range or by a period; a mixture of them filters nothing.
std::string FiltroDaConsulta(const TInfConsultaNFSe &pedido)
{
    const std::string primeiro = SoNumeros(pedido.NumeroIniNFSe), ultimo = SoNumeros(pedido.NumeroFinNFSe);
    const bool faixa = !ultimo.empty() && ultimo != primeiro;
    if (!primeiro.empty() && pedido.DataInicial.Vazia() && pedido.DataFinal.Vazia())
        return faixa ? Filtro("", {}, {}, primeiro, ultimo) : Filtro(primeiro, {}, {}, "", "");
    if (primeiro.empty() && ultimo.empty() && !pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia())
        return Filtro("", pedido.DataInicial, pedido.DataFinal, "", "");
    return {};
}

std::string Lancamento(TXmlNode nfse) { return TextoDoFilho(Filho(nfse, "Servico"), "TipoLancamento"); }
bool Cancelada(TXmlNode nfse) { return IgualSemCaixa(Lancamento(nfse), TipoLancamentoToStr(tlCancelado)); }

} // namespace

class TNFSeProviderGeisWeb
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_GeisWeb, TNFSeR_GeisWeb, TNFSeXWebserviceGeisWeb> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.ModoEnvio = meLoteSincrono;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteSincrono = s.ConsultarLote = s.ConsultarNfse = s.ConsultarLinkNfse = s.CancelarNfse = true;
        ConfigAssinar.Rps = true;
        Codigos.Usar(CodigosRegime);

        const std::string lote = ConfigGeral.Versao == ve101 ? "envio_lote_rps_reforma.xsd" : "envio_lote_rps.xsd";
        SetXmlNameSpace("http://www.geisweb.com.br/xsd/" + lote);
        ConfigMsgDados.UsarNumLoteConsLote = true;
        ConfigMsgDados.XmlRps.DocElemento = ConfigMsgDados.XmlRps.InfElemento = "Rps";
        ConfigMsgDados.ListaDeMensagens.clear(); // they stand in the root
        ConfigMsgDados.MensagemDaLista = "Msg";
        ConfigMsgDados.TagsMensagem.Codigo = {"Erro"};
        ConfigMsgDados.TagsMensagem.Mensagem = {"Status"};

        SetSchema("***");
        ConfigSchemas.RecepcionarSincrono = lote;
        ConfigSchemas.ConsultarLote = "consulta_lote_rps.xsd";
        ConfigSchemas.ConsultarNFSe = "consulta_nfse.xsd";
        ConfigSchemas.CancelarNFSe = "cancela_nfse.xsd";
        ConfigSchemas.ConsultarLinkNFSe = "baixa_nfse_pdf.xsd";
    }

protected:
    // ------------------------------------------------------------ requests

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio =
            GrupoXml("EnviaLoteRps",
                     Elemento("CnpjCpf", CnpjDoEmitente()) + Elemento("NumeroLote", Response.NumeroLote) + Params.Xml,
                     Params.NameSpace);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroLote.empty(), X111}}))
            Response.ArquivoEnvio = Pedido("ConsultaLoteRps", "Consulta", Elemento("NumeroLote", Response.NumeroLote));
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        if (Conferir(Response, {{pedido.NumeroIniNFSe.empty(), X108}}))
            Response.ArquivoEnvio =
                Pedido("ConsultaNfse", "Consulta",
                       FiltroDaConsulta(pedido) + Elemento("Pagina", std::to_string(pedido.Pagina)));
    }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        const std::string &cnpj = Emitente().CNPJ;
        if (!Conferir(Response,
                      {{cnpj.empty(), X130}, {pedido.NumeroNFSe.empty(), X108}, {pedido.CnpjCpfToma.empty(), X127}}))
            return;
        const std::string nota = Elemento("NumeroNfse", pedido.NumeroNFSe) + Elemento("Tomador", pedido.CnpjCpfToma);
        Response.ArquivoEnvio = GrupoXml("GeraPDFNFSe", Elemento("CnpjCpf", cnpj) + GrupoXml("Baixa", nota));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const std::string &numero = Response.InfCancelamento.NumeroNFSe;
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Pedido("CancelaNfse", "Cancela", Elemento("NumeroNfse", numero));
    }

    // In production every request names the city's own service.
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        if (FAOwner.Configuracoes.WebServices.Ambiente == taProducao && InfoAmbiente().NameSpace.empty())
            ParametroObrigatorio(Response, "AliasCidade");
        TNFSeProviderProprio::ValidarSchema(Response, metodo);
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode nfse : Filhos(raiz, "Nfse")) {
                Response.Data = TextoParaData(TextoDoFilho(nfse, "DataLancamento"), "dd/mm/yyyy");
                GuardarSeEmitida(nfse, Response);
            }
            ExigirNota(Response, X203);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { GuardarNotas(Filhos(raiz, "Rps"), Response, X208); });
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { GuardarNotas(Filhos(raiz, "Nfse"), Response, X203); });
    }

    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.NumeroNota = TextoDoFilho(raiz, "NumeroNfse");
            Response.Link = TextoDoFilho(raiz, "Link");
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.NumeroLote = TextoDoFilho(raiz, "NumeroLote");
            const std::vector<TXmlNode> notas = Filhos(raiz, "Nfse");
            GuardarNotas(notas, Response, X203);
            // The service confirms by returning the invoice, unless that still has the kind of entry of a valid one.
            for (const TXmlNode nfse : notas) {
                if (!TNotasFiscais::MesmoNumero(geisweb::NumeroDaNota(nfse), Response.InfCancelamento.NumeroNFSe))
                    continue;
                if (Cancelada(nfse)) { // with a remark perhaps
                    for (const TNFSeEventoCollectionItem &observacao : Response.Erros)
                        Response.Alertas.New() = observacao;
                    Response.Erros.Clear();
                }
                Response.SucessoCanc = Response.Erros.Count() == 0 && (Cancelada(nfse) || Lancamento(nfse).empty());
            }
        });
    }

private:
    std::string Pedido(const std::string &raiz, const std::string &grupo, const std::string &campos) const
    {
        return GrupoXml(raiz, Elemento("CnpjCpf", CnpjDoEmitente()) +
                                  GrupoXml(grupo, Elemento("CnpjCpfPrestador", CnpjDoEmitente()) + campos));
    }

    // Not an element without the number of an invoice, such as the RPS of a batch that was not converted.
    void GuardarSeEmitida(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        TNfseRetornada nfse{no.OuterXml(), geisweb::NumeroDaNota(no),
                            TextoDoFilho(Filho(no, "IdentificacaoNfse"), "NumeroRps")};
        if (!NumeroInformado(nfse.NumeroNFSe))
            return;
        if (nfse.NumeroRps.empty())
            nfse.NumeroRps = TextoDoFilho(Filho(no, "IdentificacaoRps"), "NumeroRps");
        GuardarNfseRetornada(Response, nfse);
    }

    void GuardarNotas(const std::vector<TXmlNode> &notas, TNFSeWebserviceResponse &Response, const TErroDoMotor &falta)
    {
        for (const TXmlNode no : notas)
            GuardarSeEmitida(no, Response);
        ExigirNota(Response, falta);
    }

    // A date or the number of the batch alone confirms nothing here.
    static void ExigirNota(TNFSeWebserviceResponse &Response, const TErroDoMotor &falta)
    {
        if (Response.Leitura.NotasRecebidas == 0 && Response.Erros.Count() == 0)
            Response.Erros.New(falta);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderGeisWeb>(TNFSeX &);

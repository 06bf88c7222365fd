#include "nfse/providers/SmarAPD/SmarAPD.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

const std::string NsServico = "http://webservices.sil.com/";

// What an answer says beside its invoices, whose descriptions may speak of anything.
std::string TextoSemNotas(TXmlNode no)
{
    if (no.LocalName() == "NOTA_FISCAL")
        return {};
    if (no.NodeList().Count() == 0)
        return no.Content();
    std::string texto;
    for (const TXmlNode filho : no.NodeList())
        texto += TextoSemNotas(filho);
    return texto;
}

TXmlNode Recibo(TXmlNode retorno) { return Filho(Filho(retorno, "nfd"), "recibo"); }

class TNFSeXWebserviceSmarAPD : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const auto corpo = [](const std::string &conteudo) {
            return GrupoXml("sil:{op}", conteudo, " xmlns:sil=\"" + NsServico + "\"");
        };
        const std::string credenciais = MontarCredenciais();
        const std::string inscricao = Elemento("inscricaoMunicipal", FPDFeOwner.Configuracoes.Geral.Emitente.InscMun);
        TOperacoesWS o;
        o.Corpo = corpo(credenciais + "<nfd>{msg:texto}</nfd>");
        o.Reparos = {ConverterEntidadesXml, RetirarCDATA, RetirarDeclaracoesXml, LimparQuebrasDeLinha,
                     RetirarEspacosEntreTags};
        o.Linhas = {
            {tmRecepcionar, "nfdEntrada"},
            {tmConsultarLote, "nfdSaida"},
            {tmConsultarLinkNFSe, "urlNfd"},
            {tmCancelarNFSe, "nfdEntradaCancelar"},
        };
        o.Linha(tmConsultarLote)->Corpo = corpo(credenciais + inscricao + "<recibo>{msg:texto}</recibo>");
        o.Linha(tmConsultarLinkNFSe)->Corpo = corpo("{msg}");
        return o;
    }

private:
    std::string MontarCredenciais() const
    {
        std::string senha = ParaAnsi(FPDFeOwner.Configuracoes.Geral.Emitente.WSSenha);
        for (char &c : senha)
            if (c >= 'a' && c <= 'z') // accented letters keep their case
                c = static_cast<char>(c - 'a' + 'A');
        return "<cpfUsuario>{usuario}</cpfUsuario>" +
               Elemento("hashSenha", Provedor().Segredo(TDFeSSL::Resumo(senha, dgstSHA1, outBase64)));
    }
};

} // namespace

class TNFSeProviderSmarAPD
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_SmarAPD, TNFSeR_SmarAPD, TNFSeXWebserviceSmarAPD> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador = "id";
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.DetalharServico = ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarLote = s.ConsultarLinkNfse = s.CancelarNfse = true;

        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        ConfigAssinar.IncluirURI = false;
        SetXmlNameSpace(NsServico);
        ConfigMsgDados.LoteRps = {NsServico, "nfd", "tbnfd"};
        ConfigMsgDados.CancelarNFSe = {"", "nfdEntradaCancelar", "nfd"};

        SetSchema("***");
        ConfigSchemas.Recepcionar = "WSEntradaNfd.xsd";
        ConfigSchemas.ConsultarLote = "WSSaidaNfd.xsd";
        ConfigSchemas.CancelarNFSe = "WSEntradaCancelar.xsd";
        ConfigSchemas.ConsultarLinkNFSe = "WSUtil.xsd";
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (ConferirItensPorUnidade(Response))
            TProviderCom::PrepararEmitir(Response);
    }
    std::string AjustarRpsParaLote(const std::string &rps) override { return Reembrulhar(rps, "nfd"); }
    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        Response.ArquivoEnvio = GrupoXml("tbnfd", Params.Xml);
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.Protocolo.empty(), X101}}))
            Response.ArquivoEnvio = GrupoXml("recibo", Elemento("codrecibo", Response.Protocolo));
    }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.SerieNFSe.empty(), X112}}))
            Response.ArquivoEnvio = Elemento("codigoMunicipio", ConfigGeral.CodIBGE) +
                                    Elemento("numeroNfd", pedido.NumeroNFSe) + Elemento("serieNfd", pedido.SerieNFSe) +
                                    Elemento("inscricaoMunicipal", Inscricao());
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}, {pedido.MotCancelamento.empty(), X110}}))
            Response.ArquivoEnvio = GrupoXml(
                "nfd", Elemento("inscricaomunicipalemissor", Inscricao()) + Elemento("numeronf", pedido.NumeroNFSe) +
                           Elemento("motivocancelamento", pedido.MotCancelamento) +
                           ElementoData("datacancelamento", TDataHora::Hoje(), "dd/mm/yyyy"));
    }

    // ------------------------------------------------------------ answers

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "return");
            Response.Protocolo = TextoDoFilho(Recibo(retorno), "codrecibo");
            Response.Data = LerConteudoTipado(Filho(Recibo(retorno), "datahora"), tcDatVcto);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "return");
            const bool semErros = Response.Erros.Count() == 0;
            for (const TXmlNode tabela : Filhos(retorno, "tbnfd")) {
                const std::vector<TXmlNode> varias = Filhos(tabela, "nfdok");
                for (const TXmlNode documento : varias.size() > 1 ? varias : std::vector{tabela})
                    if (const TXmlNode nota = smarapd::NotaFiscal(documento);
                        NumeroInformado(TextoDoFilho(nota, "NumeroNota"))) {
                        GuardarNfseRetornada(Response, {documento.OuterXml(), TextoDoFilho(nota, "NumeroNota"),
                                                        TextoDoFilho(nota, "NumeroRps")});
                    } else if (semErros) { // an RPS that was not issued
                        Response.Erros.New(X203.Codigo, X203.Descricao, TextoDaMensagem(documento));
                    }
            }
        });
    }

    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "return");
            Response.Link = TextoDoFilho(Filho(retorno, "util"), "urlAutenticidade");
            constexpr std::string_view Marca = "&CHAVE=";
            const std::size_t chave = Maiusculas(Response.Link).find(Marca);
            Response.Protocolo =
                chave == std::string::npos ? "" : Trecho(Response.Link.substr(chave + Marca.size()), 1, 12);
        });
    }

    // The answer has no status: a receipt confirms, or its own words. Other words are shown to the operator.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode retorno = Filho(raiz, "return");
            const std::string texto = TextoDaMensagem(retorno);
            if (DizQueCancelou(texto) || TextoParaInteiro(TextoDoFilho(Recibo(retorno), "codrecibo")) > 0)
                DarPorConfirmado(Response);
            else if (Response.Erros.Count() == 0)
                Response.Erros.New(X204.Codigo, X204.Descricao, texto);
        });
    }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        for (const TXmlNode no : Filhos(raiz, "return")) {
            const std::string texto = Filho(no, "tbnfd") ? Aparar(TextoSemNotas(no)) : TextoDaMensagem(no);
            const std::string interno = TextoDaMensagem(Filho(no, "return"));
            const std::string codigo = TextoDoFilho(no, "Codigo"), descricao = TextoDaMensagem(Filho(no, "Descricao"));
            if (texto.find("Erro:") != std::string::npos)
                Response.Erros.New("", interno.empty() ? texto : interno);
            else if (!codigo.empty() && !descricao.empty())
                Response.Erros.New(codigo, descricao);
        }
    }

private:
    std::string Inscricao() const { return SoNumeros(Emitente().InscMun); }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSmarAPD>(TNFSeX &);

#include "nfse/providers/EL/EL.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

constexpr char NSDOC[] = "http://www.el.com.br/nfse/xsd/el-nfse.xsd";
constexpr char NSWS[] = "http://des36.el.com.br:8080/el-issonline/";

const std::string Cancelada = "<Status>2</Status>";

constexpr TCodigo<TnfseSituacaoTributaria> CodigosRetencao[] = {{stNormal, "1", "Não Retido"},
                                                                {stRetencao, "2", "Retido"}};
constexpr TCodigo<TSituacaoLoteRps> CodigosSituacao[] = {
    {sLoteNaoProcessado, "1"}, {sLoteProcessadoErro, "2"}, {sLoteProcessadoAviso, "3"}, {sLoteProcessadoSucesso, "4"}};

// "code - text - correction"; a part in double quotes is not split.
std::vector<std::string> PartesDaMensagem(std::string_view texto)
{
    constexpr std::string_view Separador = " - ";
    std::vector<std::string> partes;
    for (;;) {
        const std::size_t aspas = texto.starts_with('"') ? texto.find('"', 1) : texto.npos;
        const std::size_t fim = texto.find(Separador, aspas == texto.npos ? 0 : aspas);
        partes.emplace_back(texto.substr(0, fim));
        if (fim == texto.npos)
            return partes;
        texto.remove_prefix(fim + Separador.size());
    }
}

// The service returns only the numbers of an invoice: the rest is what was sent.
std::string GerarXmlNota(const std::string &xmlRps, const TNFSeWebserviceResponse &nota)
{
    TXmlDocument documento;
    documento.LoadFromXml(xmlRps);
    const TXmlNode rps = documento.Root();
    const auto copiar = [](TXmlNode de, std::initializer_list<std::string_view> nomes) {
        std::string xml;
        for (const std::string_view nome : nomes)
            xml += Filho(de, nome).OuterXml();
        return xml;
    };
    const std::string identificacao = Elemento("Numero", nota.NumeroNota) + Elemento("NumeroRps", nota.NumeroRps) +
                                      "<Serie>NFS-e</Serie>" + copiar(Filho(rps, "IdentificacaoRps"), {"Tipo"});
    const std::string nfse = Elemento("Id", nota.idNota) + copiar(rps, {"LocalPrestacao", "IssRetido", "DataEmissao"}) +
                             GrupoXml("IdentificacaoNfse", identificacao) +
                             copiar(rps, {"DadosPrestador", "DadosTomador", "Servicos", "Valores", "Observacao"}) +
                             (DizQueCancelou(nota.Situacao) ? Cancelada : copiar(rps, {"Status"}));
    return GrupoXml("notasFiscais", GrupoXml("Nfse", nfse), Formatar(" xmlns=\"%s\"", {NSDOC}));
}

class TNFSeXWebserviceEL : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Linhas = {{tmAbrirSessao},   {tmRecepcionar},         {tmFecharSessao},  {tmConsultarSituacao},
                    {tmConsultarLote}, {tmConsultarNFSePorRps}, {tmConsultarNFSe}, {tmCancelarNFSe}};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml};
        return o;
    }
};

} // namespace

class TNFSeProviderEL : public TProviderCom<TNFSeProviderProprio, TNFSeW_EL, TNFSeR_EL, TNFSeXWebserviceEL> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.NumMaxRpsEnviar = 5;
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.DetalharServico = ConfigGeral.Autenticacao.RequerLogin = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarSituacao = s.ConsultarLote = true;
        s.ConsultarRps = s.ConsultarNfse = s.CancelarNfse = true;

        Codigos.Usar(CodigosRetencao);
        Codigos.Usar(RegimesComNenhum);
        Codigos.Usar(CodigosSituacao);
        SetXmlNameSpace(NSDOC);
        SetSchema("el-nfse.xsd");
        ConfigSchemas.Validar = false;
    }

    // A batch is sent between a login and a logout.
    void Emite() override
    {
        const TNFSeX::TOperacaoEmCurso emCurso(FAOwner);
        TNFSeEmiteResponse &Response = FAOwner.WebService.Emite;
        AbrirSessao(Response);
        if (FPHash.empty())
            return;
        TProviderCom::Emite();
        FecharSessao(Response);
    }

protected:
    // ------------------------------------------------------------ requests

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &Params) override
    {
        if (!ConferirItens(Response)) // description, service code and rate stand only in them
            return;
        std::string atributos = Formatar(" xmlns=\"%s\"", {NSDOC});
        for (const std::string &declaracao : DeclaracoesXsiXsd())
            atributos += " " + declaracao;
        atributos += Formatar(" xsi:schemaLocation=\"%s el-nfse.xsd \"", {NSDOC});
        const std::string &numero = Response.NumeroLote;
        const std::string prestador = Elemento("CpfCnpj", CnpjDoEmitente()) +
                                      Elemento("IndicacaoCpfCnpj", CnpjDoEmitente().size() == 14 ? "2" : "1") +
                                      Elemento("InscricaoMunicipal", SoNumeros(Emitente().InscMun));
        const std::string lote = GrupoXml(
            "LoteRps",
            Elemento("Id", numero.size() < 13 ? ZerosAEsquerda(numero, 13) : numero) + Elemento("NumeroLote", numero) +
                Elemento("QuantidadeRps", std::to_string(FAOwner.NotasFiscais.Count())) +
                GrupoXml("IdentificacaoPrestador", prestador) + GrupoXml("ListaRps", Params.Xml),
            atributos);
        Response.ArquivoEnvio = Mensagem("EnviarLoteRpsEnvio", Prestador() + Elemento("hashIdentificador", FPHash) +
                                                                   GrupoXml("arquivo", EnvolverEmCDATA(lote)));
    }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        PrepararPorProtocolo(Response, "ConsultarSituacaoLoteRpsEnvio");
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        PrepararPorProtocolo(Response, "ConsultarLoteRpsEnvio");
    }

    void PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        if (Conferir(Response, {{Response.NumeroRps.empty(), X102}}))
            Response.ArquivoEnvio =
                Mensagem("ConsultarNfseRpsEnvio", Elemento("identificacaoRps", Response.NumeroRps) + Prestador());
    }

    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        PrepararPorNumero(Response, "ConsultarNfseEnvio", Response.InfConsultaNFSe.NumeroIniNFSe);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        PrepararPorNumero(Response, "CancelarNfseEnvio", Response.InfCancelamento.NumeroNFSe);
    }

    // ------------------------------------------------------------ answers

    TXmlNode RaizDaResposta(TXmlNode raiz) const override { return FilhoOuProprio(raiz, "return"); }

    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        for (const TXmlNode grupo : Filhos(raiz, "mensagens"))
            for (const TXmlNode no : FilhosOuProprio(grupo, "mensagens")) {
                const std::string texto = TextoDaMensagem(no);
                const std::vector<std::string> partes = PartesDaMensagem(texto);
                if (partes.size() > 1)
                    Response.Erros.New(partes[0], partes[1], partes.size() == 3 ? partes[2] : "");
                else if (!texto.empty())
                    Response.Erros.New("", texto);
            }
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode retorno) {
            Response.Data = LerConteudoTipado(Filho(retorno, "dataRecebimento"), tcDatHor);
            Response.NumeroLote = TextoDoFilho(retorno, "numeroLote");
            Response.Protocolo = TextoDoFilho(retorno, "numeroProtocolo");
        });
    }

    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode retorno) {
            Response.NumeroLote = TextoDoFilho(retorno, "numeroLote");
            Response.Situacao = TextoDoFilho(retorno, "situacaoLoteRps");
            Response.DescSituacao = DescricaoDaSituacao(Response.Situacao);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerNotas(Response);
        DarPorAceito(Response);
    }
    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override { LerNotas(Response); }
    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override { LerNotas(Response); }

    // The service confirms by returning the invoice.
    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode retorno) {
            LerNumeros(FilhosOuProprio(retorno, "nfeRpsNotaFiscal").front(), Response);
            if (DizRecusa(Response.Situacao))
                DarPorRecusado(Response, Response.Situacao);
            else if (NumeroInformado(Response.NumeroNota) || NumeroInformado(Response.idNota))
                DarPorConfirmado(Response);
        });
    }

private:
    std::string Prestador() const { return Elemento("identificacaoPrestador", CnpjDoEmitente()); }

    std::string Mensagem(const std::string &nome, const std::string &conteudo) const
    {
        return GrupoXml("el:" + nome, conteudo, " xmlns:el=\"" + NameSpaceDaCidade(NSWS) + "\"");
    }

    void PrepararPorProtocolo(TNFSeWebserviceResponse &Response, const std::string &nome)
    {
        if (Conferir(Response, {{Response.Protocolo.empty(), X101}}))
            Response.ArquivoEnvio = Mensagem(nome, Prestador() + Elemento("numeroProtocolo", Response.Protocolo));
    }

    void PrepararPorNumero(TNFSeWebserviceResponse &Response, const std::string &nome, const std::string &numero)
    {
        if (Conferir(Response, {{numero.empty(), X108}}))
            Response.ArquivoEnvio = Mensagem(nome, Prestador() + Elemento("numeroNfse", numero));
    }

    void AbrirSessao(TNFSeEmiteResponse &Response)
    {
        FPHash.clear();
        const TEmitenteConfNFSe &emitente = Emitente();
        if (!Conferir(
                Response,
                {{Response.NumeroLote.empty(), X111}, {emitente.CNPJ.empty(), X130}, {emitente.WSSenha.empty(), X120}}))
            return;
        const std::string mensagem =
            Mensagem("autenticarContribuinte", Prestador() + Elemento("senha", emitente.WSSenha));
        const std::string retorno = PedirNaSessao(tmAbrirSessao, mensagem, Response.Erros);
        const bool recusa = retorno.find(' ') != std::string::npos || DizRecusa(retorno);
        if (!retorno.empty() && !recusa)
            FPHash = Segredo(retorno);
        else if (Response.Erros.Count() == 0)
            Response.Erros.New(X215.Codigo, X215.Descricao, retorno);
    }

    // The batch has been answered: a failure here must not make it be sent again.
    void FecharSessao(TNFSeEmiteResponse &Response)
    {
        PedirNaSessao(tmFecharSessao, Mensagem("finalizarSessao", Elemento("hashIdentificador", FPHash)),
                      Response.Alertas);
        FPHash.clear();
    }

    // Login or logout; gives the text of "return".
    std::string PedirNaSessao(TMetodo metodo, const std::string &mensagem, TNFSeEventoCollection &falhas)
    {
        FAOwner.SetStatus(metodo == tmAbrirSessao ? stNFSeAbrirSessao : stNFSeFecharSessao);
        TNFSeWebserviceResponse sessao;
        std::string retorno;
        try {
            sessao.ArquivoRetorno = Transmitir(sessao, metodo, mensagem, FAOwner.WebService.Emite.NumeroLote);
            FAOwner.SetStatus(stNFSeAguardaProcesso);
            LerRetornoXml(sessao, [&](TXmlNode raiz) { retorno = TextoDoFilho(raiz, "return"); });
        } catch (const std::exception &e) {
            sessao.Erros.New(X999, e.what());
        }
        for (const TNFSeEventoCollectionItem &erro : sessao.Erros)
            falhas.New() = erro;
        FAOwner.SetStatus(stNFSeIdle);
        return retorno;
    }

    static void LerNumeros(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        Response.Data = LerConteudoTipado(Filho(no, "dataProcessamento"), tcDatHor);
        Response.idNota = Response.CodigoVerificacao = TextoDoFilho(no, "idNota");
        Response.idRps = TextoDoFilho(no, "idRps");
        Response.NumeroNota = TextoDoFilho(no, "numero");
        Response.Situacao = TextoDoFilho(no, "situacao");
    }

    void LerNotas(TNFSeWebserviceResponse &Response)
    {
        const std::string rpsPedido = Response.NumeroRps;
        LerResposta(Response, [&](TXmlNode retorno) {
            for (const TXmlNode grupo : FilhosOuProprio(retorno, "notasFiscais"))
                for (const TXmlNode no : FilhosOuProprio(grupo, "nfeRpsNotaFiscal")) {
                    LerNumeros(no, Response);
                    Response.NumeroRps = Filho(no, "rpsNumero") ? TextoDoFilho(no, "rpsNumero") : rpsPedido;
                    if (!NumeroInformado(Response.NumeroNota))
                        continue;
                    NovoResumo(Response);
                    GuardarNfseMontada(Response, {"", Response.NumeroNota, Response.NumeroRps},
                                       [&](const TNotaFiscal &nota) { return GerarXmlNota(nota.XmlRps, Response); });
                    MarcarCancelada(Response);
                }
        });
        if (Response.Resumos.Count() == 0 && Response.Erros.Count() == 0)
            Response.Erros.New(X203);
    }

    // An invoice that was issued before does not know it yet.
    void MarcarCancelada(TNFSeWebserviceResponse &Response)
    {
        TNfseRetornada nfse{"", Response.NumeroNota, Response.NumeroRps};
        const TNotaFiscal *nota = DizQueCancelou(Response.Situacao) ? NotaDaResposta(Response, nfse) : nullptr;
        if (!nota || !nota->TemXmlNfse() || nota->NFSe.SituacaoNfse == snCancelado)
            return;
        nfse.Xml = InserirNoElemento(RemoverElemento(nota->XmlNfse(), "Status"), "Nfse", Cancelada, true);
        GuardarNfseRetornada(Response, nfse);
    }

    std::string FPHash; // of the open session
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderEL>(TNFSeX &);

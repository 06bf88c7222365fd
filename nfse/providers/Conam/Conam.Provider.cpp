#include "nfse/providers/Conam/Conam.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

#include <algorithm>

namespace {

constexpr TCodigo<TSituacaoLoteRps> CodigosSituacaoLote[] = {
    {sLoteNaoProcessado, "1", "Aguardando Processamento"},
    {sLoteEmProcessamento, "2", "Em Processamento"},
    {sLoteProcessadoErro, "3", "Lote Processado com Erro"},
    {sLoteProcessadoAviso, "4", "Lote Processado com Aviso"},
    {sLoteProcessadoSucesso, "5", "Lote Processado com Sucesso"},
};

const std::string VersaoDoLayout = "<Versao>4.00</Versao>";

std::string Data(std::string_view nome, TDataHora data) { return ElementoData(nome, data, "dd/mm/yyyy"); }
std::string Valor(std::string_view nome, double valor) { return Elemento(nome, DecimalParaTexto(valor, "0.00", ",")); }
std::string Numero(std::string_view nome, std::int64_t numero) { return Elemento(nome, std::to_string(numero)); }

bool DizQueDeuCerto(std::string_view id) { return IgualSemCaixa(id, "OK") || IgualSemCaixa(id, "EXITO"); }
bool DizQueAceitou(std::string_view id) { return IgualSemCaixa(id, "Arquivo Aceito"); }

// The words may stand in either element.
bool ConfirmaCancelamento(TXmlNode mensagem)
{
    const std::string id = TextoDoFilho(mensagem, "Id");
    return DizQueDeuCerto(id) || DizQueAceitou(id) || DizQueCancelou(id) ||
           DizQueCancelou(TextoDoFilho(mensagem, "Description"));
}

std::string RegimeDeTributacao(const TNFSe &nota)
{
    const TValores &v = nota.Servico.Valores;
    if (nota.OptanteSimplesNacional == snSim)
        return Numero("TipoTrib", 4) + Data("DtAdeSN", nota.DataOptanteSimplesNacional) +
               Valor("AlqIssSN_IP", v.Aliquota) +
               Elemento("RegApTribSN", RegimeApuracaoSNToStr(nota.RegimeApuracaoSN)) +
               Elemento("TribTpSusp", tpSuspToStr(v.tribMun.tpSusp)) + Elemento("TribProcSusp", v.tribMun.nProcesso);
    switch (nota.Servico.ExigibilidadeISS) {
    case exiExigivel:
        return Numero("TipoTrib", 1);
    case exiNaoIncidencia:
    case exiIsencao:
    case exiImunidade:
        return Numero("TipoTrib", 2);
    case exiSuspensaDecisaoJudicial:
    case exiSuspensaProcessoAdministrativo:
        return Numero("TipoTrib", 3);
    case exiExportacao:
        return Numero("TipoTrib", 5);
    default:
        return {};
    }
}

// Of invoices whose records are written. Each amount counts as it stands there, in cents.
std::string Totais(TNotasFiscais &notas)
{
    const auto soma = [&](double TValores::*campo) {
        double total = 0;
        for (const TNotaFiscal &nota : notas)
            total += Arredondar(nota.NFSe.Servico.Valores.*campo);
        return total;
    };
    const auto quantos = [&](int TNFSe::*campo) {
        int total = 0;
        for (const TNotaFiscal &nota : notas)
            total += nota.NFSe.*campo;
        return total;
    };
    double tributos = 0;
    for (const conam::TTributo &tributo : conam::Tributos)
        tributos += soma(tributo.Valor);

    std::string campos = Numero("QtdRegNormal", notas.Count());
    campos += Valor("ValorNFS", soma(&TValores::ValorServicos));
    campos += Valor("ValorISS", soma(&TValores::ValorIss));
    campos += Valor("ValorDed", soma(&TValores::ValorDeducoes));
    campos += Valor("ValorIssRetTom", soma(&TValores::ValorIssRetido));
    campos += Numero("QtdReg30", quantos(&TNFSe::QtdReg30));
    campos += Valor("ValorTributos", tributos);
    campos += Numero("QtdReg40", quantos(&TNFSe::QtdReg40));
    campos += Numero("QtdReg50", quantos(&TNFSe::QtdReg50));
    return GrupoXml("Reg90", campos);
}

class TNFSeXWebserviceConam : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Corpo = "<nfe:ws_nfe.{op}>{msg}</nfe:ws_nfe.{op}>";
        o.Acao = "NFeaction/AWS_NFE.{op}";
        o.Retorno = {"{resposta}"};
        o.Declaracoes = {"xmlns:nfe=\"NFe\""};
        o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha,
                     RetirarPrefixos};
        o.Linhas = {
            {tmRecepcionar, "PROCESSARPS", "Sdt_processarpsout"},
            {tmConsultarSituacao, "CONSULTAPROTOCOLO", "Sdt_consultaprotocoloout"},
            {tmConsultarLote, "CONSULTANOTASPROTOCOLO", "Sdt_consultanotasprotocoloout"},
            {tmConsultarLinkNFSe, "IMPRESSAOLINKNFSE", "SDT_IMPRESSAO_OUT"},
            {tmCancelarNFSe, "CANCELANOTAELETRONICA", "Sdt_retornocancelanfe"},
        };
        TLinhaWS &link = *o.Linha(tmConsultarLinkNFSe);
        link.Corpo = "<nfe:ws_nfe.{op}><Xml_entrada>{msg:texto}</Xml_entrada></nfe:ws_nfe.{op}>";
        link.Retorno = TTagsRetorno{"Xml_saida", "{resposta}"};
        return o;
    }
};

} // namespace

class TNFSeProviderConam
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_Conam, TNFSeR_Conam, TNFSeXWebserviceConam> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.QuebradeLinha = R"(\\)";
        ConfigGeral.UseCertificateHTTP = false;
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.Autenticacao = {.RequerCertificado = false, .RequerLogin = true};

        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarSituacao = s.ConsultarLote = s.ConsultarLinkNfse = s.CancelarNfse = true;

        ConfigMsgDados.ListaDeMensagens = "Messages";
        ConfigMsgDados.MensagemDaLista = "Message";
        ConfigMsgDados.TagsMensagem.Codigo = {"Id"};
        ConfigMsgDados.TagsMensagem.Mensagem = {"Description"};
        ConfigSchemas.Validar = false;
        Codigos.Usar(CodigosSituacaoLote);
    }

protected:
    // ------------------------------------------------------------ requests

    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (!ConferirQuantidade(Response))
            return;
        TNotasFiscais &notas = FAOwner.NotasFiscais;
        const std::string registros = MontarListaRps(AssinaRps(Response.ModoEnvio));
        if (!ConferirLogin(Response))
            return;

        const auto [primeira, ultima] =
            std::ranges::minmax_element(notas, {}, [](const TNotaFiscal &nota) { return nota.NFSe.DataEmissao; });
        const TDataHora inicio = primeira->NFSe.DataEmissao;
        std::string lote = ElementoData("Ano", inicio, "yyyy");
        lote += ElementoData("Mes", inicio, "mm");
        lote += Elemento("CPFCNPJ", CnpjDoEmitente());
        lote += Data("DTIni", inicio) + Data("DTFin", ultima->NFSe.DataEmissao);
        lote += RegimeDeTributacao(notas.Items(0).NFSe); // a batch has one regime
        lote += VersaoDoLayout + GrupoXml("Reg20", registros) + Totais(notas);
        Response.ArquivoEnvio = GrupoXml("Sdt_processarpsin", Login() + GrupoXml("SDTRPS", lote));
    }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        PrepararConsultaDoProtocolo(Response, "Sdt_consultaprotocoloin");
    }

    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        PrepararConsultaDoProtocolo(Response, "Sdt_consultanotasprotocoloin");
    }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        if (!Conferir(Response, {{pedido.Competencia.Vazia(), X131}}) || !ConferirNumeros(Response, pedido) ||
            !ConferirLogin(Response))
            return;
        std::string nota = Numero("Competencia_Mes", pedido.Competencia.Mes());
        nota += Numero("Competencia_Ano", pedido.Competencia.Ano());
        nota += Elemento("RPS_Serie", pedido.SerieRps) + Numero("RPS_Numero", pedido.NumeroRps);
        nota += Elemento("Nota_Serie", pedido.SerieNFSe) + Elemento("Nota_Numero", pedido.NumeroNFSe);
        Response.ArquivoEnvio = GrupoXml("SDT_IMPRESSAO_IN", Login(VersaoDoLayout) + GrupoXml("Nota", nota));
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        if (!ConferirNumeros(Response, pedido) ||
            !Conferir(Response, {{pedido.ValorNFSe == 0, X113}, {pedido.MotCancelamento.empty(), X110}}) ||
            !ConferirLogin(Response))
            return;
        std::string nota = Elemento("SerieNota", pedido.SerieNFSe) + Elemento("NumeroNota", pedido.NumeroNFSe);
        nota += Elemento("SerieRPS", pedido.SerieRps) + Numero("NumeroRps", pedido.NumeroRps);
        nota += Elemento("ValorNota", DecimalParaTexto(pedido.ValorNFSe, "#.00")); // here with a point
        nota += Elemento("MotivoCancelamento", pedido.MotCancelamento);
        nota += Elemento("PodeCancelarGuia", "S") + Elemento("ReaproveitaNumRPS", "N");
        Response.ArquivoEnvio = GrupoXml("Sdt_cancelanfe", Login() + GrupoXml("Nota", nota));
    }

    // ------------------------------------------------------------ answers

    bool VerificarAlerta(const std::string &codigo, const std::string &, const std::string &) const override
    {
        return DizQueAceitou(codigo);
    }
    bool VerificarErro(const std::string &codigo, const std::string &mensagem, const std::string &) const override
    {
        return !DizQueDeuCerto(codigo) && !DizQueCancelou(codigo) && !DizQueCancelou(mensagem);
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) { Response.Protocolo = TextoDoFilho(raiz, "Protocolo"); });
    }

    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Protocolo = TextoDoFilho(raiz, "PrtCSerRps");
            Response.Situacao = TextoDoFilho(raiz, "PrtXSts");
            Response.DescSituacao = DescricaoDaSituacao(Response.Situacao);
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            for (const TXmlNode item : Filhos(Filho(Filho(raiz, "XML_Notas"), "Reg20"), "Reg20Item"))
                GuardarNota(item, Response);
        });
    }

    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            if (LerConteudoTipado(Filho(raiz, "Sucesso"), tcBool).Logico())
                Response.Link = TextoDoFilho(Filho(Filho(raiz, "Lista_Notas"), "Nota"), "LinkImpressao");
            else
                ProcessarMensagemErros(raiz, Response);
        });
    }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            Response.Protocolo = TextoDoFilho(raiz, "PrtCSerRps");
            const bool exito =
                std::ranges::any_of(Filhos(FilhoOuProprio(raiz, "Messages"), "Message"), ConfirmaCancelamento);
            Response.SucessoCanc = Response.Erros.Count() == 0 && (exito || NumeroInformado(Response.Protocolo));
        });
    }

private:
    template <class TPedido> static bool ConferirNumeros(TNFSeWebserviceResponse &Response, const TPedido &pedido)
    {
        return Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                                   {pedido.SerieNFSe.empty(), X112},
                                   {pedido.NumeroRps == 0, X102},
                                   {pedido.SerieRps.empty(), X103}});
    }

    std::string Login(const std::string &versao = {}) const
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        return GrupoXml("Login", Elemento("CodigoUsuario", emitente.WSUser) +
                                     Elemento("CodigoContribuinte", emitente.WSSenha) + versao);
    }

    void PrepararConsultaDoProtocolo(TNFSeWebserviceResponse &Response, const std::string &raiz) const
    {
        if (Conferir(Response, {{Response.Protocolo.empty(), X101}}) && ConferirLogin(Response))
            Response.ArquivoEnvio = GrupoXml(raiz, Elemento("Protocolo", Response.Protocolo) + Login());
    }

    void GuardarNota(TXmlNode item, TNFSeWebserviceResponse &Response)
    {
        const std::string numero = TextoDoFilho(item, "NumNf");
        if (!NumeroInformado(numero))
            return;
        const TNFSe &nota = GuardarNfseRetornada(Response, {GrupoXml("Reg20", item.OuterXml()), numero,
                                                            TextoDoFilho(item, "NumRps"), TextoDoFilho(item, "SerRps")})
                                .NFSe;
        TNFSeResumoCollectionItem &resumo = Response.Resumos.Items.back();
        resumo.Data = nota.DataEmissao;
        resumo.Situacao = StatusNFSeToStr(nota.SituacaoNfse);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderConam>(TNFSeX &);

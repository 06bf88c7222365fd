#include "nfse/layouts/proprios/ISSDSF.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/tables/CodigosMunicipios.h"

#include <algorithm>
#include <vector>

namespace {

// Only a name: the published schemas have it so.
const std::string RaizDosNomes = "http://localhost:8080/WsNFe2/";
const std::string Versao = "<Versao>1</Versao>";
const std::string SemTransacao = "<transacao>false</transacao>";

constexpr TCodigo<TTipoDeducao> CodigosTipoDeducao[] = {
    {tdNenhum, ""},
    {tdServicos, "Servicos"},
    {tdConstrucaoCivil, "Mapa de Const. Civil"},
    {tdMateriais, "Despesas com Materiais"},
    {tdSubEmpreitada, "Despesas com Subempreitada"},
    {tdMercadorias, "Despesas com Mercadorias"},
    {tdVeiculacao, "Servicos de Veiculacao e Divulgacao"},
    {tdDeducaoVal, "Deducao de Valor"},
    {tdDecisJudicial, "Deducao de Valor por Decisao Judicial"},
    {tdDeducaoIncentivoFiscal, "Deducao de Valor por Incentivo Fiscal"}};

constexpr TCodigo<TStatusNFSe> CodigosSituacaoAssinada[] = {{snNormal, "N"}, {snSubstituido, "C"}};

// Whole amounts go without their cents.
std::string Total(double valor) { return Trocar(DecimalParaTexto(valor), ".00", ""); }

std::string Periodo(const TDataHora &inicio, const TDataHora &fim)
{
    return ElementoData("dtInicio", inicio) + ElementoData("dtFim", fim);
}

std::string SoAscii(std::string_view texto)
{
    std::string ascii;
    for (const char c : RemoverAcentos(texto))
        if ((c >= ' ' && c <= '~') || c == '\n' || c == '\r')
            ascii += c;
        else if ((c & 0xC0) != 0x80) // one blank for all bytes of a character
            ascii += ' ';
    return ascii;
}

// Of an invoice's key, else of the invoice itself.
std::string DaChave(TXmlNode nota, std::string_view chave, std::string_view nome, std::string_view proprio)
{
    const std::string texto = TextoDoFilho(Filho(nota, chave), nome);
    return texto.empty() ? TextoDoFilho(nota, proprio) : texto;
}

template <class T> void LerNumeros(TXmlNode nfe, TXmlNode rps, T &destino)
{
    destino.NumeroNota = TextoDoFilho(nfe, "NumeroNFe");
    destino.CodigoVerificacao = TextoDoFilho(nfe, "CodigoVerificacao");
    destino.NumeroRps = TextoDoFilho(rps, "NumeroRPS");
    destino.SerieRps = TextoDoFilho(rps, "SerieRPS");
}

std::string Sucesso(TXmlNode retorno) { return Minusculas(TextoDoFilho(Filho(retorno, "Cabecalho"), "Sucesso")); }

} // namespace

TOperacoesWS TNFSeXWebserviceISSDSF::Operacoes() const
{
    TOperacoesWS o;
    o.Corpo = "<lot:{op}><mensagemXml>{msg:cdata}</mensagemXml></lot:{op}>";
    o.Retorno = {"{op}Return", "{resposta}"};
    o.Declaracoes = {"xmlns:lot=\"{ns}\""};
    o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha,
                 RetirarPrefixos};
    o.Linhas = {
        {tmRecepcionar, "enviar", "RetornoEnvioLoteRPS"},
        {tmRecepcionarSincrono, "enviarSincrono", "RetornoEnvioLoteRPS"},
        {tmTeste, "testeEnviar", "RetornoEnvioLoteRPS"},
        {tmConsultarLote, "consultarLote", "RetornoConsultaLote"},
        {tmConsultarNFSePorRps, "consultarNFSeRps", "RetornoConsultaNFSeRPS"},
        {tmConsultarNFSe, "consultarNota", "RetornoConsultaNotas"},
        {tmCancelarNFSe, "cancelar", "RetornoCancelamentoNFSe"},
        {tmConsultarSeqRps, "consultarSequencialRps", "RetornoConsultaSeqRps"},
    };
    return o;
}

void TNFSeProviderISSDSF::Configuracao()
{
    TProviderCom::Configuracao();
    ConfigGeral.QuebradeLinha = "<br >";
    ConfigGeral.ModoEnvio = meLoteSincrono;
    ConfigGeral.DetalharServico = ConfigGeral.CancPreencherMotivo = true;
    ConfigGeral.ConsultaNFSe = false; // the query after a cancellation would have no dates
    ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
    ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
    TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
    s.EnviarLoteAssincrono = s.EnviarLoteSincrono = s.TestarEnvio = s.CancelarNfse = true;
    s.ConsultarLote = s.ConsultarRps = s.ConsultarNfse = s.ConsultarSeqRps = true;

    TConfigAssinar &a = ConfigAssinar;
    a.LoteRps = a.ConsultarNFSeRps = a.ConsultarNFSe = a.CancelarNFSe = true;
    ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "1.00";
    Codigos.Usar(CodigosTipoDeducao);

    TConfigMsgDados &m = ConfigMsgDados;
    SetXmlNameSpace(RaizDosNomes + "lote");
    m.XmlRps.xmlns = RaizDosNomes + "tp";
    m.Prefixo = "ns1";
    m.PrefixoTS = "tipos";
    m.UsarNumLoteConsLote = true;

    SetSchema("***");
    const auto definir = [](TDocElement &D, std::string &schema, const std::string &raiz, const char *assinado) {
        D.DocElemento = raiz;
        D.InfElemento = assinado;
        schema = raiz + ".xsd";
    };
    definir(m.LoteRps, ConfigSchemas.Recepcionar, "ReqEnvioLoteRPS", "Lote");
    definir(m.LoteRpsSincrono, ConfigSchemas.RecepcionarSincrono, "ReqEnvioLoteRPS", "Lote");
    definir(m.ConsultarLote, ConfigSchemas.ConsultarLote, "ReqConsultaLote", "");
    definir(m.ConsultarNFSeRps, ConfigSchemas.ConsultarNFSeRps, "ReqConsultaNFSeRPS", "Lote");
    definir(m.ConsultarNFSe, ConfigSchemas.ConsultarNFSe, "ReqConsultaNotas", "Lote");
    definir(m.CancelarNFSe, ConfigSchemas.CancelarNFSe, "ReqCancelamentoNFSe", "Lote");
    definir(m.ConsultarSeqRps, ConfigSchemas.ConsultarSeqRps, "ConsultaSeqRps", "");
    ConfigSchemas.Teste = ConfigSchemas.Recepcionar;
}

// ---------------------------------------------------------------- requests

std::string TNFSeProviderISSDSF::Pedido(const TDocElement &D, const std::string &cabecalho, const std::string &lote)
{
    TNFSeParamsResponse Params;
    PreencherNameSpaces(D, D.xmlns, Params);
    return GrupoXml(Params.Prefixo + D.DocElemento, GrupoXml("Cabecalho", cabecalho) + lote,
                    Params.NameSpace +
                        " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" xsi:schemaLocation=\"" + D.xmlns +
                        " " + RaizDosNomes + "xsd/" + D.DocElemento + ".xsd\"");
}

std::string TNFSeProviderISSDSF::Remetente() const
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    return Elemento("CodCidade", CodIBGEToCodTOM(geral.CodigoMunicipio())) +
           Elemento("CPFCNPJRemetente", CnpjDoEmitente());
}

std::string TNFSeProviderISSDSF::InscricaoDoPrestador() const
{
    return Elemento("InscricaoMunicipalPrestador", SoNumeros(Emitente().InscMun));
}

bool TNFSeProviderISSDSF::Transacao() const { return FAOwner.NotasFiscais.Items(0).NFSe.Transacao == snSim; }

std::string TNFSeProviderISSDSF::TributacaoAssinada(const TNFSe &nota) const
{
    return TributacaoToStr(nota.Servico.Tributacao);
}

std::string TNFSeProviderISSDSF::TomadorAssinado(const std::string &cpfCnpj) const
{
    return ZerosAEsquerda(cpfCnpj, 14);
}

// It stays with the invoice: the RPS carries the writer's hash.
void TNFSeProviderISSDSF::GerarAssinaturaRps(TNFSe &nota) const
{
    const std::string campos = issdsf::CamposAssinados(
        nota, {.Serie = nota.IdentificacaoRps.Serie,
               .Data = nota.DataEmissao,
               .Tributacao = TributacaoAssinada(nota),
               .Situacao = EnumeradoParaTexto(nota.SituacaoNfse, CodigosSituacaoAssinada),
               .Valor = nota.Servico.Valores.ValorServicos,
               .Atividade = SoNumeros(nota.Servico.CodigoCnae),
               .Tomador = TomadorAssinado(SoLetrasENumeros(nota.Tomador.IdentificacaoTomador.CpfCnpj, true))});
    nota.Assinatura = FAOwner.SSL.CalcHash(campos, dgstSHA1, outBase64, true);
}

void TNFSeProviderISSDSF::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (!ConferirQuantidade(Response) || !ConferirItens(Response))
        return;
    std::vector<TDataHora> datas;
    double servicos = 0, deducoes = 0;
    for (TNotaFiscal &nota : FAOwner.NotasFiscais) {
        GerarAssinaturaRps(nota.NFSe);
        datas.push_back(nota.NFSe.DataEmissao);
        for (const TItemServicoCollectionItem &item : nota.NFSe.Servico.ItemServico)
            servicos += item.ValorTotal;
        deducoes += nota.NFSe.Servico.Valores.ValorDeducoes;
    }
    const std::string cabecalho =
        Remetente() + Elemento("RazaoSocialRemetente", SoAscii(Aparar(Emitente().RazSocial))) +
        Elemento("transacao", Transacao() ? "true" : "false") +
        Periodo(std::ranges::min(datas), std::ranges::max(datas)) + Elemento("QtdRPS", std::to_string(datas.size())) +
        Elemento("ValorTotalServicos", Total(servicos)) + Elemento("ValorTotalDeducoes", Total(deducoes)) + Versao +
        "<MetodoEnvio>WS</MetodoEnvio>";
    Response.ArquivoEnvio =
        Pedido(ConfigMsgDados.LoteRps, cabecalho,
               GrupoXml("Lote", MontarListaRps(AssinaRps(Response.ModoEnvio)), AtributoIdLote(Response.NumeroLote)));
}

// The city knows a batch by the number that it gave it, which is the protocol.
void TNFSeProviderISSDSF::PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    if (Conferir(Response, {{Response.NumeroLote.empty(), X111}, {Response.Protocolo.empty(), X101}}))
        Response.ArquivoEnvio =
            Pedido(ConfigMsgDados.ConsultarLote, Remetente() + Versao + Elemento("NumeroLote", Response.Protocolo));
}

void TNFSeProviderISSDSF::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (!Conferir(Response, {{Response.NumeroRps.empty(), X102}, {Response.SerieRps.empty(), X103}}))
        return;
    // The series of the RPS itself is mostly "NF", which is none of the place of service.
    std::string serie = Response.SerieRps;
    if (const std::int64_t numero = TextoParaInteiro(serie); serie != SoNumeros(serie) || numero < 1 || numero > 99) {
        const TNotaFiscal *nota = FAOwner.NotasFiscais.FindByRps(Response.NumeroRps, Response.SerieRps);
        serie = nota && !nota->NFSe.SeriePrestacao.empty() ? nota->NFSe.SeriePrestacao : "99";
    }
    const std::string rps =
        InscricaoDoPrestador() + Elemento("NumeroRPS", Response.NumeroRps) + Elemento("SeriePrestacao", serie);
    Response.ArquivoEnvio = Pedido(ConfigMsgDados.ConsultarNFSeRps, Remetente() + SemTransacao + Versao,
                                   GrupoXml("Lote", GrupoXml("RPSConsulta", GrupoXml("RPS", rps))));
}

// The only query of invoices goes by their dates.
void TNFSeProviderISSDSF::PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
    if (Conferir(Response, {{pedido.DataInicial.Vazia(), X115}, {pedido.DataFinal.Vazia(), X116}}))
        Response.ArquivoEnvio =
            Pedido(ConfigMsgDados.ConsultarNFSe,
                   Remetente() + InscricaoDoPrestador() + Periodo(pedido.DataInicial, pedido.DataFinal) + Versao);
}

void TNFSeProviderISSDSF::PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    const TInfCancelamento &pedido = Response.InfCancelamento;
    if (!Conferir(Response, {{pedido.NumeroNFSe.empty(), X108},
                             {pedido.CodVerificacao.empty(), X117},
                             {pedido.MotCancelamento.empty(), X110}}))
        return;
    const std::string nota = InscricaoDoPrestador() + Elemento("NumeroNota", pedido.NumeroNFSe) +
                             Elemento("CodigoVerificacao", pedido.CodVerificacao) +
                             Elemento("MotivoCancelamento", pedido.MotCancelamento);
    Response.ArquivoEnvio = Pedido(ConfigMsgDados.CancelarNFSe, Remetente() + SemTransacao + Versao,
                                   GrupoXml("Lote", GrupoXml("Nota", nota)));
}

void TNFSeProviderISSDSF::PrepararConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response)
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    if (Conferir(Response, {{geral.Emitente.InscMun.empty(), X129}, {geral.Emitente.CNPJ.empty(), X130}}))
        Response.ArquivoEnvio =
            Pedido(ConfigMsgDados.ConsultarSeqRps, Elemento("CodCid", CodIBGEToCodTOM(geral.CodigoMunicipio())) +
                                                       Elemento("IMPrestador", geral.Emitente.InscMun) +
                                                       Elemento("CPFCNPJRemetente", CnpjDoEmitente()) + Versao);
}

// ---------------------------------------------------------------- answers

TXmlNode TNFSeProviderISSDSF::RaizDaResposta(TXmlNode raiz) const
{
    if (!raiz.LocalName().starts_with("Retorno"))
        for (const TXmlNode no : raiz.NodeList())
            if (no.LocalName().starts_with("Retorno"))
                return no;
    return raiz;
}

// They stand in the answer or in its head, beside a status that may refuse without any.
void TNFSeProviderISSDSF::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    const auto descricao = [&](TXmlNode no) {
        const std::string texto = TextoDaMensagem(Filho(no, "Descricao"));
        return texto.empty() ? TextoDaMensagem(no) : texto;
    };
    for (const TXmlNode grupo : {raiz, Filho(raiz, "Cabecalho")}) {
        for (const TXmlNode no : Filhos(FilhoOuProprio(grupo, "Erros"), "Erro")) {
            const TXmlNode chave = Filho(no, "ChaveRPS");
            const std::string rps = TextoDoFilho(chave, "NumeroRPS");
            if (const std::string texto = descricao(no); !texto.empty())
                Response.Erros.New(TextoDoFilho(no, "Codigo"), texto, chave ? "RPS " + rps : "").NumeroRps = rps;
        }
        for (const TXmlNode no : Filhos(FilhoOuProprio(grupo, "Alertas"), "Alerta"))
            if (!TextoDoFilho(no, {"Codigo", "Descricao"}).empty())
                Response.Alertas.New(TextoDoFilho(no, "Codigo"), descricao(no));
    }
    if (const std::string sucesso = Sucesso(raiz); sucesso == "false" || sucesso == "0" || sucesso == "n")
        DarPorRecusado(Response, "O serviço não confirmou o pedido.");
}

void TNFSeProviderISSDSF::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    LerResposta(Response, [&](TXmlNode retorno) {
        Response.Protocolo = TextoDoFilho(Filho(retorno, "Cabecalho"), "NumeroLote");
        const std::vector<TXmlNode> chaves = Filhos(Filho(retorno, "ChavesNFSeRPS"), "ChaveNFSeRPS");
        for (const TXmlNode no : chaves)
            LerNumeros(Filho(no, "ChaveNFe"), Filho(no, "ChaveRPS"), Response.Resumos.New());
        if (!chaves.empty())
            LerNumeros(Filho(chaves.front(), "ChaveNFe"), Filho(chaves.front(), "ChaveRPS"), Response);
        if (Response.ModoEnvio != meTeste)
            DarPorAceito(Response);
        else if (Sucesso(retorno) == "true") // a test gets no number
            DarPorConfirmado(Response);
    });
}

void TNFSeProviderISSDSF::TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    LerResposta(Response, [&](TXmlNode retorno) {
        if (const TXmlNode cabecalho = Filho(retorno, "Cabecalho")) {
            Response.Protocolo = TextoDoFilho(cabecalho, "NumeroLote");
            Response.Data = LerConteudoTipado(Filho(cabecalho, "DataEnvioLote"), tcDatHor);
        }
        for (const TXmlNode no : Filhos(Filho(retorno, "ListaNFSe"), "ConsultaNFSe")) {
            TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
            LerNumeros(no, no, resumo);
            resumo.Link = RepararLink(TextoDoFilho(no, "URLNotaFiscal"));
            LerNumeros(no, no, Response);
        }
        DarPorAceito(Response);
    });
}

void TNFSeProviderISSDSF::LerNotas(TNFSeWebserviceResponse &Response, std::string_view lista)
{
    LerResposta(Response, [&](TXmlNode retorno) {
        for (const TXmlNode nota : Filhos(Filho(retorno, lista), "Nota"))
            if (const std::string numero = DaChave(nota, "ChaveNFe", "NumeroNFe", "NumeroNota");
                NumeroInformado(numero))
                GuardarNfseRetornada(Response,
                                     {nota.OuterXml(), numero, DaChave(nota, "ChaveRPS", "NumeroRPS", "NumeroRPS")});
    });
}

void TNFSeProviderISSDSF::TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    LerNotas(Response, "NotasConsultadas");
}

void TNFSeProviderISSDSF::TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response)
{
    LerNotas(Response, "Notas");
}

void TNFSeProviderISSDSF::TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response)
{
    LerResposta(Response, [&](TXmlNode retorno) {
        const TXmlNode lista = Filho(retorno, "NotasCanceladas");
        if (Response.Erros.Count() > 0)
            return;
        if (!Filho(lista, "Nota")) {
            if (Sucesso(retorno) == "true")
                DarPorConfirmado(Response);
            else if (lista)
                Response.Erros.New(X203);
        }
        for (const TXmlNode no : Filhos(lista, "Nota")) {
            const std::string numero = TextoDoFilho(no, "NumeroNota");
            const TNfseRetornada nfse{no.OuterXml(), numero, numero.empty() ? TextoDoFilho(no, "NumeroRPS") : ""};
            if (!NumeroInformado(numero) && !NumeroInformado(nfse.NumeroRps))
                continue;
            Response.RetCancelamento.NotasCanceladas.New() = {numero, TextoDoFilho(no, "CodigoVerificacao"),
                                                              TextoDoFilho(no, "InscricaoMunicipalPrestador")};
            // Mostly it repeats the few fields of the request, which must not take the place of the issued document.
            if (TNotaFiscal *nota =
                    Filho(no, "Itens") ? &GuardarNfseRetornada(Response, nfse) : NotaDaResposta(Response, nfse))
                nota->NFSe.SituacaoNfse = snCancelado;
        }
    });
}

void TNFSeProviderISSDSF::TratarRetornoConsultarSeqRps(TNFSeConsultarSeqRpsResponse &Response)
{
    LerResposta(Response, [&](TXmlNode retorno) {
        const TXmlNode cabecalho = Filho(retorno, "Cabecalho");
        Response.CodCid = TextoDoFilho(cabecalho, "CodCid");
        Response.CPFCNPJRemetente = TextoDoFilho(cabecalho, "CPFCNPJRemetente");
        Response.IMPrestador = TextoDoFilho(cabecalho, "IMPrestador");
        const std::string ultimo = TextoDoFilho(cabecalho, "NroUltimoRps");
        Response.NroUltimoRps = TextoParaInteiro(ultimo);
        if (ultimo == "0") // a company that has sent none yet
            DarPorConfirmado(Response);
    });
}

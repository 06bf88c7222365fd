#include "nfse/layouts/national/PadraoNacional.Variantes.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

#include <algorithm>
#include <utility>

namespace {

bool EhJson(std::string_view texto)
{
    const std::string_view t = SemEspacosAoRedor(texto);
    return t.starts_with('{') || t.starts_with('[');
}

bool UmDe(std::string_view nome, std::initializer_list<std::string_view> nomes)
{
    return std::any_of(nomes.begin(), nomes.end(), [&](std::string_view n) { return IgualSemCaixa(n, nome); });
}

bool TemFilhos(TXmlNode no) { return no.NodeList().Count() > 0; }

bool EhListaDeMensagens(std::string_view nome)
{
    return UmDe(nome,
                {"Erros", "Erro", "ListaMensagens", "ListaMensagemRetorno", "ListaMensagemAlertaRetorno", "Alertas"});
}

std::string TextoDe(TXmlNode no, std::string_view nome)
{
    for (const TXmlNode filho : no.NodeList())
        if (IgualSemCaixa(filho.LocalName(), nome) && !TemFilhos(filho))
            return Aparar(filho.Content());
    return {};
}

constexpr TErroDoMotor ForaDoPadrao{"X999", "Resposta DPS fora do padrão esperado"};

struct TCampoDoRecibo {
    std::string_view Nome;
    std::string TNFSeWebserviceResponse::*Campo;
};

using R = TNFSeWebserviceResponse;
constexpr TCampoDoRecibo Campos[] = {
    {"protocolo", &R::Protocolo},
    {"numeroLote", &R::NumeroLote},
    {"status", &R::Situacao},
    {"situacao", &R::Situacao},
    {"statusProcessamento", &R::Situacao},
    {"idDps", &R::idRps},
    {"numeroDps", &R::NumeroRps},
    {"serieDps", &R::SerieRps},
    {"numeroNotaFiscal", &R::NumeroNota},
    {"nNFSe", &R::NumeroNota},
    {"chaveAcesso", &R::idNota},
    {"linkPdf", &R::Link},
};

} // namespace

// ---------------------------------------------------------------- reader

// What the writer makes has the numbers of the DPS, in its key too, where an issued invoice has its own.
bool TNFSeR_NFSeInteira::FoiEmitida(TXmlNode raiz) const
{
    const TXmlNode inf = AcharInfNFSe(raiz);
    if (!inf)
        return false;
    const std::string numero = Texto(Filho(Filho(inf, "DPS"), "infDPS"), "nDPS"), chave = LerId(inf, "NFS");
    if (chave.empty()) {
        const std::string daNota = Texto(inf, "nNFSe");
        return NumeroInformado(daNota) && daNota != numero;
    }
    return Trecho(chave, 24, 13) != ZerosAEsquerda(numero, 13) ||
           Trecho(chave, 41, 9) != ZerosAEsquerda(Texto(inf, "nDFSe"), 9);
}

bool TNFSeR_NFSeInteira::LerXmlDps(TXmlNode raiz)
{
    const TXmlNode inf = AcharInfNFSe(raiz);
    if (!inf)
        return TNFSeR_PadraoNacional::LerXmlDps(raiz);
    LerXMLNFSe(raiz);
    NFSe->Numero.clear();
    NFSe->CodigoVerificacao.clear();
    NFSe->infNFSe.ID.clear();
    // What the DPS inside does not repeat.
    TValores &valores = NFSe->Servico.Valores;
    if (valores.ValorDeducoes == 0)
        valores.ValorDeducoes = NFSe->infNFSe.valores.vCalcDR;
    // Groups have added to it.
    const std::string observacao = Texto(Filho(inf, "valores"), "xOutInf");
    NFSe->OutrasInformacoes = RestaurarQuebras(observacao.empty() ? Texto(inf, "xOutInf") : observacao);
    return true;
}

// ---------------------------------------------------------------- client

std::string LimparRespostaXml(const std::string &resposta)
{
    // The documents inside are signed: only what no parser takes is changed.
    const std::string texto = ApagarDeclaracaoXml(RetirarCDATA(ConverterEntidadesXml(resposta)), true);
    return Aparar(ContemSemCaixa(texto, "<br") ? LimparQuebrasDeLinha(texto) : texto);
}

std::string TextoQueNega(TXmlNode resposta)
{
    if (IgualSemCaixa(resposta.LocalName(), "pedRegEvento"))
        return {};
    for (const TXmlNode filho : resposta.NodeList())
        if (std::string texto = TextoQueNega(filho); !texto.empty())
            return texto;
    const std::string texto = TemFilhos(resposta) ? std::string() : Aparar(resposta.Content());
    return !texto.empty() && (!NumeroInformado(texto) || NegaOuAdia(texto)) ? texto : std::string();
}

std::string TNFSeXWebserviceNacionalSoap::AjustarDados(TMetodo, const std::string &msg) const
{
    return ApagarDeclaracaoXml(msg);
}

std::string TNFSeXWebserviceNacionalSoap::TratarXmlRetornado(const std::string &resposta) const
{
    const std::string corpo = TNFSeXWebserviceMisto1::TratarXmlRetornado(resposta);
    if (!TemEnvelopeSoap())
        return JsonOuErro(corpo);
    return EhJson(corpo) ? corpo : LimparRespostaXml(corpo);
}

bool TNFSeXWebserviceNacionalSoap::Substitui() const
{
    return FPDFeOwner.WebService.EnviarEvento.InfEvento.pedRegEvento.tpEvento == teCancelamentoSubstituicao;
}

TOperacoesWS TNFSeXWebserviceNacionalSoap::ComNacionais(TOperacoesWS proprias) const
{
    // Where no action is published, a city may still want one.
    if (proprias.Acao.empty() && !Provedor().InfoAmbiente().SoapAction.empty())
        proprias.Acao = "{acao}{op}";
    for (const TLinhaWS &linha : OperacoesNacionais().Linhas)
        proprias.Linhas.push_back(linha);
    return proprias;
}

// ---------------------------------------------------------------- provider

void TNFSeProviderNacionalXml::Configuracao()
{
    TNFSeProviderPadraoNacional::Configuracao();
    MimeType = "text/xml";
    ConfigGeral.QuebradeLinha = "|";
    ConfigGeral.FormatoArqEnvio = ConfigGeral.FormatoArqRetorno = tfaXml;
    ConfigGeral.FormatoArqEnvioSoap = ConfigGeral.FormatoArqRetornoSoap = tfaXml;
    ConfigMsgDados.TagsMensagem.Mensagem.push_back("detalhe");
    ConfigSchemas.Validar = false;
}

std::string TNFSeProviderNacionalXml::MontarCorpoEnvio(const std::string &xml, TMetodo) { return RemoverQuebras(xml); }

bool TNFSeProviderNacionalXml::VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                                               const std::string &correcao) const
{
    return !(mensagem.empty() && correcao.empty()) && codigo.find("L000") != std::string::npos;
}

bool TNFSeProviderNacionalXml::VerificarErro(const std::string &codigo, const std::string &, const std::string &) const
{
    return codigo.find("L000") == std::string::npos; // a code alone refuses too
}

void TNFSeProviderNacionalXml::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
{
    for (const TXmlNode lista : raiz.NodeList()) {
        if (!EhListaDeMensagens(lista.LocalName()))
            continue;
        // Its messages are the elements that hold something; a list without any is a message itself.
        std::string item;
        for (const TXmlNode no : lista.NodeList())
            if (TemFilhos(no) || IgualSemCaixa(no.LocalName(), "Erro"))
                item = no.LocalName();
        LerMensagens(lista, Response, item, UmDe(lista.LocalName(), {"ListaMensagemAlertaRetorno", "Alertas"}));
    }
    if (const std::string erro = TextoDe(raiz, "MensagemErro"); !erro.empty())
        Response.Erros.New(TextoDe(raiz, "Codigo") + TextoDe(raiz, "CodigoErro"), erro, TextoDe(raiz, "Correcao"));
}

// ---------------------------------------------------------------- receipts

void TNFSeProviderNacionalXml::LerCampos(TXmlNode no, TNFSeWebserviceResponse &Response,
                                         std::vector<TXmlNode> &documentos)
{
    ProcessarMensagemErros(no, Response);
    for (const TXmlNode filho : no.NodeList()) {
        const std::string_view nome = filho.LocalName();
        if (EhListaDeMensagens(nome))
            continue;
        if (UmDe(nome, {"NFSe", "xmlNfseNacional"})) {
            documentos.push_back(TemFilhos(filho) && !Filho(filho, "infNFSe") ? filho.NodeList()[0] : filho);
        } else if (TemFilhos(filho)) {
            LerCampos(filho, Response, documentos);
        } else if (const std::string texto = Aparar(filho.Content()); !texto.empty()) {
            if (IgualSemCaixa(nome, "resposta") && EhJson(texto))
                LerRepositorioNacional(Response, texto);
            else if (UmDe(nome, {"dhRecebimento", "DataRecebimento", "DataHoraRecebimento", "dhStatus"}))
                Response.Data = LerConteudoTipado(filho, tcDatHor);
            else
                for (const TCampoDoRecibo &campo : Campos)
                    if (IgualSemCaixa(campo.Nome, nome))
                        Response.*campo.Campo = texto;
        }
    }
}

bool TNFSeProviderNacionalXml::LerDocumento(TXmlNode no, TNFSeWebserviceResponse &Response)
{
    // The receipt tells whether the invoice exists, not its document.
    const std::string chave = Response.idNota;
    bool emitida = false;
    try {
        emitida =
            TemFilhos(no) ? LerNFSeListada(Response, no) : LerNFSeRetornada(Response, Aparar(no.Content())) != nullptr;
    } catch (const std::exception &e) {
        Response.Alertas.New("", std::string("O documento da NFS-e não pôde ser lido: ") + e.what());
    }
    if (Response.idNota.empty())
        Response.idNota = chave;
    return emitida;
}

void TNFSeProviderNacionalXml::LerRepositorioNacional(TNFSeWebserviceResponse &Response, const std::string &resposta)
{
    TJsonValor json;
    if (!TJsonValor::TentarLer(resposta, json)) {
        Response.Alertas.New("", "A resposta do repositório nacional não pôde ser lida.");
        return;
    }
    Response.Data = json["DataHoraProcessamento"].DataHora();
    ProcessarMensagemErrosJson(json, Response, "Erros");
    for (const TJsonValor &item : json["Lote"]) {
        ProcessarMensagemErrosJson(item, Response, "Erros");
        if (const std::string chave = item["ChaveAcesso"].Texto(); !chave.empty())
            Response.Link = Response.idNota = chave;
    }
}

void TNFSeProviderNacionalXml::LerRecibo(TNFSeWebserviceResponse &Response, const TErroDoMotor &semResposta,
                                         bool consulta)
{
    if (EhJson(Response.ArquivoRetorno)) {
        LerRespostaNacional(Response, [](const TJsonValor &) {});
        if (Response.Erros.Count() == 0)
            Response.Erros.New(semResposta);
        return;
    }
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        // The documents come last: a refusal may quote the one that was sent, and say why further down.
        std::vector<TXmlNode> documentos;
        LerCampos(raiz, Response, documentos);
        bool emitida = false;
        for (const TXmlNode no : documentos)
            emitida = LerDocumento(no, Response) || emitida;
        if (emitida || Response.Erros.Count() > 0)
            return;
        const std::string texto = Aparar(raiz.Content());
        if (!TemFilhos(raiz) && !texto.empty())
            Response.Erros.New(X201.Codigo, texto);
        else if (Response.Protocolo.empty() && Response.idNota.empty() && Response.NumeroNota.empty() &&
                 !(consulta && (!Response.Situacao.empty() || !Response.Data.Vazia())))
            Response.Erros.New(semResposta);
    });
}

void TNFSeProviderNacionalXml::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    if (EhJson(Response.ArquivoRetorno)) {
        TNFSeProviderPadraoNacional::TratarRetornoEmitir(Response);
        return;
    }
    LerRecibo(Response, X203);
    Response.ChaveNotaNacional = Response.idNota;
    if (Response.Link.empty())
        Response.Link = Response.idNota;
    DarPorAceito(Response);
}

void TNFSeProviderNacionalXml::LerReciboDaConsulta(TNFSeWebserviceResponse &Response)
{
    const std::string protocolo = std::exchange(Response.Protocolo, {});
    LerRecibo(Response, ForaDoPadrao, true);
    if (Response.Protocolo.empty())
        Response.Protocolo = protocolo;
    if (Response.tpEvento == teNenhum) // that the invoice exists does not mean that its cancellation was accepted
        DarPorAceito(Response);
}

void TNFSeProviderNacionalXml::TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response)
{
    LerReciboDaConsulta(Response);
    if (!Response.idRps.empty())
        Response.NumeroLote = Response.idRps;
}

void TNFSeProviderNacionalXml::TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    LerReciboDaConsulta(Response);
}

void TNFSeProviderNacionalXml::TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response)
{
    if (EhJson(Response.ArquivoRetorno))
        TNFSeProviderPadraoNacional::TratarRetornoEnviarEvento(Response);
    else
        LerRecibo(Response, X211);
}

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

bool TNFSeProviderNacionalXml::VerificarErro(const std::string &codigo, const std::string &mensagem,
                                             const std::string &correcao) const
{
    return !(mensagem.empty() && correcao.empty()) && codigo.find("L000") == std::string::npos;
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

bool TNFSeProviderNacionalXml::LerCampos(TXmlNode no, TNFSeWebserviceResponse &Response)
{
    ProcessarMensagemErros(no, Response);
    bool emitida = false;
    for (const TXmlNode filho : no.NodeList()) {
        const std::string_view nome = filho.LocalName();
        if (EhListaDeMensagens(nome))
            continue;
        if (UmDe(nome, {"NFSe", "xmlNfseNacional"})) {
            const TXmlNode nfse = TemFilhos(filho) && !Filho(filho, "infNFSe") ? filho.NodeList()[0] : filho;
            try {
                emitida = (TemFilhos(nfse) ? LerNFSeListada(Response, nfse)
                                           : LerNFSeRetornada(Response, Aparar(nfse.Content())) != nullptr) ||
                          emitida;
            } catch (const std::exception &e) {
                // The receipt tells whether the invoice exists, not its document.
                Response.Alertas.New("", std::string("O documento da NFS-e não pôde ser lido: ") + e.what());
            }
        } else if (TemFilhos(filho)) {
            emitida = LerCampos(filho, Response) || emitida;
        } else if (const std::string texto = Aparar(filho.Content()); !texto.empty()) {
            if (IgualSemCaixa(nome, "resposta") && EhJson(texto))
                LerRepositorioNacional(Response, TJsonValor::Ler(texto));
            else if (UmDe(nome, {"dhRecebimento", "DataRecebimento", "DataHoraRecebimento", "dhStatus"}))
                Response.Data = LerConteudoTipado(filho, tcDatHor);
            else
                for (const TCampoDoRecibo &campo : Campos)
                    if (IgualSemCaixa(campo.Nome, nome))
                        Response.*campo.Campo = texto;
        }
    }
    return emitida;
}

void TNFSeProviderNacionalXml::LerRepositorioNacional(TNFSeWebserviceResponse &Response, const TJsonValor &json)
{
    Response.Data = json["DataHoraProcessamento"].DataHora();
    ProcessarMensagemErrosJson(json, Response, "Erros");
    for (const TJsonValor &item : json["Lote"]) {
        ProcessarMensagemErrosJson(item, Response, "Erros");
        if (const std::string chave = item["ChaveAcesso"].Texto(); !chave.empty())
            Response.Link = Response.idNota = chave;
    }
}

bool TNFSeProviderNacionalXml::LerRecibo(TNFSeWebserviceResponse &Response, const TErroDoMotor &semResposta)
{
    if (EhJson(Response.ArquivoRetorno)) {
        LerRespostaNacional(Response, [](const TJsonValor &) {});
        if (Response.Erros.Count() == 0)
            Response.Erros.New(semResposta);
        return false;
    }
    const bool emissao = dynamic_cast<TNFSeEmiteResponse *>(&Response) != nullptr;
    bool emitida = false;
    LerRetornoXml(Response, [&](TXmlNode raiz) {
        emitida = LerCampos(raiz, Response);
        if (emitida || Response.Erros.Count() > 0)
            return;
        const std::string texto = Aparar(raiz.Content());
        if (!TemFilhos(raiz) && !texto.empty())
            Response.Erros.New(X201.Codigo, texto);
        else if (Response.Protocolo.empty() && Response.idNota.empty() && Response.NumeroNota.empty() &&
                 (emissao || (Response.Situacao.empty() && Response.Data.Vazia())))
            Response.Erros.New(semResposta);
    });
    return emitida;
}

void TNFSeProviderNacionalXml::TratarRetornoEmitir(TNFSeEmiteResponse &Response)
{
    if (EhJson(Response.ArquivoRetorno)) {
        TNFSeProviderPadraoNacional::TratarRetornoEmitir(Response);
        return;
    }
    // An invoice issued with a remark is issued.
    if (LerRecibo(Response, X203))
        DarPorAceito(Response);
    Response.ChaveNotaNacional = Response.idNota;
    if (Response.Link.empty())
        Response.Link = Response.idNota;
}

void TNFSeProviderNacionalXml::TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response)
{
    const std::string protocolo = std::exchange(Response.Protocolo, {});
    LerRecibo(Response, ForaDoPadrao);
    if (Response.Protocolo.empty())
        Response.Protocolo = protocolo;
    if (!Response.idRps.empty())
        Response.NumeroLote = Response.idRps;
}

void TNFSeProviderNacionalXml::TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response)
{
    const std::string protocolo = std::exchange(Response.Protocolo, {});
    LerRecibo(Response, ForaDoPadrao);
    if (Response.Protocolo.empty())
        Response.Protocolo = protocolo;
}

void TNFSeProviderNacionalXml::TratarRetornoEnviarEvento(TNFSeEnviarEventoResponse &Response)
{
    if (EhJson(Response.ArquivoRetorno))
        TNFSeProviderPadraoNacional::TratarRetornoEnviarEvento(Response);
    else
        LerRecibo(Response, X211);
}

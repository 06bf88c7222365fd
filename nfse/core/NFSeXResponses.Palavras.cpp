// What an answer says where the service has no flag or code for it.

#include "nfse/core/NFSeXResponses.h"

#include "dfe/DFeTexto.h"

#include <algorithm>
#include <cctype>
#include <vector>

namespace {

// In small letters, without accents and punctuation, each between blanks. Numerals belong to their word, so that a code
// spells none by chance.
std::string Palavras(std::string_view texto)
{
    std::string simples = Minusculas(RemoverAcentos(texto));
    std::ranges::replace_if(
        simples, [](char c) { return (c < 'a' || c > 'z') && (c < '0' || c > '9'); }, ' ');
    return " " + simples + " ";
}

bool TemAlguma(const std::string &palavras, std::initializer_list<std::string_view> procuradas)
{
    return std::ranges::any_of(procuradas, [&](std::string_view p) { return palavras.find(p) != std::string::npos; });
}

bool EhUmDe(std::string_view texto, std::initializer_list<std::string_view> textos)
{
    return std::ranges::any_of(textos, [&](std::string_view t) { return IgualSemCaixa(texto, t); });
}

// A sentence, that is: figures, codes and flags tell nobody why.
bool DizAlgo(std::string_view parte)
{
    const std::string palavras = Aparar(Palavras(parte));
    return palavras.find(' ') != palavras.npos && palavras.find_first_not_of("0123456789 ") != palavras.npos &&
           parte.find(' ') != parte.npos;
}

void JuntarTextos(const TJsonValor &json, std::vector<std::string> &partes)
{
    if (json.EhTexto())
        partes.push_back(json.Texto());
    for (const TJsonValor &item : json)
        JuntarTextos(item, partes);
    for (const auto &[nome, valor] : json.Membros())
        JuntarTextos(valor, partes);
}

// The texts between the tags, also those of a document that stands there as text.
std::vector<std::string> TextosDoXml(std::string_view resposta)
{
    const std::string xml = Trocar(Trocar(ConverterEntidadesXml(resposta), "<![CDATA[", " "), "]]>", " ");
    std::vector<std::string> partes{""};
    for (std::size_t i = 0; i < xml.size();) {
        const char seguinte = i + 1 < xml.size() ? xml[i + 1] : ' ';
        const bool tag = xml[i] == '<' && (std::isalpha(static_cast<unsigned char>(seguinte)) || seguinte == '/' ||
                                           seguinte == '!' || seguinte == '?');
        if (!tag) {
            partes.back() += xml[i++];
            continue;
        }
        std::size_t fim = xml.find('>', i);
        if (IgualSemCaixa(std::string_view(xml).substr(i + 1, 2), "br"))
            partes.back() += ' ';
        else
            partes.emplace_back();
        for (const std::string nome : {"style", "script"}) // of a page of error
            if (IgualSemCaixa(std::string_view(xml).substr(i + 1, nome.size()), nome))
                fim = xml.find('>', std::min(xml.size(), xml.find("</", i)));
        i = fim == std::string::npos ? xml.size() : fim + 1;
    }
    for (std::string &parte : partes)
        parte = Trocar(RestaurarEscapes(parte), "&amp;", "&");
    return partes;
}

// Gateways refuse with a bare message in place of an error list: {"Message":"..."}, {"code":404,"message":"..."}.
std::string MensagemSolta(std::string_view texto)
{
    TJsonValor json;
    if (texto.find("essage\"") == std::string_view::npos || !TJsonValor::TentarLer(texto, json))
        return {};
    std::string mensagem;
    for (const auto &[nome, valor] : json.Membros()) {
        if (valor.EhLista() || IgualSemCaixa(nome, "chaveAcesso"))
            return {};
        if (IgualSemCaixa(nome, "message"))
            mensagem = valor.Texto();
    }
    return mensagem;
}

std::string ErroEmJson(std::string_view texto)
{
    TJsonValor erro;
    erro.Definir("mensagem", "")
        .Definir("codigo", "E9999")
        .Definir("descricao", std::string(texto))
        .Definir("complemento", "");
    TJsonValor resposta;
    for (const char *nome :
         {"tipoAmbiente", "versaoAplicativo", "dataHoraProcessamento", "idDps", "chaveAcesso", "nfseXmlGZipB64"})
        resposta.Definir(nome, "");
    resposta.Definir("erros", TJsonValor::Lista().Adicionar(erro));
    return resposta.Json();
}

} // namespace

std::string TextoCorrido(std::string_view resposta)
{
    std::vector<std::string> partes;
    TJsonValor json;
    if (TJsonValor::TentarLer(resposta, json))
        JuntarTextos(json, partes);
    else
        partes = TextosDoXml(resposta);
    std::string texto;
    for (const std::string &parte : partes)
        if (const std::string limpa = Aparar(parte); DizAlgo(limpa))
            texto += (texto.empty() ? "" : " ") + limpa;
    return texto;
}

bool NumeroInformado(std::string_view numero)
{
    numero = SemEspacosAoRedor(numero);
    if (numero.find_first_not_of("0 ") == numero.npos)
        return false;
    if (numero.find_first_not_of("0123456789", 1) == numero.npos)
        return numero.front() != '-';
    // A code of a single word is not looked into: parts of it could be any letters.
    const bool frase = numero.find(' ') != numero.npos;
    return frase ? !DizRecusa(numero) : !EhUmDe(numero, {"false", "null", "erro"});
}

bool DizRecusa(std::string_view texto)
{
    return TemAlguma(Trocar(Palavras(texto), " sem erro", " "),
                     {" nao ",         " erro ",          " erros ",      " error ",          " falha",
                      " falhou ",      " impossivel ",    " invalid",     " incorret",        " inexistente",
                      " rejeit",       " rejeicao ",      " recusad",     " negad",           " indeferid",
                      " bloquead",     " duplicad",       " vencid",      " expir",           " fora do prazo ",
                      " sem sucesso ", " sem permissao ", " sem acesso ", " sem autorizacao "});
}

bool NegaOuAdia(std::string_view texto)
{
    return DizRecusa(texto) || TemAlguma(Palavras(texto), {" nenhuma ", " sem ", " ser ", " sera ", " sendo ",
                                                           " aguard", " pendente ", " analise "});
}

bool DizQueCancelou(std::string_view texto)
{
    if (NegaOuAdia(texto))
        return false;
    const std::string palavras = Palavras(texto);
    const bool cancelada = TemAlguma(palavras, {" cancelada ", " cancelado ", " canceladas "});
    if (TemAlguma(palavras, {" sucesso "}))
        return cancelada || TemAlguma(palavras, {" cancelamento "});
    // Of the invoice, that is: an access or a contract can be cancelled too.
    const bool umaPalavra = SemEspacosAoRedor(palavras).find(' ') == std::string_view::npos;
    return cancelada && (umaPalavra || TemAlguma(palavras, {" nota ", " nf ", " nfe ", " nfs ", " nfse "}));
}

// Other members are left alone: they may repeat the invoice, whose description can say anything.
std::string RecusaEmJson(const TJsonValor &json)
{
    if (json.EhTexto())
        return DizRecusa(json.Texto()) ? json.Texto() : "";
    for (const TJsonValor &item : json)
        if (std::string recusa = RecusaEmJson(item); !recusa.empty())
            return recusa;
    for (const auto &[nome, valor] : json.Membros()) {
        if (IgualSemCaixa(nome, "alertas")) // what was accepted may have remarks
            continue;
        const bool composto = valor.EhObjeto() || valor.EhLista();
        const bool preenchido = composto ? valor.begin() != valor.end() || !valor.Membros().empty()
                                         : !EhUmDe(valor.Texto(), {"", "0", "false", "N"});
        if (EhUmDe(nome, {"erro", "erros", "error", "errors"}) && preenchido)
            return valor.EhTexto() ? valor.Texto() : json.Json();
        if (EhUmDe(nome, {"sucesso", "success"}) && valor.Texto() == "false")
            return json.Json();
        if (composto || EhUmDe(nome, {"mensagem", "message", "msg", "retorno", "status", "situacao"}))
            if (std::string recusa = RecusaEmJson(valor); !recusa.empty())
                return recusa;
    }
    return {};
}

std::string JsonOuErro(std::string_view resposta)
{
    const std::string_view t = SemEspacosAoRedor(resposta);
    if (t.empty() || TextoEhPDF(resposta))
        return std::string(resposta);
    const std::string mensagem = TextoEhJson(t) ? MensagemSolta(t) : std::string(resposta);
    return mensagem.empty() ? std::string(resposta) : ErroEmJson(mensagem);
}
